#include "shell/callbacks/automation_hook.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <memory>

#include "drawing/database_queries.h"
#include "drawing/text/text_conversion.h"
#include "drawing/user/editor_input.h"
#include "drawing/walkers.h"
#include "parts/part.h"
#include "parts/part_dwp.h"
#include "platform/host/database/database.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/util/logging.h"
#include "platform/libraries/util/send_command.h"
#include "platform/libraries/zor/settings.h"
#include "platform/windows/clock.h"
#include "platform/windows/ui/user_actions.h"

namespace {

using namespace AutomationResult;

constexpr std::size_t kDeveloperWordLength = 9;
constexpr std::size_t kTextOffset = 16;
constexpr std::size_t kLongestWindowText = 1023;
constexpr std::size_t kLongestAttributeText = 511;

/// Ends a request with an `AutomationResult`.
struct Failure {
    int result;
};

/// Neither this nor the answer need be aligned.
class Request {
public:
    explicit Request(const void* bytes) : bytes_(static_cast<const char*>(bytes)) {}

    int word(int index) const { return read<std::int32_t>(index * sizeof(std::int32_t)); }
    HWND window() const { return reinterpret_cast<HWND>(std::uintptr_t(word(0))); }
    AcGePoint3d point() const { return read<AcGePoint3d>(0); }
    /// X and Y of two opposite corners.
    std::array<double, 4> rectangle() const { return read<std::array<double, 4>>(0); }

    ustr text() const {
        ustr text;
        while (const auto letter = read<char16_t>(kTextOffset + text.size() * sizeof(char16_t))) {
            text += letter;
        }
        return text;
    }

private:
    template <class T>
    T read(std::size_t offset) const {
        if (!bytes_) {
            throw Failure{kRefused};
        }
        T value;
        std::memcpy(&value, bytes_ + offset, sizeof value);
        return value;
    }

    const char* bytes_;
};

class Answer {
public:
    Answer(void* bytes, int size) {
        if (bytes && size > 0) {
            bytes_ = {static_cast<char*>(bytes), static_cast<std::size_t>(size)};
            std::fill(bytes_.begin(), bytes_.end(), 0);
        }
    }

    bool exists() const { return !bytes_.empty(); }

    template <class Number>
    void setNumber(Number number) {
        if (sizeof number <= bytes_.size()) {
            std::memcpy(bytes_.data(), &number, sizeof number);
        }
    }

    bool hasRoomFor(std::string_view text) const { return text.size() < bytes_.size(); }
    void setNarrowText(std::string_view text) { QM_strcpy_s(bytes_, text); }

    void setText(std::u16string_view text, std::size_t longest = ustr::npos) {
        if (bytes_.size() < kTextOffset + sizeof(char16_t)) {
            return;
        }
        const std::size_t room = (bytes_.size() - kTextOffset) / sizeof(char16_t) - 1;
        std::u16string cut(std::min({text.size(), longest, room}) + 1, u'\0');
        QM_wcscpy_s(cut, text);
        std::memcpy(&bytes_[kTextOffset], cut.data(), cut.size() * sizeof(char16_t));
    }

private:
    std::span<char> bytes_;
};

/// Handles are small numbers that count up.
std::int32_t numberOf(HWND window) {
    return static_cast<std::int32_t>(reinterpret_cast<std::uintptr_t>(window));
}

bool isHookOpen() {
    const ustr word = vyp_getTextSetting("Developer/Word", u"");
    const auto isLowerCase = [](char16_t letter) { return letter >= u'a' && letter <= u'z'; };
    return word.size() == kDeveloperWordLength &&
           std::all_of(word.begin(), word.end(), isLowerCase) &&
           word == vyp_getTextSetting("Developer/UseIDrawing", u"no");
}

const AcDbDatabase& workingDrawing() {
    if (!acdbWorkingDatabase()) {
        throw Failure{kNoSuchObject};
    }
    return *acdbWorkingDatabase();
}

template <class T>
AcDbObjectPointer<T> open(AcDbObjectId id) {
    AcDbObjectPointer<T> object(id);
    if (!object) {
        throw Failure{kCannotOpen};
    }
    return object;
}

AcDbObjectId idOfHandle(const ustr& text) {
    const AcDbHandle handle(wideToAstr(text));
    if (handle.isNull()) {
        throw Failure{kRefused};
    }
    AcDbObjectId id;
    if (workingDrawing().getAcDbObjectId(id, handle) != Acad::eOk || id.isNull()) {
        throw Failure{kNoSuchObject};
    }
    return id;
}

ustr handleOfNearestPart(const AcGePoint3d& point) {
    AcDbObjectId nearest;
    double shortest = std::numeric_limits<double>::infinity();
    const auto modelSpace = open<AcDbBlockTableRecord>(workingDrawing().modelSpaceId());
    for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
        const ZIRNPart* part = ZIRNPart::cast(entity.get());
        if (part && part->position().distanceTo(point) < shortest) {
            shortest = part->position().distanceTo(point);
            nearest = part->objectId();
        }
    }
    if (nearest.isNull()) {
        throw Failure{kNoSuchObject};
    }
    return narrowToUstr(nearest.handle().ascii());
}

