/*
 * Turns each database call into an event that goes to the server and is waited for in the caller's
 * thread. StartRequest gives the event its client, table and key; Exe sends it and runs Process
 * until it has finished. Answers to table loads and record look-ups arrive in _OnResp, those to
 * function calls and saves as packets that TakeRequest matches to the waiting event by id. The
 * outcome gathers in mResultType, which Exe turns into true or false. A table has to be known
 * before its records can be loaded, since they take their columns from it.
 */
#include "messages/db_client.h"

#include <chrono>
#include <sstream>
#include <thread>

#include "core/log.h"
#include "engine/base/time.h"
#include "messages/events/event_center.h"
#include "messages/events/tcp_client_net.h"
#include "messages/events/time_events.h"

// Results are cast from whatever number the server sent, so the range is tested before the array
// is indexed; -1 comes out as the text "-1".
std::string NameOf(DBResultType result) {
#define DB_RESULT_TYPE(name) #name,
    constexpr const char* names[] = {DB_RESULT_TYPES(DB_RESULT_TYPE)};
#undef DB_RESULT_TYPE
    return result >= 0 && result <= eDBErrorMax ? names[result] : std::to_string(result);
}

namespace {

// --- Packets

class RequestPacket : public Packet {
  public:
    explicit RequestPacket(uint8_t id) : id_(id) {}
    uint8_t GetPacketID() const override { return id_; }
    void Execute(BaseNetTool&) override {}

  protected:
    // False for a text that is too long.
    static bool WriteHead(DataBuffer& buffer, const DBRequest& request) {
        // The id comes first because it returns in the answer, where TakeRequest needs it to find
        // the event.
        buffer.write(request.mID);
        return buffer.writeString(request.mTableIndex) && buffer.writeString(request.mRecordKey);
    }

  private:
    uint8_t id_;
};

class RequestDBOperatePacket : public RequestPacket {
  public:
    RequestDBOperatePacket() : RequestPacket(12) {}
    bool SendRequestEvent(const RequestDBOperateEvent& requstEvt, BaseNetTool& connect) {
        // Just a pointer is kept, so the event has to outlive the sending. The instance registered
        // in RegisterDBEvent has none, and its Write gives false.
        request_ = &requstEvt;
        return connect.SendPacket(*this);
    }
    bool Write(DataBuffer& buffer) override {
        if (!request_ || !WriteHead(buffer, *request_) || !buffer.writeString(request_->mFunctionName))
            return false;
        try {
            // Without parameters no byte follows the function name. Serialising may also throw;
            // that becomes the same false as a plain failure, so no std::exception passes through
            // the sending.
            if (!request_->mParamData || request_->mParamData->serialize(buffer)) return true;
        } catch (const std::exception& error) {
            LOG::logError(error.what());
        }
        LOG::logError("ERROR: RequestDBOperatePacket::SetSendRequestEvent save param NiceData fail");
        return false;
    }

  private:
    const RequestDBOperateEvent* request_ = nullptr;
};

class RequestDBSavePacket : public RequestPacket {
  public:
    RequestDBSavePacket() : RequestPacket(14) {}
    bool SendRequestEvent(const RequestDBSaveEvent& requstEvt, BaseNetTool& connect) {
        request_ = &requstEvt;
        return connect.SendPacket(*this);
    }
    // A new record goes as a whole, of others just what changed.
    bool Write(DataBuffer& buffer) override {
        if (!request_) return false;
        const DataRecord& record = *request_->mResultRecord;
        DataBuffer whole(512);
        UpdateDataBuffer changes(512);
        DataBuffer& data = request_->mbNewInsert ? whole : changes;
        // The row is packed into a buffer of its own first, so a failure here leaves the outgoing
        // one untouched.
        if (!record.GetFieldIndex() || !data.saveRecord(record)) {
            LOG::logError("ERROR: RequestDBSavePacket::SetSendRequestEvent save mResultRecord fail");
            return false;
        }
        if (!WriteHead(buffer, *request_)) return false;
        buffer.write(static_cast<int32_t>(record.GetFieldIndex()->GetCheckCode()));
        for (const bool flag :
             {request_->mbNewInsert, request_->mbReplace, request_->mbGrowthKey, request_->mbNeedResponse}) {
            buffer.write(static_cast<uint8_t>(flag));
        }
        // tell() and not size(): a row of 40 bytes stands in a buffer of 512, and the rest is
        // unused capacity.
        return buffer.writeData(data, data.tell());
    }

