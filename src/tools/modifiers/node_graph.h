#pragma once
// Graphs that designers draw: nodes whose ports are connected. A connection only says what belongs together; no
// value flows through it. The nodes themselves tell what may be connected.

#include <memory>
#include <string_view>
#include <typeindex>
#include <vector>

struct NodePort {
    std::string_view name;
    bool isInput;
    std::type_index type;  // of its connections

    template <class Connection>
    static NodePort In(std::string_view name) {
        return {name, true, typeid(Connection)};
    }
    template <class Connection>
    static NodePort Out(std::string_view name) {
        return {name, false, typeid(Connection)};
    }
};

class GraphNode {
  public:
    virtual ~GraphNode() = default;
    virtual std::vector<NodePort> Ports() const = 0;

    // The editor asks: what a port holds, which class of node to make where a connection is dropped on empty ground
    // (none: no idea), and whether a connection may be made. A refusal is logged.
    virtual const void* GetValue(const NodePort& port) const { return nullptr; }
    virtual std::string_view GetNodeTypeListByDragPort(const NodePort& port) const { return {}; }
    virtual bool CanConnect(const NodePort& port, const GraphNode& other, const NodePort& otherPort) const {
        return true;
    }

    const NodePort* FindPort(std::string_view name) const;

  private:
    mutable std::vector<NodePort> ports_;  // once asked for
};

class NodeGraph {
  public:
    struct Connection {
        const GraphNode* from;
        std::string_view port;
        const GraphNode* to;
        std::string_view toPort;
    };

    GraphNode* AddNode(std::unique_ptr<GraphNode> node);
    // From an output to an input of the same kind, when the first node allows it.
    bool Connect(const GraphNode& from, std::string_view port, const GraphNode& to, std::string_view toPort);

    const std::vector<std::unique_ptr<GraphNode>>& Nodes() const { return nodes_; }
    const std::vector<Connection>& Connections() const { return connections_; }

  private:
    std::vector<std::unique_ptr<GraphNode>> nodes_;
    std::vector<Connection> connections_;
};
