#pragma once
// A window that is an event, so it can be created, stored and sent like one. It makes its own object from the row of
// the UI table that has its name, keeps it when it is closed, and never destroys it. The game's windows belong to
// UIManager instead.

#include "engine/scene/transform.h"
#include "messages/events/event.h"
#include "resources/asset_center.h"

class VoskStaticDataUIEle;

class tUIWindow : public CEvent {
  public:
    virtual void Init() = 0;
    virtual void Open();
    virtual void Close();  // one whose template is on its way still comes up
    virtual bool IsOpen() const { return mbOpen; }
    virtual void OnOpen() {}
    virtual void OnClose() {}

    static engine::Transform* Parent();  // the canvas of all windows; none before there is one
    static const VoskStaticDataUIEle* GetUIData(const std::string& name);
    static engine::Transform* GetRootByObjectName(const std::string& name);

    engine::SceneObject* PlaneObject() const { return mPlaneObject.Get(); }

  protected:
    std::string mName;  // from the deriving class

  private:
    void CreateObject();
    void TakeTemplate(const std::shared_ptr<engine::Asset>& asset);

    static inline engine::Ref<engine::Transform> parent;
    engine::Ref<engine::SceneObject> mPlaneObject;
    PoolRef<AssetRef> mAsset;
    bool mbOpen = false;
    bool mbOpening = false;  // its template is on its way
};

class LuaWindow : public tUIWindow {
  public:
    explicit LuaWindow(std::string name = {}) { mName = std::move(name); }
    void Init() override {}
};
