// The selections of serie and size, and of insulation.

#include <optional>
#include <string>
#include <vector>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/duc/internal/library.h"
#include "platform/libraries/duc/part_dialogs.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/libraries/ser/part_fields.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/records/part_flags.h"
#include "platform/windows/text.h"

namespace {

// Must read as the number zero, because `vyldlg_select_insu` takes a nonzero id for a real
// insulation.
constexpr char kNoInsulation[] = "0";

// `kChosen` is 0, so the dialog's answer must be compared and cannot itself serve as a truth
// value.
bool select(std::string_view name, std::string_view title, const LibraryDialog::Layout& layOut) {
    const LibraryDialog dialog{.library = kDucLibrary,
                               .name = name,
                               .title = title,
                               .okCode = SelectionCode::kChosen,
                               .cancelCode = SelectionCode::kCancelled};
    return dialog.show(layOut) == SelectionCode::kChosen;
}

std::vector<DialogChoice> serieChoices(SerieKind kind) {
    std::vector<DialogChoice> choices;
    // The code comes first in each choice, as it is what the form takes and hands back.
    for (const SerieRow* serie : Catalogue::current().seriesOf(kind)) {
        choices.push_back({serie->code, serie->name});
    }
    return choices;
}

// A serie that was not found gives an empty list.
std::vector<DialogChoice> sizeChoices(const SerieRow* serie) {
    std::vector<DialogChoice> choices;
    for (std::size_t index = 0; serie && index < serie->sizes.size(); ++index) {
        choices.push_back({ser_sizeText(serie->sizes[index].size)});
    }
    return choices;
}

// Finds the size whose text was chosen. It must be formatted by the same function as in
// `sizeChoices`, or no choice would be found again. A missing serie or an unknown text gives
// nothing.
std::optional<SizeTriple> sizeNamed(const SerieRow* serie, const std::string& text) {
    for (std::size_t index = 0; serie && index < serie->sizes.size(); ++index) {
        if (const SizeTriple size = serie->sizes[index].size; ser_sizeText(size) == text) {
            return ser_completeSize(serie->kind, serie->code, size);
        }
    }
    return std::nullopt;
}

// Only insulations of the same kind are offered, after the entry for none.
std::vector<DialogChoice> insulationChoices(SerieKind kind) {
    std::vector<DialogChoice> choices = {{kNoInsulation, "none"}};
    for (const InsulationRow& insulation : Catalogue::current().content().insulations) {
        if (insulation.kind == kind) {
            choices.push_back({std::to_string(insulation.id), insulation.name});
        }
    }
    return choices;
}

}  // namespace

int vyldlg_select_series_and_size(HWND /*parent*/, int systemType, vyldesignoptionstype& options) {
    const SerieKind kind = serieKindOf(systemType);
    std::string code = options.serieCode.str();
    std::string size = ser_sizeText(options.size);
    bool isLocked = (options.lockFlags & LockFlag::kSize) != 0;
    // Lets a stored serie or size that the catalogue does not have pass OK, as long as both are
    // left alone.
    const auto isAsItCame = [&] {
        return code == options.serieCode.str() && size == ser_sizeText(options.size);
    };
    const bool isChosen = select(__func__, "Serie and size", [&](DialogForm& form) {
        code = form.choice("serie", code, serieChoices(kind));
        // Looked up after the choice of serie, so the sizes on offer belong to the serie just
        // picked.
        const SerieRow* serie = ser_findSerie(kind, code);
        size = form.choice("size", size, sizeChoices(serie));
        isLocked = form.flag("sizeLocked", isLocked);
        if (!isAsItCame() && !sizeNamed(serie, size)) {
            form.refuseOk(code + " has no size " + size);
        }
    });
    if (!isChosen) {
        return SelectionCode::kCancelled;
    }
    if (!isAsItCame()) {
        // There is a size here, because the layout refuses OK for a changed pair without one. The
        // options are first written after the choice, which is why a cancel leaves them alone.
        options.size = *sizeNamed(ser_findSerie(kind, code), size);
        options.serieCode = code;
    }
    // Written even when serie and size stayed the same; the other lock bits are kept.
    options.lockFlags =
        isLocked ? options.lockFlags | LockFlag::kSize : options.lockFlags & ~LockFlag::kSize;
    return SelectionCode::kChosen;
}

int vyldlg_select_insu(HWND /*parent*/, int systemType, vyldesignoptionstype& options) {
    const SerieKind kind = serieKindOf(systemType);
    // A key without insulation selects the entry for none.
    const std::string present =
        options.serieKey.isInsulated() ? options.serieKey.id.str() : kNoInsulation;
    std::string chosen = present;
    if (!select(__func__, "Insulation", [&](DialogForm& form) {
            chosen = form.choice("insulation", chosen, insulationChoices(kind));
        })) {
        return SelectionCode::kCancelled;
    }
    // A stored key may name its insulation by something that is no number.
    options.serieSet = win::strictNumber<std::int16_t>(chosen).value_or(1);
    // An unchanged choice keeps the stored key, also one whose id is no number.
    if (chosen != present) {
        options.serieKey = ser_insulationKey(kind, options.serieSet, options.size);
        // The key spells none as an empty id: choosing "12" stores 12 and "12", while "0" stores 0
        // and an empty text. This comes after the new key, which would overwrite it.
        options.serieKey.id = options.serieSet != 0 ? chosen : "";
    }
    return SelectionCode::kChosen;
}
