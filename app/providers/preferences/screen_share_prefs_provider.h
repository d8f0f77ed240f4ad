// How shared screens are shown on this device.
#pragma once

#include "data/records/record.h"
#include "services/stored_value.h"

namespace app {

// Of these choices only scaleToFit starts as on. The last argument of each field is the value that
// it has until the user chooses.
struct ScreenSharePrefs {
  RECORD(ScreenSharePrefs);
  static constexpr const char* kStoredAs = "screen_share_prefs";
  LENIENT_FIELD(bool, enterFullscreenOnView, false);
  LENIENT_FIELD(bool, scaleToFit, true);  ///< whole, and not cropped to the view
  LENIENT_FIELD(bool, sideBySide, false);
  LENIENT_FIELD(bool, preferWindowShare, false);
};

// Each setter passes change() a pointer to the one field that it means, so a new preference needs
// both a field above and a setter here.
class ScreenSharePrefsNotifier : public StoredValue<ScreenSharePrefs> {
 public:
  void setEnterFullscreenOnView(bool on) { change(&ScreenSharePrefs::enterFullscreenOnView, on); }
  void setScaleToFit(bool on) { change(&ScreenSharePrefs::scaleToFit, on); }
  void setSideBySide(bool on) { change(&ScreenSharePrefs::sideBySide, on); }
  void setPreferWindowShare(bool on) { change(&ScreenSharePrefs::preferWindowShare, on); }
};
inline Provider<ScreenSharePrefsNotifier> screenSharePrefsProvider{Keep::always};

}  // namespace app