  private:
    const RequestDBSaveEvent* request_ = nullptr;
};

// The request that an answer is for, taken out of those who wait.
template <class Request>
std::shared_ptr<Request> TakeRequest(const BaseNetTool& net, uint64_t id, std::string_view className) {
    const EventCenter* center = net.GetEventCenter();
    const auto waiting = center ? center->GetResponseEventFactory()->FindWaitRespEvent(id, false) : nullptr;
    auto request = std::dynamic_pointer_cast<Request>(waiting);
    if (waiting && !request) {
        LOG::logError(engine::Format("Wait event is not {0} >{1}", className, waiting->GetEventName()));
        const auto dbRequest = std::dynamic_pointer_cast<DBRequest>(waiting);
        // The event no longer waits for an answer, so it is ended here; otherwise its Exe would go
        // on until the time limit.
        dbRequest ? dbRequest->Fail(eUnknowError, "") : waiting->Finish();
    }
    return request;
}

class ResponseDBOperatePacket : public Packet {
  public:
    uint8_t GetPacketID() const override { return 13; }
    // Has to run before Read, as data_ is null until then. Restoring into the old object would
    // change a result that an earlier request still holds.
    void InitData() override {
        id_ = 0;
        result_ = 0;
        info_.clear();
        data_ = std::make_shared<ExNiceData>();  // the request keeps it
    }
    bool Read(DataBuffer& buffer, int) override {
        buffer.seek(0);
        if (!buffer.read(id_) || !buffer.read(result_) || !buffer.readString(info_)) return false;
        if (data_->restore(buffer)) return true;
        LOG::logError("ResponseDBOperatePacket Restore result data fail");
        return false;
    }
    void Execute(BaseNetTool& net) override {
        const auto request = TakeRequest<RequestDBOperateEvent>(net, id_, "RequestDBOperateEvent");
        if (request) request->OnResponse(static_cast<DBResultType>(result_), data_, info_);
    }

  private:
    uint64_t id_ = 0;
    int32_t result_ = 0;
    std::string info_;
    std::shared_ptr<NiceData> data_;
};

class ResponseDBSavePacket : public Packet {
  public:
    uint8_t GetPacketID() const override { return 15; }
    bool Read(DataBuffer& buffer, int) override {
        buffer.seek(0);
        return buffer.read(id_) && buffer.read(result_);
    }
    void Execute(BaseNetTool& net) override {
        const auto request = TakeRequest<RequestDBSaveEvent>(net, id_, "RequestDBSaveEvent");
        if (request) request->OnResponse(static_cast<DBResultType>(result_));
    }

  private:
    uint64_t id_ = 0;
    int32_t result_ = 0;
};

// Null when the value holds no DataBuffer. The buffer is shared, not copied, so rewinding it moves
// the cursor for its other holders too.
std::shared_ptr<DataBuffer> BufferIn(const Data& value) {
    const auto buffer = value.As<DataBuffer>();
    if (buffer) buffer->seek(0);
    return buffer;
}

}  // namespace

// --- Requests

bool DBRequest::Exe(float sec) {
    // Keeps the event alive to the return, even if the centre lets go of it once it has finished.
    const auto keep = shared_from_this();
    mPatience = sec;
    DoEvent();
    do {
        mDB->Process();                                               // at least once, so that it leaves
        // Process may just have finished the event; without the first test a lost connection would
        // overwrite its result.
        if (!GetFinished() && !mDB->IsOk()) Fail(eDBDisconnect, "");  // nobody is left to answer
    } while (!GetFinished());
    return mResultType == eNoneError;
}

