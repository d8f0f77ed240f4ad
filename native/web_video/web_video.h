// A video page in a web view. WebKit takes a tenth of a second to load, so it stands in a library of its own,
// which is loaded with the first video. Nothing in the page can write files or show windows of its own.
#pragma once

#include <gtk/gtk.h>

#include <cstdint>
#include <functional>
#include <span>
#include <string>

class WebVideo {
 public:
  struct Hooks {
    std::function<void(const std::string& json)> message;     // what the page posts to YtBridge
    std::function<void(const std::string& address)> outside;  // a link that the user has pressed
    std::function<void()> gone;                               // the page's process has ended
    /// 48 kHz, mono, 10 ms, when it is due. On a thread of its own, and for a moment after the end.
    std::function<void(std::span<const int16_t, 480>)> sound;
  };
  virtual ~WebVideo() = default;
  virtual GtkWidget* widget() = 0;
  virtual void load(const std::string& address) = 0;
  /// Calls ytCommand() in the page; `arguments` is a JSON list.
  virtual void command(const std::string& name, const std::string& arguments = "[]") = 0;
  /// Ends a page that hangs; `gone` is told.
  virtual void terminate() = 0;
};

/// The library's only symbol, "makeWebVideo".
using MakeWebVideo = WebVideo*(WebVideo::Hooks hooks);
