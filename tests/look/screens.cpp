#include "look/screens.h"

#include "look/gallery.h"
#include "support/driver.h"
#include "ui/pages/splash/splash_page.h"
#include "ui/widgets/common/common.h"

using namespace app;
using ui::make;

void setUpScreens(const std::string& language) {
  setLocale(language);
  gtk_widget_set_default_direction(language == "ar" ? GTK_TEXT_DIR_RTL : GTK_TEXT_DIR_LTR);
  setUpTheme();
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", FALSE, "gtk-cursor-blink", FALSE, nullptr);
}

/// One line for each screen. Sample data: replace the providers that it watches, in `build`.
const std::vector<Screen> kScreens = {
    {"splash", make<SplashPage>},
    {"gallery", gallery},
    {"gallery-confirm", gallery,
     [](GtkWidget* window) {
       std::ignore = showAppConfirm(window, {.title = texts.deleteAccountTitle,
                               .message = texts.profileLogoutConfirm,
                               .confirmLabel = texts.commonDelete,
                               .kind = AppModalKind::destructive});
     }},
    {"gallery-input", gallery,
     [](GtkWidget* window) {
       std::ignore = showAppTextInput(window, {.label = texts.room_changeDisplayName, .maxLength = 100,
                                 .title = texts.room_changeDisplayName, .initialValue = "Amara Okafor"});
     }},
    {"gallery-menu", gallery, [](GtkWidget* window) { driver::click(driver::find(window, "menu")); }},
    {"gallery-toast", gallery, [](GtkWidget* window) { showAppToast(window, texts.commonCopied); }},
};
