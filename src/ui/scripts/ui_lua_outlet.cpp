/*
 * Fills a script's table from the outlets on the controller's object, then adds the controller
 * itself and an event register of its own. Attaching works on the live window and may add
 * components to it. Preparing runs ahead of that and stores the components that the outlets name,
 * so that ValueOf can hand them over without a search. An outlet that was not prepared still
 * works, through a lookup by the name of its type.
 */
#include "ui/scripts/ui_lua_outlet.h"

#include "audio/ui_sound_register.h"
#include "engine/script/binder.h"
#include "script/table_functions.h"
#include "ui/scripts/lua_events_register.h"
#include "ui/widgets/ui_image_container.h"

using engine::SceneObject;

void CachedComponents::Describe(engine::TypeBuilder<CachedComponents>& type) {
    type.Fields<&CachedComponents::_cachedEventRegister, &CachedComponents::_cachedSoundRegister,
                &CachedComponents::_cachedUIImageContainer>();
}

void UILuaOutlet::OutletInfo::Describe(engine::TypeBuilder<OutletInfo>& type) {
    type.Name("UILuaOutlet.OutletInfo");
    type.Fields<&OutletInfo::Name, &OutletInfo::ComponentType, &OutletInfo::Object,
                &OutletInfo::preCachedImage, &OutletInfo::preCachedText, &OutletInfo::preCachedTransform,
                &OutletInfo::precachedButton>();
}

void UILuaOutlet::Describe(engine::TypeBuilder<UILuaOutlet>& type) {
    type.Fields<&UILuaOutlet::OutletInfos, &UILuaOutlet::cachedComponets>();
}

namespace {

// Anything but a scene object is handed over as it is, null included. For a scene object a
// prepared component comes first, then a lookup by ComponentType; an empty type or a missing
// component gives the object.
engine::Object* ValueOf(const UILuaOutlet::OutletInfo& outlet) {
    engine::Object* target = outlet.Object.Get();
    const auto* object = engine::As<SceneObject>(target);
    if (!object) return target;
    if (outlet.preCachedText) return outlet.preCachedText.Get();
    if (outlet.preCachedImage) return outlet.preCachedImage.Get();
    if (outlet.precachedButton) return outlet.precachedButton.Get();
    engine::Component* component =
        outlet.ComponentType.empty() ? nullptr : object->GetComponent(outlet.ComponentType);
    return component ? component : target;
}

// The prepared one, else the nearest upwards from the controller's object, which may still be inactive.
template <class T>
T* Nearest(const engine::Ref<T>& prepared, const SceneObject& object) {
    return prepared ? prepared.Get() : object.GetComponentInParent<T>(true);
}

}  // namespace

void UILuaOutlet::AttachToLuaTable(const Table& table, engine::Component* controller,
                                   const CachedComponents* cache) {
    // The controller must be there and sit on an object, as neither is checked.
    SceneObject& object = *controller->Owner();
    if (const auto* own = object.GetComponent<UILuaOutlet>()) {
        // Of two outlets with one name the later wins, and the two fields set below replace
        // outlets of the same name.
        for (const OutletInfo& outlet : own->OutletInfos) table.Set(outlet.Name, ValueOf(outlet));
    }
    table.Set("Controller", controller);
    // No cache counts as an empty one, so the lines below only have to deal with empty references.
    const CachedComponents none, &prepared = cache ? *cache : none;
    // Always one of its own: that of the window around a cell keeps what the window listens to.
    LuaEventsRegister* events = prepared._cachedEventRegister.Get();
    if (!events || !events->Owner()->IsBelow(&object)) events = object.GetComponent<LuaEventsRegister>();
    if (!events) events = object.AddComponent<LuaEventsRegister>();
    // Attaching again would otherwise leave the old listeners beside the new ones. So a script may
    // register only after this, from "OnInit" on.
    events->RemoveAllEvents();
    events->SetSoundRegister(Nearest(prepared._cachedSoundRegister, object));
    table.Set("uiEventRegister", events);
    if (!Nearest(prepared._cachedUIImageContainer, object)) object.AddComponent<UIImageContainer>();
}

void UILuaOutlet::AttachToLuaTableAndInit(const Table& table, engine::Component* controller,
                                          const CachedComponents* cache) {
    // The table has to be complete first, since "OnInit" may already use its fields.
    AttachToLuaTable(table, controller, cache);
    CallTableFunction(table, "OnInit", controller);
}

void UILuaOutlet::PreCacheSpecificUI() {
    for (OutletInfo& outlet : OutletInfos) {
        // Cleared before the type is looked at: an outlet changed from "Text" to "Image" would
        // otherwise still give its old text, which ValueOf asks for first.
        outlet.preCachedImage = nullptr;
        outlet.preCachedText = nullptr;
        outlet.preCachedTransform = nullptr;
        outlet.precachedButton = nullptr;
        const auto* object = engine::As<SceneObject>(outlet.Object.Get());
        if (!object) {
            LogMgr::LogErrorFormat("The outlet {0} of {1} has no object", outlet.Name, Owner()->name);
            continue;
        }
        if (outlet.ComponentType == "Image") outlet.preCachedImage = object->GetComponent<engine::Image>();
        if (outlet.ComponentType == "Text") outlet.preCachedText = object->GetComponent<engine::Text>();
        if (outlet.ComponentType == "RectTransform") outlet.preCachedTransform = engine::RectOf(object);
        if (outlet.ComponentType == "Button") outlet.precachedButton = object->GetComponent<engine::Button>();
    }
}

void BindUILuaOutlet(engine::script::Binder& binder) {
    using T = UILuaOutlet;
    binder.Class<T>()
        .Method<&T::AttachToLuaTable>(nullptr)
        .Method<&T::AttachToLuaTableAndInit>(nullptr)
        .Methods<&T::PreCacheSpecificUI>();
}
