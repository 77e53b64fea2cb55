#pragma once
// How each model is put together from skeleton, skins and attachments.

#include "data/schema/characters.h"

class VoskStaticDataAppearance : public voskStaticIDDataTable<VoskStaticDataAppearanceEle, std::string> {
    TARN_TYPE(VoskStaticDataAppearance, voskStaticDataTableBase, "VoskStaticDataAppearance")
  public:
    bool CheckSoundBank(std::string_view key, std::vector<std::string>& errors) const { return true; }
};
