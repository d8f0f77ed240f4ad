#include "ui/pages/lobby/device_select.h"

#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

DeviceSelect::DeviceSelect(const char* id, const std::string& label, const char* symbol, Choose choose)
    : choose_(std::move(choose)), current_(text("")) {
  const El content = row(10, {icon(symbol, 20), current_.expand(), icon("keyboard_arrow_down", 18)});
  field_ = pressable(content, label, "device-select", [this] { return open(); })
               .tooltip(label)
               .id(id)
               .role(ATK_ROLE_COMBO_BOX);
  setRoot(column(6, {text(label, "field-label"), field_}));
}

void DeviceSelect::show(const DeviceList& devices, const std::optional<Device>& chosen) {
  devices_ = devices;
  chosen_ = chosen;
  current_.text(chosen ? DeviceService::displayLabel(*chosen, devices) : texts.room_sameAsSystem);
  field_.description(gtk_label_get_text(current_.as<GtkLabel>())).enabled(!devices.empty());
}

Task<void> DeviceSelect::open() {
  std::vector<MenuItem<std::string>> items{{"", texts.room_sameAsSystem, "", {.selected = !chosen_}}};
  for (const Device& device : devices_) {
    items.push_back({device.id, DeviceService::displayLabel(device, devices_), "", {.selected = chosen_ == device}});
  }
  const int width = gtk_widget_get_allocated_width(field_);
  const auto choice = co_await showAnchoredMenu(field_, items, {.minWidth = width, .maxWidth = width});
  if (choice) co_await choose_(*choice);
}

}  // namespace app
