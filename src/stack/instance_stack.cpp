#include "stack/instance_stack.h"

#include "platform/system/program.h"
#include "platform/system/thread_name.h"

namespace ndl {

TanDICOMInstanceStack::TanDICOMInstanceStack()
    : images_([this](std::int32_t index) { RequestImage(index); }) {}

bool TanDICOMInstanceStack::Load(const ImageSetFiles& files, std::string_view pool_name,
                                 platform::WindowHandle window, platform::MessageNumber progress) {
  // The old pool goes first: under the same name, its pixels would count as those of the new images.
  Unload();
  error_text_.clear();
  notices_.Reset(window, progress);
  if (InitializeImageSet(files, pool_name) && StartLoaderThread()) return true;
  Unload();
  return false;
}

void TanDICOMInstanceStack::Unload() {
  StopLoaderThread();
  board_.Clear();
  loader_.reset();
  images_.Clear();
  notices_.Reset();
}

MeasuredPixels TanDICOMInstanceStack::ReadMeasuredPixels(std::int32_t index) {
  return MakeMeasurable(images_.At(index), loader_->GetPixels(index));
}

bool TanDICOMInstanceStack::InitializeImageSet(const ImageSetFiles& files, std::string_view pool_name) {
  const bool initialized = images_.Initialize(files, platform::ProgramFolder()) &&
                           !loader_.emplace(images_, board_, notices_, pool_name).IsFailed();
  if (!initialized) error_text_ = "Unable to initialize Image Set into stack.";
  return initialized;
}

bool TanDICOMInstanceStack::StartLoaderThread() {
  board_.Open(images_);
  const bool started = thread_.Start([this](const platform::MessageThread::Ready& ready) {
    platform::NameThread("dicom-loader");
    ready();
    loader_->Run();
  });
  error_text_ = thread_.error_text();
  return started;
}

void TanDICOMInstanceStack::StopLoaderThread() {
  board_.Close();
  if (thread_.Stop()) return;
  // It hangs in a read, and will touch the images when it comes back.
  error_text_ = thread_.error_text();
  thread_.Stop(platform::kForever);
}

}  // namespace ndl
