#pragma once
// Both build parts of a window from templates and have the window's script fill each of them.

#include "engine/scene/template.h"
#include "engine/script/handles.h"

struct DataNpcRelationLineEle;
class NpcRelationLineNpcNode;

// As many children as are asked for, each time anew: func(table, child's transform, number from 0).
class UIViewChildCreator : public engine::Component {
    TARN_TYPE(UIViewChildCreator, engine::Component, "UIViewChildCreator")
  public:
    static void Describe(engine::TypeBuilder<UIViewChildCreator>& type);

    std::shared_ptr<engine::Template> childPrefab;
    static constexpr int mostChildren = 1000;
    void CreateViewChild(int count, const engine::script::Table& table, const engine::script::Function& func);

  private:
    int builds_ = 0;  // the script may begin the next one while it fills a child
};

// Draws a relation line of the design tables: layers of one or two NPCs, and between them lines that run straight, fork
// or join. What it has built it keeps for the next drawing.
class UIViewNpcRelationLineCreator : public engine::Component {
    TARN_TYPE(UIViewNpcRelationLineCreator, engine::Component, "UIViewNpcRelationLineCreator")
  public:
    static void Describe(engine::TypeBuilder<UIViewNpcRelationLineCreator>& type);
    using Prefab = std::shared_ptr<engine::Template>;
    using Parts = std::vector<engine::Ref<engine::SceneObject>>;

    Prefab npcLayerPrefab, npcNodePrefab;
    Prefab npcLineLayerPrefab;
    Prefab npcLinePrefab;  // with a child "Line" as long as the line is
    engine::Ref<engine::Transform> lineViews;
    Parts npcLayers, npcLineLayers, npcNodes, lineNodes;
    float rotateAngle = 30;            // of lines that fork or join
    float width1 = 110, width2 = 150;  // of straight and of slanted lines

    // For each NPC func(table, node, layer from 0, place, line, other line): place 0 is alone in its layer, 1 and 2 stand
    // side by side.
    void CreateView(int lineIdx, const engine::script::Table& table, const engine::script::Function& func);
    void Reset();  // hides everything

  private:
    struct Drawn {
        engine::SceneObject *first = nullptr, *second = nullptr, *line1 = nullptr, *line2 = nullptr;
    };

    void ShowLayers(int count);
    bool HasLayer(int layer) const;
    Drawn DrawLayer(const DataNpcRelationLineEle& line, size_t at, size_t layer);
    engine::SceneObject* TakeNode(engine::SceneObject& layer, int place);
    engine::SceneObject* TakeLine(engine::SceneObject& layer, int seat, const NpcRelationLineNpcNode& node,
                                  const NpcRelationLineNpcNode& next);

    int drawings_ = 0;  // the script may begin the next one while it fills a part
    struct {
        size_t nodes = 0, lines = 0;
    } used_;  // by this drawing, of those that are kept
};
