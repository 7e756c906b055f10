/*
 * Runs the LAYER command as a loop of keyword questions, answered from one table of options, until
 * Enter ends it. An option that changes a property asks for its value first and for the layers
 * second, then opens each of these for write. The options for a viewport change the current
 * viewport instead of the layer records. Names are looked up in the current drawing's layer table,
 * and an unknown one fails the command unless the option is there to make layers.
 */
#include <algorithm>

#include "platform/host/commands/property_prompts.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/viewports.h"

namespace {

using Layer = AcDbLayerTableRecord;
using Ids = std::vector<AcDbObjectId>;

AcDbObjectId layerTable() {
    return currentDrawing().layerTableId();
}

/// Names with commas between them; "*" is every layer, Enter the current one.
Ids askLayers() {
    const std::string names = askWord("Layers or <current>: ");
    if (names.empty()) {
        return {currentDrawing().clayer()};
    }
    if (names == "*") {
        return recordsOf(layerTable());
    }
    // The list is complete before it is used, so an unknown name among several fails the command
    // while all the layers are still unchanged.
    Ids ids;
    for (const std::string& name : commaSeparated(names)) {
        ids.push_back(existingRecord(layerTable(), name, "layer"));
    }
    return ids;
}

// Value is deduced from both the setter and the value, so the two types must agree exactly.
template <class Value>
void setOnLayers(const Ids& ids, void (Layer::*set)(Value), Value value) {
    for (const AcDbObjectId id : ids) {
        const AcDbObjectPointer<Layer> layer(id, AcDb::kForWrite);
        require(layer.openStatus(), "Cannot change the layer \"" + acdbSymbolName(id) + '"');
        (*layer.*set)(value);
    }
    // Once for the whole list, when the loop has closed each layer again.
    applyCurDwgLayerTableChanges();
}

/// The value has been asked for by now, before the layers.
template <class Value>
void setOnAskedLayers(void (Layer::*set)(Value), Value value) {
    setOnLayers(askLayers(), set, value);
}

AcDbObjectId layerNamed(std::string_view name) {
    if (const AcDbObjectId id = acdbSymbolId(layerTable(), name); !id.isNull()) {
        return id;
    }
    // The linetype is set before the layer goes into the table, so that it arrives there with one.
    auto layer = std::make_unique<Layer>();
    layer->setLinetypeObjectId(currentDrawing().continuousLinetype());
    return addRecord(layerTable(), name, std::move(layer));
}

// A name that is in the table already is no error: layerNamed just finds that layer and leaves it
// as it is.
void addLayers() {
    for (const std::string& name : commaSeparated(askWord("Names of the new layers: "))) {
        layerNamed(name);
    }
}

// Refusing a frozen layer here and leaving out the current one in freeze() together keep this
// command from ending up with a current layer that is frozen.
void makeCurrent(AcDbObjectId layer) {
    if (AcDbObjectPointer<Layer>(layer)->isFrozen()) {
        failCommand("A frozen layer cannot be the current one.");
    }
    require(currentDrawing().setClayer(layer), "Cannot make the layer current");
}

void freeze() {
    Ids ids = askLayers();
    // The current layer is taken out of the list. If it was the only one, as after Enter, the
    // command fails; for "0,Walls" with 0 current, Walls is frozen and a message tells that 0 was
    // not.
    if (std::erase(ids, currentDrawing().clayer()) > 0) {
        if (ids.empty()) {
            failCommand("The current layer cannot be frozen.");
        }
        printLine("The current layer stays thawed.");
    }
    setOnLayers(ids, &Layer::setIsFrozen, true);
}

void setFrozenInViewport(bool frozen) {
    const Ids ids = askLayers();
    if (acedGetCurViewportObjectId().isNull()) {
        failCommand("No viewport of a layout is current.");
    }
    const AcDbObjectPointer<AcDbViewport> viewport(acedGetCurViewportObjectId(), AcDb::kForWrite);
    require(viewport.openStatus(), "Cannot change the viewport");
    // Both calls take the whole list at once. The current layer is not taken out of it, unlike in
    // freeze().
    frozen ? viewport->freezeLayersInViewport(ids) : viewport->thawLayersInViewport(ids);
}

// A line reads like "0: colour 7, current"; each state is mentioned only when it holds.
void listLayers() {
    for (const AcDbObjectId id : recordsOf(layerTable())) {
        const AcDbObjectPointer<Layer> layer(id);
        printLine(layer->name() + ": colour " + std::to_string(layer->color().colorIndex()) +
                  (layer->isOff() ? ", off" : "") + (layer->isFrozen() ? ", frozen" : "") +
                  (layer->isLocked() ? ", locked" : "") +
                  (id == currentDrawing().clayer() ? ", current" : ""));
    }
}

// The handlers without captures convert to plain function pointers, which lets the table be
// constexpr.
struct Option {
    std::string_view keyword;
    void (*run)();
};

// The only place to enter an option: askOption builds its question from these keywords and looks
// the answer up among them.
constexpr Option kOptions[] = {
    {"?", listLayers},
    {"Make", [] { makeCurrent(layerNamed(askWord("Layer: "))); }},
    {"Set", [] { makeCurrent(existingRecord(layerTable(), askWord("Layer: "), "layer")); }},
    {"New", addLayers},
    {"ON", [] { setOnAskedLayers(&Layer::setIsOff, false); }},
    {"OFF", [] { setOnAskedLayers(&Layer::setIsOff, true); }},
    {"Color", [] { setOnAskedLayers(&Layer::setColor, askColor(Inheritance::kRefused)); }},
    {"Ltype",
     [] { setOnAskedLayers(&Layer::setLinetypeObjectId, askLinetype(Inheritance::kRefused)); }},
    {"LWeight",
     [] { setOnAskedLayers(&Layer::setLineWeight, askLineWeight(Inheritance::kRefused)); }},
    {"Freeze", freeze},
    {"Thaw", [] { setOnAskedLayers(&Layer::setIsFrozen, false); }},
    {"LOck", [] { setOnAskedLayers(&Layer::setIsLocked, true); }},
    {"Unlock", [] { setOnAskedLayers(&Layer::setIsLocked, false); }},
    {"VPFreeze", [] { setFrozenInViewport(true); }},
    {"VPThaw", [] { setFrozenInViewport(false); }},
};

/// Null for Enter.
const Option* askOption() {
    // The same words serve twice: with spaces as the keyword list, "? Make Set", and with slashes
    // in the prompt, "[?/Make/Set".
    std::string keywords;
    for (const Option& option : kOptions) {
        keywords.append(keywords.empty() ? "" : " ").append(option.keyword);
    }
    std::string prompt = keywords;
    std::ranges::replace(prompt, ' ', '/');
    const std::string keyword = askKeyword("[" + prompt + "] <end>: ", keywords, "");
    // A miss is not checked for. The lookup relies on askKeyword giving back either the empty text
    // or a keyword spelled as in the table.
    return keyword.empty() ? nullptr : std::ranges::find(kOptions, keyword, &Option::keyword);
}

void editLayers() {
    while (const Option* option = askOption()) {
        option->run();
    }
}

const BuiltInCommands kCommands{{"LAYER", editLayers}};

}  // namespace
