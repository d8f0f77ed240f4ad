// How shared screens are shown on this device.
#pragma once

#include "data/records/record.h"
#include "services/storage_service.h"

namespace app {

struct ScreenSharePrefs {
  RECORD(ScreenSharePrefs);
  LENIENT_FIELD(bool, enterFullscreenOnView, false);
  LENIENT_FIELD(bool, scaleToFit, true);  ///< whole, and not cropped to the view
  LENIENT_FIELD(bool, sideBySide, false);
  LENIENT_FIELD(bool, preferWindowShare, false);
};

/// Every change is stored.
class ScreenSharePrefsNotifier : public StateNotifier<ScreenSharePrefs> {
 public:
  ScreenSharePrefsNotifier();
  void setEnterFullscreenOnView(bool on) { change(&ScreenSharePrefs::enterFullscreenOnView, on); }
  void setScaleToFit(bool on) { change(&ScreenSharePrefs::scaleToFit, on); }
  void setSideBySide(bool on) { change(&ScreenSharePrefs::sideBySide, on); }
  void setPreferWindowShare(bool on) { change(&ScreenSharePrefs::preferWindowShare, on); }

 private:
  void change(bool ScreenSharePrefs::* field, bool on);
  const std::shared_ptr<StorageService> storage_ = storageServiceProvider();
};
inline Provider<ScreenSharePrefsNotifier> screenSharePrefsProvider{Keep::always};

}  // namespace app