bool DBRequest::DoEvent() {
    if (!mDB || !mDB->IsOk()) {  // the server may have sent a request of ours
        Fail(eDBDisconnect, "");
        return false;
    }
    WaitTime(mPatience);
    const bool result = tServerEvent::DoEvent();
    // Sending may have failed the event already, and a finished one must not start updating.
    if (!mbNeedResponse && !GetFinished()) StartUpdate();
    return result;
}

// Without an answer it is over once every byte has left.
bool DBRequest::Update(float) {
    // True asks for another call. The connection is tested before the bytes, so a loss ends in
    // eDBDisconnect. Finish alone leaves eNoneError, and Exe gives true: the request has left,
    // which doesn't say that the server carried it out.
    if (GetFinished()) return false;
    if (!mDB->IsOk()) {
        Fail(eDBDisconnect, "");
    } else if (mDB->Transport().HasSentAll()) {
        Finish();
    }
    return !GetFinished();
}

void DBRequest::AlloctRespID() {
    ReleaseRespID();
    if (EventCenter* center = GetEventCenter()) mID = center->AlloctEventID();
}

bool DBRequest::serialize(DataBuffer& resultData) {
    return tServerEvent::serialize(resultData) && resultData.writeString(mTableIndex) &&
           resultData.writeString(mRecordKey);
}

void DBRequest::InitData() {
    tServerEvent::InitData();
    mDB = nullptr;
    mTableIndex = mRecordKey = mErrorInfo = "";
    mbNeedResponse = true;
    mCallBack = nullptr;
    // Exe reads success from this, and _OnResp takes the server's code only while it is
    // eNoneError, so an old error would spoil the next run.
    mResultType = eNoneError;
    mResultTable = nullptr;
    mResultRecord = nullptr;
    mResultNiceData = nullptr;
}

// Both values are set before Finish, because _OnFinish logs them and passes the event to the
// callback.
void DBRequest::Fail(DBResultType result, std::string info) {
    mResultType = result;
    mErrorInfo = std::move(info);
    Finish();
}

void DBRequest::_OnResp(tEvent& respEvent) {
    mErrorInfo = respEvent.get("ERROR").ToString();
    // An error found on this side wins: when the columns couldn't be restored, eFieldCheckFail
    // stays although RESULT is 0. The text is the server's either way.
    if (mResultType == eNoneError) mResultType = static_cast<DBResultType>(respEvent.get("RESULT").Int());
    Finish();
}

// A text alone is no failure: eNoneError with a filled mErrorInfo is logged as an error, yet the
// callback gets true. A failure without a callback is logged a second time.
bool DBRequest::_OnFinish() {
    const bool isOk = mResultType == eNoneError;
    if (mResultType == eRequestOverTime) {
        LOG::logError("Request db over time >" + GetEventName());
    } else if (!isOk || !mErrorInfo.empty()) {
        LOG::logError(
            engine::Format("{0} > {1}, at event {2}", NameOf(mResultType), mErrorInfo, GetEventName()));
    }
    if (mCallBack) {
        mCallBack(*this, isOk);
    } else if (!isOk) {
        LOG::logError(engine::Format("ERROR: {0} DB request fail >{1} >>> {2} ", GetEventName(),
                                     NameOf(mResultType), mErrorInfo));
    }
    LOG::log(engine::Format("DB request >{0} result >{1}, Info >{2}", GetEventName(), NameOf(mResultType),
                            mErrorInfo));
    return true;
}

// Columns are restored before rows, because the rows are built from them. On every path the base
// version is called last and ends the event.
void DB_LoadTableField::_OnResp(tEvent& respEvent) {
    const auto fields = BufferIn(respEvent.get("FIELD_DATA"));
    if (!fields) {
        LOG::log("表格字段数据未回复 >" + mTableIndex);
        mResultType = eFieldNotSet;
    } else if (const auto table = mDB->CreateTable(mTableIndex); table->GetField()->Restore(*fields)) {
        mResultTable = table;
        const int code = table->GetField()->GetCheckCode(), expected = respEvent.get("FIELD_CODE").Int();
        // A differing code is only logged; the rows are still read and the request can succeed.
        if (code != expected) {
            LOG::logError(engine::Format("严重错误:字段检验失败 now>{0} != {1}", code, expected));
        }
        TakeRecords(respEvent);
    } else {
        LOG::logError("字段恢复失败 >" + mTableIndex);
        mResultType = eFieldCheckFail;
    }
    DBRequest::_OnResp(respEvent);
}

