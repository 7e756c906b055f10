// The project's address, floors and systems, and the way to all else that it holds.

#include "api/attributes/project/project_attributes.h"

#include <algorithm>

#include "api/attributes/attribute_owner.h"
#include "api/attributes/project/project_query.h"
#include "api/electrical_api.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "platform/host/database/database.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zor/project_data.h"
#include "project/project.h"

namespace {

// The bounds serve twice, as the range in kOwners and as the base of the index in getProjectText.
// Widening the range therefore needs as many more texts from vyp_getprojectinfo.
constexpr std::int32_t kFirstProjectText = 700011;
constexpr std::int32_t kLastProjectText = 700018;

// The enumerators carry the public attribute numbers, which is what the ranges in kOwners and the
// electrical module are stated in.
std::int32_t numberOf(const AttributeAccessContext& context) {
    return static_cast<std::int32_t>(context.id());
}

void getProjectText(AttributeAccessContext& context) {
    if (const auto texts = vyp_getprojectinfo()) {
        // The number's distance from the first one is the place of the text: 700011 reads text 0
        // and 700018 reads text 7.
        context.setValue(texts->at(numberOf(context) - kFirstProjectText));
    }
}

// The index in the path is a place in the list of ids, not a floor id. With the ids 10 and 20,
// index 1 answers floor 20. A request for the count ends inside enter, which then gives no
// position.
void getFloor(AttributeAccessContext& context) {
    ProjectQuery query(context);
    const std::vector<int> ids = vyp_floorIds();
    if (const std::optional<int> position = query.enter(ids.size())) {
        // Relies on every listed id having a floor, since value() throws on an empty optional. The
        // copy must live until answer returns, because the fields hold their texts as views.
        const ProjectFloor floor = vyp_floor(ids[*position]).value();
        query.answer({{"name", floor.name},
                      {"id", floor.id},
                      {"position", api::pointText(floor.origin)},
                      {"size", api::vectorText(floor.size)}});
    }
}

// A system is active unless one of the project's lists of switched-off ids contains it. The lists
// are all searched, whichever discipline the system belongs to, and a drawing without a project
// has every system active.
bool isActiveInWorkingDrawing(const SystemRow& system) {
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    return !project || std::ranges::none_of(project->options().table, [&](const auto& switchedOff) {
        return std::ranges::count(switchedOff, system.id) > 0;
    });
}

// The discipline is a template argument so that each instance has the plain handler signature that
// kOwners stores.
template <Discipline discipline>
void getSystem(AttributeAccessContext& context) {
    ProjectQuery query(context);
    const std::optional<int> position = query.enter(ser_systemCount(discipline));
    if (!position) {
        return;
    }
    // Dereferenced without a test, on the strength of enter having checked the position against
    // the count for the same discipline.
    const SystemRow& system = *ser_systemAt(discipline, *position);
    const auto temperatureOf = [&](int type) {
        return system.temperatures[systemLineIndexOf(type)];
    };
    // The names are what follows "[]/" in the path, slashes included. A secondary type of 0 or
    // more takes the place of the main one in "type/id": type 3 with secondary -1 answers 3, with
    // secondary 0 it answers 0. The closing bool is stored as an int, so it reads as 1 or 0.
    query.answer({{"name", system.name},
                  {"usercode", system.code},
                  {"id", system.id},
                  {"type/name", syli_typeID_to_szID_COM(system.type, system.secondaryType)},
                  {"type/id", system.secondaryType >= 0 ? system.secondaryType : system.type},
                  {"sv1", system.layerVariables[0]},
                  {"sv2", system.layerVariables[1]},
                  {"sv3", system.layerVariables[2]},
                  {"liquid/id", system.medium},
                  {"temp/supply", temperatureOf(SystemType::kHeatingFlow)},
                  {"temp/return", temperatureOf(SystemType::kHeatingReturn)},
                  {"temp/cold", temperatureOf(SystemType::kColdWater)},
                  {"temp/hot", temperatureOf(SystemType::kHotWater)},
                  {"temp/circulation", temperatureOf(SystemType::kCirculationWater)},
                  {"isactiveincurdwg", isActiveInWorkingDrawing(system)}});
}

/// An index outside its list is the first thing that is wrong with such a write.
template <AttributeHandler get>
void refuseChange(AttributeAccessContext& context) {
    get(context);
    // The getter ran only for the errors it records; one such as kIndexOutOfRange stays as it is.
    // This needs the last error to be clear on entry, as a leftover code would keep the refusal
    // from being recorded.
    if (lastErrorCode() == ApiError::kNone) {
        context.refuseAttribute();
    }
}

// What the electrical module keeps.

/// `call` gets the binding, the working drawing and the value, and answers the module's code.
template <class Call>
void callElectricalModule(AttributeAccessContext& context, Call call) {
    ElectricalApi electrical;
    AcDbDatabase* drawing = acdbWorkingDatabase();
    // Tested before the drawing, so an absent module is what gets reported when both are missing.
    if (electrical.connect() != ApiError::kNone) {
        setLastErrorText(ApiError::kElectricalNotLoaded, context.path());
        return;
    }
    // Goes in as the caller's value and comes back as the module's, since call takes it by
    // reference. One path can thus serve reading and writing, and the context receives it only on
    // success.
    ustr value = context.value();
    // The drawing is dereferenced only when there is one; otherwise call is skipped and the
    // missing project stands in as its code.
    const std::int32_t code =
        drawing ? call(electrical, *drawing, value) : ApiError::kElectricalProjectMissing;
    if (code == ApiError::kNone) {
        context.setValue(value);
    } else if (context.entity()) {
        context.refuse(code);
    } else {
        setLastErrorText(code, context.path());
    }
}

// The member function is a template argument, so a getter and a setter of the same signature each
// become a handler without code of their own.
template <auto access>
void accessElectricalText(AttributeAccessContext& context) {
    callElectricalModule(context, [&](ElectricalApi& module, AcDbDatabase& drawing, ustr& value) {
        return (module.*access)(drawing, numberOf(context), value);
    });
}

// As above, with the item's index in front of the attribute number. The index is not compared with
// any count here, so a position that does not exist has to be turned down by the module's code.
template <auto access>
void accessElectricalList(AttributeAccessContext& context) {
    callElectricalModule(context, [&](ElectricalApi& module, AcDbDatabase& drawing, ustr& value) {
        return (module.*access)(drawing, api::toInteger(context.index()), numberOf(context), value);
    });
}

// Pairs a getter with a setter that always ends in an error, the getter's own or a refusal.
template <AttributeHandler get>
constexpr AttributeOwner unchangeable(std::int32_t first, std::int32_t last) {
    return {first, last, get, refuseChange<get>};
}

// The ranges ascend and do not overlap, and a new one must fit between its neighbours. Entries
// with three members name no setter; unchangeable is for lists where a write should first report a
// bad index.
constexpr AttributeOwner kOwners[] = {
    {kFirstProjectText, kLastProjectText, getProjectText},
    {700031, 700036, accessElectricalText<&ElectricalApi::getProjectData>,
     accessElectricalText<&ElectricalApi::setProjectData>},
    unchangeable<getFloor>(700100, 700199),
    unchangeable<getSystem<Discipline::kDuctwork>>(700200, 700299),
    unchangeable<getSystem<Discipline::kHeating>>(700300, 700399),
    unchangeable<getSystem<Discipline::kWater>>(700400, 700499),
    unchangeable<getSystem<Discipline::kSewer>>(700500, 700599),
    unchangeable<getSystem<Discipline::kSprinkler>>(700600, 700699),
    {700700, 700999, accessElectricalList<&ElectricalApi::getSystemAttribute>,
     accessElectricalList<&ElectricalApi::setSystemAttribute>},
    {702000, 702099, getIndexFormatAttribute},
    {702100, 702199, getIndexGroupAttribute},
    {702200, 702399, accessElectricalList<&ElectricalApi::getVariableSetAttribute>},
    {702400, 702499, getDeviceIdFormatAttribute},
    {730100, 730199, getDuctSerieAttribute},
    {730200, 730299, getPipeSerieAttribute},
    {730300, 730399, getSewerSerieAttribute},
    {731000, 731099, getDuctInsulationAttribute},
    {731100, 731199, getPipeInsulationAttribute},
    {731200, 731299, getSewerInsulationAttribute},
    {732000, 732099, getListedProductAttribute},
    {733000, 733099, getMediumAttribute},
    {734000, 734199, getProjectLayerAttribute},
    {734200, 734299, getProjectStatusAttribute},
};

}  // namespace

void getProjectAttribute(AttributeAccessContext& context) {
    routeGet(kOwners, context);
}

void setProjectAttribute(AttributeAccessContext& context) {
    routeSet(kOwners, context);
}
