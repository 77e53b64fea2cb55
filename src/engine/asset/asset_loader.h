#pragma once
// How packed content becomes objects. A kind of asset has a name ("Text", "Template", "Texture"), which
// stands beside each of its entries in a bundle, and a loader, made known once by RegisterAssetKind. Loading
// happens on the main thread.

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/reflect/object.h"

namespace engine {

// One packed asset, as its loader gets it.
struct PackedAsset {
    std::string_view path;               // "Assets/GameRoot/UI/Login.prefab"
    std::span<const uint8_t> bytes;      // begins at an address divisible by 16
    std::shared_ptr<const void> memory;  // keep it to go on reading the bytes in place after the load
    std::shared_ptr<Asset> filled;       // what `fill` has made of the bytes already, where a kind has it

    std::string_view Text() const { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }
};

// Finds the other assets that one refers to.
class AssetSource {
  public:
    virtual ~AssetSource() = default;
    // None when it can't be had; whoever refers to it says so.
    virtual std::shared_ptr<Asset> LoadAsset(std::string_view path) = 0;
};

struct AssetKind {
    std::string_view name;  // a literal
    // Gives none, after one log line with the asset's path, when the bytes are faulty.
    std::shared_ptr<Asset> (*load)(const PackedAsset& packed, AssetSource& others);
    const TypeInfo* type;  // what every asset of the kind is, for whoever checks references without loading
    // For bytes that take longer to read than a frame has: an empty asset, made on the main thread, which
    // `fill` then reads on a worker before anybody else sees it. It answers with what is wrong, or nothing.
    std::shared_ptr<Asset> (*begin)() = nullptr;
    std::string (*fill)(Asset& asset, std::string_view bytes) = nullptr;
};

void RegisterAssetKind(const AssetKind& kind);
const AssetKind* FindAssetKind(std::string_view name);

// Loads and names the asset. None, with one log line, for an unknown kind or faulty bytes.
std::shared_ptr<Asset> LoadPacked(std::string_view kind, const PackedAsset& packed, AssetSource& others);

// Lets whoever wants one class take assets of another: a picture where a sprite is wanted.
void RegisterAssetForm(const TypeInfo& from, const TypeInfo& to,
                       std::shared_ptr<Asset> (*make)(const std::shared_ptr<Asset>& from));
bool CanBeTakenAs(const TypeInfo& type, const TypeInfo& wanted);
// The asset itself, or what is made of it; none when it can't be taken so.
std::shared_ptr<Asset> TakeAs(const std::shared_ptr<Asset>& asset, const TypeInfo& wanted);

// What templates show in place of an asset that is missing; none for most classes.
void RegisterStandIn(const std::shared_ptr<Asset>& asset);
std::shared_ptr<Asset> StandInFor(const TypeInfo& wanted);

// Any file that the game reads as it stands: scripts, texts, maps, sound banks.
class TextAsset : public Asset {
    TARN_TYPE(TextAsset, Asset, "TextAsset")
  public:
    std::span<const uint8_t> Bytes() const { return bytes_; }  // at an address divisible by 16
    std::string_view Text() const { return {reinterpret_cast<const char*>(bytes_.data()), bytes_.size()}; }

    static std::shared_ptr<Asset> Load(const PackedAsset& packed, AssetSource& others);

  private:
    std::span<const uint8_t> bytes_;
    std::shared_ptr<const void> memory_;
};

}  // namespace engine