void DB_LoadTableField::TakeRecords(tEvent& respEvent) {
    const auto records = BufferIn(respEvent.get("RECORD_DATA"));
    // Such a row takes no bytes, so the buffer would never run short and LOAD_COUNT alone, up to
    // 2,147,483,647, would end the loop.
    const bool hasColumns = mResultTable->GetField()->Count() > 0;  // rows without any have no end
    for (int left = respEvent.get("LOAD_COUNT").Int(); left > 0; --left) {
        const auto record = mResultTable->NewRecord();
        // All rows share one cursor, and after a failed one it no longer stands at the start of a
        // row, so reading ends. With LOAD_COUNT 5 and a bad third row, two rows stay in the table
        // and mResultType is left alone.
        if (!records || !hasColumns || !record->restore(*records)) {
            LOG::logError("Restore record fail");
            return;
        }
        // What came from the server is no change; marks left set would make SaveRecord send the
        // row back.
        record->FullAllUpdate(false);
        mResultTable->AppendRecord(record, true);
    }
}

void DB_FindRecord::_OnResp(tEvent& respEvent) {
    const auto data = BufferIn(respEvent.get("RECORD_DATA"));
    // Without a record the server's RESULT decides. If that is 0, Exe gives true while
    // mResultRecord stays null, so LoadRecord gives null as well.
    if (!data) return DBRequest::_OnResp(respEvent);
    // Looked up when the answer arrives, so the row gets the columns of the table that is listed
    // by then. Unlike TakeRecords, this doesn't append the row to it.
    const auto table = mDB->GetTable(mTableIndex);
    if (!table) return Fail(eTableNoExist, engine::Format("获取表格{0}失败, 表格不存在", mTableIndex));
    mResultRecord = table->NewRecord();
    if (!mResultRecord) return Fail(eRecordCreateFail, "CODE ERROR: 创建新记录时失败, 逻辑错误");
    if (!mResultRecord->restore(*data)) return Fail(eRecordRestoreDataFail, "恢复回复的记录数据失败");
    mResultRecord->FullAllUpdate(false);
    DBRequest::_OnResp(respEvent);
}

void RequestDBOperateEvent::_Send() {
    // The packet is a temporary that points to this event, so its bytes must be written during the
    // call. Whatever made the sending fail, the event ends with eDBOperateParamError.
    if (!RequestDBOperatePacket().SendRequestEvent(*this, mDB->Transport())) Fail(eDBOperateParamError, "");
}

// This answer doesn't pass through _OnResp: the server's result and text replace what stood here,
// without a check for an earlier error.
void RequestDBOperateEvent::OnResponse(DBResultType result, std::shared_ptr<NiceData> resultData,
                                       const std::string& info) {
    mResultType = result;
    mResultNiceData = std::move(resultData);
    mErrorInfo = info;
    Finish();
}

void RequestDBSaveEvent::_Send() {
    if (!RequestDBSavePacket().SendRequestEvent(*this, mDB->Transport()))
        Fail(eRecordSaveToUpdateDataFail, "");
}

void RequestDBSaveEvent::OnResponse(DBResultType result) {
    mResultType = result;
    Finish();
}

// --- The client

DBClient::DBClient()
    : msNet(std::make_shared<TcpClientNet>()),
      mEventCenter(std::make_shared<EventCenter>()),
      mLastTime(engine::Time::RealNow()) {
    LOG::log(engine::Format("Start >{0}", ++msCount));
    EventCenter::Self = mEventCenter;
    mEventCenter->InitSetTimeManager(std::make_unique<WebTimeEventManager>());
    mEventCenter->SetNetTool(msNet);
    RegisterDBEvent();
}

