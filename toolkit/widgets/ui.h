// Everything a screen is built from.
#pragma once

#include "toolkit/widgets/component.h"
#include "toolkit/widgets/element.h"
#include "toolkit/widgets/events.h"
#include "toolkit/widgets/flow.h"
#include "toolkit/widgets/layers.h"
#include "toolkit/widgets/list.h"
#include "toolkit/widgets/spinner.h"
#include "toolkit/widgets/text_area.h"
#include "toolkit/widgets/text_field.h"
