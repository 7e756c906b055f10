#pragma once

#include "parts/part.h"
#include "platform/records/viewport_records.h"
#include "store/variable_store.h"

/// The smallest whole part: a store, and a cube round its position as body. Its stream is the part
/// base's block and then the store.
class TestPart : public ZIRNPart {
public:
    ACRX_DECLARE_MEMBERS(TestPart)

    static constexpr double kSide = 100;

    /// In the present host; lets drawings be opened that hold such parts.
    static void registerClass();

    TestPart() = default;
    explicit TestPart(char type, const AcGePoint3d& position = {});

    const QVar2* variableStore() const override { return &store; }
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

    void buildBodyModel(gm_model& model, const ModelView& view,
                        const za2optionstype& options) const override;
    /// Outlines and axis "by layer" on the part's layer.
    void fillDrawTraits(DrawTraitsTable& table) override;
    int presentationMode() const override { return ownPresentation; }

    void updateFromProductDatabase(LayerIdSet& /*done*/) override {}
    void updateProductVariable() override { updates += "variable "; }
    void updateProductRecord() override { updates += "record "; }
    void updateProductText() override { updates += "text "; }

    using ZIRNPart::legacyBlocks;
    bool keepsLegacyBlocks() const override { return partType() == PartType::kSegment; }

    QVar2 store;

    // None of these is filed.
    bool hasBody = true;
    int ownPresentation = Presentation::kDoubleLine;
    std::string updates;
    /// What each call of `buildBodyModel` was given.
    mutable std::vector<za2optionstype> bodiesBuilt;

protected:
    Acad::ErrorStatus writeFields(AcDbDwgFiler& filer, StreamLayout layout) const override;
};
