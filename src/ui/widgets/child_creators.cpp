/*
 * Builds parts of a window from templates and calls a script function for the parts it has built.
 * UIViewChildCreator destroys the old children and makes new ones, while
 * UIViewNpcRelationLineCreator hides its old parts and takes them up again through TakePart. In
 * both, the script may start another build or destroy the component from inside the call. Each run
 * therefore keeps its own number and a Ref to the component, and goes on only while the Ref holds
 * and the number is still the latest.
 */
#include "ui/widgets/child_creators.h"

#include "core/log.h"
#include "data/game_data.h"
#include "data/tables/npc_relation_line.h"
#include "engine/base/console.h"
#include "engine/script/binder.h"
#include "engine/ui/layout.h"

using engine::SceneObject;

// --- UIViewChildCreator

void UIViewChildCreator::Describe(engine::TypeBuilder<UIViewChildCreator>& type) {
    type.Fields<&UIViewChildCreator::childPrefab>();
}

void UIViewChildCreator::CreateViewChild(int count, const engine::script::Table& table,
                                         const engine::script::Function& func) {
    const int build = ++builds_;
    const auto children = Owner()->Children();
    // A copy, because DestroyNow may change the child list while the loop runs.
    const std::vector<SceneObject*> before(children.begin(), children.end());
    for (SceneObject* child : before) child->DestroyNow();
    // Checked after the old children are gone, so a call with a count of 0 still empties the view.
    if (!table || !func || count < 1) {
        LogMgr::LogError("CreateView is effect !!");
        return;
    }
    if (!childPrefab) return engine::LogError("{0} has no template for its children", DisplayText());
    if (count > mostChildren)
        engine::LogError("{0} makes {1} children, not {2}", DisplayText(), mostChildren, count);
    const engine::Ref<UIViewChildCreator> self = this;
    // Holds the template for the whole loop, even if the script replaces childPrefab or destroys
    // this component.
    const auto prefab = childPrefab;
    // The order of the conditions matters: builds_ may be read only once self is known to be
    // alive. A count of 1500 is logged and makes 1000 children, numbered 0 to 999.
    for (int i = 0; i < std::min(count, mostChildren) && self && build == builds_; ++i) {
        const SceneObject* child = prefab->Instantiate(Owner());
        CallGuarded([&] { func.Call(table, child->GetTransform(), i); });
    }
}

// --- UIViewNpcRelationLineCreator

namespace {

// The next part that this drawing hasn't used yet, or a new one.
SceneObject* TakePart(UIViewNpcRelationLineCreator::Parts& parts, size_t& used,
                      const engine::Template& prefab, SceneObject& parent, bool activatesNew) {
    const size_t place = used++;
    // Three cases: a living part is reused, an entry whose part has been destroyed gets a new one
    // in the same place, and beyond the end the list grows. With two kept parts the third request
    // has place 2 and appends.
    if (place < parts.size() && parts[place]) {
        // Reset has hidden it, and in the last drawing it may have belonged to another layer.
        parts[place]->SetActive(true);
        parts[place]->SetParent(&parent);
        return parts[place].Get();
    }
    SceneObject* made = prefab.Instantiate(&parent);
    if (activatesNew) made->SetActive(true);
    if (place < parts.size()) {
        parts[place] = made;
    } else {
        parts.emplace_back(made);
    }
    return made;
}

}  // namespace

void UIViewNpcRelationLineCreator::Describe(engine::TypeBuilder<UIViewNpcRelationLineCreator>& type) {
    using T = UIViewNpcRelationLineCreator;
    type.Fields<&T::npcLayerPrefab, &T::npcNodePrefab, &T::npcLineLayerPrefab, &T::npcLinePrefab,
                &T::lineViews, &T::rotateAngle, &T::width1, &T::width2>();
    type.Fields<&T::npcLayers, &T::npcLineLayers, &T::npcNodes, &T::lineNodes>(engine::fieldRuntime |
                                                                               engine::fieldReadOnly);
}

