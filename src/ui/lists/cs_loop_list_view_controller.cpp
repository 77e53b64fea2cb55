/*
 * Feeds a snapping list from a script table and shapes its items by their distance from the
 * middle. The list asks OnGetItemByIndex for items by an index that may be negative or beyond the
 * entries, and DataIndex maps it to an entry. The snap events go to the script through Tell and
 * also keep isOnSnapItemFinished, which tells ShowOnWheel whether the wheel is at rest. LateUpdate
 * applies the effects each frame, apart from an item that DoScaleTween is growing.
 */
#include "ui/lists/cs_loop_list_view_controller.h"

#include <cmath>

#include "audio/wwise_manager.h"
#include "engine/script/binder.h"
#include "engine/ui/animate.h"
#include "engine/ui/canvas.h"
#include "script/table_functions.h"

using engine::LoopListItem;
using engine::LoopListView;
using engine::Transform;
using engine::Vec3;

namespace {

void SetAlpha(const engine::SceneObject& object, float alpha) {
    if (auto* group = object.GetComponent<engine::CanvasGroup>()) group->SetAlpha(alpha);
}

}  // namespace

void CSLoopListViewCell::Describe(engine::TypeBuilder<CSLoopListViewCell>& type) {
    type.Fields<&CSLoopListViewCell::mScalCurent>();
}

void CSLoopListViewCell::DoScaleTween() {
    // A second call while the cell grows is ignored; isOpenTween falls back to false when the
    // tween completes.
    if (isOpenTween || !mScalCurent) return;
    isOpenTween = true;
    Transform* transform = mScalCurent->GetTransform();
    engine::Scale(*transform, Vec3(0.99f), 0.55f)
        .SetEase(engine::Ease::Linear)
        .OnComplete([self = engine::Ref(this)] {
            // The cell may be gone before the tween is done, hence the handle.
            if (self) self->isOpenTween = false;
        });
}

void CSLoopListViewController::Describe(engine::TypeBuilder<CSLoopListViewController>& type) {
    using T = CSLoopListViewController;
    type.Fields<&T::m_ListView, &T::listCell, &T::IsLoop, &T::NeedTweenScal, &T::NeedTweenQuaternion,
                &T::TweenScalNum, &T::CenterDistance>();
}

int CSLoopListViewController::DataIndex(int index, int count) {
    // The remainder of a negative number is zero or negative in C++, so the lower half shifts by
    // one before and after. With 5 entries, 7 gives 2, -1 gives 5 + 0 - 1 = 4, -5 gives 5 - 4 - 1
    // = 0 and -6 gives 4 again. The count must not be 0.
    return index >= 0 ? index % count : count + (index + 1) % count - 1;
}

// --- The list

void CSLoopListViewController::SetMaxLoopCount(int count) {
    const bool isLive = m_ListView && m_ListView->ItemCount() == -1;
    // The list may have met its end before.
    if (std::exchange(maxLoopCount, count) != count && isLive) m_ListView->SetItemCount(-1, false);
}

void CSLoopListViewController::InitListView() {
    using T = CSLoopListViewController;
    if (!m_ListView || !listCell) return engine::LogError("{0} needs a list and a cell", DisplayText());
    // Removed before they are added, so that a second InitListView doesn't make each event arrive
    // twice.
    for (auto [event, method] : {std::pair(&m_ListView->onSnapNearestChanged, &T::OnSnapNearestChanged),
                                 std::pair(&m_ListView->onSnapFinished, &T::OnSnapFinished),
                                 std::pair(&m_ListView->onItemRecycled, &T::OnItemRecycled)}) {
        event->Remove(this, method);
        event->Add(this, method);
    }
    // With -1 the list has no fixed number of items; without IsLoop its ends are where
    // OnGetItemByIndex returns null.
    m_ListView->Init(-1, {this, &T::OnGetItemByIndex});
}

template <class... Args>
void CSLoopListViewController::Tell(std::string_view function, const Args&... args) {
    CallGuarded([&] { CallTableFunction(luaController, function, args...); });
}

LoopListItem* CSLoopListViewController::OnGetItemByIndex(LoopListView& list, int index) {
    // The list stays empty until SetMaxLoopCount gives a positive count, which also keeps
    // DataIndex from dividing by 0.
    if (maxLoopCount <= 0 || !listCell) return nullptr;
    if (!IsLoop && (index < 0 || index >= maxLoopCount)) return nullptr;
    LoopListItem* item = list.NewItem(listCell->Owner()->name);
    if (!item) return nullptr;
    // Set before the script is told, so that UpdateCell can already read the cell's Index.
    if (auto* cell = item->GetComponent<CSLoopListViewCell>()) cell->SetValue(index);
    // The script gets the raw index as well as the entry counted from 1: with 5 entries, index -1
    // comes as -1 and 5.
    Tell("UpdateCell", item->Owner(), index, DataIndex(index, maxLoopCount) + 1);
    return item;
}

