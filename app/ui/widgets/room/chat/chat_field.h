// The field in which one writes a chat message. It grows to four lines, and knows who is mentioned in it.
#pragma once

#include "toolkit/widgets/text_area.h"

namespace app {

/// Texts are written as in drafts, with mentions in the form of mentions.h.
class ChatField : public ui::Component {
 public:
  struct Actions {
    std::function<void(std::string)> write;  ///< the text has changed
    ui::Action submit;                       ///< Enter was pressed; with Shift or the like it begins a new line
    std::function<void(std::vector<std::string> files)> paste;
    ui::Action caretMoved;
    std::function<bool()> isChoosing;   ///< whether somebody to mention is being chosen with keys
    std::function<bool(guint)> choose;  ///< takes such a key, unless it returns false
  };
  explicit ChatField(Actions actions);

  void show(const std::string& text);  ///< with the caret at its end, unless it stands there already
  void setHint(const std::string& hint) { area_->setHint(hint); }
  GtkTextView* view() const { return area_->view(); }
  void focus() { ui::El(GTK_WIDGET(area_->view())).focus(); }
  void insert(const std::string& text);  ///< in place of the selected text

  /// What follows the "@" before the caret: a mention that is being typed.
  std::optional<std::string> typedMention() const;
  /// Puts a mention of somebody in its place.
  void mention(const std::string& name, const std::string& chatId);

 private:
  void changed();
  std::string value() const;
  void insertMention(GtkTextIter& at, const std::string& shown, const std::string& markup);
  bool handleKey(GdkEventKey& key);
  Task<void> paste();

  const Actions actions_;
  ui::TextArea* const area_ = new ui::TextArea({.id = "chat-field", .height = -1, .lines = 4});
  GtkTextBuffer* const text_ = area_->buffer();
  std::string shown_;
  bool filling_ = false;      // the client changes the text, not the user
  bool enterIsHeld_ = false;  // so GTK reports it again and again
};

}  // namespace app
