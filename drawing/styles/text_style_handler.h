#pragma once

#include "platform/libraries/util/strings.h"

#include <memory>
#include <vector>

/// The text styles of the working drawing, for a user to choose from.
class ITextStyleHandler {
public:
    static constexpr int kNoStyle = -1;

    virtual ~ITextStyleHandler() = default;

    /// Appends the drawing's own styles, without those of xrefs. False when the list is empty then.
    virtual bool load() = 0;
    /// Replaces the list that the series library's dialogs offer, unless this one is empty.
    virtual bool publishToSeriesLibrary() const = 0;
    /// Case counts.
    virtual int indexOf(std::u16string_view name) const = 0;
    /// Empty for an index outside.
    virtual ustr nameAt(int index) const = 0;
    /// Of "Standard", else of the first style.
    virtual int defaultIndex() const = 0;
};

class TextStyleHandler final : public ITextStyleHandler {
public:
    bool load() override;
    bool publishToSeriesLibrary() const override;
    int indexOf(std::u16string_view name) const override;
    ustr nameAt(int index) const override;
    int defaultIndex() const override;

    const std::vector<ustr>& names() const { return names_; }

private:
    std::vector<ustr> names_;
};

/// One that is loaded.
std::unique_ptr<ITextStyleHandler> createTextStyleHandler();
