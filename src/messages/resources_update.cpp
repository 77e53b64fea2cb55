/*
 * Runs a resource update as a chain of events, where the answer to one request starts the next.
 * The server's list is compared by MD5 with the files on disk, and what differs goes into
 * mNeedUpdateList, which serves as a queue: its first record is fetched, deleted once stored, and
 * StartUpdateResources is called again. A ".pak" goes through CS_RequestPakDataList, which keeps a
 * queue of its own for the pack's entries and falls back to fetching the whole file. Single files
 * are gathered part by part in a ResourcesUpdate, checked and unpacked. An empty queue leads to
 * writing the index.
 */
#include "messages/resources_update.h"

#include "core/log.h"
#include "engine/application.h"
#include "engine/asset/asset_bundle.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/path_text.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "messages/events/event_center.h"
#include "messages/game_common.h"
#include "messages/net.h"
#include "messages/records/nice_table.h"
#include "messages/resource_manager.h"
#include "messages/zip_tool.h"

namespace {

// 160 << 20 is 167772160 bytes. Packed and unpacked sizes from the server are held against it
// before a buffer of that size is made.
constexpr int largestFile = 160 << 20;  // what a buffer may hold

// Names come from the server: none where one leads out of the folder.
std::optional<std::string> DataPathOf(std::string_view resName) {
    return engine::JoinInside(engine::Application::PersistentDataPath(), resName);
}

// Hashes the first size bytes, which need not be the whole buffer. Callers mostly pass tell(), as
// the cursor marks where the content ends; size must not be negative or go past the data.
std::string Md5Of(const DataBuffer& data, int size) {
    return engine::Md5Hex(data.getData().first(static_cast<size_t>(size)));
}

// Columns are numbered in the order given, so the first one is column 0, which the code here reads
// back with get(0) as the record's name. {"INDEX", "MD5"} takes 0 and 1, and FindChanges then adds
// SIZE as 2.
std::shared_ptr<NiceTable> TextTable(std::initializer_list<const char*> columns) {
    auto table = std::make_shared<NiceTable>();
    int col = 0;
    for (const char* column : columns) table->SetField(column, FIELD_STRING, col++);
    return table;
}

}  // namespace

// --- The list of files

bool CS_RequestResourcesList::_DoEvent() {
    set("GS", true);
    set("IOS", false);
    WaitTime(10);
    return true;
}

void CS_RequestResourcesList::_OnResp(tEvent& answer) {
    mNewResourcesList = answer.getTable("RES_LIST");
    if (!mNewResourcesList) return OnUpdateFail(eLoadListFail);
    if (!FindChanges()) return;
    // With files to fetch, the request has to last through the whole chain of downloads, so its
    // wait of 10 is raised before the first of them starts.
    if (mNeedUpdateList->GetRecordCount() > 0) WaitTime(7200);
    StartUpdateResources();
}

// Fills the queue anew and sets both size counters back. Names that are empty or lead out of the
// folder are passed over and never queued; a file that is there but can't be hashed ends the
// comparison with false, and then nothing is fetched.
bool CS_RequestResourcesList::FindChanges() {
    mNeedUpdateList = TextTable({"INDEX", "MD5"});
    mNeedUpdateList->SetField("SIZE", FIELD_INT, 2);
    mTotalNeedDownloadSize = mAlreadyDownloadSize = 0;
    for (const auto& [key, record] : mNewResourcesList->GetAllRecord()) {
        const std::string name = record->get(0).ToString();
        if (name.empty()) continue;
        const std::optional<std::string> path = DataPathOf(name);
        if (!path) {
            LOG::logError(engine::Format("{0} is no name for a resource", name));
            continue;
        }
        const bool exists = engine::FileExists(*path);
        // Two cases are kept apart: a missing file gives an empty text, which is compared like an
        // MD5 and so normally queues the file, while nullopt means that an existing file couldn't
        // be read.
        const std::optional<std::string> md5 = exists ? engine::Md5HexOfFile(*path) : std::string();
        if (!md5) {
            LOG::logError(name + " File already open, must close when before update");
            return false;
        }
        // Compared as text, so the listed MD5 has to be in the same letter case as the one
        // computed here.
        if (*md5 == record->get("MD5").ToString()) continue;
        const std::shared_ptr<DataRecord> changed = mNeedUpdateList->CreateRecord(name);
        changed->set("MD5", record->get("MD5").ToString());
        changed->set("SIZE", record->getInt("SIZE"));
        // Counts changed files alone: with listed sizes 300, 500 and 200, of which the last is
        // unchanged, the total is 800.
        mTotalNeedDownloadSize += record->getInt("SIZE");
    }
    return true;
}

