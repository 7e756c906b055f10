/*
 * Creates and updates sections and section marks for callers with wide or narrow texts. Each pair
 * of exports ending in U and A leads to one template, where the overloads of textOf turn either
 * kind of text into ustr. The work then runs through runInUsersView, which sets the view
 * transformation behind the barrier of runFlat, and its SectionOutcome is reduced to a bool. The
 * tests of an object's class open it briefly through opensAs.
 */
#include "api/flat/section_exports.h"

#include <memory>

#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "api/flat_call.h"
#include "drawing/coordinates/view_transformation.h"
#include "editing/properties/annotation_editors.h"
#include "sections/section_mark_creation.h"
#include "sections/section_update.h"

namespace {

ustr textOf(const char16_t* text) {
    return text ? text : u"";
}

ustr textOf(const char* text) {
    return api::callersText(text ? text : "");
}

// Keeps the low 16 bits: 256 stays 256, 65537 becomes 1 and -1 becomes 65535.
std::uint16_t colourOf(int colour) {
    return static_cast<std::uint16_t>(colour);
}

template <class Text>
SectionPartLayers partLayersOf(Text plain, Text electrical, Text design, int colour) {
    return {textOf(plain), textOf(electrical), textOf(design), colourOf(colour)};
}

template <class Operation>
bool runInUsersView(const Operation& operation) {
    return api::runFlat(false, [&] {
        // Installed before the operation runs, and inside the barrier, so that a throw here is
        // answered with false too.
        installViewTransformation(std::make_unique<ViewTransformationHelper>());
        return operation();
    });
}

bool isDoneOrCancelled(SectionOutcome outcome) {
    return outcome == SectionOutcome::kDone || outcome == SectionOutcome::kCancelled;
}

template <class Text>
bool makeMark(Text layer, Text linetype, int colour) {
    return runInUsersView([&] {
        AcDbObjectId mark;
        // An empty or null name ends the call before the user is asked for anything.
        const ustr layerName = textOf(layer);
        return !layerName.empty() && isDoneOrCancelled(makeNewSectionMark(
                                         mark, layerName, textOf(linetype), colourOf(colour)));
    });
}

template <class Text>
bool makeSection(Text layer, Text linetype, int colour, int labelColour, Text plainLayer,
                 Text electricalLayer, Text designLayer, int plainColour) {
    // No layer name is demanded here, unlike for a mark, since unnamed layers fall back on the
    // project's styles.
    return runInUsersView([&] {
        ZIRNSectionDrawEx operation(
            {textOf(layer), textOf(linetype), colourOf(colour), colourOf(labelColour)},
            partLayersOf(plainLayer, electricalLayer, designLayer, plainColour));
        return isDoneOrCancelled(operation.create());
    });
}

template <class Text>
bool update(AcDbObjectId section, Text plainLayer, Text electricalLayer, Text designLayer,
            int plainColour) {
    // isZirnSection has closed the section again before the update starts.
    return isZirnSection(section) && runInUsersView([&] {
               ZIRNSectionUpdateEx operation(
                   partLayersOf(plainLayer, electricalLayer, designLayer, plainColour));
               const SectionOutcome outcome = operation.updateById(section);
               // Only an update counts kEmpty as success; makeSection would answer false for it.
               return isDoneOrCancelled(outcome) || outcome == SectionOutcome::kEmpty;
           });
}

template <class Entity>
bool opensAs(AcDbObjectId id, AcDb::OpenMode mode) {
    // The temporary pointer closes the object before the answer is returned. A failed open,
    // another class or a mode that is refused all give false.
    return api::runFlat(false,
                        [&] { return static_cast<bool>(AcDbObjectPointer<Entity>(id, mode)); });
}

}  // namespace

bool makeNewSectionMarkU(const char16_t* layer, const char16_t* linetype, int colour) {
    return makeMark(layer, linetype, colour);
}

bool makeNewSectionMarkA(const char* layer, const char* linetype, int colour) {
    return makeMark(layer, linetype, colour);
}

bool makeNewSectionU(const char16_t* layer, const char16_t* linetype, int colour, int labelColour,
                     const char16_t* plainLayer, const char16_t* electricalLayer,
                     const char16_t* designLayer, int plainColour) {
    return makeSection(layer, linetype, colour, labelColour, plainLayer, electricalLayer,
                       designLayer, plainColour);
}

bool makeNewSectionA(const char* layer, const char* linetype, int colour, int labelColour,
                     const char* plainLayer, const char* electricalLayer, const char* designLayer,
                     int plainColour) {
    return makeSection(layer, linetype, colour, labelColour, plainLayer, electricalLayer,
                       designLayer, plainColour);
}

bool updateSection(AcDbObjectId section) {
    // Null layers become empty names, which select the project's layers.
    return updateOldSectionU(section, nullptr, nullptr, nullptr, 0);
}

bool updateOldSectionU(AcDbObjectId section, const char16_t* plainLayer,
                       const char16_t* electricalLayer, const char16_t* designLayer,
                       int plainColour) {
    return update(section, plainLayer, electricalLayer, designLayer, plainColour);
}

bool updateOldSectionA(AcDbObjectId section, const char* plainLayer, const char* electricalLayer,
                       const char* designLayer, int plainColour) {
    return update(section, plainLayer, electricalLayer, designLayer, plainColour);
}

bool isZirnSection(AcDbObjectId id) {
    return opensAs<ZIRNSection>(id, AcDb::kForRead);
}

bool isZirnSectionMark(AcDbObjectId id) {
    return opensAs<ZIRNSectionMark>(id, AcDb::kForRead);
}

bool editSectionMark(AcDbObjectId mark) {
    // Opening for write tests whether the mark can be changed, and it is closed again before the
    // dialog opens. After that the answer is true unless the dialog throws, whatever the user did
    // in it.
    return opensAs<ZIRNSectionMark>(mark, AcDb::kForWrite) &&
           api::runFlat([&] { editSectionMarkById(mark); });
}