void CSLoopListViewController::OnSnapNearestChanged(LoopListView&, LoopListItem& item) {
    isOnSnapItemFinished = false;
    TarnGame::WwiseManager::Instance()->PostEvent("Play_ui_roller_tiny");
    Tell("UpdateSelectedIndex", item.Owner()->InstanceId(), item.Index());
}

void CSLoopListViewController::OnSnapFinished(LoopListView&, LoopListItem&) {
    isOnSnapItemFinished = true;
    Tell("OnListSnapFinished");
}

void CSLoopListViewController::OnItemRecycled(LoopListView&, LoopListItem& item) {
    // The count may have been set to 0 while items were still shown, and DataIndex can't take
    // that.
    if (maxLoopCount > 0) Tell("OnCellRecycled", item.Owner(), DataIndex(item.Index(), maxLoopCount) + 1);
}

void CSLoopListViewController::MoveListToTargetItem(int itemValue) {
    if (!m_ListView) return;
    // From the script's count to the list's: 1 becomes 0, and anything lower also means the first
    // entry.
    m_ListView->SetSnapTarget(std::max(itemValue, 1) - 1);
    m_ListView->FinishSnapAtOnce();
}

void CSLoopListViewController::SmoothMoveToTarget(int itemValue) {
    if (!m_ListView) return;
    m_ListView->MoveToItem(std::max(itemValue, 1) - 1);
    MoveListToTargetItem(itemValue);
}

// --- Effects

Vec3 CSLoopListViewController::GetPosi(float degrees) {
    const float angle = degrees * 0.017453292f;
    // A point on an ellipse that is 300 wide and 1400 high from its middle, shifted so that 0
    // degrees is the origin. 14 degrees give about (-72.6, 41.6).
    return {-300 * std::sin(angle), 1400 - 1400 * std::cos(angle), 0};
}

void CSLoopListViewController::LateUpdate() {
    if (!NeedTweenScal || !m_ListView) return;
    // Brings the snap distances up to date before they are read below.
    m_ListView->UpdateSnapData();
    for (int i = 0; i < m_ListView->ShownItemCount(); ++i) {
        const LoopListItem* item = m_ListView->ShownItem(i);
        auto* cell = item ? item->GetComponent<CSLoopListViewCell>() : nullptr;
        if (!cell || !cell->mScalCurent) continue;
        // Without a positive CenterDistance each item counts as being in the middle.
        const float share = CenterDistance > 0 ? item->SnapDistance() / CenterDistance : 0;
        // With the defaults, a distance of 350 gives a share of 0.5 and a size of 0.5. From 420 on
        // the size stays at 0.4.
        const float size = std::min(std::max(1 - std::fabs(share), TweenScalNum), 1.0f);
        if (NeedTweenQuaternion) {
            // A cell has just begun to grow; the items after it keep their looks until the next
            // frame.
            if (!ShowOnWheel(*cell, share, size)) return;
        } else {
            SetAlpha(*cell->mScalCurent, size);
            cell->mScalCurent->GetTransform()->SetLocalScale(Vec3(size));
        }
    }
}

bool CSLoopListViewController::ShowOnWheel(CSLoopListViewCell& cell, float share, float size) {
    Transform* transform = cell.mScalCurent->GetTransform();
    const auto place = [&] {
        transform->SetLocalEuler({0, 0, share * -14});
        // The item in the middle sits at -1 degree, about (5.2, 0.2), not quite at the origin.
        transform->SetLocalPosition(GetPosi(share * 15 - 1));
    };
    if (!isOnSnapItemFinished) size = TweenScalNum;  // while it turns, all are small
    // Growth starts when the wheel rests, the item is within 2% of CenterDistance from the middle
    // and its scale is still small from the turning. If TweenScalNum is 0.79 or more, turning
    // doesn't shrink it that far and the scale is set at once instead.
    if (isOnSnapItemFinished && !cell.isOpenTween && size > 0.98f && transform->LocalScale().x < 0.79f) {
        SetAlpha(*cell.mScalCurent, size);
        cell.DoScaleTween();
        place();
        return false;
    }
    // The tween owns the scale now. Writing size here would undo its steps.
    if (cell.isOpenTween) return true;
    SetAlpha(*cell.mScalCurent, size);
    transform->SetLocalScale(Vec3(size));
    place();
    return true;
}

void BindCSLoopListView(engine::script::Binder& binder) {
    using Cell = CSLoopListViewCell;
    binder.Class<Cell>()
        .Methods<&Cell::SetValue, &Cell::DoScaleTween>()
        .Property("Index", &Cell::Index)
        .Fields<&Cell::isOpenTween>();
    using T = CSLoopListViewController;
    binder.Class<T>()
        .Methods<&T::InitListView, &T::SetMaxLoopCount, &T::SetLuaController, &T::MoveListToTargetItem,
                 &T::SmoothMoveToTarget>()
        .TakesNil();
}