// One step of the queue. It looks at the first record without removing it, so whoever stores a
// file must delete its record before calling this again, or the same file would be requested once
// more.
void CS_RequestResourcesList::StartUpdateResources() {
    const std::shared_ptr<DataRecord> next = mNeedUpdateList ? mNeedUpdateList->GetFirstRecord() : nullptr;
    if (!next) return OnSucceedUpdateResources();
    const std::string name = next->get(0).ToString();
    // The ending is compared with its letter case: "a.pak" is rebuilt from entries, "a.PAK" is
    // fetched as a plain file.
    name.ends_with(".pak") ? RequestPack(name, next->get("MD5").ToString()) : RequestFile(name);
}

void CS_RequestResourcesList::RequestPack(const std::string& resName, const std::string& md5) {
    const auto pack = std::dynamic_pointer_cast<CS_RequestPakDataList>(
        ResourcesUpdate::StartEvent("CS_RequestPakDataList"));
    if (!pack) return OnUpdateFail(eDownLoadFail);
    // The pack's event holds this request and so keeps it alive while it works. The fields must be
    // set before DoEvent, as the handling of the answer relies on them.
    pack->mUpdateTool = std::static_pointer_cast<CS_RequestResourcesList>(shared_from_this());
    pack->mResDataMd5 = md5;
    pack->set("RES_NAME", resName);
    pack->DoEvent();
}

// Used for plain files, for the entries of a pack, and for a whole pack whose rebuilding failed.
// The object it is called on becomes the receiver's manager, so the virtual calls for progress,
// success and failure come back to the right queue.
void CS_RequestResourcesList::RequestFile(const std::string& resName) {
    const auto info = std::dynamic_pointer_cast<FILE_RequestDataInfo_R>(
        ResourcesUpdate::StartEvent("CS_RequestResouresInfo"));
    if (!info) return OnUpdateFail(eDownLoadFail);
    info->mReceiver->mResourcesName = resName;
    info->mReceiver->mUpdateManager = std::static_pointer_cast<CS_RequestResourcesList>(shared_from_this());
    info->set("RES_NAME", resName);
    info->DoEvent();
}

void CS_RequestResourcesList::OnSucceedReceiveResourcesData(const std::string& resName, DataBuffer& data) {
    const std::optional<std::string> path = DataPathOf(resName);
    LOG::log("Succeed revice config pack> " + path.value_or(resName));
    // The cursor marks the end of the unpacked data; OnReceiveFinish has put it there.
    const auto bytes = std::as_const(data).getData().first(static_cast<size_t>(data.tell()));
    if (!path || !engine::ReplaceFile(*path, bytes)) return;
    mNeedUpdateList->DeleteRecord(resName);
    StartUpdateResources();
}

void CS_RequestResourcesList::OnUpdateFail(UPDATE_RESULT errorType) {
    LOG::logError(engine::Format("Update resources fail > {0}", DescribeEnum(errorType).NameOf(errorType)));
}

