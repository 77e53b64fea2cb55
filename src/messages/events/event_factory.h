#pragma once
// Makes the events of one name. A centre knows it by the name's hash and, for events that arrive, by the
// number that the server gave the name.

#include <concepts>
#include <typeinfo>
#include <vector>

#include "core/common_param.h"
#include "core/log.h"
#include "messages/events/event.h"
#include "messages/records/static_define.h"

// To which kind of server an event goes. Without one it goes to whoever is connected.
enum TARGET_NET_FLAG {
    eNetFlagNone = 0,
    eLOCAL = 1,
    eDB_SERVER = 2,
    eGS_SERVER = 3,
    eCLIENT = 4,
    eDB_NODE = 5,
    eDB_DATANODE = 6
};

class tEventFactory : public DataObject, public std::enable_shared_from_this<tEventFactory> {
  public:
    explicit tEventFactory(int targetFlag = eNetFlagNone, bool bEncrypt = true)
        : mTargetFlag(targetFlag), mbEncrypt(bEncrypt) {}
    std::string_view TypeName() const override { return "event factory"; }

    int32_t mID = 0;  // the server's number; 0: none
    int mTargetFlag;
    bool mbEncrypt;

    virtual EventPtr NewEvent() = 0;
    virtual void FreeEvent(const EventPtr&) {}  // it won't be used any more
    virtual void Init() {}
    virtual void Destroy() {}
    virtual std::string GetNextLogic() const { return {}; }

    void SetEventName(std::string_view name) {
        mName = name;
        mNameIndex = StaticDefine::StringID(name);
    }
    const std::string& GetEventName() const { return mName; }
    int32_t GetNameIndex() const { return mNameIndex; }
    void SetEventCenter(EventCenter* center) { mEventCenter = LinkTo(center); }
    EventCenter* GetEventCenter() const { return mEventCenter ? *mEventCenter : nullptr; }
    int GetTargetFlag() const { return mTargetFlag; }
    bool NeedEncrypt() const { return mbEncrypt; }
    virtual bool NeedLog() const { return false; }

  protected:
    std::string mName;
    int32_t mNameIndex = 0;

  private:
    CenterLink mEventCenter;
};
using BaseFactory = tEventFactory;

template <std::derived_from<tEvent> T>
class DefineFactory : public BaseFactory {
  public:
    using BaseFactory::BaseFactory;
    EventPtr NewEvent() override { return std::make_shared<T>(); }
    bool NeedLog() const override { return CommonParam::LogToFile; }
};

// For events that are made often.
template <std::derived_from<tEvent> T>
class DefineEventPoolFactory : public BaseFactory {
  public:
    using BaseFactory::BaseFactory;
    EventPtr NewEvent() override {
        if (mFreeList.empty()) return std::make_shared<T>();
        const EventPtr evt = std::move(mFreeList.back());
        mFreeList.pop_back();
        evt->SetFinished(false);
        evt->mbFree = false;
        return evt;
    }
    void FreeEvent(const EventPtr& evt) override {
        if (!evt || evt->mbFree || typeid(*evt.get()) != typeid(T)) return;  // others would come out as a T
        evt->StopWaitTime();  // or its next user would get what is due to this one
        evt->StopUpdate();
        evt->InitData();
        evt->mbFree = true;
        evt->SetFinished(true);
        evt->SetEventFactory(nullptr);
        mFreeList.push_back(evt);
    }

  private:
    std::vector<EventPtr> mFreeList;
};

template <std::derived_from<tEvent> T>
class DefineLogicFactory : public DefineFactory<T> {
  public:
    explicit DefineLogicFactory(std::string nextLogicName) : mNextLogicName(std::move(nextLogicName)) {}
    std::string GetNextLogic() const override { return mNextLogicName; }

  private:
    std::string mNextLogicName;
};

using DefaultEventFactory = DefineFactory<DefaultEvent>;

// Holds the server's number for a name that nobody has registered yet.
class EmptyEventFactory : public BaseFactory {
  public:
    EmptyEventFactory(int32_t id, int32_t nameIndex) {
        mID = id;
        mName = "Empty";
        mNameIndex = nameIndex;
    }
    EventPtr NewEvent() override {
        LOG::logError(engine::Format("使用了空的工厂 >{0}", GetNameIndex()));
        return nullptr;
    }
};
