#pragma once
// A dictionary inside a stored record, where only lists can be: whoever stores the record calls
// OnBeforeSerialize first, and whoever has loaded it OnAfterDeserialize.

#include <stdexcept>
#include <vector>

#include "engine/base/ordered_map.h"
#include "engine/reflect/type_info.h"

namespace TarnGame {

template <class TKey, class TValue>
class SerializableDictionay {
  public:
    static void Describe(engine::TypeBuilder<SerializableDictionay>& type) {
        type.Name("SerializableDictionay");
        type.template Fields<&SerializableDictionay::_keys, &SerializableDictionay::_values>();
    }

    engine::OrderedMap<TKey, TValue> workder;

    void OnBeforeSerialize() {
        _keys.clear();
        _values.clear();
        for (const auto& [key, value] : workder) {
            _keys.push_back(key);
            _values.push_back(value);
        }
    }

    // Throws when a key is there twice. What one list has more than the other is left out.
    void OnAfterDeserialize() {
        workder.Clear();
        for (size_t i = 0; i < _keys.size() && i < _values.size(); ++i) {
            if (!workder.Add(_keys[i], _values[i]))
                throw std::invalid_argument("A stored key is there twice");
        }
    }

  private:
    std::vector<TKey> _keys;
    std::vector<TValue> _values;  // each at the place of its key
};

}  // namespace TarnGame
