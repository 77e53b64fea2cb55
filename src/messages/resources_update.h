#pragma once
// Updates resources over the event protocol: a server names its files, those that differ from the persistent data
// folder come in compressed parts, a pack is built anew from its older copy where most of it is the same, and an index
// tells at the end what lies in which file. Whoever wants it sends a "CS_RequestResourcesList"; the rest follows from
// the answers.

#include <memory>
#include <string>
#include <string_view>

#include "messages/events/request_events.h"
#include "messages/resources_pack.h"

TARN_OPEN_ENUM(UPDATE_RESULT, int32_t, eSucceed = 0, eLoadListFail = 1, eDownLoadFail = 2,
               eDownLoadDataCheckFail = 3)

// The list of files, and the work on it, one file after the other.
class CS_RequestResourcesList : public tNetEvent {
  public:
    bool _DoEvent() override;
    void _OnResp(tEvent& answer) override;
    void _OnTimeOver() override { OnUpdateFail(eLoadListFail); }

    virtual void OnDownloadData(std::string_view resName, int nSize) { mAlreadyDownloadSize += nSize; }
    virtual void OnSucceedReceiveResourcesData(const std::string& resName, DataBuffer& data);
    virtual void OnUpdateFail(UPDATE_RESULT errorType);

    void StartUpdateResources();                   // fetches the next file, or ends the update
    void RequestFile(const std::string& resName);  // for this request

    std::shared_ptr<NiceTable> mNewResourcesList;
    std::shared_ptr<NiceTable> mNeedUpdateList;
    int64_t mTotalNeedDownloadSize = 0, mAlreadyDownloadSize = 0;  // bytes

  private:
    bool FindChanges();
    void RequestPack(const std::string& resName, const std::string& md5);
    void OnSucceedUpdateResources();
};

// The entries of one pack. When building it anew doesn't work out, the whole pack is fetched.
class CS_RequestPakDataList : public CS_RequestResourcesList {
  public:
    void _OnResp(tEvent& answer) override;
    void OnDownloadData(std::string_view resName, int nSize) override;
    void OnSucceedReceiveResourcesData(const std::string& resName, DataBuffer& data) override;
    void OnUpdateFail(UPDATE_RESULT errorType) override;

    std::shared_ptr<CS_RequestResourcesList> mUpdateTool;  // which has started this one
    std::shared_ptr<NiceTable> mUpdateDataList;            // the entries still to fetch
    std::string mResDataMd5;                               // of the whole pack

  private:
    std::string PackName() const { return get("RES_NAME").ToString(); }
    bool KeepEntries();
    void RequestNext();
    bool Generate();

    EasyGenerateResourcesPack mNewPack;
};

// Takes in one file.
class ResourcesUpdate {
  public:
    static void RegisterNetEvent();
    static EventPtr StartEvent(std::string_view name);

    virtual ~ResourcesUpdate() = default;
    virtual void OnReadyReceiveBegin() {}
    virtual void OnReceiveOnePartData(int partIndex, DataBuffer& partData);
    virtual int GetNextResquestPartIndex() { return mAlreadyReceivePartCount; }
    virtual void OnReceiveFinish();  // checks and unpacks it
    virtual void OnReceiveSucceed();
    virtual void OnReceiveFail();
    virtual void OnReceiveDataCheckFail();

    // False when no file can have these sizes.
    bool StartReadyReceiveData(int partCount, int scrDataSize, int zipDataSize, std::string checkMD5);
    bool TakePart(int partIndex, DataBuffer* partData);  // false when it isn't the next one
    bool IsWhole() const { return mAlreadyReceivePartCount >= mAllPartCount; }

    int mAllPartCount = 0, mAlreadyReceivePartCount = 0;
    int mScrDataSize = 0, mZipDataSize = 0;
    std::string mCheckMD5, mResourcesName = "NONE";
    std::shared_ptr<CS_RequestResourcesList> mUpdateManager;
    std::shared_ptr<DataBuffer> mReceivePartData, mResultData;
    float mStartTime = 0;  // seconds

  private:
    void Report(UPDATE_RESULT failure);
};

// How large a file is and in how many parts it comes.
class FILE_RequestDataInfo_R : public tNetEvent {
  public:
    bool _DoEvent() override;
    void _OnResp(tEvent& answer) override;
    void _OnTimeOver() override { mReceiver->OnReceiveFail(); }

    std::shared_ptr<ResourcesUpdate> mReceiver = std::make_shared<ResourcesUpdate>();
};

// The parts, one question after the other.
class FILE_RequestPartData_R : public tServerEvent {
  public:
    bool _DoEvent() override;
    void _OnResp(tEvent& answer) override;
    void _OnTimeOver() override { mReceiver->OnReceiveFail(); }
    bool _NeedFinishWhenResponsed() const override { return !goesOn_; }

    std::shared_ptr<ResourcesUpdate> mReceiver = std::make_shared<ResourcesUpdate>();

  private:
    bool goesOn_ = false;
};

class SC_NotifyUpdateResources : public DefaultNetEvent {
  public:
    bool _DoEvent() override;
};
