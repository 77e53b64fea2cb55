#pragma once
// What the operator's web features need: a picture from the player's device, and forms to post. Results go to a script
// function, after the table that goes with it.

#include <functional>

#include "engine/scene/component.h"
#include "engine/script/handles.h"
#include "engine/web/http.h"

namespace engine {
class Texture;
}

class OperationTools : public engine::Component {
    TARN_TYPE(OperationTools, engine::Component, "OperationTools")
  public:
    using Function = engine::script::Function;
    using Table = engine::script::Table;

    // Has the player choose a picture and shows it in the target's RawImage. callBack(ctrl, png), or (ctrl, "Beyond the
    // size") when it has more than `imageSize` bytes; nothing when he chooses none.
    void LoadImgFromPhone(engine::SceneObject& target, int imageSize, const Table& ctrl,
                          const Function& callBack);
    void InformCommit(const std::string& url, const engine::WebForm& form, const Table& ctrl,
                      const Function& callBack);  // callBack(ctrl) once it has arrived
    // callBack(ctrl, { QQ, user }, texture, sprite). Without a picture they are blank and have the given size.
    void GetVipGiftInfo(const std::string& url, const engine::WebForm& postData, int imgWidth, int height,
                        const Table& ctrl, const Function& callBack);

    // With pixels of its own, which can be read. None without a screen.
    static std::shared_ptr<engine::Texture> duplicateTexture(const std::shared_ptr<engine::Texture>& source);

    // The device's own gallery. It answers with a file, or with none when the player has chosen nothing, as on a desktop.
    using Picked = std::function<void(const std::string& path)>;
    static inline std::function<void(const Picked& picked)> pickImage = [](const Picked& picked) {
        picked("");
    };

  private:
    engine::Routine ShowImage(std::string path, engine::Ref<engine::SceneObject> target, int imageSize,
                              Table ctrl, Function callBack);
    engine::Routine Commit(std::string url, engine::WebForm form, Table ctrl, Function callBack);
    engine::Routine FetchGift(std::string url, engine::WebForm form, engine::Vec2 size, Table ctrl,
                              Function callBack);
};
