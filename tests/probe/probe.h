// Drives the engine's lower rooms from the command line, for people and scripts that check them from outside.
#pragma once

#include <functional>
#include <span>
#include <string>

#include "file/dicom_file.h"
#include "stack/images/source_files.h"

namespace probe {

// A command takes the words behind its name and answers the exit code.
using Arguments = std::span<const std::string>;
inline constexpr int kWrongUsage = 2;

int DumpCommand(Arguments args);
int FrameCommand(Arguments args);
int ConvertCommand(Arguments args);
int ModulesCommand(Arguments args);
int SaveCommand(Arguments args);
int LoadCommand(Arguments args);
int RenderCommand(Arguments args);

// Answers the exit code. What `work` throws is printed as a complaint about `name`.
int Attempt(const std::string& name, const std::function<void()>& work);

// From "[--state FILE]... FILE...": an image for each frame of each file.
ndl::ImageSetFiles FilesOf(Arguments args);

// These throw.
void Require(bool condition, const std::string& complaint);
NUV_dicom::TanDicomFileObject ReadFile(const std::string& name, bool whole = true);
void WriteAs(const NUV_dicom::TanDicomFileObject& file, const std::string& out,
             NUV_dicom::TransferSyntaxKind kind);

}  // namespace probe
