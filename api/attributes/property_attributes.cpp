// What a pathway object keeps about its product and its insulation, and what callers keep on it.

#include "api/attributes/attribute_context.h"
#include "api/attributes/part_attributes.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "drawing/text/text_conversion.h"
#include "editing/repair/network_check.h"
#include "parts/part_dwp.h"
#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/segment/grille_fix.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "store/transaction.h"
#include "store/undo_filer.h"

using enum AttributeId;

namespace {

/// In characters; such a text must be shorter, to fit a part record.
constexpr std::size_t kProductTextLimit = 32;
// The bound itself is still accepted, as readWithin includes both ends.
constexpr double kLongestCollar = 100000.0;
constexpr double kFullTurn = 360.0;

/// Of the attributes that are a text variable and nothing more.
std::optional<StringVariable> textVariableOf(AttributeId id) {
    // Reading and writing both ask here before their own switch, so an id added to this list
    // becomes readable and writable at once.
    switch (id) {
        case kIfcClassType:
            return Var::kIfcClassType;
        case kCustomPartType:
            return Var::kCustomPartType;
        case kCustomPropertiesFunction:
            return Var::kPropertiesFunction;
        case kCustomPropertiesModule:
            return Var::kPropertiesModule;
        default:
            return std::nullopt;
    }
}

// Every id but kIsAutoZoneValve gives the partner's flag, so callers must first have narrowed the
// id to these two.
std::uint16_t zoneValveFlagOf(AttributeId id) {
    return id == kIsAutoZoneValve ? PathwayFlag::kAutomaticZoneValve
                                  : PathwayFlag::kZoneValvePartner;
}

// The measure is passed as a pointer to a member, so the class check and the format are shared by
// the three device measures.
void getDeviceMeasure(AttributeAccessContext& context,
                      double (ZIRNPathwayDevice::*measure)() const) {
    if (const auto* device = context.require<ZIRNPathwayDevice>()) {
        // Two fixed decimals, unlike the damper position: 12.5 reads as 12.50.
        context.setValue(formatText(u"%0.2f", (device->*measure)()));
    }
}

void getTypeLock(AttributeAccessContext& context) {
    if (const auto* connector = context.require<ZIRNPathwayConnector>()) {
        context.setValue(api::integerText(connector->isTypeLocked()));
    }
}

void getDamperPosition(AttributeAccessContext& context) {
    // Both classes are tried with as, and the refusal waits until neither fits, so that its text
    // can name the two of them.
    if (const auto* component = context.as<ZIRNPathwayComponent>()) {
        context.setValue(api::realText(component->settingValue()));
    } else if (const auto* device = context.as<ZIRNPathwayDevice>()) {
        context.setValue(api::realText(device->settingValue()));
    } else {
        context.refuseClass(u"ZIRNPathwayComponent / Device");
    }
}

void setProductText(AttributeAccessContext& context, ZIRNPathwayObject& object,
                    StringVariable variable) {
    // The variable itself could be written on any pathway object; this test limits it to the three
    // classes whose names the refusal lists. The length is looked at only after the class, so a
    // wrong class is the error reported when both are wrong.
    if (!context.as<ZIRNPathwayDevice>() && !context.as<ZIRNPathwayComponent>() &&
        !context.as<ZIRNPathwayBox>()) {
        context.refuseClass(u"ZIRNPathwayDevice or ZIRNPathwayComponent or ZIRNPathwayBox");
    } else if (!context.refusesLength(kProductTextLimit)) {
        object.writableVariables().setUnlessBlank(variable, context.value());
    }
}

/// Nothing, with the last error set, for a value outside the range and for "nan". A text without a
/// number, such as "abc", counts as 0.
std::optional<double> readWithin(const AttributeAccessContext& context, double lowest,
                                 double highest, std::u16string_view name) {
    const double number = api::toDouble(context.value());
    // Both ends are allowed. Every comparison with a NaN is false, so it ends up in the error
    // below; a test for being outside the range would let it through.
    if (number >= lowest && number <= highest) {
        return number;
    }
    // The text names the attribute and the value as given, such as "/Part/CollarLength = -5".
    setLastErrorText(ApiError::kIllegalValue, formatText(u"%s = %s", name, context.value()));
    return std::nullopt;
}

/// Gives a device another shape. The end of its run follows its port, and a grille stays on its
/// wall. False, with everything as it was, when the run has no room for that.
template <class Change>
bool reshape(ZIRNPathwayDevice& device, Change change) {
    // The check starts watching before anything moves, so that settle can judge the run against
    // its state before the change.
    NetworkCheck check(NetworkCheck::Runs::kKeepDirection);
    check.watch(device);
    // The device writes its whole state into this filer, and a refused change is undone by reading
    // it back. It has to be filled before change runs.
    MyUndoFiler before;
    device.dwgOut(before);
    // Taken before the change, as the new shape may move the port; a grille on a segment is put
    // back by this old point.
    const AcGePoint3d port = device.getPort(0, true).point;

    Transaction transaction;
    change();
    device.productChanged();
    // A device mounted on a segment is seated again at its old port, any other is given its
    // dimensions anew. One of the two must happen before settle, which judges the finished shape.
    if (device.isSegmentMounted()) {
        returnToSeat(device, port);
    } else {
        device.redimension();
    }
    // True means that the run could not follow. The transaction then ends without a commit, and
    // the device itself is read back from the filer.
    if (check.settle()) {
        // The filer stands at its end after dwgOut, so without this dwgIn would not start at the
        // first item written.
        before.rewind();
        device.dwgIn(before);
        return false;
    }
    transaction.commit();
    return true;
}

void setCollarLength(AttributeAccessContext& context) {
    auto* device = context.require<ZIRNPathwayDevice>();
    // An object of another class gives no device and so no length. The one test of length below
    // therefore covers the pointer as well.
    const auto length =
        device ? readWithin(context, 0.0, kLongestCollar, u"/Part/CollarLength") : std::nullopt;
    // The refusal here is for a run without room only; a value outside the range has already had
    // its error from readWithin.
    if (length && !reshape(*device, [&] { device->setCollarLength(*length); })) {
        context.refuse(ApiError::kIllegalValue);
    }
}

void setGrilleAngle(AttributeAccessContext& context) {
    auto* device = context.require<ZIRNPathwayDevice>();
    const auto angle =
        device ? readWithin(context, -kFullTurn, kFullTurn, u"/Part/GrilleAngle") : std::nullopt;
    // Negative angles are stored as their positive equal: -90 becomes 270 and -360 becomes 0,
    // while 360 stays 360. The lambda reads angle without a test, which holds because reshape is
    // reached only once angle is known to have a value.
    const auto turn = [&] { device->setGrilleAngle(*angle < 0 ? *angle + kFullTurn : *angle); };
    if (angle && !reshape(*device, turn)) {
        context.refuse(ApiError::kIllegalValue);
    }
}

// What follows the prefix in the caller's path is the name, taken as written. Every id but kCustom
// is cut by the length of the property set prefix, so only the two user attribute handlers should
// call this.
ustr userAttributeName(const AttributeAccessContext& context) {
    const auto prefix = context.id() == kCustom ? kCustomAttributePrefix : kPropertySetPrefix;
    return context.path().slice(prefix.size());
}

}  // namespace

