/*
 * Defines the notice that the facade passes around, as an interface and its one implementation
 * here, together with the names that notices go by. A sender makes a Message with a name and, if
 * needed, a body of any copyable type; a receiver tells notices apart by Name() and must know
 * which type to cast the body to. BodyText and ToString turn the content into text.
 */
#pragma once
// What the facade sends: a notice with a name, and with a body where there is more to say.

#include <any>
#include <string>
#include <string_view>

class IMessage {
  public:
    virtual ~IMessage() = default;
    // The getters return references into the message, so what they give must not be kept longer
    // than the message itself.
    virtual const std::string& Name() const = 0;
    virtual const std::any& Body() const = 0;  // texts are a std::string
    virtual void SetBody(std::any body) = 0;
    virtual const std::string& Type() const = 0;
    virtual void SetType(std::string type) = 0;
    virtual std::string ToString() const = 0;
};

class Message final : public IMessage {
  public:
    // A bare literal passed as body is stored as a const char*, not as a std::string: with
    // Message("UpdateMessage", "x") an any_cast to std::string fails. Wrap the text in std::string
    // first. Name and type are copied, so their views need to live only for the call.
    explicit Message(std::string_view name, std::any body = {}, std::string_view type = {})
        : m_name(name), m_type(type), m_body(std::move(body)) {}

    const std::string& Name() const override { return m_name; }
    // Not part of IMessage: a receiver that holds the interface can change body and type, but not
    // the name.
    void SetName(std::string_view name) { m_name = name; }
    const std::any& Body() const override { return m_body; }
    void SetBody(std::any body) override { m_body = std::move(body); }
    const std::string& Type() const override { return m_type; }
    void SetType(std::string type) override { m_type = std::move(type); }
    std::string ToString() const override;

  private:
    std::string m_name, m_type;
    std::any m_body;
};

// The body as a text; "null" when there is none.
std::string BodyText(const std::any& body);

// Names are compared by their text, so two constants with the same text would be the same notice.
struct NotiConst {
    static constexpr std::string_view START_UP = "StartUp";
    static constexpr std::string_view DISPATCH_MESSAGE = "DispatchMessage";
    static constexpr std::string_view UPDATE_MESSAGE = "UpdateMessage";  // body: what start-up is at
    static constexpr std::string_view UPDATE_EXTRACT = "UpdateExtract";
    static constexpr std::string_view UPDATE_DOWNLOAD = "UpdateDownload";
    static constexpr std::string_view UPDATE_PROGRESS = "UpdateProgress";
    static constexpr std::string_view SOUND_MESSAGE = "SoundMessage";
};

struct GameNoticeDef {
    static constexpr std::string_view LOCAL_RES_DONE_MESSAGE = "LocalResDone";
    static constexpr std::string_view STATIC_DATA_DONE_MESSAGE = "StaticDataDone";
    static constexpr std::string_view GAMEZONE_SELECTED_MESSAGE = "GameZoneSelected";
    static constexpr std::string_view REMOTE_RES_DONE_MESSAGE = "RemoteResDone";
    static constexpr std::string_view LEAVE_SCENE_MESSAGE = "LeaveScene";
    static constexpr std::string_view SCENE_START_LOADING = "SceneStartLoading";
    static constexpr std::string_view SCENE_LOADED = "SceneLoaded";
    static constexpr std::string_view SCENE_LIGHT_LOADED_MESSAGE = "SceneLightLoaded";
    static constexpr std::string_view POINT_MOVE_MESSAGE = "PointMove";
    static constexpr std::string_view PLAYER_ATTACK_MESSAGE = "PlayerAttack";
    static constexpr std::string_view CONTROLLING_PLAYER_SELECTED_MESSAGE = "ControllingPlayerSelected";
    static constexpr std::string_view SCENE_NPC_PRELOADED = "NpcPreloaded";
    static constexpr std::string_view SCENE_NPC_PRELOAD_FINISH = "NpcPreloadFinish";
    // This text keeps the ending "Message", which most of the others here drop.
    static constexpr std::string_view CUTSCENE_END_MESSAGE = "CutsceneEndMessage";
    static constexpr std::string_view STATIC_DATA_CENTER_READY_FOR_VIEWS = "StaticDataCenterReady";
    static constexpr std::string_view INVISIBLE_CREATURE = "InvisibleCreature";
    static constexpr std::string_view DETECT_INVISIBLE_CREATURE = "DetectInvisibleCreature";
};

// An event of the framework's thread manager.
struct NotiData {
    // Owns its text, unlike the constants above, which are views.
    std::string evName;
    std::any evParam;
};
