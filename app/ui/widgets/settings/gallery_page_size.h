// How many people one sees at once in a meeting, for the form that the window has now.
#pragma once

#include "providers/preferences/gallery_prefs_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class GalleryPageSizeDropdown : public ui::Component {
 public:
  explicit GalleryPageSizeDropdown(const std::string& label) {
    field_ = new AppDropdown<int>(label, {}, 0, [this](int size) { sizes_->set(size, isWide_); });
    setRoot(field_->root());
    followLayout(root(), [this](bool wide) {
      isWide_ = wide;
      AppDropdown<int>::Options options;
      for (const int size : GalleryPageSize::optionsFor(wide)) options.emplace_back(size, std::to_string(size));
      field_->setOptions(std::move(options));
      refresh();
    });
    ui::watch(root(), sizes_, [this](const GalleryPageSizes&) { refresh(); });
  }

 private:
  void refresh() { field_->setValue(sizes_->state().of(isWide_)); }

  const std::shared_ptr<GalleryPageSizeNotifier> sizes_ = galleryPageSizeProvider();
  AppDropdown<int>* field_;
  bool isWide_ = true;
};

}  // namespace app
