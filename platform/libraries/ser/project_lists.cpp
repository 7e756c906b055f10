/*
 * Gives counts, rows and spans of the project's lists straight from the current catalogue and
 * keeps no state of its own. Callers ask for a count and then read the positions below it; a
 * position outside the list gives null. Only modeldwg_read_list fills a container of the caller,
 * because the full paths have to be composed first.
 */
#include "platform/libraries/ser/project_lists.h"

#include "platform/libraries/catalogue/catalogue.h"

int vyl_ductserie_get_count() {
    return vyl_tubeserie_get_count(SerieKind::kDuct);
}

int vyl_tubeserie_get_count(SerieKind kind) {
    return static_cast<int>(Catalogue::current().seriesOf(kind).size());
}

// Positions count within one kind, so a position is only good with the kind whose count was asked.
const SerieRow* ser_serieAt(SerieKind kind, int position) {
    const auto series = Catalogue::current().seriesOf(kind);
    return position >= 0 && position < std::ssize(series) ? series[position] : nullptr;
}

std::span<const InsulationRow* const> vyl_insuserie_read(SerieKind kind) {
    return Catalogue::current().insulationsOf(kind);
}

int vylliquid_count() {
    return static_cast<int>(Catalogue::current().content().media.size());
}

const MediumRow* vylliquid_index_getproperties(int position) {
    const std::vector<MediumRow>& media = Catalogue::current().content().media;
    return position >= 0 && position < std::ssize(media) ? &media[position] : nullptr;
}

int vyllayer_get_layer_count() {
    return static_cast<int>(Catalogue::current().content().layers.size());
}

// Finds the layer by its name, not by a position.
const LayerRow* vyllayer_index_get_layer(std::string_view name) {
    return Catalogue::current().layer(name);
}

// An unknown class gives an empty span and cannot be told from a class with an empty list.
std::span<const ProductListRow> zppg_get_grp_data(int productIndex) {
    const ProductClassRow* productClass = Catalogue::current().productClass(productIndex);
    return productClass ? productClass->list : std::span<const ProductListRow>();
}

std::span<const ProductRow> ser_productsOfFamily(std::string_view classId,
                                                 std::string_view familyKey) {
    const FamilyRow* family = Catalogue::current().family(classId, familyKey);
    return family ? family->products : std::span<const ProductRow>();
}

bool modeldwg_read_list(std::vector<ustr>& paths) {
    const Catalogue& catalogue = Catalogue::current();
    // Cleared even when no project is open, so old paths never remain. An empty list with the
    // answer true means a project without drawings.
    paths.clear();
    for (const DrawingRow& drawing : catalogue.content().drawings) {
        paths.push_back(ustr::from8bit(catalogue.fullPathOf(drawing)));
    }
    return catalogue.isOpen();
}
