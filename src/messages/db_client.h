#pragma once
// A client of a database server that speaks the event protocol. Every call waits until the server has
// answered or the given seconds are over, so it is meant for tools, not for the running game: its event
// centre becomes the global one.
//
//     DBClient client;
//     if (client.ConnectDB("127.0.0.1", 8300, 5) && client.LoadTable("player", 5)) {
//         const auto record = client.LoadRecord("player", "7", 5);
//         record->set("gold", 100);
//         client.SaveRecord(record, false, false, true, 5);
//     }

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "messages/events/request_events.h"
#include "messages/records/index_db_table.h"

class DBClient;
class TcpClientNet;

// clang-format off
#define DB_RESULT_TYPES(X) \
    X(eNoneError) X(eRecordCreateFail) X(eRecordNotInRange) X(eRecordRestoreDataFail) X(eRecordKeyError) \
    X(eRecordKeyRangeError) X(eRecordAlreadyExist) X(eRecordNoExist) X(eRecordNoExistInNode) \
    X(eRecordNotNeedUpdate) X(eRecordDataNotEligible) X(eTableNoExist) X(eSourceCodeError) X(eRecordDeleteFail) \
    X(eDBNodeNoExist) X(eSourceCodeNotFinish) X(eTableIndexNull) X(eCreateTableFail) X(eNoSetNewTable) \
    X(eNoSetRequestRecord) X(eRecordSaveToUpdateDataFail) X(eFieldCheckFail) X(eFieldNoExist) X(eFieldNotSet) \
    X(eFieldTypeNotNumber) X(eDBOperateResultFail) X(eDBOperateNoSet) X(eDBOperateNoExist) \
    X(eDBOperateParamNoSet) X(eDBOperateParamError) X(eDefaultNotSet) X(eRecordGrowthCreateFail) X(eIndexNoExist) \
    X(eRequestOverTime) X(eWaitFinish) X(eRecordCountOverLimit) X(eUnknowError) X(eDBDisconnect) X(eDBErrorMax)
// clang-format on

#define DB_RESULT_TYPE(name) name,
enum DBResultType : int32_t { DB_RESULT_TYPES(DB_RESULT_TYPE) };
#undef DB_RESULT_TYPE
std::string NameOf(DBResultType result);

class DBRequest : public tServerEvent {
  public:
    using DBCallBack = std::function<void(DBRequest& request, bool success)>;

    DBClient* mDB = nullptr;
    std::string mTableIndex, mRecordKey, mErrorInfo;
    bool mbNeedResponse = true;  // else it is over once it has been sent
    DBCallBack mCallBack;
    DBResultType mResultType = eNoneError;
    std::shared_ptr<NiceTable> mResultTable;
    std::shared_ptr<DataRecord> mResultRecord;
    std::shared_ptr<NiceData> mResultNiceData;

    bool Exe(float sec);  // to its end; false when it failed or wasn't answered in time

    bool DoEvent() override;
    bool Update(float) override;
    void AlloctRespID() override;  // of its own centre: the global one may be another client's, or gone
    void _OnResp(tEvent& respEvent) override;
    void _OnTimeOver() override { Fail(eRequestOverTime, ""); }
    bool _OnFinish() override;
    void InitData() override;
    bool serialize(DataBuffer& resultData) override;

    void Fail(DBResultType result, std::string info);

  private:
    float mPatience = 20;
};

class DB_LoadTableField : public DBRequest {
  public:
    void _OnResp(tEvent& respEvent) override;

  private:
    void TakeRecords(tEvent& respEvent);
};

class DB_FindRecord : public DBRequest {
  public:
    void _OnResp(tEvent& respEvent) override;
};

class RequestDBOperateEvent : public DBRequest {
  public:
    std::string mFunctionName;
    std::shared_ptr<NiceData> mParamData;
    void _Send() override;
    virtual void OnResponse(DBResultType result, std::shared_ptr<NiceData> resultData,
                            const std::string& info);
};

class RequestDBSaveEvent : public DBRequest {
  public:
    bool mbNewInsert = false, mbReplace = false, mbGrowthKey = false;
    void _Send() override;
    virtual void OnResponse(DBResultType result);
};

class DBClient {
  public:
    DBClient();
    virtual ~DBClient();
    DBClient(const DBClient&) = delete;

    bool ConnectDB(const std::string& ip, int port, float overTime);
    bool IsOk() const;
    void Close();
    void Process();               // once; rests for 10 ms
    static int32_t GetNowTime();  // milliseconds; after the highest number comes the lowest
    static void OnOperateFinish(DBRequest& request, bool bSu) {}  // a callback that does nothing

    // Tables are kept here under their names; each load makes a new one.
    bool LoadAllTable();
    std::shared_ptr<NiceTable> LoadTable(const std::string& tableName, float overSec,
                                         int loadReocrdCount = 0);
    std::shared_ptr<DataRecord> LoadRecord(const std::string& tableName, const std::string& recordKey,
                                           float overSec);
    // True as well when a present record hasn't changed. What isn't known to be saved, or to have left whole where no
    // answer is wanted, still counts as changed.
    bool SaveRecord(const std::shared_ptr<DataRecord>& record, bool bNewInsert, bool Growth, bool bResponse,
                    float overSec);
    std::shared_ptr<NiceData> ExeFunction(const std::string& tableName, const std::string& recordKey,
                                          const std::string& funName, std::shared_ptr<NiceData> param,
                                          float overSec);
    std::shared_ptr<NiceTable> GetTable(const std::string& tableName) const;
    std::shared_ptr<NiceTable> CreateTable(const std::string& tableName);

    TcpClientNet& Transport() { return *msNet; }

  protected:
    virtual void RegisterDBEvent();

  private:
    template <class Request>
    std::shared_ptr<Request> StartRequest(std::string_view name, const std::string& table,
                                          const std::string& key);
    void TakeTable(const DataRecord& field);

    std::shared_ptr<TcpClientNet> msNet;
    std::shared_ptr<EventCenter> mEventCenter;
    double mLastTime;
    std::map<std::string, std::shared_ptr<NiceTable>> mTableList;
    static inline int msCount = 0;  // clients alive
};
