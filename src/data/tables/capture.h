#pragma once
// The souls that can be captured, and the order in which the windows show them.

#include "data/schema/characters.h"

class VoskStaticDataCapture : public voskStaticIDDataTable<VoskStaticDataCaptureEle, int32_t> {
    TARN_TYPE(VoskStaticDataCapture, voskStaticDataTableBase, "VoskStaticDataCapture")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataCapture>& type);
    void BuildGroups(const VoskStaticDataCenter& center) override;

    std::vector<const VoskStaticDataCaptureEle*> orderDataList;
    std::vector<int32_t> captureTypeList;
};
