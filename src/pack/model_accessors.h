/*
 * Reads glTF accessors as flat lists of floats, whatever number type the file stores. Read follows
 * the chain from accessor to view to buffer through At, proves that the whole range lies inside
 * the data, and then converts number by number through Number and Whole. Faults are thrown as
 * ModelMistake, so callers get complete lists or none.
 */
#pragma once
// What glTF models keep their numbers in.

#include <cstring>
#include <limits>
#include <string>
#include <tiny_gltf.h>
#include <vector>

#include "engine/base/format.h"

// What ends the conversion of a model.
struct ModelMistake {
    // The type doesn't derive from std::exception, so a handler has to name ModelMistake itself.
    std::string text;
};

// The numbers that an accessor stands for, as floats, with checks that the library leaves to its user.
class Accessors {
  public:
    // Keeps only a reference, so the model must outlive this object.
    explicit Accessors(const tinygltf::Model& model) : model_(model) {}

    int Parts(int index) const {
        return tinygltf::GetNumComponentsInType(static_cast<uint32_t>(At(model_.accessors, index).type));
    }
    // `parts` numbers for each entry.
    std::vector<float> Read(int index, int parts) const {
        const tinygltf::Accessor& accessor = At(model_.accessors, index);
        if (accessor.sparse.isSparse) throw ModelMistake{"sparse accessors aren't supported"};
        if (tinygltf::GetNumComponentsInType(static_cast<uint32_t>(accessor.type)) != parts) {
            throw ModelMistake{
                engine::Format("accessor {0} has another count of numbers than {1}", index, parts)};
        }
        // An accessor without a view has the index -1, which At turns into a mistake.
        const tinygltf::BufferView& view = At(model_.bufferViews, accessor.bufferView);
        const tinygltf::Buffer& buffer = At(model_.buffers, view.buffer);
        const int partSize = tinygltf::GetComponentSizeInBytes(static_cast<uint32_t>(accessor.componentType));
        const int stride = accessor.ByteStride(view);
        if (partSize <= 0 || stride <= 0) throw ModelMistake{engine::Format("accessor {0} is faulty", index)};
        const size_t entrySize = static_cast<size_t>(partSize * parts);
        // The last entry needs no padding after it: three entries of 12 bytes at a stride of 16
        // take 2 * 16 + 12 = 44 bytes, not 48.
        const size_t last =
            accessor.count == 0 ? 0 : (accessor.count - 1) * static_cast<size_t>(stride) + entrySize;
        // The offsets are compared first and then subtracted, since adding them up could wrap
        // around. The count has its own test because a huge one could wrap the product in `last`.
        if (accessor.count > view.byteLength || accessor.byteOffset > view.byteLength ||
            last > view.byteLength - accessor.byteOffset || view.byteOffset > buffer.data.size() ||
            view.byteLength > buffer.data.size() - view.byteOffset) {
            throw ModelMistake{engine::Format("accessor {0} reaches beyond its data", index)};
        }
        const unsigned char* at = buffer.data.data() + view.byteOffset + accessor.byteOffset;
        std::vector<float> numbers;
        numbers.reserve(accessor.count * static_cast<size_t>(parts));
        for (size_t i = 0; i < accessor.count; ++i, at += stride) {
            for (int part = 0; part < parts; ++part) {
                numbers.push_back(Number(at + part * partSize, accessor.componentType, accessor.normalized));
            }
        }
        return numbers;
    }

    template <class T>
    static const T& At(const std::vector<T>& all, int index) {
        // The sign is tested before the cast, which would turn -1 into a huge index.
        if (index < 0 || static_cast<size_t>(index) >= all.size())
            throw ModelMistake{"a reference leads nowhere"};
        return all[static_cast<size_t>(index)];
    }

  private:
    template <class T>
    static float Whole(const unsigned char* at, bool normalized) {
        T number;
        // Copied bytewise because the number may stand at an address that isn't aligned for its
        // type.
        std::memcpy(&number, at, sizeof number);
        const auto value = static_cast<float>(number);
        // Normalized integers map to 0..1 or -1..1. The lower bound matters for signed types: -128
        // / 127 is about -1.008 and becomes -1.
        return normalized ? std::max(value / static_cast<float>(std::numeric_limits<T>::max()), -1.f) : value;
    }

    static float Number(const unsigned char* at, int type, bool normalized) {
        switch (type) {
            case TINYGLTF_COMPONENT_TYPE_BYTE:
                return Whole<int8_t>(at, normalized);
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
                return Whole<uint8_t>(at, normalized);
            case TINYGLTF_COMPONENT_TYPE_SHORT:
                return Whole<int16_t>(at, normalized);
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
                return Whole<uint16_t>(at, normalized);
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT:
                return Whole<uint32_t>(at, normalized);
            default:
                // Floats are taken as they are, even if the accessor claims to be normalized.
                return Whole<float>(at, false);
        }
    }

    const tinygltf::Model& model_;
};
