/*
 * Keeps a viewer's instances in paging order and knows which image the others look like. Attaching
 * a set fills the shared module first, since the starting windows are read from it, then makes one
 * instance per image and lets the first lead. Subset mode only reorders the vector: the image
 * indexes inside the instances stay, and leaving the mode relies on them to find the old places.
 */
#include "display/instance/image_instance_stack.h"

#include <cmath>
#include <stdexcept>

#include "stack/instance_stack.h"

namespace NUV_image {

bool TgbImageInstanceStack::AttachImageSet(ndl::TanDICOMInstanceStack& image_set) {
  image_set_ = &image_set;
  const std::int32_t count = image_set.GetImageCount();
  if (count == 0) return false;
  image_set.imageSet().hybridShift().Set(0, 0, false);  // an earlier viewer may have closed over its planes
  partner_ = {};
  module_.AttachImageSet(image_set);
  instances_.clear();
  subset_mode_ = false;
  subset_count_ = 0;

  // An image without a VOI item starts with the window of the one before it.
  GreyWindow window = GreyWindow::Between(0, std::exp2(module_.GetBitsStored()));
  for (std::int32_t image = 0; image < count; ++image) {
    auto instance = std::make_unique<TgbImageInstance>(image_set);
    ViewSettings& view = instance->view();
    // To wait for those that the loader is at would be to follow it through the whole set.
    view.auto_window =
        image_set.GetImage(image).state() != ndl::ImageState::kLoaded || !module_.HasShownVOI(image);
    // The last shown VOI window is carried on. With 12 stored bits a first image without one gets
    // width 4096 and centre 2048, and an image that follows a window of 1000 at 500 gets that.
    if (!view.auto_window) window = module_.GetVOIWindow(image);
    view.window = window;
    view.aspect = module_.GetPixelAspect();
    AddInstance(std::move(instance));
  }
  leading_ = instances_.front().get();
  attached_ = true;
  return true;
}

void TgbImageInstanceStack::SetSubsetMode(bool on) {
  if (on == subset_mode_) return;
  subset_mode_ = on;
  if (on) {
    subset_count_ = 0;
    for (std::int32_t position = 0; position < Size(); ++position) {
      // Marked images 1, 2 and 5 of six turn 0 1 2 3 4 5 into 1 2 5 3 4 0. The swaps can be undone
      // only if the instances stood at their image indexes before.
      if (instances_[position]->IsMarked()) SwapInstances(position, subset_count_++);
    }
    return;
  }
  // The same swaps, backwards: each marked instance came from the position of its image.
  for (std::int32_t position = std::min(subset_count_, Size()) - 1; position >= 0; --position) {
    // Last swap first: position 2 holds image 5 and sends it back there, then positions 1 and 0
    // follow.
    SwapInstances(position, instances_[position]->GetImageIndex());
  }
}

const TgbImageInstance& TgbImageInstanceStack::GetInstanceConst(std::int32_t position) const {
  if (!Has(position)) throw std::out_of_range("Out of bounds");
  return *instances_[position];
}

TgbImageInstance& TgbImageInstanceStack::GetInstance(std::int32_t position) {
  return const_cast<TgbImageInstance&>(GetInstanceConst(position));
}

void TgbImageInstanceStack::AddInstance(std::unique_ptr<TgbImageInstance> instance) {
  instance->SetImageIndex(Size());
  instance->SetModule(module_);
  instance->view().displayed_area = platform::Rect::At({}, module_.layout().size);
  instances_.push_back(std::move(instance));
}

void TgbImageInstanceStack::RemoveInstance(std::int32_t position) {
  if (Has(position)) instances_.erase(instances_.begin() + position);
}

bool TgbImageInstanceStack::SwapInstances(std::int32_t a, std::int32_t b) {
  if (!Has(a) || !Has(b)) return a == b;
  std::swap(instances_[a], instances_[b]);
  return true;
}

void TgbImageInstanceStack::SetApart(TgbImageInstance& image) {
  image.SetKeepsOwnView(true);
  if (leading_ != &image) return;
  // The copy stays out of the vector, so paging and counting don't meet it.
  former_leading_ = std::make_unique<TgbImageInstance>(*image_set_);
  former_leading_->SetModule(module_);
  former_leading_->SetImageIndex(image.GetImageIndex());
  image.CopyViewSettingsTo(*former_leading_);
  // Assigned whole, as CopyViewSettingsTo carries over only what the user has changed.
  former_leading_->view() = image.view();
  leading_ = former_leading_.get();
}

void TgbImageInstanceStack::PropagateViewSettings(std::int32_t from) {
  if (!Has(from)) return;
  for (const auto& target : instances_) {
    if (target != instances_[from]) instances_[from]->CopyViewSettingsTo(*target);
  }
}

}  // namespace NUV_image