namespace {

void AddEntry(NiceTable& index, const std::string& key, const std::string& file, const char* type) {
    const std::shared_ptr<DataRecord> record = index.CreateRecord(key);
    record->set("BUNDLE", file);
    record->set("TYPE", type);
}

// The file's name from the list goes into BUNDLE, not its local path: an entry of "path_ui.pak"
// gets BUNDLE "path_ui.pak" and TYPE "PAK". A pack that doesn't load is logged and left out, and
// the index goes on with the others.
void AddPack(NiceTable& index, const std::string& file, const std::string& path) {
    ResourcesPack pack;
    if (!pack.load(path)) return LOG::logError("Load path data packet fail >" + path);
    for (const auto& [number, entry] : pack.mResourceIndex->GetAllRecord())
        AddEntry(index, entry->get(0).ToString(), file, "PAK");
}

void AddBundle(NiceTable& index, const std::string& file, const std::string& path) {
    const std::shared_ptr<engine::AssetBundle> bundle = Core::ResourceManager::OpenBundle(path);
    if (!bundle) return LOG::logError("Open AssetBundle fail >" + file);
    for (std::string_view name : bundle->AssetNames()) {
        // The two folders are taken off in this order, so "assets/resources/ui/icon.png" becomes
        // "resources/ui/icon.png", then "ui/icon.png", and is listed without its ending as
        // "ui/icon". A name with just one of them loses that one.
        for (const std::string_view folder : {"assets/", "resources/"}) {
            if (name.starts_with(folder)) name.remove_prefix(folder.size());
        }
        AddEntry(index, std::string(engine::WithoutEnding(name)), file, "BUNDLE");
    }
    // Only the names were needed. It comes after the loop, in which AddEntry got its own copy of
    // each name.
    bundle->Unload(true);
}

}  // namespace

// Files of packs begin with "path_", those of bundles with "and_".
void CS_RequestResourcesList::OnSucceedUpdateResources() {
    const std::shared_ptr<NiceTable> index = TextTable({"INDEX", "BUNDLE", "TYPE"});
    // Goes over the full list and not just the files fetched now, because the index is built from
    // nothing each time and has to name the unchanged packs and bundles, too. The lower-case copy
    // serves the test of the beginning; path and index keep the listed spelling.
    for (const auto& [key, listed] : mNewResourcesList->GetAllRecord()) {
        const std::string file = listed->get(0).ToString(), lower = engine::ToLower(file);
        const std::optional<std::string> path = DataPathOf(file);
        if (path && lower.starts_with("path_")) AddPack(*index, file, *path);
        if (path && lower.starts_with("and_")) AddBundle(*index, file, *path);
    }
    if (!engine::Application::IsMobile()) {
        index->SaveTable(GameCommon::MakeGamePathFileName("_resourceindex.csv"), false);
    }
    // The second one says that all is there.
    if (index->SaveBinary(GameCommon::MakeGamePathFileName("_resourceindex.list")) &&
        mNewResourcesList->SaveBinary(GameCommon::MakeGamePathFileName("_result.list"))) {
        LOG::log("Succeed finish update resources");
    }
    Finish();
}

// --- The entries of a pack

void CS_RequestPakDataList::_OnResp(tEvent& answer) {
    mUpdateDataList = answer.getTable("DATA_LIST");
    // Has to come before KeepEntries, which already appends to mNewPack: a reset after it would
    // forget the entries taken over.
    mNewPack.InitReset(answer.get("IS_ZIP").Bool(), answer.get("IS_ENRYPT").Bool());
    // Failing here isn't the end of the update: OnUpdateFail of this class asks for the whole pack
    // instead.
    if (!mUpdateDataList || !KeepEntries()) return OnUpdateFail(eDownLoadFail);
    WaitTime(1800);
    RequestNext();
}

