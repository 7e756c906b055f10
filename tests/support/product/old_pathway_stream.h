/*
 * Composes, field by field, the data an older pathway object would have saved, and reads such data
 * into an entity. The order of the calls is the format itself, and the version thresholds decide
 * which groups are present.
 */
#pragma once

#include "platform/host/database/entity.h"
#include "tests/support/product/stream.h"

/// The stream of a blank pathway object at the origin, in any version.
inline Stream oldPathwayFields(int version, char type,
                               const std::vector<AcDbObjectId>& neighbours = {}) {
    const bool since9911 = version >= 9911;
    const bool since20054 = version >= 20054;
    // Two texts before 9842, three from there and four from 9911; each takes two zeros below.
    const int texts = 2 + (version >= 9842) + since9911;

    Stream old = Stream().i16(version).i8(type).u8(0).xyz(0, 0, 0).xyz(0, 0, 1);
    old.zeros(2 * texts).i16(0).zeros(3 * 2).i8(0).i32(0).zeros(since9911 ? 2 : 0);
    if (since20054) {
        old.hardPointer().hardPointer();
    }
    old.zeros(3 + 12 + (since9911 ? 2 : 0)).i16(1).zeros(2);
    old.i16(7).hardPointer().i16(7).hardPointer().zeros(6 * 4 + 2 + 4).i8(0);
    if (since20054) {
        old.i8(0).i8(0).zeros(3 * 2).i32(0).i32(0).u8(0);
    } else if (since9911) {
        old.i16(0).u8(0);
    }
    old.i8(static_cast<int>(neighbours.size()));
    for (const AcDbObjectId id : neighbours) {
        old.softPointer(id);
    }
    return old;
}

/// Puts the host's common data before the stream.
inline Acad::ErrorStatus readStream(const Stream& stream, AcDbEntity& entity) {
    AcDbMemoryFiler common;
    // The qualified call writes the base entity's fields alone, without the override of the
    // derived class.
    entity.AcDbEntity::dwgOutFields(common);
    return Stream().raw(common.bytes()).then(stream).readInto(entity);
}
