#pragma once
// Raw data by name for the message framework: files of the persistent data folder and texts that came with
// the program.

#include <memory>
#include <string>
#include <string_view>

class DataBuffer;

namespace Core {

class Resource {
  public:
    static constexpr std::string_view file = "FILE";
    static constexpr std::string_view engine = "ENGINE";

    virtual ~Resource() = default;
    virtual std::string_view Type() const = 0;
    virtual void SetResourceName(std::string_view name) = 0;
    virtual std::shared_ptr<DataBuffer> ReadData() = 0;  // its cursor at the end; null when there is none
};

class ResourceManager {
  public:
    static ResourceManager* Self();
    // `type` is one of the kinds, in lower or upper case or capitalised; null for any other.
    virtual std::shared_ptr<Resource> GetResource(std::string_view resourceName, std::string_view type);
    virtual ~ResourceManager() = default;
};

}  // namespace Core