void getPathwayPropertyAttribute(AttributeAccessContext& context) {
    const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    // Goes first because these ids have no case in the switch and would be refused there.
    if (const std::optional<StringVariable> variable = textVariableOf(context.id())) {
        return context.setValue(object->variables().get(*variable));
    }
    switch (context.id()) {
        case kNationalCode:
            return context.setValue(object->getDescriptionText());
        // Two sources for two ids: getProductVariable1 here and productVariable1 for the next.
        // Only this one can also be written.
        case kOwnProductVariable1:
            return context.setValue(object->getProductVariable1());
        case kProductVariable1:
            return context.setValue(object->productVariable1());
        case kMaterial:
            return context.setValue(object->getSerieProductText());
        case kCollarDiameter:
            // The object is known to be a pathway object, but the measures belong to devices, so
            // the helper asks the context again for the narrower class.
            return getDeviceMeasure(context, &ZIRNPathwayDevice::collarDiameter);
        case kCollarLength:
            return getDeviceMeasure(context, &ZIRNPathwayDevice::collarLength);
        case kGrilleAngle:
            return getDeviceMeasure(context, &ZIRNPathwayDevice::grilleAngle);
        case kTypeLocked:
            return getTypeLock(context);
        case kSizeLocked:
            // Picks one bit out of the lock flags; the comparison turns it into 1 or 0 whatever
            // the bit's own value is.
            return context.setValue(api::integerText((object->lockFlags() & LockFlag::kSize) != 0));
        case kDamperPosition:
            return getDamperPosition(context);
        case kIsAutoZoneValve:
        case kIsPartnerToAutoZoneValve:
            return context.setValue(
                api::integerText((object->flags() & zoneValveFlagOf(context.id())) != 0));
        default:
            return context.refuseAttribute();
    }
}

