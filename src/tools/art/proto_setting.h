#pragma once
// Settings that belong to places: declared for a folder or for one asset, they hold for everything whose path
// begins like that, and the longest such path counts. "Assets/A" is also a beginning of "Assets/AB/x".

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "core/log.h"
#include "engine/reflect/object.h"

// Where an asset lies.
using GetAssetPath = std::function<std::string(const std::shared_ptr<engine::Asset>&)>;

template <class T>
struct SpecificProto {
    static void Describe(engine::TypeBuilder<SpecificProto>& type) {
        type.template Fields<&SpecificProto::rootPathObject, &SpecificProto::rootPath,
                             &SpecificProto::proto>();
    }
    std::shared_ptr<engine::Asset> rootPathObject;  // the folder or asset
    std::string rootPath;                           // and its path
    T proto{};

    void TranslatePath(const GetAssetPath& p) { rootPath = p(rootPathObject); }
};

// A declaration among those around it.
template <class T>
struct RuntimeSpecificProto : SpecificProto<T> {
    std::vector<RuntimeSpecificProto*> children;
    RuntimeSpecificProto* parent = nullptr;

    const RuntimeSpecificProto* Match(std::string_view assetPath) const {
        if (!assetPath.starts_with(this->rootPath)) return nullptr;
        for (const RuntimeSpecificProto* child : children) {
            if (const RuntimeSpecificProto* found = child->Match(assetPath)) return found;
        }
        return this;
    }
};

template <class T>
class ProtoSetting {
    using Node = RuntimeSpecificProto<T>;

  public:
    // False when two of them stand for the same path.
    bool init(std::span<const SpecificProto<T>> serialized, const GetAssetPath& fn) {
        root.clear();
        nodes_.clear();
        std::map<std::string, Node*, std::less<>> byPath;
        for (const SpecificProto<T>& declared : serialized) {
            auto node = std::make_unique<Node>();
            static_cast<SpecificProto<T>&>(*node) = declared;
            node->TranslatePath(fn);
            if (!byPath.emplace(node->rootPath, node.get()).second) {
                if (node->rootPath.empty()) LogMgr::ErrorParam(LogMgr::Editor, "rs.rootPath IsNullOrEmpty");
                LogMgr::ErrorParam(LogMgr::Editor, "SpecificProto path duplicated:{0}", node->rootPath);
                return false;
            }
            nodes_.push_back(std::move(node));
        }
        for (const auto& node : nodes_) node->parent = FindParent(byPath, node->rootPath);
        for (const auto& node : nodes_) (node->parent ? node->parent->children : root).push_back(node.get());
        return true;
    }

    // An empty one when nothing is declared there.
    T FindProto(std::string_view assetPath) const {
        for (const Node* node : root) {
            if (const Node* found = node->Match(assetPath)) return found->proto;
        }
        return T{};
    }

    std::vector<Node*> root;

  private:
    static Node* FindParent(const std::map<std::string, Node*, std::less<>>& byPath, std::string_view path) {
        for (size_t length = path.size(); length-- > 0;) {
            if (const auto found = byPath.find(path.substr(0, length)); found != byPath.end())
                return found->second;
        }
        return nullptr;
    }

    std::vector<std::unique_ptr<Node>> nodes_;
};
