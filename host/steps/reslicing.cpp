// New stacks: records in a folder, of which a host makes a series.
#include "host/steps/job.h"
#include "host/steps/table.h"
#include "include/engine/reslice_records.h"

namespace host {
namespace {

void CreateStack(Session& session, Arguments& words) {
  NUV_image::StackCreationRequest request;
  request.count = words.Integer();
  request.spacing = words.Number();
  request.first_extent = request.second_extent = request.spacing * (request.count - 1.0) / 2;
  RunJob(session.viewer(), Record::kStackCreation, platform::BytesOf(request), words.Rest());
}

}  // namespace

Steps ReslicingSteps() {
  return {
      {"new-stack", "COUNT MM FOLDER", "a record for each slice, so many mm apart", CreateStack},
  };
}

}  // namespace host
