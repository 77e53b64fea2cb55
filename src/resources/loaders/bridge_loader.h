#pragma once
// What the loaders of pictures and sounds share: they load another asset first and make their own result of that.

#include "resources/loaders/asset_file_loader.h"

namespace Corvel {

class BridgeLoader : public AbstractResourceLoader {
  public:
    float Progress() const override { return bridge_ ? bridge_->Progress() : 0; }

  protected:
    void Init(const std::string& url, const LoaderArgs& args) override;
    void DoDispose() override;
    virtual std::string AssetPath() const { return Url(); }
    virtual LoadedObject Take(const std::shared_ptr<engine::Asset>& asset) const = 0;

    template <class T>
    static LoaderDelgate HandOn(engine::Callback<void(bool, const std::shared_ptr<T>&)> callback) {
        if (!callback) return {};
        return [callback](bool, const LoadedObject& result) {
            const auto own = std::dynamic_pointer_cast<T>(result);
            callback(own != nullptr, own);
        };
    }

  private:
    std::shared_ptr<AssetFileLoader> bridge_;
};

}  // namespace Corvel
