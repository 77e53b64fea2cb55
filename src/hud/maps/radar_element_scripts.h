/*
 * Declares a base that owns the Lua table of one mark, and two kinds of marks on top of it: one
 * follows an entity by its id, the other stands for a fixed point. A derived class only has to
 * name its script and give its kind as a number; starting the script and calling into it stay in
 * the base.
 */
#pragma once
// The scripts on the templates of the radar's marks. Controls and animations of the template call OnOpen and OnClose.

#include "ui/scripts/ui_lua_outlet.h"

class EntityProxy;

class RadarElementScript : public engine::Component {
    TARN_TYPE(RadarElementScript, engine::Component, "RadarElementScript")
  public:
    static void Describe(engine::TypeBuilder<RadarElementScript>& type);
    CachedComponents cachedComponets;

    virtual std::string UILuaPath() const = 0;
    bool CheckInitScript(bool showWarn);  // whether the script is there
    void OnOpen();
    void OnClose();

    // Can't move to the constructor: UILuaPath is still pure virtual there, and the call wouldn't
    // reach the derived class.
    void Created() override { CheckInitScript(false); }

  protected:
    virtual int Kind() const = 0;

  private:
    template <class... Args>
    void Call(std::string_view function, Args... args) const;

    // Empty until the script has started, which is also how the methods tell whether it has.
    engine::script::Table _luaTable;
};

// Of somebody.
class RadarMapElementController : public RadarElementScript {
    TARN_TYPE(RadarMapElementController, RadarElementScript, "RadarMapElementController")
  public:
    static void Describe(engine::TypeBuilder<RadarMapElementController>& type);
    // Counts on from -1, so Friend is 0 and Boss is 3. The script gets these numbers through Kind,
    // so a new value in between would shift the later ones.
    TARN_CLASS_ENUM(ShowType, int32_t, Invalid = -1, Friend, Enemy, Neutral, Boss)

    ShowType ElementType() const { return elementType; }
    // Doesn't tell the script, which learns of the new type with the next OnOpen.
    void SetElementType(ShowType type) { elementType = type; }
    uint32_t TargetUID() const { return targetUID; }
    void SetTargetUID(uint32_t uid);
    EntityProxy* TargetProxy() const;

    std::string UILuaPath() const override { return "Refactoring/UI/Main/RadarMap/RadarMapElementCtrl"; }

  private:
    int Kind() const override { return static_cast<int>(elementType); }

    ShowType elementType = ShowType::Invalid;
    uint32_t targetUID = 0;
};

// Of a point of the level.
class RadarMapStaticElementController : public RadarElementScript {
    TARN_TYPE(RadarMapStaticElementController, RadarElementScript, "RadarMapStaticElementController")
  public:
    static void Describe(engine::TypeBuilder<RadarMapStaticElementController>& type);
    // Numbered apart from ShowType: 0 is DeparturePoint here but Friend there.
    TARN_CLASS_ENUM(ElementType, int32_t, Invalid = -1, DeparturePoint)
    ElementType elementType = ElementType::Invalid;

    std::string UILuaPath() const override {
        return "Refactoring/UI/Main/RadarMap/RadarMapStaticElementCtrl";
    }

  private:
    int Kind() const override { return static_cast<int>(elementType); }
};
