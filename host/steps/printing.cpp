// Print jobs: records in a folder, of which a host makes the images for a DICOM printer.
#include "host/steps/job.h"
#include "host/steps/table.h"
#include "include/engine/export_records.h"

namespace host {
namespace {

using NUV_image::DicomPrintRequest;

void PrintImages(Session& session, Arguments& words) {
  DicomPrintRequest request;
  // The user counts from 1, the record from 0: "1 10" becomes 0 and 9.
  request.first = words.Integer() - 1;
  request.last = words.Integer() - 1;
  // Has to be looked for before the folder, because Rest() then takes all that remains.
  if (words.Take("skip")) request.step = words.Integer();
  RunJob(session.viewer(), Record::kPrintRange, platform::BytesOf(request), words.Rest());
}

// The kind is a template argument so that each instance has the signature of an Action. The
// request goes out with its defaults.
template <Record kKind>
void Print(Session& session, Arguments& words) {
  RunJob(session.viewer(), kKind, platform::BytesOf(DicomPrintRequest{}), words.Rest());
}

}  // namespace

Steps PrintingSteps() {
  // Unlike the rows above it, cancel only posts its command and waits for nothing.
  return {
      {"print-images", "FIRST LAST [skip N] FOLDER", "a record for each; they count from 1", PrintImages},
      {"print-marked", "FOLDER", "a record for each marked image", Print<Record::kPrintMarked>},
      {"print-screen", "FOLDER", "one record of all that is shown", Print<Record::kPrintScreen>},
      {"cancel", "", "stops the job that is running", Posts(Command::kCancelJob), {{'!'}}},
  };
}

}  // namespace host