DBClient::~DBClient() {
    Close();
    LOG::log(engine::Format("Finish >{0}", --msCount));
}

// The constructor calls this, and a virtual call there stays in DBClient: a subclass that
// overrides it has to call its own version itself.
void DBClient::RegisterDBEvent() {
    msNet->RegisterPacket(std::make_shared<RequestDBOperatePacket>());
    msNet->RegisterPacket(std::make_shared<ResponseDBOperatePacket>());
    msNet->RegisterPacket(std::make_shared<RequestDBSavePacket>());
    msNet->RegisterPacket(std::make_shared<ResponseDBSavePacket>());
    // The null pointers carry nothing but the type from which the lambda deduces Request.
    const auto add = [this]<class Request>(const char* name, Request*) {
        mEventCenter->RegisterEvent(name,
                                    std::make_shared<DefineEventPoolFactory<Request>>(eNetFlagNone, false));
    };
    add("DB_LoadTableField", static_cast<DB_LoadTableField*>(nullptr));
    add("DB_FindRecord", static_cast<DB_FindRecord*>(nullptr));
    add("RequestDBOperateEvent", static_cast<RequestDBOperateEvent*>(nullptr));
    add("RequestDBSaveEvent", static_cast<RequestDBSaveEvent*>(nullptr));
}

