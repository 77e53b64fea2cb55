#pragma once
// Resource packs (".pak"): many named resources in one file, with a record table of their places at its end,
// so that one can be read without the others. Names are kept in lower case and found in any case; "\" and "/"
// differ. All of it is stored as it is: the marks for compression and encryption only travel along.

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "messages/data_buffer.h"

namespace engine {
class FileView;
}

class EasyGenerateResourcesPack {
  public:
    struct SortBuffer {
        std::string key;
        std::shared_ptr<DataBuffer> buffer;
    };

    EasyGenerateResourcesPack() = default;
    EasyGenerateResourcesPack(bool bZip, bool bEncrypt) : mbZip(bZip), mEncrypt(bEncrypt) {}
    virtual ~EasyGenerateResourcesPack() = default;

    void InitReset(bool bZip, bool bEncrypt);  // forgets what was appended
    // What stands before the buffer's cursor.
    void AppendResourceData(std::string_view pathFileName, std::shared_ptr<DataBuffer> resourceData);
    // Writes the file and gives its bytes, which end at the cursor. With bDebug the places are also written
    // as a text table, "Test_Resource.csv".
    virtual bool GeneratePack(const std::string& szDestPathFileName, std::string& errorInfo,
                              std::shared_ptr<DataBuffer>& pResultPackData, bool bDebug);

    std::vector<SortBuffer> mTempFileList;
    bool mbZip = false, mEncrypt = false;
};

class ResourcesPack {
  public:
    virtual ~ResourcesPack() = default;
    virtual bool load(const std::string& name, std::vector<uint8_t> packData);
    virtual bool load(const std::string& packFileName);
    void close();

    std::shared_ptr<DataBuffer> loadResource(std::string_view pathFilename) const;  // its cursor at the end
    int Export(const std::string& destPath) const;  // into a folder; how many there were
    // Packs are stored as they are.
    bool _EncryptData(std::span<uint8_t>, int) { return true; }
    bool _DecryptData(std::span<uint8_t>, int) { return true; }

    std::string mPackFileName;
    std::shared_ptr<NiceTable> mResourceIndex;  // none while no pack is loaded
    bool mbZip = false, mbEnrypt = false;

  private:
    bool LoadIndex();
    bool ReadIndex();

    std::shared_ptr<const engine::FileView> file_;
    std::vector<uint8_t> own_;  // of a pack that is no file
    std::span<const uint8_t> bytes_;
};
