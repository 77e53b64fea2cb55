#include "tools/modifiers/node_graph.h"

#include <algorithm>

const NodePort* GraphNode::FindPort(std::string_view name) const {
    if (ports_.empty()) ports_ = Ports();
    const auto found = std::find_if(ports_.begin(), ports_.end(),
                                    [name](const NodePort& port) { return port.name == name; });
    return found == ports_.end() ? nullptr : &*found;
}

GraphNode* NodeGraph::AddNode(std::unique_ptr<GraphNode> node) {
    return nodes_.emplace_back(std::move(node)).get();
}

bool NodeGraph::Connect(const GraphNode& from, std::string_view port, const GraphNode& to,
                        std::string_view toPort) {
    const NodePort* output = from.FindPort(port);
    const NodePort* input = to.FindPort(toPort);
    if (!output || !input || output->isInput || !input->isInput || output->type != input->type) return false;
    if (!from.CanConnect(*output, to, *input)) return false;
    connections_.push_back({&from, output->name, &to, input->name});
    return true;
}
