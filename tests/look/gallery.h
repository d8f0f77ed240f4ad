// The common widgets in all their states.
#pragma once

#include "toolkit/widgets/ui.h"

ui::El gallery();
