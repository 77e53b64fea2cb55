/*
 * Writes many named resources into one file and reads them back by name. A pack begins with the
 * places where its index begins and ends and two marks, followed by the resources end to end and
 * then the index, a table of name, place and size. The generator collects buffers first and lays
 * them out in GeneratePack. The reader keeps a view of the bytes, from a mapped or opened file or
 * from its own vector, and copies a resource out at each request, so nothing can be found before a
 * load or after close.
 */
#include "messages/resources_pack.h"

#include "core/log.h"
#include "engine/base/file.h"
#include "engine/base/text.h"
#include "messages/game_common.h"
#include "messages/records/nice_table.h"

namespace {

// The places where the index begins and ends, then the two marks.
constexpr int marksPlace = 8;
// Two places of four bytes and two marks of one. The first resource starts here.
constexpr size_t headerSize = 10;

}  // namespace

void EasyGenerateResourcesPack::InitReset(bool bZip, bool bEncrypt) {
    mTempFileList.clear();
    mbZip = bZip;
    mEncrypt = bEncrypt;
}

void EasyGenerateResourcesPack::AppendResourceData(std::string_view pathFileName,
                                                   std::shared_ptr<DataBuffer> resourceData) {
    // A null buffer is skipped silently. Others are shared, not copied, and their cursor at the
    // time of GeneratePack decides how many bytes are packed, so it must stand at the end.
    if (resourceData) mTempFileList.push_back({engine::ToLower(pathFileName), std::move(resourceData)});
}

bool EasyGenerateResourcesPack::GeneratePack(const std::string& szDestPathFileName, std::string& errorInfo,
                                             std::shared_ptr<DataBuffer>& pResultPackData, bool bDebug) {
    auto pack = std::make_shared<DataBuffer>(1024);
    // Leaves room for the two places, which are known only when the index has been written.
    pack->seek(marksPlace);
    pack->write(mbZip);
    pack->write(mEncrypt);

    auto index = std::make_shared<NiceTable>();
    index->SetField("INDEX", FIELD_STRING, 0);
    index->SetField("POS", FIELD_INT, 1);
    index->SetField("SIZE", FIELD_INT, 2);
    // The same order in every pack of the same resources: updated packs are compared as a whole.
    std::stable_sort(
        mTempFileList.begin(), mTempFileList.end(),
        [](const SortBuffer& a, const SortBuffer& b) { return engine::CompareText(a.key, b.key) < 0; });
    for (const SortBuffer& entry : mTempFileList) {
        const std::shared_ptr<DataRecord> known = index->GetRecord(entry.key);
        // The table finds records by a number made from the name, so another name here means that
        // the two clash and one would hide the other. The same name twice passes this test.
        if (known && known->get(0).ToString() != entry.key) {
            errorInfo = engine::Format("{0} and {1} have the same number: one needs another name",
                                       known->get(0).ToString(), entry.key);
            LOG::logError(errorInfo);
            return false;
        }
        const std::shared_ptr<DataRecord> record = index->CreateRecord(entry.key);
        // Resources of 5 and 7 bytes get the places 10 and 15, and the index starts at 22.
        record->set("POS", pack->tell());
        record->set("SIZE", entry.buffer->tell());
        pack->write(std::as_const(*entry.buffer).getData(), entry.buffer->tell());
    }

    const int indexStart = pack->tell();
    if (!index->SortSaveData(*pack, false)) {
        errorInfo = "Save index table fail >" + szDestPathFileName;
        LOG::logError(errorInfo);
        return false;
    }
    const int indexEnd = pack->tell();
    pack->seek(0);
    pack->write(indexStart);
    pack->write(indexEnd);
    // Back to the end, so that tell() of the result gives the size of the whole pack.
    pack->seek(indexEnd);
    if (bDebug) index->SaveTable(GameCommon::MakeGamePathFileName("Test_Resource.csv"), false);

    // Handed out before the file is written, so the caller has the pack even when writing fails.
    // The earlier failures leave the pointer as it was.
    pResultPackData = pack;
    const auto bytes = std::as_const(*pack).getData().first(static_cast<size_t>(indexEnd));
    errorInfo.clear();
    return engine::ReplaceFile(szDestPathFileName, bytes, errorInfo);
}

