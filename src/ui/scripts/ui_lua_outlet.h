#pragma once
// Gives a window's script the parts of the window that it works with: who makes the window names them in a
// UILuaOutlet on its object, and they become fields of the script's table. Beside them stand "Controller" and
// "uiEventRegister", through which the script listens to buttons and the like.

#include "engine/script/handles.h"
#include "engine/ui/image.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text.h"

class LuaEventsRegister;
class UIImageContainer;
class UISoundRegister;

// What attaching needs, set ahead of time so that nothing has to be searched.
struct CachedComponents {
    static void Describe(engine::TypeBuilder<CachedComponents>& type);
    engine::Ref<LuaEventsRegister> _cachedEventRegister;
    engine::Ref<UISoundRegister> _cachedSoundRegister;
    engine::Ref<UIImageContainer> _cachedUIImageContainer;
};

class UILuaOutlet : public engine::Component {
    TARN_TYPE(UILuaOutlet, engine::Component, "UILuaOutlet")
  public:
    static void Describe(engine::TypeBuilder<UILuaOutlet>& type);
    using Table = engine::script::Table;

    struct OutletInfo {
        static void Describe(engine::TypeBuilder<OutletInfo>& type);
        std::string Name;           // the field of the table
        std::string ComponentType;  // of the object; without such a component it is the object itself
        engine::Ref<engine::Object> Object;
        engine::Ref<engine::Image> preCachedImage;
        engine::Ref<engine::Text> preCachedText;
        engine::Ref<engine::RectTransform> preCachedTransform;
        engine::Ref<engine::Button> precachedButton;
    };
    std::vector<OutletInfo> OutletInfos;
    CachedComponents cachedComponets;

    static void AttachToLuaTable(const Table& table, engine::Component* controller,
                                 const CachedComponents* cache);
    // And calls the table's "OnInit" with the controller.
    static void AttachToLuaTableAndInit(const Table& table, engine::Component* controller,
                                        const CachedComponents* cache);
    // For whoever prepares windows: fills the references that follow from ComponentType.
    void PreCacheSpecificUI();
};
