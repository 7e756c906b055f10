#pragma once

#include "platform/libraries/util/strings.h"
#include "platform/records/project_records.h"
#include "platform/windows/handles.h"

/// What a new part is to be made of: system, serie and size. It starts as the current selection of
/// the working drawing's project, and changing it does not change that.
class VylGlob {
public:
    explicit VylGlob(HWND parent);
    virtual ~VylGlob() = default;

    /// Starts anew from the working drawing's selection.
    void takeCurrentSelection();

    /// Answers the new state, which is off at first.
    virtual bool toggle() { return toggled_ = !toggled_; }
    /// Whether the series library knows the selection's name.
    virtual bool isValid() const;

    HWND parent() const { return parent_; }
    const ustr& text() const { return text_; }
    void setText(ustr text) { text_ = std::move(text); }

    const vyldesignoptionstype& currentSelection() const { return selection_; }
    std::int32_t statusId() const { return statusId_; }
    SerieKey serieKey() const { return selection_.serieKey; }
    std::int16_t systemId() const { return selection_.systemId; }
    void setSystemId(std::int16_t id) { selection_.systemId = id; }

    /// From 10 on it stands for the type of every system, and no system has a serie.
    void setFixedSystemType(std::int16_t type) { fixedSystemType_ = type; }
    int systemTypeOf(int systemId) const;
    /// The index of the system's serie, or -1.
    int lookupSeries(int systemId) const;

private:
    bool hasFixedSystemType() const;

    HWND parent_;
    ustr text_;
    vyldesignoptionstype selection_;
    std::int32_t statusId_ = 0;
    std::int16_t fixedSystemType_ = 0;
    bool toggled_ = false;
};

/// The same for piping, over the host's main window.
class VyhGlob final : public VylGlob {
public:
    VyhGlob();

    /// Whether the selection's serie is none of those that the library has for its system.
    bool isValid() const override;

    const KindOptions& kindOptions() const { return kindOptions_; }

private:
    KindOptions kindOptions_;
};

/// The one that the module's operations share. Each call gives it the selection of the drawing that
/// is the working one then.
VylGlob& sharedVylGlob();