bool ResourcesPack::load(const std::string& name, std::vector<uint8_t> packData) {
    close();
    mPackFileName = name;
    own_ = std::move(packData);
    // Taken after the move, since the view must point into own_ and not into the parameter.
    bytes_ = own_;
    return LoadIndex();
}

bool ResourcesPack::load(const std::string& packFileName) {
    close();
    mPackFileName = packFileName;
    std::string error;
    file_ = engine::FileView::Open(packFileName, error);
    if (!file_) {
        LOG::logError("Resources pack is not exist > " + packFileName);
        return false;
    }
    bytes_ = file_->Bytes();
    return LoadIndex();
}

void ResourcesPack::close() {
    // The view goes before the file and the vector that hold its bytes.
    mResourceIndex = nullptr;
    bytes_ = {};
    file_ = nullptr;
    own_ = {};
}

bool ResourcesPack::LoadIndex() {
    try {
        if (ReadIndex()) return true;
    } catch (const std::exception&) {
        LOG::logError("Init Read from pack error");
    }
    // A failed load leaves an empty pack, not a half-read one, and lets go of the file.
    close();
    return false;
}

bool ResourcesPack::ReadIndex() {
    if (bytes_.size() < headerSize) return false;
    const auto start = engine::GetLittle<int32_t>(bytes_.data());
    const auto end = engine::GetLittle<int32_t>(bytes_.data() + 4);
    // Once start is not negative and end lies above it, end is positive and can be cast. In a pack
    // of 100 bytes, 22 to 80 passes and an end of 101 fails.
    if (start < 0 || end <= start || static_cast<size_t>(end) > bytes_.size()) return false;
    DataBuffer index(1);
    index._setData({bytes_.begin() + start, bytes_.begin() + end});
    mResourceIndex = std::make_shared<NiceTable>();
    if (!mResourceIndex->restore(index)) return false;
    mbZip = bytes_[marksPlace] != 0;
    mbEnrypt = bytes_[marksPlace + 1] != 0;
    return true;
}

std::shared_ptr<DataBuffer> ResourcesPack::loadResource(std::string_view pathFilename) const {
    const std::string key = engine::ToLower(pathFilename);
    const std::shared_ptr<DataRecord> record = mResourceIndex ? mResourceIndex->GetRecord(key) : nullptr;
    if (!record || record->get(0).ToString() != key) return nullptr;  // other names may have its number
    const int place = record->getInt("POS"), size = record->getInt("SIZE");
    // Added as size_t, because two large ints could overflow. A resource of size 0 gives null,
    // like a missing one.
    if (place < 0 || size <= 0 || static_cast<size_t>(place) + static_cast<size_t>(size) > bytes_.size()) {
        return nullptr;
    }
    auto resource = std::make_shared<DataBuffer>(1);
    // A copy, so it stays valid after close.
    resource->_setData({bytes_.begin() + place, bytes_.begin() + place + size});
    resource->seek(size);
    return resource;
}

int ResourcesPack::Export(const std::string& destPath) const {
    int count = 0;
    if (!mResourceIndex) return count;
    for (const auto& [number, record] : mResourceIndex->GetAllRecord()) {
        const std::string key = record->get(0).ToString();
        const std::shared_ptr<DataBuffer> resource = loadResource(key);
        const std::optional<std::string> path = engine::JoinInside(destPath, key);
        // Counts only files really written. A name that leads out of the target folder, an
        // unreadable resource or a failed write is passed over, and the rest goes on.
        if (resource && path && engine::ReplaceFile(*path, resource->getData())) ++count;
    }
    return count;
}
