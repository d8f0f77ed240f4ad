// Everything that screens are made of: widgets, texts, theme, dialogs, menus, toasts and controls.
#pragma once

#include "l10n/texts.h"
#include "toolkit/widgets/ui.h"
#include "ui/theme/app_colors.h"
#include "ui/theme/app_theme.h"
#include "ui/widgets/common/anchored_menu.h"
#include "ui/widgets/common/app_dropdown.h"
#include "ui/widgets/common/app_modal.h"
#include "ui/widgets/common/app_switch.h"
#include "ui/widgets/common/app_toast.h"
#include "ui/widgets/common/audio_level_meter.h"
#include "ui/widgets/common/dismiss_keyboard.h"
#include "ui/widgets/common/session_ended_dialog.h"
#include "ui/widgets/common/state_views.h"
#include "ui/widgets/common/user_avatar.h"
