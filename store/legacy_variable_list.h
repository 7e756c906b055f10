#pragma once

#include <cstddef>
#include <cstdint>
#include <variant>
#include <vector>

#include "store/variable_store.h"

/// The thousands of the id, for the first nine kinds; all other ids have none.
VariableKind legacyVariableType(std::int16_t id);

struct CQvarEntry {
    std::int16_t id = 0;
    /// Nothing for an id without a kind.
    std::variant<std::monostate, std::uint8_t, std::int16_t, std::int32_t, float, double, ustr,
                 AcGePoint3d, AcGeVector3d, ByteBlock>
        value;
};

/// What drawings held before there was a variable store. It is read, looked into, converted and
/// written back as it was, but never changed.
class CQvar {
public:
    CQvar();
    ~CQvar();

    const std::vector<CQvarEntry>& entries() const { return entries_; }
    void clear();

    /// The index of the first entry with that id; -1 for none, and for an id of another kind.
    int find(std::int16_t id, VariableKind kind) const;
    /// As the getters of `QVar2`.
    bool getShort(std::int16_t id, std::int16_t& value) const;
    bool getFloat(std::int16_t id, float& value) const;
    bool getBinary(std::int16_t id, void* buffer, std::size_t size) const;

    /// Both answer the filer's status. An id without a kind is reported and has no value.
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer);
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const;

private:
    template <class Value>
    const Value* valueOf(std::int16_t id, VariableKind kind) const;

    std::vector<CQvarEntry> entries_;
};

/// Sets the list's variables in the store. Entries without a kind are left out, since a store with
/// one could not be read again; false when there was one.
bool copyCQvarToQVar2(const CQvar& list, QVar2& store);

/// Replaces the store by what a stream of that format version holds in its place: a legacy list
/// before `FormatVersion::kVariableStore`, from then on a store in the version's encoding.
Acad::ErrorStatus readVariablesOfVersion(AcDbDwgFiler& filer, QVar2& store,
                                         std::int16_t formatVersion);
