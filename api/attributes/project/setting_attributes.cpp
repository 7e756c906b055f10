// The project's shorter lists: media, formats, statuses and layers.

#include "api/attributes/project/project_attributes.h"
#include "api/attributes/project/project_query.h"
#include "drawing/text/text_conversion.h"
#include "platform/libraries/ser/project_lists.h"
#include "platform/libraries/zor/project_data.h"

namespace {

/// In m²/s, six decimals would round a viscosity away.
constexpr double kSquareMillimetresPerSquareMetre = 1e6;

// The count is an argument, so the caller's count function has run before the project is known to
// be open. It must not be negative, because enter takes it as an unsigned size. An empty result
// means that the query is over, with its value or its error recorded.
std::optional<int> enterOpenProjectsList(ProjectQuery& query, int count) {
    return query.requireOpenProject() ? query.enter(count) : std::nullopt;
}

}  // namespace

void getMediumAttribute(AttributeAccessContext& context) {
    ProjectQuery query(context);
    if (const std::optional<int> position = enterOpenProjectsList(query, vylliquid_count())) {
        // The pointer is not tested: the position was checked against vylliquid_count just before.
        const MediumRow& medium = *vylliquid_index_getproperties(*position);
        // A viscosity of 0.0000013 m²/s would come out as 0.000001 with six decimals; scaled to
        // mm²/s it reads 1.3.
        query.answer({{"id", medium.id},
                      {"name", medium.name},
                      {"density", medium.density},
                      {"heatcapacity", medium.heatCapacity},
                      {"viscosity", medium.viscosity * kSquareMillimetresPerSquareMetre}});
    }
}

void getIndexFormatAttribute(AttributeAccessContext& context) {
    ProjectQuery query(context);
    if (const std::optional<int> position = enterOpenProjectsList(query, vyp_ritemplate_count())) {
        // value() rests on the position being below the count just asked for. The template is kept
        // in a local because the fields may refer to its texts until answer is done.
        const RunningIndexTemplate format = vyp_ritemplate_get_at(*position).value();
        // Field names are compared exactly, so "ID" has to keep its capitals here while media and
        // statuses use "id". The braces around the numbers make them int and would not compile for
        // a type that int cannot hold in full.
        query.answer({{"ID", int{format.id}},
                      {"name", format.text.str()},
                      {"description", format.description.str()},
                      {"nrdigits", int{format.digits}},
                      {"startingindex", int{format.startingIndex}},
                      {"systemspecific", int{format.flag}},
                      {"textgroupid", int{format.groupId}}});
    }
}

void getIndexGroupAttribute(AttributeAccessContext& context) {
    ProjectQuery query(context);
    if (const std::optional<int> position = enterOpenProjectsList(query, vyp_tgtemplate_count())) {
        const TextGroupTemplate group = vyp_tgtemplate_get_at(*position).value();
        // The ID is the group's own number and need not equal the index in the path, which is only
        // its place in the list.
        query.answer({{"ID", int{group.id}},
                      {"name", group.text.str()},
                      {"description", group.description.str()}});
    }
}

void getDeviceIdFormatAttribute(AttributeAccessContext& context) {
    ProjectQuery query(context);
    // Same course as the lists above, but the field names carry the prefix "format", and the bare
    // "format" is the pattern text itself.
    if (const auto position = enterOpenProjectsList(query, qmDeviceIdFormat::count())) {
        const deviceIdFormatType format = qmDeviceIdFormat::getAt(*position).value();
        query.answer({{"formatid", int{format.formatId}},
                      {"formatname", format.formatName.str()},
                      {"format", format.format.str()}});
    }
}

void getProjectStatusAttribute(AttributeAccessContext& context) {
    ProjectQuery query(context);
    if (const std::optional<int> position = enterOpenProjectsList(query, vyp_status_count())) {
        const vypstatusdatatype status = vyp_status_get_at(*position).value();
        query.answer({{"id", status.id},
                      {"name", status.name},
                      {"description", status.description},
                      {"layervariable", status.layerVariable},
                      {"addtoreports", status.inReports},
                      {"lockedsizes", status.sizesLocked}});
    }
}

void getProjectLayerAttribute(AttributeAccessContext& context) {
    ProjectQuery query(context);
    // Layers go by name, so the two halves of enter are used in place of a position. Either
    // condition ends the query: the first has set an error, the second has set the count. The
    // count is not asked for when the project is closed.
    if (!query.requireOpenProject() || query.answersCount(vyllayer_get_layer_count())) {
        return;
    }
    // takeName also moves the query behind the item. It must come before both refuseIndex, which
    // reports the index last taken, and answer, which matches what is left of the path.
    const LayerRow* layer = vyllayer_index_get_layer(wideToAstr(query.takeName()));
    if (!layer) {
        return query.refuseIndex();
    }
    // The arrays are indexed by view, 0 for 1d, 1 for 2d and 2 for 3d; "first" holds the edge line
    // and "second" the details. So "2d/details/color" is secondColours[1]. The centre line exists
    // in 2d alone and has fields of its own. There is no "3d/edgeline/linetype", and a path that
    // ends so is refused.
    query.answer({{"name", layer->name},
                  {"2d/centerline/linetype", layer->linetype},
                  {"2d/centerline/color", layer->colour},
                  {"2d/centerline/lwt", layer->lineweight},
                  {"1d/edgeline/linetype", layer->firstLinetypes[0]},
                  {"1d/edgeline/color", layer->firstColours[0]},
                  {"1d/edgeline/lwt", layer->firstLineweights[0]},
                  {"1d/details/linetype", layer->secondLinetypes[0]},
                  {"1d/details/color", layer->secondColours[0]},
                  {"1d/details/lwt", layer->secondLineweights[0]},
                  {"2d/edgeline/linetype", layer->firstLinetypes[1]},
                  {"2d/edgeline/color", layer->firstColours[1]},
                  {"2d/edgeline/lwt", layer->firstLineweights[1]},
                  {"2d/details/linetype", layer->secondLinetypes[1]},
                  {"2d/details/color", layer->secondColours[1]},
                  {"2d/details/lwt", layer->secondLineweights[1]},
                  {"3d/edgeline/color", layer->firstColours[2]},
                  {"3d/edgeline/lwt", layer->firstLineweights[2]},
                  {"3d/details/linetype", layer->secondLinetypes[2]},
                  {"3d/details/color", layer->secondColours[2]},
                  {"3d/details/lwt", layer->secondLineweights[2]}});
}
