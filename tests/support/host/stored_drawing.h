#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/file/container.h"

// Streams made by hand, for tests of old, newer and damaged layouts; and what a file has stored.
// All of it throws when something is refused, which fails the test. Paths are Windows paths.

/// Writes the stream of a class. Ids are filed as in a drawing file.
using StreamWriter = std::function<void(AcDbDwgFiler&)>;

/// Appends to model space what is saved as an entity of that class, with the common data of a new
/// entity and then exactly this stream. Until the drawing is opened again it is a proxy.
///
///     const AcDbHandle old = appendStoredEntity(drawing, "TstNode", [](AcDbDwgFiler& filer) {
///         filer.writeInt16(2);
///         ...
///     }).handle();
AcDbObjectId appendStoredEntity(AcDbDatabase& database, std::string_view className,
                                const StreamWriter& write);

/// The same for an object, under a key of a dictionary.
AcDbObjectId addStoredObject(AcDbObjectId dictionary, std::string_view key,
                             std::string_view className, const StreamWriter& write);

/// The bytes that a writer makes, to compare with stored ones.
std::string bytesFiledBy(const AcDbDatabase& database, const StreamWriter& write);

/// A drawing file taken apart, to be looked into, changed and written with right checksums.
struct StoredDrawing {
    struct Object {
        StoredClass storedClass;
        AcDbHandle handle;
        AcDbHandle owner;
        std::vector<StoredReference> references;
        std::string extendedData;
        std::string fields;
        std::string graphics;

        /// Where the stream of the class itself begins: behind the common data of an entity.
        std::size_t streamOffset() const;
        std::string stream() const { return fields.substr(streamOffset()); }
    };

    explicit StoredDrawing(std::string_view path);
    void writeTo(std::string_view path) const;

    Object& operator[](AcDbHandle handle);
    std::vector<Object> objectsOfClass(std::string_view className) const;

    AcDbHandle nextHandle;
    std::string headerValues;
    std::vector<Object> objects;  ///< In the order of the file.
};