std::string handlesWithin(const std::array<double, 4>& rectangle) {
    const auto& [x1, y1, x2, y2] = rectangle;
    const std::unique_ptr<char, decltype(&std::free)> handles(crossingWindowHandles(x1, y1, x2, y2),
                                                              &std::free);
    if (!handles) {
        throw Failure{kRefused};
    }
    return handles.get();
}

std::u16string_view classNameOf(EntityKind kind) {
    constexpr std::pair<EntityKind, std::u16string_view> kNames[] = {
        {EntityKind::kAccessory, u"ZIRNAccessory"},
        {EntityKind::kBox, u"ZIRNPathwayBox"},
        {EntityKind::kComponent, u"ZIRNPathwayComponent"},
        {EntityKind::kConnector, u"ZIRNPathwayConnector"},
        {EntityKind::kDevice, u"ZIRNPathwayDevice"},
        {EntityKind::kFlowNode, u"ZIRNPathwayFlowNode"},
        {EntityKind::kSegment, u"ZIRNPathwaySegment"},
        {EntityKind::kOtherPathwayObject, u"ZIRNPathwayObject"},
        {EntityKind::kOtherPart, u"ZIRNPart"},
        {EntityKind::kDimLine, u"ZIRNDimLine"},
        {EntityKind::kFlowArrow, u"ZIRNFlowArrow"},
        {EntityKind::kFloorOrigin, u"ZIRNFloorOrigo"},
    };
    for (const auto& [namedKind, name] : kNames) {
        if (namedKind == kind) {
            return name;
        }
    }
    return u"(non-Korvex)";
}

ustr attributeText(const Request& request) {
    const auto part = open<ZIRNPart>(idOfHandle(request.text()));
    if (!isPathwayKind(part->entityKind())) {
        throw Failure{kCannotOpen};
    }
    return duc_attributeText(*std::make_unique<PartDwp>(*part, RecordMode::kReport),
                             request.word(0));
}

