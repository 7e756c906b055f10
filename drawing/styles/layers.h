#pragma once

// The layers of the working database.

#include "platform/host/database/object_id.h"
#include "platform/host/error_status.h"
#include "platform/libraries/util/strings.h"

#include <list>
#include <set>

class AcDbEntity;
struct vyllayerinfotype;

/// Where an entity goes whose style record names no layer.
inline constexpr std::u16string_view kDefaultLayerName = u"ZIRN_0";

/// The id is null unless the answer is `eOk`. The empty name is `eKeyNotFound`.
Acad::ErrorStatus getLayerId(std::u16string_view name, AcDbObjectId& id);

/// Whether the layer can be opened and is neither off nor frozen.
bool isLayerShown(AcDbObjectId layer);
/// Whether the layer can be opened and is neither locked, off nor frozen.
bool isLayerEditable(AcDbObjectId layer);

Acad::ErrorStatus unlockLayer(std::u16string_view name);

// These three leave a layer that exists as it is; `getLayerId` tells whether they have made one.

/// White and continuous.
void addLayer(std::u16string_view name);
/// Yellow and continuous. A purged layer of that name comes back: where this runs unasked, a second
/// one would stay beside it when U takes the PURGE back.
void createLayerIfMissing(std::u16string_view name);
/// See `applyLayerStyle`.
void addStyledLayer(std::u16string_view name, int colorIndex, std::u16string_view linetype,
                    int lineWeight);

/// An unknown linetype becomes continuous. The catalogue's codes for "as the system" and "as the
/// serie" mean nothing on a layer: such a colour becomes white, such a lineweight the default.
void applyLayerStyle(AcDbObjectId layer, int colorIndex, std::u16string_view linetype,
                     int lineWeight);

/// Keeps a layer unlocked for a scope.
class LayerUnlockGuard {
public:
    /// The layer of an entity that is open for read.
    explicit LayerUnlockGuard(const AcDbEntity* entity);
    explicit LayerUnlockGuard(AcDbObjectId layer);
    ~LayerUnlockGuard();
    LayerUnlockGuard(const LayerUnlockGuard&) = delete;
    LayerUnlockGuard& operator=(const LayerUnlockGuard&) = delete;

    /// False when there is no such layer, or it cannot be written to.
    explicit operator bool() const { return succeeded_; }

private:
    AcDbObjectId unlocked_;
    bool succeeded_ = false;
};

/// Keeps all layers of the working drawing unlocked for a scope.
class UnlockedLayers {
public:
    UnlockedLayers();

private:
    std::list<LayerUnlockGuard> guards_;
};

/// The five layers that a style record names.
namespace LayerKind {
constexpr int kMain = 0;  ///< The entity's own.
constexpr int kSingleLine = 1;
constexpr int kDoubleLine = 2;
constexpr int kSolid = 3;
constexpr int kInsulation = 4;
}  // namespace LayerKind

/// Empty where the record has no such layer. The main layer always has a name, and with
/// `forceDefault` it is `kDefaultLayerName`.
ustr layerNameOfKind(const vyllayerinfotype& record, int kind, bool forceDefault = false);

/// Finds the layer of a kind, or makes it in the record's style; `id` is null when there is none.
/// The main layer needs an entity, open for write, and puts it there. It answers false, with the
/// id set, for a layer that was there and is locked, off or frozen.
bool ensureLayer(const vyllayerinfotype& record, int kind, bool forceDefault, AcDbEntity* entity,
                 AcDbObjectId& id);

/// The layers that one run over many parts has dealt with.
using LayerIdSet = std::set<AcDbObjectId>;

inline bool idSetLacks(const LayerIdSet& done, AcDbObjectId id) {
    return !done.contains(id);
}

inline void idSetInsert(LayerIdSet& done, AcDbObjectId id) {
    done.insert(id);
}

/// Makes the layer of a kind, or gives it the record's style unless that is `done` already.
void updateKindLayer(const vyllayerinfotype& record, int kind, AcDbObjectId& id, LayerIdSet& done);
