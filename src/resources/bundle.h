#pragma once
// The record of one bundle that some asset has asked for. The bundle centre makes it and keeps it when the
// bundle is unloaded. Whoever needs the bundle itself can hold it with a BundleRef; what decides on unloading
// are the assets, not these.

#include <memory>
#include <optional>
#include <set>
#include <string>

namespace engine {
class AssetBundle;
}

struct Bundle;

struct BundleRef {
    Bundle* target = nullptr;
};

struct Bundle {
    explicit Bundle(std::string name) : name(std::move(name)) {}

    const std::shared_ptr<engine::AssetBundle>& AB() const { return ab; }  // none while it isn't open
    void AssignAB(std::shared_ptr<engine::AssetBundle> opened) { ab = std::move(opened); }
    void UnloadBundle();  // what was taken from it stays

    std::shared_ptr<BundleRef> QueryRef();
    void ReleaseRef(std::shared_ptr<BundleRef>& ref);  // which is none afterwards

    std::string name;

  private:
    std::shared_ptr<engine::AssetBundle> ab;
    std::optional<std::set<std::shared_ptr<BundleRef>>> references;  // from the first on
};