// Takes over what the older pack has in the same form. False when that is too little to be worth it.
bool CS_RequestPakDataList::KeepEntries() {
    const std::string name = PackName();
    const std::optional<std::string> path = DataPathOf(name);
    ResourcesPack old;
    bool isLoaded = path && engine::FileExists(*path) && old.load(*path);
    // For these two packs a copy among the resources can stand in when the data folder has none
    // that loads. The name is cut at its last dot: "t_configtable.pak" becomes
    // "t_configtable.bytes".
    if (!isLoaded && (name == "t_configtable.pak" || name == "c_luafile.pak")) {
        const std::string packaged = name.substr(0, name.rfind('.')) + ".bytes";
        const auto resource = Core::ResourceManager::Self()->GetResource(packaged, Core::Resource::engine);
        const std::shared_ptr<DataBuffer> bytes = resource ? resource->ReadData() : nullptr;
        isLoaded = bytes && old.load(packaged, {std::as_const(*bytes).getData().begin(),
                                                std::as_const(*bytes).getData().end()});
        LOG::log(engine::Format("From local ConfigTable.bytes load > {0}", isLoaded ? "OK" : "FAIL"));
    }
    if (!isLoaded) return false;

    // Names are gathered first and deleted after the loop, as deleting at once would change the
    // table while it is being walked.
    std::vector<std::string> kept;
    for (const auto& [key, record] : mUpdateDataList->GetAllRecord()) {
        const std::string entry = record->get(0).ToString();
        const std::shared_ptr<DataBuffer> data = old.loadResource(entry);
        // loadResource leaves the cursor at the end, so tell() is the entry's length.
        // AppendResourceData goes by the cursor as well, so it must not be moved in between.
        if (data && Md5Of(*data, data->tell()) == record->get("MD5").ToString()) {
            mNewPack.AppendResourceData(entry, data);
            kept.push_back(entry);
        } else {
            mTotalNeedDownloadSize += record->getInt("SIZE");
        }
    }
    // More than half of the entries must be kept: of 10, 5 are too few (10 <= 10) and 6 are enough
    // (12 > 10). An empty list gives 0 <= 0 and so also leads to fetching the whole pack.
    if (kept.size() * 2 <= mUpdateDataList->GetAllRecord().Size()) return false;
    for (const std::string& entry : kept) mUpdateDataList->DeleteRecord(entry);
    LOG::log(engine::Format(" {0} Need udpate data count {1}", name, mUpdateDataList->GetRecordCount()));
    return true;
}

// The pack's counterpart to StartUpdateResources: one entry is asked for at a time, and when none
// is left the pack is built. On success the pack leaves the outer queue before that queue goes on,
// or it would be started again. mUpdateTool must be set by then.
void CS_RequestPakDataList::RequestNext() {
    if (const std::shared_ptr<DataRecord> next = mUpdateDataList->GetFirstRecord()) {
        RequestFile(next->get(0).ToString());
    } else if (Generate()) {
        mUpdateTool->mNeedUpdateList->DeleteRecord(PackName());
        mUpdateTool->StartUpdateResources();
    } else {
        OnUpdateFail(eDownLoadDataCheckFail);
    }
}

bool CS_RequestPakDataList::Generate() {
    const std::optional<std::string> path = DataPathOf(PackName());
    std::string error;
    std::shared_ptr<DataBuffer> pack;
    if (!path) return false;
    const std::string fresh = *path + ".new";  // the older one stays until this one is known to be right
    if (!mNewPack.GeneratePack(fresh, error, pack, false)) return false;
    // The entries were checked one by one before; this covers the finished pack as a whole, with
    // its record table. GeneratePack leaves the cursor at the end, so tell() is the pack's size.
    const std::string md5 = Md5Of(*pack, pack->tell());
    if (md5 != mResDataMd5) {
        engine::DeletePath(fresh);
        LOG::logError(engine::Format("RES DATA md5 check fail, download data md5 {0} != info md5 {1}", md5,
                                     mResDataMd5));
        return false;
    }
    // Takes the place of the older pack only after the MD5 has matched. When the move fails, false
    // leads to fetching the whole pack.
    if (!engine::MoveFileTo(fresh, *path)) return false;
    LOG::log(engine::Format("{0} PAK update succeed, download data md5 {1}  check OK", PackName(), md5));
    return true;
}

// Bytes are counted here for the pack and passed on to the list, so a part of 1000 bytes adds 1000
// to both counters.
void CS_RequestPakDataList::OnDownloadData(std::string_view resName, int nSize) {
    CS_RequestResourcesList::OnDownloadData(resName, nSize);
    if (mUpdateTool) mUpdateTool->OnDownloadData(resName, nSize);
}

void CS_RequestPakDataList::OnSucceedReceiveResourcesData(const std::string& resName, DataBuffer& data) {
    const std::shared_ptr<DataRecord> listed = mUpdateDataList->GetRecord(resName);
    // An entry that isn't awaited, or whose content differs from the listed MD5, gives up the
    // rebuilding and leads to fetching the whole pack.
    if (!listed || Md5Of(data, data.tell()) != listed->get("MD5").ToString()) {
        return OnUpdateFail(eDownLoadDataCheckFail);
    }
    // The entry gets a buffer of its own, since data belongs to the receiver. Writing exactly
    // tell() bytes leaves the new cursor at the end, where AppendResourceData expects it.
    auto entry = std::make_shared<DataBuffer>(data.tell());
    entry->write(std::as_const(data).getData(), data.tell());
    mNewPack.AppendResourceData(resName, entry);
    mUpdateDataList->DeleteRecord(resName);
    RequestNext();
}

