#include "ui/widgets/shell/profile_menu.h"

namespace app {

ProfileMenu::ProfileMenu() { setRoot(ui::iconButton("person", "Profile", "", nullptr)); }

}  // namespace app
