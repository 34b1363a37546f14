#pragma once

#include "listener/view_modes.h"

namespace NUV_image {

// The commands that join a viewer to its host's window, and those by which the host learns of an image's
// presentation states and VOIs and chooses among them. For the listener thread.
class WindowCommands {
 public:
  // Borrows all four.
  WindowCommands(TgbImageEngine& engine, TgbImageInstanceModule& module,
                 TgbImageOperationListener& image_view, ViewModes& modes)
      : engine_(engine), module_(module), image_view_(image_view), modes_(modes) {}

  // Whether the command is one of these.
  bool Handle(const Input& input);

 private:
  void Attach(platform::WindowHandle window);
  void DescribeImageSet(platform::WindowHandle window);

  void ListStates(std::int32_t index);
  // False when the shown image has no states yet.
  bool SelectState(std::int32_t state);
  void ShowSelectedState();
  void LetOthersTakeState();
  void ListVois(std::int32_t index, platform::WindowHandle target);
  void SelectVoi(std::int32_t voi);

  std::int32_t CurrentIndex() const { return image_view_.current_index(); }
  std::int32_t ShownImage() const { return image_view_.MappedIndex(CurrentIndex()); }
  bool KeepsOwnView() const { return engine_.images().GetInstance(CurrentIndex()).KeepsOwnView(); }

  TgbImageEngine& engine_;
  TgbImageInstanceModule& module_;
  TgbImageOperationListener& image_view_;
  ViewModes& modes_;
};

}  // namespace NUV_image
