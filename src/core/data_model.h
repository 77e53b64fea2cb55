#pragma once
// Records whose fields tell when they change:
//     struct Player : Vosk::Model::Data {
//         TypedDataProperty<int> level{this, "level", 1};
//     };
//     player.level.SetData(2);   // calls player.OnDataChanged("level")

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "core/log.h"

namespace Vosk::Model {

class Data {
  public:
    virtual ~Data() = default;
    virtual void OnDataChanged(const std::string& name) {
        LogMgr::LogParam(LogMgr::General, "OnDataChanged:{0}", name);
    }
};

class DataProperty {
  public:
    DataProperty(Data* owner, std::string name) : owner_(owner), name_(std::move(name)) {}
    void OnChange() const { owner_->OnDataChanged(name_); }

  private:
    Data* owner_;
    std::string name_;
};

template <class T>
class TypedDataProperty : public DataProperty {
  public:
    TypedDataProperty(Data* owner, std::string name, T defaultValue)
        : DataProperty(owner, std::move(name)), data_(std::move(defaultValue)) {}
    const T& GetData() const { return data_; }
    void SetData(T value) {
        if (value == data_) return;
        data_ = std::move(value);
        OnChange();
    }

  private:
    T data_;
};

// What both kinds of several values share. The values are the caller's own, not a copy: what is changed there
// shows here, without a call of the hook. A place outside of them throws std::out_of_range.
template <class T>
class ItemsDataProperty : public DataProperty {
  public:
    using Values = std::vector<T>;

    ItemsDataProperty(Data* owner, std::string name, std::shared_ptr<Values> values)
        : DataProperty(owner, std::move(name)), data_(std::move(values)) {}
    ItemsDataProperty(Data* owner, std::string name, const T& defaultValue, int size)
        : ItemsDataProperty(owner, std::move(name),
                            std::make_shared<Values>(static_cast<size_t>(std::max(size, 0)), defaultValue)) {}

    typename Values::const_reference Item(int index) const {
        return std::as_const(*data_).at(static_cast<size_t>(index));
    }
    void SetItem(int index, T value) {
        if (value == Item(index)) return;
        (*data_)[static_cast<size_t>(index)] = std::move(value);
        OnChange();
    }

  protected:
    int Size() const { return static_cast<int>(data_->size()); }
    std::shared_ptr<Values> data_;
};

template <class T>
class ArrayTypedDataProperty : public ItemsDataProperty<T> {
  public:
    using ItemsDataProperty<T>::ItemsDataProperty;
    int Length() const { return this->Size(); }
    void Assign(std::shared_ptr<std::vector<T>> values) {  // calls the hook in any case
        this->data_ = std::move(values);
        this->OnChange();
    }
};

template <class T>
class ListDataProperty : public ItemsDataProperty<T> {
  public:
    using ItemsDataProperty<T>::ItemsDataProperty;
    int Count() const { return this->Size(); }
};

}  // namespace Vosk::Model
