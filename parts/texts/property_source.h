#pragma once

// How entities that are no parts give values to property texts.

#include <memory>

#include "parts/texts/property_code.h"
#include "platform/libraries/util/strings.h"

class ZIRNPart;

/// An entity that answers property codes itself: a void provision.
class PropertySource {
public:
    /// As `ZIRNPart::formatPropertyValue`.
    virtual bool formatField(PropertyCode code, ustr& text, const PropertyFormat& format) const = 0;

protected:
    ~PropertySource() = default;
};

/// An entity that stands for a part: a section part.
class PartRepresentative {
public:
    /// That part as it was when the entity was made, outside any database. Null when the entity
    /// stands for something else.
    virtual std::unique_ptr<ZIRNPart> makeSourceProxy() const = 0;

protected:
    ~PartRepresentative() = default;
};
