/*
 * Connects tab buttons with pages by their place in two lists. AddSwithPageListener hooks up the
 * buttons and opens the first page; later a press plays a short animation on the tab and then
 * calls SwitchToPage, which shows one page, hides the others and tells the script.
 */
#include "ui/widgets/page_layout_setting.h"

#include <algorithm>

#include "core/log.h"
#include "engine/script/binder.h"
#include "engine/ui/animate.h"
#include "engine/ui/canvas.h"

using engine::Tween;
using engine::Vec3;

void PageLayoutSetting::Describe(engine::TypeBuilder<PageLayoutSetting>& type) {
    using T = PageLayoutSetting;
    type.Fields<&T::tabs, &T::pages, &T::curPageIdx>();
}

void PageLayoutSetting::Started() {
    const auto isShort = [this](const auto& list) { return static_cast<int64_t>(list.size()) < curPageIdx; };
    if (isShort(tabs) || isShort(pages) || tabs.size() != pages.size())
        LogMgr::ErrorParam(LogMgr::UI, "PageLayoutSetting Error: tabs and pages ");
    curPageIdx = std::max(curPageIdx, 0);
}

namespace {

// Grows the tab to 1.2 and back in 0.1 seconds each, and calls done only after both, so a page
// opens about 0.2 seconds after the press. A running animation is ended first, so that two do not
// pull at the same scale.
void Swell(engine::Button& tab, std::function<void()> done) {
    constexpr float seconds = 0.1f, swollen = 1.2f;
    engine::Transform* shown = tab.GetTransform();
    const auto scaleTo = [shown](float scale) { return engine::Scale(*shown, Vec3(scale), seconds); };
    Tween::Kill(shown);
    scaleTo(swollen).OnComplete([scaleTo, done = std::move(done)] { scaleTo(1).OnComplete(done); });
}

// A page with a CanvasGroup stays active while hidden: it turns transparent, lets touches through
// and moves away in depth. Other pages are switched on and off.
void ShowPage(engine::Transform& page, bool isShown) {
    auto* group = page.GetComponent<engine::CanvasGroup>();
    if (!group) {
        page.Owner()->SetActive(isShown);
        return;
    }
    group->SetAlpha(isShown ? 1.0f : 0.0f);
    group->blocksRaycasts = isShown;
    group->SetInteractable(isShown);
    const Vec3 place = page.Position();
    page.SetPosition({place.x, place.y, isShown ? 0 : engine::Canvas::outOfSight});
}

}  // namespace

void PageLayoutSetting::AddSwithPageListener(const Table& table, const Function& luafunc,
                                             int32_t initPageIdx) {
    for (size_t i = 0; i < tabs.size(); ++i) {
        engine::Button* tab = tabs[i].Get();
        if (!tab) continue;
        // Held as a Ref and checked at the call, since the component may be gone when the
        // animation ends.
        const auto open = [self = engine::Ref<PageLayoutSetting>(this), i, table, luafunc] {
            if (self) self->SwitchToPage(static_cast<int32_t>(i), false, table, luafunc);
        };
        tab->onClick.Add({this, [tab, open] { Swell(*tab, open); }});
    }
    SwitchToPage(initPageIdx, true, table, luafunc);
}

void PageLayoutSetting::SwitchToPage(int32_t idx, bool infirst, const Table& table, const Function& luafunc) {
    // The first call must go through even if the page is already the current one, as with page 0
    // at the start; otherwise no page would be set up.
    if (idx == curPageIdx && !infirst) return;
    // Stored before the script is called, so that GetCurPageIdx already gives the new page there.
    curPageIdx = idx;
    for (size_t i = 0; i < std::min(tabs.size(), pages.size()); ++i) {
        const bool isCurrent = static_cast<int64_t>(i) == idx;
        if (pages[i]) ShowPage(*pages[i], isCurrent);
        engine::SceneObject* mark = tabs[i] ? tabs[i]->Owner()->Find("Image") : nullptr;
        if (mark) mark->SetActive(isCurrent);
    }
    if (table && luafunc) luafunc.Call(table, idx);
}

void BindPageLayoutSetting(engine::script::Binder& binder) {
    using T = PageLayoutSetting;
    binder.Class<T>().Methods<&T::AddSwithPageListener, &T::SwitchToPage, &T::GetCurPageIdx>().TakesNil();
}
