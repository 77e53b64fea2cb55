/*
 * Moves scene objects according to SelectIndex and changes materials by level. InitLiefNum works
 * from level 19 on: it swaps the roles of the three slots and raises two of them. The two
 * OnValueChanged methods work from level 33 on and need both panels; each handles one direction of
 * scrolling.
 */
#include "ui/widgets/gene_obj_move.h"

#include <utility>

#include "engine/scene/template.h"
#include "engine/script/binder.h"
#include "engine/ui/animate.h"

using engine::Transform;
using engine::Vec3;

namespace {

constexpr int firstBandLevel = 19, bandLevels = 9;
constexpr float bandHeight = 1.98f;
constexpr int firstScrollingLevel = 33;
constexpr float panelHeight = 3.9f, lowest = -6.5f, highest = 0.5f;

// Puts a panel that has left the view on the other side of its neighbour.
template <class IsOut>
void Leapfrog(Transform& panel, const Transform& other, IsOut isOut, float way) {
    // The new height is counted from the neighbour's local position, so both panels need the same
    // parent space. With a way of 3.9, a panel at -6.6 whose neighbour is at -2.7 goes to 1.2.
    if (isOut(panel.LocalPosition().y)) panel.SetLocalPosition({0, other.LocalPosition().y + way, 0});
}

}  // namespace

void GeneObjMove::Describe(engine::TypeBuilder<GeneObjMove>& type) {
    using T = GeneObjMove;
    type.Fields<&T::Renderers, &T::tureMaterials, &T::MovePosi, &T::MovePosi2, &T::SelectIndex, &T::LeftObj,
                &T::CenterObj, &T::RightObj, &T::LiefNum>();
}

void GeneObjMove::Enabled() {
    LiefNum = 0;
    if (MovePosi) MovePosi->SetLocalPosition(engine::zero3);
}

void GeneObjMove::InitLiefNum() {
    if (SelectIndex < firstBandLevel || !LeftObj || !CenterObj || !RightObj) return;
    // Whole-number division gives nine levels to a band: 19 to 27 give 1, and 28 gives 2.
    LiefNum = (SelectIndex - firstBandLevel) / bandLevels + 1;
    // The roles rotate: the old centre becomes left, the old right becomes centre and the old left
    // becomes right. A further call rotates and raises them again, starting from where they then
    // stand.
    const Place left = std::exchange(LeftObj, CenterObj);
    CenterObj = std::exchange(RightObj, left);
    // The new left slot stays put and sets the base. If it is at height 0 and the band is 2, the
    // other two go to 3.96 and keep their x and z.
    const float height = LeftObj->Position().y + static_cast<float>(LiefNum) * bandHeight;
    for (const Place& slot : {CenterObj, RightObj}) {
        const Vec3 place = slot->Position();
        slot->SetPosition({place.x, height, place.z});
    }
}

void GeneObjMove::OnValueChangedUP() {
    if (SelectIndex < firstScrollingLevel || !MovePosi || !MovePosi2) return;
    const auto isOut = [](float y) { return y <= lowest; };
    // MovePosi2 goes first, so MovePosi is then measured against the place its neighbour has just
    // taken.
    Leapfrog(*MovePosi2, *MovePosi, isOut, panelHeight);
    Leapfrog(*MovePosi, *MovePosi2, isOut, panelHeight);
}

void GeneObjMove::OnValueChangedDown() {
    if (SelectIndex < firstScrollingLevel || !MovePosi || !MovePosi2) return;
    const auto isOut = [](float y) { return y >= highest; };
    // The mirror of the upward case: a panel at 0.6 whose neighbour is at -3.3 goes to -7.2.
    Leapfrog(*MovePosi2, *MovePosi, isOut, -panelHeight);
    Leapfrog(*MovePosi, *MovePosi2, isOut, -panelHeight);
}

void GeneObjMove::ObjDoLocalMoveWithOffset(float x, float y, float z, float duration) {
    if (MovePosi) engine::MoveLocalBy(*MovePosi, {x, y, z}, duration);
}

void GeneObjMove::ReplaceMaterials(int lv) {
    // `lv` is a count, so 3 changes indices 0 to 2. A larger count stops at the last renderer, and
    // zero or less changes nothing.
    const int count = std::min(lv, static_cast<int>(Renderers.size()));
    for (int i = 0; i < count; ++i) ReplaceMaterialsToTure(i);
}

void GeneObjMove::ReplaceMaterialsToTure(int index) {
    if (index < 0 || static_cast<size_t>(index) >= Renderers.size()) return;
    if (engine::Renderer* renderer = Renderers[static_cast<size_t>(index)].Get())
        renderer->SetSharedMaterials(tureMaterials);
}

void GeneObjMove::InitObj(int) {
    // The copy joins the parent of whichever slot is left at the time, and is switched on even if
    // that slot is hidden.
    if (LeftObj) engine::Instantiate(*LeftObj->Owner(), LeftObj->Owner()->Parent())->SetActive(true);
}

void BindGeneObjMove(engine::script::Binder& binder) {
    using T = GeneObjMove;
    binder.Class<T>()
        .Methods<&T::InitLiefNum, &T::OnValueChangedUP, &T::OnValueChangedDown, &T::ObjDoLocalMoveWithOffset,
                 &T::ReplaceMaterials, &T::ReplaceMaterialsToTure, &T::InitObj>();
}
