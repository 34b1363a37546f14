// All steps and their keys. Each subject has a file in this folder, and a line here and in table.cpp.
#pragma once

#include "host/steps/step.h"

namespace host {

Steps PagingSteps();
Steps LayoutSteps();
Steps ViewSteps();
Steps PresentationSteps();
Steps MouseSteps();
Steps MeasuringSteps();
Steps LensSteps();
Steps MprSteps();
Steps ReslicingSteps();
Steps PrintingSteps();
Steps CouplingSteps();
Steps ExportSteps();
Steps ProgramSteps();
Steps MessageSteps();

// From black through red and yellow to white.
NUV_image::PaletteRecord HotPalette();
// Ends the lens and the measuring, and then posts the command that chooses the tool.
Action TakesMprTool(Command tool);

// The first word is its name. Throws when there is no such step, or it fails.
void RunStep(Session& session, Arguments words);
// With its arguments. Empty for a key without a step.
std::string StepOfKey(std::uint32_t key);
void PrintSteps();

}  // namespace host
