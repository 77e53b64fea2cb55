/*
 * Derives two lists from the capture rows: the rows in display order and the distinct capture
 * types.
 */
#include "data/tables/capture.h"

void VoskStaticDataCapture::Describe(engine::TypeBuilder<VoskStaticDataCapture>& type) {
    VoskStaticDataTable::Describe(type);
    type.Fields<&VoskStaticDataCapture::orderDataList, &VoskStaticDataCapture::captureTypeList>();
}

// orderDataList holds pointers into datalist, so it is rebuilt from scratch here and is valid only
// while datalist keeps its rows in place.
void VoskStaticDataCapture::BuildGroups(const VoskStaticDataCenter&) {
    orderDataList.clear();
    std::set<int32_t> types;
    for (const VoskStaticDataCaptureEle& row : datalist) {
        orderDataList.push_back(&row);
        types.insert(row.captureType);
    }
    std::stable_sort(orderDataList.begin(), orderDataList.end(),
                     [](const auto* a, const auto* b) { return a->captureOrder < b->captureOrder; });
    // The set yields each type once in ascending order: rows of types 3, 1, 3 give 1, 3.
    if (captureTypeList.empty()) captureTypeList.assign(types.begin(), types.end());  // unless it has a file
}