// Hides without destroying or forgetting, so that TakePart finds the parts again.
void UIViewNpcRelationLineCreator::Reset() {
    for (const Parts* parts : {&lineNodes, &npcLineLayers, &npcNodes, &npcLayers}) {
        for (const auto& part : *parts) {
            if (part) part->SetActive(false);
        }
    }
}

void UIViewNpcRelationLineCreator::CreateView(int lineIdx, const engine::script::Table& table,
                                              const engine::script::Function& func) {
    const VoskStaticDataCenter* center = game::Data();
    if (!center || !center->npcRelationLineTable) {
        LogMgr::LogError("StaticDataCenter do not find VoskStaticDataNpcRelationLine !!");
        return;
    }
    const auto* line = center->npcRelationLineTable->GetNpcRelationLineDataByIndex(lineIdx);
    if (!line) {
        LogMgr::LogError("VoskStaticDataNpcRelationLine find Index is error ! " + std::to_string(lineIdx));
        return;
    }
    if (!lineViews) return;
    // The lookups above come first, so an unknown index leaves the previous drawing on view.
    const int drawing = ++drawings_;
    Reset();
    ShowLayers(line->nodeCount);
    if (!npcNodePrefab || !npcLinePrefab)
        return engine::LogError("{0} lacks the template of a node or a line", DisplayText());
    const engine::Ref<UIViewNpcRelationLineCreator> self = this;
    // Starts handing out kept nodes and lines from the first again; without it each drawing would
    // only add new ones.
    used_ = {};
    for (int idx = 0; idx < line->nodeCount; ++idx) {
        const auto at = static_cast<size_t>(idx);
        // nodeIndex counts from 1, so 3 means layer 2. If the row has fewer entries than
        // nodeCount, idx stands in for the message below.
        const int layer = at < line->npcNodes.size() ? line->npcNodes[at]->nodeIndex - 1 : idx;
        // The comparison with nodeCount is needed besides HasLayer: after a drawing of five
        // layers, one of three still keeps layers 3 and 4, but hidden.
        if (at >= line->npcNodes.size() || layer >= line->nodeCount || !HasLayer(layer)) {
            LogMgr::LogError("do not find layer for :" + std::to_string(layer));
            return;
        }
        const Drawn drawn = DrawLayer(*line, at, static_cast<size_t>(layer));
        const auto fill = [&](SceneObject* node, int side, SceneObject* line1, SceneObject* line2) {
            if (!self || drawing != drawings_) return;  // the script has ended or begun anew what it fills
            CallGuarded([&] { func.Call(table, node, idx, side, line1, line2); });
        };
        // A lone NPC gets both lines in one call; of a pair, the first gets line1 and the second
        // line2.
        if (drawn.first && !drawn.second) fill(drawn.first, 0, drawn.line1, drawn.line2);
        if (drawn.first && drawn.second) {
            fill(drawn.first, 1, drawn.line1, nullptr);
            fill(drawn.second, 2, nullptr, drawn.line2);
        }
        // The script has just run, so the templates that DrawLayer dereferences are checked again
        // as well.
        if (!self || drawing != drawings_ || !npcNodePrefab || !npcLinePrefab) return;
    }
}

bool UIViewNpcRelationLineCreator::HasLayer(int layer) const {
    const auto place = static_cast<size_t>(layer);
    // A nodeIndex of 0 arrives here as -1 and must fail before the converted place is used.
    return layer >= 0 && place < npcLayers.size() && npcLayers[place] && npcLineLayers[place];
}

