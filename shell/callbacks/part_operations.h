#pragma once

/// Answers the questions of util/part_operations.h. `object` is an open `ZIRNPart` or null; then
/// `handle` names one of the working drawing, if the question needs one.
int partOperation(void* object, const char* handle, int code, void* buffer, int size);
