// New stacks, and the snapshot on which a host would let its user plan one.
#include "host/steps/job.h"
#include "host/steps/table.h"
#include "include/engine/reslice_records.h"

namespace host {
namespace {

void CreateStack(Session& session, Arguments& words) {
  NUV_image::StackCreationRequest request;
  request.count = words.Integer();
  request.spacing = words.Number();
  // Half the distance from the first slice to the last: 5 slices 2 mm apart have 4 gaps, so 8 / 2
  // = 4 for both extents. A single slice gives 0.
  request.first_extent = request.second_extent = request.spacing * (request.count - 1.0) / 2;
  RunJob(session.viewer(), Record::kStackCreation, platform::BytesOf(request), words.Rest());
}

void TakeSnapshot(Session& session, Arguments& words) {
  Viewer& viewer = session.viewer();
  const platform::Size size = words.Size();
  // Clears an older arrival, so that the check after Flush() doesn't mistake it for this snapshot.
  viewer.window().TakeArrival(Record::kMprSnapshot);
  viewer.Post(Command::kMprSnapshot, 0, platform::PackWords(size.width, size.height));
  viewer.Flush();
  if (!viewer.window().TakeArrival(Record::kMprSnapshot)) throw Failure("the engine has made no snapshot");
  // The path is read last, so if it is missing the snapshot has already been made.
  viewer.window().SaveRecord(Record::kMprSnapshot, words.Rest());
}

}  // namespace

Steps ReslicingSteps() {
  return {
      {"new-stack", "COUNT MM FOLDER", "a record for each slice, so many mm apart", CreateStack},
      {"snapshot", "WIDTH HEIGHT FILE", "saves the record of the plane and its lines", TakeSnapshot},
  };
}

}  // namespace host