// Whatever the reason, the list is asked for the whole pack as one file. RequestFile is called
// directly, because StartUpdateResources would find the pack still first in the queue and try the
// same rebuilding again. Its record is deleted once the whole file is stored.
void CS_RequestPakDataList::OnUpdateFail(UPDATE_RESULT) {
    if (mUpdateTool) mUpdateTool->RequestFile(PackName());
}

// --- One file

void ResourcesUpdate::RegisterNetEvent() {
    // These names must be the ones StartEvent is called with, and the classes must fit the casts
    // made there: another class gives null and is taken as a failed download. They have to be
    // registered before the first update starts.
    EventCenter::StaticRegister("CS_RequestResouresPartData",
                                std::make_shared<DefineFactory<FILE_RequestPartData_R>>());
    EventCenter::StaticRegister("CS_RequestResouresInfo",
                                std::make_shared<DefineFactory<FILE_RequestDataInfo_R>>());
    EventCenter::StaticRegister("SC_NotifyUpdateResources",
                                std::make_shared<DefineFactory<SC_NotifyUpdateResources>>());
    EventCenter::StaticRegister("CS_RequestResourcesList",
                                std::make_shared<DefineFactory<CS_RequestResourcesList>>());
    Net::Register("CS_RequestPakDataList", std::make_shared<DefineFactory<CS_RequestPakDataList>>());
}

EventPtr ResourcesUpdate::StartEvent(std::string_view name) {
    return Net::StartEvent(name);
}

bool ResourcesUpdate::StartReadyReceiveData(int partCount, int scrDataSize, int zipDataSize,
                                            std::string checkMD5) {
    const auto isSound = [](int size, int least) { return size >= least && size <= largestFile; };
    // Unpacked, a file may be empty; packed, it has at least one byte. So sizes 0 and 20 pass, 0
    // and 0 don't. Nothing is changed before this test, so a refused answer leaves the receiver as
    // it was.
    if (partCount <= 0 || !isSound(scrDataSize, 0) || !isSound(zipDataSize, 1)) return false;
    mAllPartCount = partCount;
    mScrDataSize = scrDataSize;
    mZipDataSize = zipDataSize;
    mCheckMD5 = std::move(checkMD5);
    mAlreadyReceivePartCount = 0;
    mStartTime = engine::Time::Now();
    mReceivePartData = std::make_shared<DataBuffer>(zipDataSize);
    OnReadyReceiveBegin();
    return true;
}

bool ResourcesUpdate::TakePart(int partIndex, DataBuffer* partData) {
    if (!partData || !mReceivePartData) {  // a server may start such a request, too, which has no file then
        LOG::logError("接收文件失败");
        return false;
    }
    // Parts are simply appended, so they must come in order from 0. One that is repeated or
    // skipped has an index other than the count so far and is refused.
    if (partIndex != mAlreadyReceivePartCount) {
        LOG::logError("接收数据序列索引不正确");
        return false;
    }
    // Keeps the part within the announced size: with 900 of 1000 bytes received, a part of 100
    // still fits and one of 101 is refused.
    if (partData->size() > mZipDataSize - mReceivePartData->tell()) {
        LOG::logError("接收文件失败");
        return false;
    }
    mReceivePartData->write(std::as_const(*partData).getData());
    ++mAlreadyReceivePartCount;
    OnReceiveOnePartData(partIndex, *partData);
    return true;
}

// Reports progress in bytes as received, before unpacking. Without a manager nobody is told.
void ResourcesUpdate::OnReceiveOnePartData(int, DataBuffer& partData) {
    if (mUpdateManager) mUpdateManager->OnDownloadData(mResourcesName, partData.size());
}