void DBClient::Process() {
    const double now = engine::Time::RealNow();
    // Seconds since the last call, or since construction the first time: 12.5 after 12.0 gives
    // 0.5.
    const auto delay = static_cast<float>(now - std::exchange(mLastTime, now));
    mEventCenter->Process(delay);
    // Exe and ConnectDB call this in a loop and would keep a processor core busy without the rest.
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

int32_t DBClient::GetNowTime() {
    using namespace std::chrono;
    // The clock's starting point is arbitrary, so only differences mean something. 2,147,483,647
    // is followed by -2,147,483,648; subtracting as uint32_t still gives 1 across that step.
    return static_cast<int32_t>(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

bool DBClient::ConnectDB(const std::string& ip, int port, float overTime) {
    std::ostringstream thread;
    thread << std::this_thread::get_id();
    msNet->Connect(ip, port);
    const double begin = engine::Time::RealNow();
    // The state is tested after each Process. With overTime at 0 or below no round runs and the
    // result is false. Running out of time doesn't close the connection attempt.
    while (engine::Time::RealNow() - begin < overTime) {
        Process();
        if (!IsOk()) continue;
        LOG::log("Connect DB Succeed, thread >" + thread.str());
        return true;
    }
    LOG::log(engine::Format("Thread >{0} >Connect DB over time >{1}:{2}", thread.str(), ip, port));
    return false;
}

bool DBClient::IsOk() const {
    return msNet->IsOk();
}

void DBClient::Close() {
    msNet->Close(false);
    // ConnectDB doesn't put the net tool or the time manager back.
    mEventCenter->SetNetTool(nullptr);
    mEventCenter->InitSetTimeManager(nullptr);
    // Self shares ownership and would keep this centre alive after the client. A client made later
    // has put its own centre there, which has to stay.
    if (EventCenter::Self == mEventCenter) EventCenter::Self = nullptr;
}

// --- Tables

std::shared_ptr<NiceTable> DBClient::GetTable(const std::string& tableName) const {
    const auto table = mTableList.find(tableName);
    return table == mTableList.end() ? nullptr : table->second;
}

std::shared_ptr<NiceTable> DBClient::CreateTable(const std::string& tableName) {
    const auto table = std::make_shared<IndexDBTable>();
    table->mTableIndex = tableName;
    // Replaces a table of the same name; whoever holds the old one keeps it, while GetTable gives
    // the new one.
    return mTableList[tableName] = table;
}

// Prepares the event without sending it, so the caller can fill in the rest before Exe. The name
// must be registered for this very class, as the cast doesn't check it.
template <class Request>
std::shared_ptr<Request> DBClient::StartRequest(std::string_view name, const std::string& table,
                                                const std::string& key) {
    const auto request = std::static_pointer_cast<Request>(mEventCenter->StartEvent(name));
    request->mDB = this;
    request->mTableIndex = table;
    request->mRecordKey = key;
    return request;
}

std::shared_ptr<NiceData> DBClient::ExeFunction(const std::string& tableName, const std::string& recordKey,
                                                const std::string& funName, std::shared_ptr<NiceData> param,
                                                float overSec) {
    const auto request = StartRequest<RequestDBOperateEvent>("RequestDBOperateEvent", tableName, recordKey);
    request->mFunctionName = funName;
    request->mParamData = std::move(param);
    return request->Exe(overSec) ? request->mResultNiceData : nullptr;
}

std::shared_ptr<NiceTable> DBClient::LoadTable(const std::string& tableName, float overSec,
                                               int loadReocrdCount) {
    const auto request = StartRequest<DB_LoadTableField>("DB_LoadTableField", tableName, "");
    if (loadReocrdCount > 0) request->set("LOAD_COUNT", loadReocrdCount);
    // The outcome isn't asked for: the table is returned once its columns were restored, even if
    // the server reported an error or rows are missing. Without an answer in time it is null.
    request->Exe(overSec);
    return request->mResultTable;
}

std::shared_ptr<DataRecord> DBClient::LoadRecord(const std::string& tableName, const std::string& recordKey,
                                                 float overSec) {
    // Without the table no row could be built from the answer, so nothing is sent.
    if (!GetTable(tableName)) return nullptr;
    const auto request = StartRequest<DB_FindRecord>("DB_FindRecord", tableName, recordKey);
    return request->Exe(overSec) ? request->mResultRecord : nullptr;
}

bool DBClient::SaveRecord(const std::shared_ptr<DataRecord>& record, bool bNewInsert, bool Growth,
                          bool bResponse, float overSec) {
    const auto row = std::dynamic_pointer_cast<IndexDBRecord>(record);
    // The row itself has to name its table and key column, so other kinds of record are refused.
    if (!row || row->tableName.empty()) return false;
    if (!bNewInsert && !record->NeedUpdate()) return true;
    const auto request = StartRequest<RequestDBSaveEvent>("RequestDBSaveEvent", row->tableName,
                                                          record->getData(row->keyCol).ToString());
    request->mResultRecord = record;
    request->mbNewInsert = bNewInsert;
    request->mbGrowthKey = Growth;
    request->mbNeedResponse = bResponse;
    if (!request->Exe(overSec)) return false;
    // Only after success: with the marks gone, another SaveRecord of a present record would return
    // true without sending anything.
    record->FullAllUpdate(false);
    return true;
}

bool DBClient::LoadAllTable() {
    const auto result = ExeFunction("", "", "f_getAlltableField", nullptr, 5);
    if (!result) return false;
    const auto list = result->get("TABLE_LIST").As<NiceTable>();
    if (!list) {
        LOG::logError("No response TABLE_LIST");
        return false;
    }
    // Each row describes one table. One that fails is logged and passed over, and the result is
    // true all the same, even for an empty list.
    for (const auto& [key, field] : list->GetAllRecord()) TakeTable(*field);
    return true;
}

// Gives the table its columns but no rows, which is enough for LoadRecord.
void DBClient::TakeTable(const DataRecord& field) {
    const std::string name = field.getData(0).ToString();
    const auto data = BufferIn(field.getData("FIELD_DATA"));
    if (!data) return LOG::logError("Get field data fail >" + name);
    const auto table = CreateTable(name);
    if (!table->GetField()->Restore(*data)) return LOG::logError("Table field restore fail >" + name);
    const int code = table->GetField()->GetCheckCode(), expected = field.getData("FIELD_CODE").Int();
    // The table is in the list since CreateTable and stays there when the codes differ.
    if (code == expected) {
        LOG::log("Succeed load table >" + name);
    } else {
        LOG::logError(engine::Format("Table field check fail >{0} Now {1}!={2}", name, code, expected));
    }
}
