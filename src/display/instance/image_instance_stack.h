#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "display/instance/image_instance.h"
#include "display/instance/image_module.h"
#include "include/engine/plane_records.h"

namespace NUV_image {

// The instances of one viewer in the order in which it pages through them, and the module that they share.
// It is attached before the viewer's threads start; from then on only the engine thread changes it.
class TgbImageInstanceStack {
 public:
  // Makes an instance for each image. `image_set` is borrowed. One without images changes nothing: false.
  bool AttachImageSet(ndl::TanDICOMInstanceStack& image_set);
  ndl::TanDICOMInstanceStack* GetImageSet() const { return image_set_; }
  bool IsAttached() const { return attached_; }
  void SetAttached(bool attached) { attached_ = attached; }
  const std::string& GetName() const { return name_; }

  TgbImageInstanceModule& GetModule() { return module_; }
  const TgbImageInstanceModule& GetModule() const { return module_; }

  // What the partner of a tandem says of its stack; zeros without one.
  const TandemRecord& partner() const { return partner_; }
  void SetPartner(const TandemRecord& partner) { partner_ = partner; }

  // In subset mode only the marked instances count, which then stand at the front.
  std::int32_t GetCount() const { return subset_mode_ ? subset_count_ : Size(); }
  bool GetSubsetMode() const { return subset_mode_; }
  void SetSubsetMode(bool on);

  // These reach all instances, in subset mode too. They throw `std::out_of_range`, "Out of bounds".
  TgbImageInstance& GetInstance(std::int32_t position);
  const TgbImageInstance& GetInstanceConst(std::int32_t position) const;

  // The instance takes its position as image index, the module, and the whole image as displayed area.
  void AddInstance(std::unique_ptr<TgbImageInstance> instance);
  // The others keep their image indexes.
  void RemoveInstance(std::int32_t position);
  bool SwapInstances(std::int32_t a, std::int32_t b);
  void Clear() { instances_.clear(); }

  // The image that all without a view of their own look like. It needn't be on show.
  TgbImageInstance& GetLeading() const { return *leading_; }
  void SetLeading(TgbImageInstance& image) { leading_ = &image; }
  // It keeps its own view from now on. If it leads, the others go on to look as it does now.
  void SetApart(TgbImageInstance& image);
  // Makes every other instance look like the one at `from`.
  void PropagateViewSettings(std::int32_t from);

 private:
  std::int32_t Size() const { return static_cast<std::int32_t>(instances_.size()); }
  bool Has(std::int32_t position) const { return position >= 0 && position < Size(); }

  ndl::TanDICOMInstanceStack* image_set_ = nullptr;
  TgbImageInstanceModule module_;
  TandemRecord partner_{};
  std::vector<std::unique_ptr<TgbImageInstance>> instances_;
  TgbImageInstance* leading_ = nullptr;
  std::unique_ptr<TgbImageInstance> former_leading_;  // how one looked that has been set apart
  bool attached_ = false;
  bool subset_mode_ = false;
  std::int32_t subset_count_ = 0;
  std::string name_;
};

using iIMAGE_INSTANCE_STACK = TgbImageInstanceStack;

}  // namespace NUV_image