void setPathwayPropertyAttribute(AttributeAccessContext& context) {
    ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    if (const std::optional<StringVariable> variable = textVariableOf(context.id())) {
        // These texts are taken on every pathway object and without a limit on length, unlike
        // those that go through setProductText.
        return object->writableVariables().setUnlessBlank(*variable, context.value());
    }
    switch (context.id()) {
        case kNationalCode:
            // The same object is handed over in its general type; setProductText asks the context
            // which class it really is.
            return setProductText(context, *object, Var::kNationalCode);
        case kOwnProductVariable1:
            return setProductText(context, *object, Var::kProductVariable1);
        case kCollarLength:
            return setCollarLength(context);
        case kGrilleAngle:
            return setGrilleAngle(context);
        case kIsAutoZoneValve:
        case kIsPartnerToAutoZoneValve: {
            const std::uint16_t flag = zoneValveFlagOf(context.id());
            // Any number but 0 sets the flag and 0 clears it. Only this bit is passed on, so the
            // other zone valve flag is not part of the change.
            return api::toInteger(context.value()) != 0 ? object->addFlags(flag)
                                                        : object->clearFlags(flag);
        }
        default:
            // Ids that can be read but not written end here too: material, collar diameter, both
            // locks, damper position and kProductVariable1.
            return context.refuseAttribute();
    }
}

void getInsulationAttribute(AttributeAccessContext& context) {
    const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    // The insulation is read from a part record made for this call, not from the object directly.
    // The record supplies both the serie key and the system type.
    const PartDwp record(*object, RecordMode::kReport);
    const SerieKey key = record.serieKey;
    // The lookups below need the kind beside the key, and the kind follows from the system type.
    // Thickness and serie id come from the key alone.
    const SerieKind kind = ser_kindOfSystemType(record.systemType);
    switch (context.id()) {
        case kInsulationThickness:
            return context.setValue(api::integerText(key.thickness));
        case kInsulationSerieId:
            return context.setValue(narrowToUstr(key.id.str()));
        case kInsulationName:
            // A key without a known name reads as an empty text, not as an error.
            return context.setValue(ser_insulationName(kind, key).value_or(u""));
        case kInsulationUserCode:
            return context.setValue(ser_insulationUserCode(kind, key));
        case kInsulationNationalCode:
            return context.setValue(ser_insulationNationalCode(kind, key));
        case kInsulationMaterial:
            return context.setValue(ser_insulationMaterial(kind, key));
        default:
            return context.refuseAttribute();
    }
}

void getUserAttribute(AttributeAccessContext& context) {
    const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    ustr value;  // An absent name reads as empty.
    // Two separate stores: custom attributes and IFC properties. The id decides which one is
    // asked, and the same name may stand in both.
    if (context.id() == kCustom) {
        object->getCustomAttribute(userAttributeName(context), value);
    } else {
        object->getIfcPropertyAttribute(userAttributeName(context), value);
    }
    context.setValue(value);
}

void setUserAttribute(AttributeAccessContext& context) {
    ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    const ustr name = userAttributeName(context);
    // The id picks the store just as in getUserAttribute, so that a value is read back from where
    // it was written.
    const int result = context.id() == kCustom
                           ? object->setCustomAttribute(name, context.value())
                           : object->setIfcPropertyAttribute(name, context.value());
    // Having too many attributes gets an error of its own; every other result but kOk becomes
    // kSetFailed. Both report the full path, prefix included, and not just the name.
    if (result == UserAttributeResult::kTooMany) {
        setLastErrorText(ApiError::kTooManyCustomAttributes, context.path());
    } else if (result != UserAttributeResult::kOk) {
        setLastErrorText(ApiError::kSetFailed, context.path());
    }
}

void getNamedAttribute(AttributeAccessContext& context) {
    if (const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>()) {
        // The attribute number goes to the library unchanged, so it must be one that
        // duc_attributeText knows; nothing is refused here. The temporary record lives until
        // setValue has returned.
        context.setValue(duc_attributeText(PartDwp(*object, RecordMode::kReport),
                                           static_cast<int>(context.id())));
    }
}