void ResourcesUpdate::OnReceiveFinish() {
    // The length is tested first, so that the MD5 is taken over a completely filled buffer.
    // mCheckMD5 belongs to the packed bytes, unlike the MD5 in the list of files, which is
    // compared with the file on disk.
    if (mReceivePartData->tell() != mZipDataSize || Md5Of(*mReceivePartData, mZipDataSize) != mCheckMD5) {
        LOG::logError("MD5 校验失败");
        return OnReceiveDataCheckFail();
    }
    mResultData = std::make_shared<DataBuffer>(mScrDataSize);
    if (ZipTool::RestoreZipData(std::as_const(*mReceivePartData).getData(), 0, mZipDataSize,
                                mResultData->getData(), mScrDataSize)) {
        LOG::log("解压原数据成功, 正确接收资源数据");
        // Unpacking wrote through the span and not through the cursor. Those who take the result
        // read its length from tell(), so the cursor is moved to the end.
        mResultData->seek(mScrDataSize);
        return OnReceiveSucceed();
    }
    LOG::logError("Error: 解压原数据失败");
    OnReceiveDataCheckFail();
    LOG::log("接收文件完成");
}

void ResourcesUpdate::OnReceiveSucceed() {
    // It hears of nothing else: what follows may start the next file.
    if (const auto manager = std::exchange(mUpdateManager, nullptr)) {
        manager->OnSucceedReceiveResourcesData(mResourcesName, *mResultData);
    }
}

void ResourcesUpdate::OnReceiveFail() {
    Report(eDownLoadFail);
}

void ResourcesUpdate::OnReceiveDataCheckFail() {
    Report(eDownLoadDataCheckFail);
}

void ResourcesUpdate::Report(UPDATE_RESULT failure) {
    // The manager is let go before it is told, so a receiver reports one outcome at most: after a
    // success or a failure, a later one finds null and does nothing.
    if (const auto manager = std::exchange(mUpdateManager, nullptr)) manager->OnUpdateFail(failure);
}

bool FILE_RequestDataInfo_R::_DoEvent() {
    WaitTime(3000);
    return true;
}

void FILE_RequestDataInfo_R::_OnResp(tEvent& answer) {
    const auto parts = std::dynamic_pointer_cast<FILE_RequestPartData_R>(
        ResourcesUpdate::StartEvent("CS_RequestResouresPartData"));
    if (!parts ||
        !mReceiver->StartReadyReceiveData(answer.get("PARTCOUNT").Int(), answer.get("SCRDATASIZE").Int(),
                                          answer.get("ZIPSIZE").Int(), answer.get("CHECKMD5").ToString())) {
        return mReceiver->OnReceiveFail();
    }
    // Both events now share one receiver, in place of the one the new event made for itself. Its
    // sizes, MD5 and part count are set by then, which DoEvent needs for the first question.
    parts->mReceiver = mReceiver;
    parts->DoEvent();
}

// Runs once for each part. The index asked for is the number of parts already taken, so it starts
// at 0 and moves on by itself.
bool FILE_RequestPartData_R::_DoEvent() {
    set("GS", true);
    set("RES_NAME", mReceiver->mResourcesName);
    set("RES_MD5", mReceiver->mCheckMD5);
    set("PARTINDEX", mReceiver->GetNextResquestPartIndex());
    WaitTime(20);
    return true;
}

void FILE_RequestPartData_R::_OnResp(tEvent& answer) {
    const std::shared_ptr<DataBuffer> part = answer.getBuffer("PARTDATA");
    const bool isTaken = mReceiver->TakePart(answer.get("PARTINDEX").Int(), part.get());
    // Set before anything else happens, as _NeedFinishWhenResponsed reads it to keep the event
    // open between parts. With three parts, the answers 0 and 1 lead to another question; after
    // answer 2 the count is 3 and OnReceiveFinish follows. A missing buffer makes TakePart return
    // false and ends in OnReceiveFail.
    goesOn_ = isTaken && !mReceiver->IsWhole();
    if (goesOn_) {
        DoEvent();
    } else {
        isTaken ? mReceiver->OnReceiveFinish() : mReceiver->OnReceiveFail();
    }
}

bool SC_NotifyUpdateResources::_DoEvent() {
    set("GS", true);
    // The notice is just logged; no update is started from here.
    Log("Server notify need update");
    return true;
}
