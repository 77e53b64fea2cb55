#include "launcher/platform/web_view.h"

void WebView::Load(const std::string& url) {
    if (!pages_.empty()) pages_.resize(page_ + 1);
    pages_.push_back(url);
    page_ = pages_.size() - 1;
    Open();
}

void WebView::Reload() {
    if (!pages_.empty()) Open();
}

void WebView::GoBack() {
    if (!CanGoBack()) return;
    --page_;
    Open();
}

void WebView::GoForward() {
    if (!CanGoForward()) return;
    ++page_;
    Open();
}

void WebView::Open() {
    CallLater(0, [this, url = pages_[page_]] { onPageFinished(device ? device(url) : 0, url); });
}