// Its nodes, and the lines from them to the next layer.
UIViewNpcRelationLineCreator::Drawn UIViewNpcRelationLineCreator::DrawLayer(
    const DataNpcRelationLineEle& line, size_t at, size_t layer) {
    const NpcRelationLineNpcNode& node = *line.npcNodes[at];
    Drawn drawn;
    if (node.npcId1) drawn.first = TakeNode(*npcLayers[layer], 1);
    if (node.npcId2) drawn.second = TakeNode(*npcLayers[layer], 2);
    // The last layer has nothing to lead to. This also guards the access to the next entry: with
    // three entries, at = 2 returns here.
    if (at + 1 >= line.npcNodes.size() || static_cast<int>(at) + 1 >= line.nodeCount) return drawn;
    const NpcRelationLineNpcNode& next = *line.npcNodes[at + 1];
    if (node.questStoryId1) drawn.line1 = TakeLine(*npcLineLayers[layer], 1, node, next);
    if (node.questStoryId2) drawn.line2 = TakeLine(*npcLineLayers[layer], -1, node, next);
    return drawn;
}

// Relies on CreateView having checked lineViews. NPC layers and line layers grow together, so one
// index serves both lists.
void UIViewNpcRelationLineCreator::ShowLayers(int count) {
    if (!npcLayerPrefab || !npcLineLayerPrefab) return;
    size_t usedLayers = 0, usedLineLayers = 0;
    for (int i = 0; i < count; ++i) {
        TakePart(npcLayers, usedLayers, *npcLayerPrefab, *Owner(), true);
        TakePart(npcLineLayers, usedLineLayers, *npcLineLayerPrefab, *lineViews->Owner(), true);
    }
}

SceneObject* UIViewNpcRelationLineCreator::TakeNode(SceneObject& layer, int place) {
    SceneObject* node = TakePart(npcNodes, used_.nodes, *npcNodePrefab, layer, true);
    // Parts are reused in any order, so the position in the layer is set each time: place 1 at the
    // front, the other at the end.
    place == 1 ? node->SetSiblingIndex(0) : node->SetAsLastSibling();
    return node;
}

SceneObject* UIViewNpcRelationLineCreator::TakeLine(SceneObject& layer, int seat,
                                                    const NpcRelationLineNpcNode& node,
                                                    const NpcRelationLineNpcNode& next) {
    SceneObject* piece = TakePart(lineNodes, used_.lines, *npcLinePrefab, layer, false);
    piece->name = "0" + std::to_string(seat);
    const bool isAlone = node.npcId1 && !node.npcId2, isPair = node.npcId1 && node.npcId2;
    const bool forks = isAlone && node.questStoryId1 && node.questStoryId2;
    const bool joins = isPair && next.npcId1 && !next.npcId2;
    // With rotateAngle 30 a fork turns seat 1 by 30 and seat -1 by -30 degrees; a join swaps the
    // signs, so the two lines run together. From pair to pair, or from one to one, the angle is 0.
    const float angle = static_cast<float>(seat) * (forks ? rotateAngle : joins ? -rotateAngle : 0);
    auto* element = piece->GetComponent<engine::LayoutElement>();
    // The lines of a lone NPC leave the layout so that both can sit on the middle of the layer,
    // where the anchors below put them. A reused piece may come from a pair, so the flag is set
    // both ways.
    if (element && node.npcId1) element->SetIgnoreLayout(isAlone);
    if (engine::RectTransform* drawn = engine::RectOf(piece->Find("Line")))
        drawn->SetSize(0, angle != 0 ? width2 : width1);
    if (engine::RectTransform* rect = engine::RectOf(piece)) {
        rect->SetAnchors(engine::Vec2(0.5f), engine::Vec2(0.5f));
        rect->SetAnchoredPosition({0, 0});
    }
    piece->GetTransform()->SetLocalEuler({0, 0, angle});
    seat == 1 ? piece->SetSiblingIndex(0) : piece->SetAsLastSibling();
    return piece;
}

void BindChildCreators(engine::script::Binder& binder) {
    using T = UIViewNpcRelationLineCreator;
    binder.Class<UIViewChildCreator>().Methods<&UIViewChildCreator::CreateViewChild>().TakesNil();
    binder.Class<T>().Methods<&T::CreateView, &T::Reset>().TakesNil();
}