/// The number with which the text begins, else 0.
template <class Number>
Number attributeNumber(const Request& request) {
    const astr text = wideToAstr(attributeText(request));
    Number number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

/// False for a code that is no question about the drawing.
bool answerAboutDrawing(AutomationCode code, const Request& request, Answer& answer) {
    using enum AutomationCode;
    switch (code) {
        case kDrawingFileName:
            answer.setNarrowText(wideToAstr(getDrawingFileName(&workingDrawing())));
            return true;
        case kNearestPart:
            answer.setText(handleOfNearestPart(request.point()));
            return true;
        case kClassName:
            answer.setText(
                classNameOf(entityKindOf(open<AcDbEntity>(idOfHandle(request.text())).get())));
            return true;
        case kIntegerAttribute:
            answer.setNumber(attributeNumber<std::int32_t>(request));
            return true;
        case kRealAttribute:
            answer.setNumber(attributeNumber<double>(request));
            return true;
        case kTextAttribute:
            answer.setText(attributeText(request), kLongestAttributeText);
            return true;
        case kHandlesWithin: {
            const std::string handles = handlesWithin(request.rectangle());
            if (!answer.hasRoomFor(handles)) {
                throw Failure{kRefused};
            }
            answer.setNarrowText(handles);
            return true;
        }
        default:
            return false;
    }
}

/// Answers what goes into the first word.
std::int32_t actAsUser(AutomationCode code, const Request& request, Answer& answer) {
    using enum AutomationCode;
    const auto word = [&](int index) { return request.word(index); };
    switch (code) {
        case kFindByCaption:
            return numberOf(
                win::windowFindByCaption(request.window(), request.text(), word(1) != 0));
        case kFindByClass:
            return numberOf(win::windowFindByClass(request.window(), request.text(), word(1) != 0));
        case kFindById:
            return numberOf(win::windowFindByID(request.window(), word(1)));
        case kSetText:
            return win::editSetText(request.window(), word(1), request.text());
        case kSetRadioButton:
        case kSetCheckBox:
            return win::radiocheckboxSet(request.window(), word(1), word(2) != 0);
        case kListSelectIndex:
        case kComboSelectIndex:
        case kListViewSelectIndex:
            return win::listSelectIndex(request.window(), word(1), word(2));
        case kListSelectText:
        case kComboSelectText:
            return win::listSelectText(request.window(), word(1), request.text());
        case kPressButton:
            return win::buttonPress(request.window(), word(1));
        case kTreeSelectText:
            return win::treeSelectText(request.window(), word(1), word(2), request.text());
        case kSendKeys:
            return win::sendKeys(request.text());
        case kActivateWindow:
            return win::activateWindow(request.window());
        case kMouseMove:
            return win::mouseMove(word(0), word(1));
        case kMouseLeftClick:
            return win::mouseLClick(word(0), word(1));
        case kMouseRightClick:
            return win::mouseRClick(word(0), word(1));
        case kMouseLeftDrag:
            return win::mouseLDrag(word(0), word(1), word(2), word(3));
        case kMouseRightDrag:
            return win::mouseRDrag(word(0), word(1), word(2), word(3));
        case kSendKey:
            return win::sendKey(request.text());
        case kCloseWindow:
            return win::windowClose(request.window());
        case kSendCommand:
            zirnproSendCommand(request.window(), wideToAstr(request.text()));
            return 0;
        case kWait:
            win::sleep(std::max(word(0), 0));
            return 0;
        case kWindowText: {
            const ustr text = narrowToUstr(win::windowGetText(request.window()));
            answer.setText(text, kLongestWindowText);
            return std::min(text.size(), kLongestWindowText);
        }
        default:
            throw Failure{kUnknownCode};
    }
}

/// Of the codes that exist; a wait and a command answer nothing.
bool needsAnswer(AutomationCode code) {
    using enum AutomationCode;
    constexpr int kUnusedCode = 219;
    const auto isAmong = [code](AutomationCode first, AutomationCode last) {
        return code >= first && code <= last;
    };
    return isAmong(kDrawingFileName, kTextAttribute) || code == kHandlesWithin ||
           isAmong(kFindByCaption, kFindById) ||
           (isAmong(kSetText, kListViewSelectIndex) && code != AutomationCode{kUnusedCode}) ||
           isAmong(kSendKeys, kSendKey) || code == kCloseWindow || code == kWindowText;
}

}  // namespace

int comGetData(int code, const void* request, void* answer, int answerSize) try {
    Answer reply(answer, answerSize);
    if (!isHookOpen()) {
        return kRefused;
    }
    Logging::getGlobal() << "comGetData(" << code << ")\n";

    const AutomationCode operation{code};
    if (!reply.exists() && needsAnswer(operation)) {
        return kRefused;
    }
    if (!answerAboutDrawing(operation, Request(request), reply)) {
        reply.setNumber(actAsUser(operation, Request(request), reply));
    }
    return kOk;
} catch (const Failure& failure) {
    return failure.result;
} catch (...) {
    return kRefused;
}
