/*
 * Does three jobs for scripts, each in a routine that waits for the slow part and then calls a
 * script function: putting a picture from the device's gallery into a RawImage, posting a form,
 * and posting a form whose JSON answer carries a picture. The public calls only start the
 * routines; these check the results. A file or an answer that can't be used is logged and the
 * script function isn't called, while a picture that is too big is answered with a message.
 */
#include "launcher/platform/operation_tools.h"

#include <map>

#include "engine/base/bytes.h"
#include "engine/base/console.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/file_limits.h"
#include "engine/gfx/image_effect.h"
#include "engine/gfx/texture.h"
#include "engine/reflect/json.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"

using engine::Texture;
using engine::WebRequest;

namespace {

// Limits the whole JSON answer, 16 << 20 = 16,777,216 bytes. Base64 spends four characters on
// three bytes, so the picture file inside can have about 12 MiB at most.
constexpr size_t longestGift = 16 << 20;

struct info {
    std::string user;
    int64_t QQ = 0;
    std::string img;  // a picture file in Base64
    static void Describe(engine::TypeBuilder<info>& type) {
        type.Name("info").Fields<&info::user, &info::QQ, &info::img>();
    }
};

// Encodes the decoded pixels anew, so the result is a PNG whatever the file was. Empty when the
// file can't be opened or decoded; ShowImage knows failure by that alone. It runs in the
// background, so it mustn't touch the scene.
std::vector<uint8_t> ReadAsPng(const std::string& path) {
    std::string error;
    engine::AllowReading(path);  // the player has picked it
    const auto file = engine::FileView::Open(path, error);
    const engine::Picture picture = file ? engine::DecodePicture(file->Bytes()) : engine::Picture();
    return picture.pixels.empty() ? std::vector<uint8_t>() : engine::EncodePng(picture);
}

// Falls back to a blank texture when there is no file or it can't be decoded, so the caller still
// has something to show.
std::shared_ptr<Texture> MakeTexture(std::string_view file, const engine::Vec2& sizeWithout) {
    if (auto texture = file.empty() ? nullptr : Texture::Decode("a gift's picture", engine::AsBytes(file)))
        return texture;
    // Cuts off fractions and keeps each side creatable: 200.7 becomes 200, and 0 or less becomes
    // 1.
    const auto side = [](float size) {
        return std::clamp(static_cast<int>(size), 1, engine::largestPictureSide);
    };
    return Texture::Create(side(sizeWithout.x), side(sizeWithout.y));
}

}  // namespace

void OperationTools::LoadImgFromPhone(engine::SceneObject& target, int imageSize, const Table& ctrl,
                                      const Function& callBack) {
    // The answer comes whenever the player is done, and both objects may be gone by then. The
    // lambda therefore copies these references and checks them instead of keeping plain pointers.
    const engine::Ref<engine::SceneObject> shown = &target;
    const engine::Ref<OperationTools> self = this;
    engine::CallGuarded("The device's gallery", [&] {
        pickImage([=](const std::string& path) {
            if (self && !path.empty())
                self->StartRoutine(self->ShowImage(path, shown, imageSize, ctrl, callBack));
        });
    });
}

// The parameters are taken by value because the routine goes on after its caller has returned;
// references would dangle after the first co_await. Commit and FetchGift do the same.
engine::Routine OperationTools::ShowImage(std::string path, engine::Ref<engine::SceneObject> target,
                                          int imageSize, Table ctrl, Function callBack) {
    const std::vector<uint8_t> png = co_await engine::InBackground(ReadAsPng, path);
    if (png.empty()) {
        engine::LogWarning("Couldn't load texture from {0}", path);
        co_return;
    }
    // The limit applies to the new PNG, not to the file the player picked. With a limit of 1000,
    // 1000 bytes pass and 1001 don't. The cast keeps the comparison signed, so a negative limit
    // refuses everything instead of turning into a huge number.
    if (static_cast<int64_t>(png.size()) > imageSize) {
        if (ctrl && callBack) callBack.Call(ctrl, "Beyond the size");
        co_return;
    }
    if (auto* image = target ? target->GetComponent<engine::RawImage>() : nullptr) {
        image->SetTexture(Texture::Decode(path, png));
    } else {
        engine::LogWarning("no found RawImage component of obj");
    }
    // Also reached when there was no RawImage to fill: the script gets the bytes either way.
    if (ctrl && callBack) callBack.Call(ctrl, png);
}

void OperationTools::InformCommit(const std::string& url, const engine::WebForm& form, const Table& ctrl,
                                  const Function& callBack) {
    StartRoutine(Commit(url, form, ctrl, callBack));
}

engine::Routine OperationTools::Commit(std::string url, engine::WebForm form, Table ctrl, Function callBack) {
    const WebRequest answer = co_await WebRequest::Post(url, form, WebRequest::shortText);
    if (!answer.Error().empty()) {
        engine::LogError("{0}: {1}", engine::WithoutQuery(url), answer.Error());
    } else if (ctrl && callBack) {
        // What the server wrote back isn't handed on; the call itself is the message.
        callBack.Call(ctrl);
    }
}

void OperationTools::GetVipGiftInfo(const std::string& url, const engine::WebForm& postData, int imgWidth,
                                    int height, const Table& ctrl, const Function& callBack) {
    StartRoutine(FetchGift(url, postData, {imgWidth, height}, ctrl, callBack));
}

engine::Routine OperationTools::FetchGift(std::string url, engine::WebForm form, engine::Vec2 size,
                                          Table ctrl, Function callBack) {
    const WebRequest answer = co_await WebRequest::Post(url, form, longestGift);
    info gift;
    // One text collects the first failure of the three steps: request, JSON, Base64. The picture
    // may be dereferenced only after the check below.
    std::string error = answer.Error();
    if (error.empty()) engine::FromJson(answer.Text(), gift, error);
    const auto picture = engine::FromBase64(gift.img);
    if (error.empty() && !picture) error = "its picture is no Base64";
    if (!error.empty()) {
        engine::LogError("{0}: {1}", engine::WithoutQuery(url), error);
        co_return;
    }
    const std::shared_ptr<Texture> texture = MakeTexture(*picture, size);
    const std::map<std::string, std::string> data{{"QQ", std::to_string(gift.QQ)}, {"user", gift.user}};
    if (ctrl && callBack) callBack.Call(ctrl, data, texture, engine::Sprite::Create(texture, {0, 0}));
}

std::shared_ptr<Texture> OperationTools::duplicateTexture(const std::shared_ptr<Texture>& source) {
    if (!source || !engine::Device::IsReady()) return nullptr;
    const auto drawn = engine::RenderTexture::Create(source->Width(), source->Height(), false);
    // The copy is drawn into a texture of its own and read back from there. The earlier target is
    // put back afterwards, or later drawing would miss it.
    const engine::RenderTexture* before = engine::Device::Target();
    engine::CopyPicture(source, drawn.get());
    const engine::Picture picture = engine::Device::ReadPicture();
    engine::Device::SetTarget(before);
    return Texture::Decode(source->name, engine::EncodePng(picture));
}

// Scripts reach just the methods listed here; a new one for them has to be added.
void BindOperationTools(engine::script::Binder& binder) {
    using T = OperationTools;
    binder.Class<T>().Methods<&T::LoadImgFromPhone, &T::InformCommit, &T::GetVipGiftInfo>().TakesNil();
}
