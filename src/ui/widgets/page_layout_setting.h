#pragma once
// Tab buttons and the pages that they open, one at a time.

#include "engine/script/handles.h"
#include "engine/ui/selectable.h"

class PageLayoutSetting : public engine::Component {
    TARN_TYPE(PageLayoutSetting, engine::Component, "PageLayoutSetting")
  public:
    static void Describe(engine::TypeBuilder<PageLayoutSetting>& type);
    using Table = engine::script::Table;
    using Function = engine::script::Function;

    // Each change is told by luafunc(table, index), counted from 0.
    void AddSwithPageListener(const Table& table, const Function& luafunc, int32_t initPageIdx);
    void SwitchToPage(int32_t idx, bool infirst, const Table& table, const Function& luafunc);
    int32_t GetCurPageIdx() const { return curPageIdx; }

    void Started() override;

  private:
    std::vector<engine::Ref<engine::Button>> tabs;
    std::vector<engine::Ref<engine::Transform>> pages;
    int32_t curPageIdx = 0;
};
