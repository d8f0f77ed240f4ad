// What a meeting shows and plays on this device besides the people in it.
#pragma once

#include "data/records/record.h"
#include "services/stored_value.h"

namespace app {

struct DisplayPrefs {
  RECORD(DisplayPrefs);
  static constexpr const char* kStoredAs = "display_prefs";
  LENIENT_FIELD(bool, showChatPreviews, true);
  LENIENT_FIELD(bool, showReactions, true);  ///< without them, the user sends none either
  LENIENT_FIELD(bool, reactionsAboveToolbar, true);
  LENIENT_FIELD(bool, animateEmojis, true);
  LENIENT_FIELD(bool, handRaiseChime, true);
};

class DisplayPrefsNotifier : public StoredValue<DisplayPrefs> {
 public:
  void setShowChatPreviews(bool on) { change(&DisplayPrefs::showChatPreviews, on); }
  void setShowReactions(bool on) { change(&DisplayPrefs::showReactions, on); }
  void setReactionsAboveToolbar(bool on) { change(&DisplayPrefs::reactionsAboveToolbar, on); }
  void setAnimateEmojis(bool on) { change(&DisplayPrefs::animateEmojis, on); }
  void setHandRaiseChime(bool on) { change(&DisplayPrefs::handRaiseChime, on); }
};
inline Provider<DisplayPrefsNotifier> displayPrefsProvider{Keep::always};

}  // namespace app
