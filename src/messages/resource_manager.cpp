#include "messages/resource_manager.h"

#include "engine/application.h"
#include "engine/base/file.h"
#include "engine/base/text.h"
#include "messages/data_buffer.h"
#include "messages/game_common.h"

namespace Core {

namespace {

std::shared_ptr<DataBuffer> MakeBuffer(std::string_view bytes) {
    auto buffer = std::make_shared<DataBuffer>(1);
    buffer->_setData({bytes.begin(), bytes.end()});
    buffer->seek(buffer->size());
    return buffer;
}

class FileResource : public Resource {
  public:
    std::string_view Type() const override { return file; }
    void SetResourceName(std::string_view name) override { mPathFileName = name; }
    std::shared_ptr<DataBuffer> ReadData() override {
        const auto text = ::engine::ReadFile(GameCommon::MakeGamePathFileName(mPathFileName));
        return text ? MakeBuffer(*text) : nullptr;
    }

  private:
    std::string mPathFileName;
};

class EngineResource : public Resource {
  public:
    std::string_view Type() const override { return engine; }
    // Without its ending, and without the folder "Resources" before it.
    void SetResourceName(std::string_view name) override {
        mName = ::engine::ToLower(name);
        if (mName.starts_with("resources/")) mName = name.substr(10);
        const size_t slash = mName.rfind('/');
        const size_t dot = mName.rfind('.');
        if (dot != std::string::npos && (slash == std::string::npos || dot > slash)) mName.resize(dot);
    }
    std::shared_ptr<DataBuffer> ReadData() override {
        const auto text = ::engine::Application::TextResource(mName);
        return text ? MakeBuffer(*text) : nullptr;
    }

  private:
    std::string mName;
};

}  // namespace

ResourceManager* ResourceManager::Self() {
    static auto* self = new ResourceManager;
    return self;
}

std::shared_ptr<Resource> ResourceManager::GetResource(std::string_view resourceName, std::string_view type) {
    const auto is = [&](std::string_view kind) {
        const std::string lower = ::engine::ToLower(kind);
        return type == lower || type == kind || type == std::string(kind.substr(0, 1)) + lower.substr(1);
    };
    std::shared_ptr<Resource> resource;
    if (is(Resource::file)) resource = std::make_shared<FileResource>();
    if (is(Resource::engine)) resource = std::make_shared<EngineResource>();
    if (resource) resource->SetResourceName(resourceName);
    return resource;
}

}  // namespace Core
