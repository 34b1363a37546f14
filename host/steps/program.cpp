// What concerns the program rather than the images.
#include "host/steps/table.h"

namespace host {
namespace {

// Rest() joins the words with single blanks, so a path that has such blanks needs no quotes.
void SavePicture(Session& session, Arguments& words) { session.viewer().window().SavePicture(words.Rest()); }

void PrintStatus(Session& session, Arguments&) {
  // Asks the engine directly and without Settle(), so a command posted just before may not show
  // yet.
  NUV_image::IImageProcessing& engine = session.viewer().engine();
  std::cout << "images " << engine.GetImageCount() << " index " << engine.GetSharedValue3() << " columns "
            << engine.GetSharedValue1() << " rows " << engine.GetSharedValue2() << " mpr "
            << engine.IsMPRMode() << std::endl;
}

// endl flushes, so the text is out before the next step starts.
void Say(Session&, Arguments& words) { std::cout << words.Rest() << std::endl; }

void Quit(Session& session, Arguments&) {
  if (!session.Quit()) throw Failure("the engine doesn't stop");
}

}  // namespace

Steps ProgramSteps() {
  // PrintSteps() takes no parameters, hence the lambda that gives it the signature of an Action.
  return {
      {"picture", "FILE.png", "saves what the window shows", SavePicture},
      {"status", "", "prints what the engine tells of itself", PrintStatus},
      {"say", "TEXT", "prints it, to find one's place in a trace", Say},
      {"help", "", "prints this list", [](Session&, Arguments&) { PrintSteps(); }, {{'h'}}},
      {"quit", "", "closes the viewer, whatever it is doing", Quit, {{'q'}}},
  };
}

}  // namespace host
