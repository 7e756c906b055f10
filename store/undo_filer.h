#pragma once

#include "platform/host/database/memory_filer.h"

/// Keeps the state of an object in memory: one object writes itself into it, and the same or
/// another reads it back, again after each `rewind`. Reading past the end is `eEndOfFile`.
///
/// Objects file into it as into an undo stream, since what it holds is never stored; but it has no
/// part in the host's undo. Ids mean something in this process only.
class MyUndoFiler final : public AcDbMemoryFiler {
public:
    MyUndoFiler() : AcDbMemoryFiler(AcDb::kUndoFiler) {}

    Acad::ErrorStatus seek(std::size_t /*offset*/) override { return Acad::eNotImplementedYet; }
    std::size_t tell() const override { return 0; }
};
