#pragma once
// Records whose fields tell when they change:
//     struct Player : Vosk::Model::Data {
//         TypedDataProperty<int> level{this, "level", 1};
//     };
//     player.level.SetData(2);   // calls player.OnDataChanged("level")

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

template <class T>
class ListDataProperty : public DataProperty {
  public:
    ListDataProperty(Data* owner, std::string name, std::vector<T> values)
        : DataProperty(owner, std::move(name)), data_(std::move(values)) {}
    ListDataProperty(Data* owner, std::string name, const T& defaultValue, int size)
        : ListDataProperty(owner, std::move(name),
                           std::vector<T>(static_cast<size_t>(std::max(size, 0)), defaultValue)) {}

    int Count() const { return static_cast<int>(data_.size()); }
    const T& Item(int index) const { return data_.at(static_cast<size_t>(index)); }
    void SetItem(int index, T value) {
        T& item = data_.at(static_cast<size_t>(index));
        if (value == item) return;
        item = std::move(value);
        OnChange();
    }
    void Assign(std::vector<T> values) {  // tells it in any case
        data_ = std::move(values);
        OnChange();
    }

  private:
    std::vector<T> data_;
};

template <class T>
using ArrayTypedDataProperty = ListDataProperty<T>;

}  // namespace Vosk::Model
