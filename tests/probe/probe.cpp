/*
 * Turns the words of the command line into one run of a command. Run takes off a leading
 * "--broker", looks up the next word in kCommands and hands the remaining words to that row's
 * function. Commands do their work inside Attempt, which turns an exception, such as those from
 * Require and ReadFile, into a line on the error stream and exit code 1. Exit code 2 is kept for
 * wrong usage and brings up the list of commands.
 */
#include "tests/probe/probe.h"

#include <iostream>
#include <vector>

#include "element/registry.h"
#include "file/file_proxy.h"
#include "tests/dump.h"

namespace probe {
namespace {

using namespace NUV_dicom;

constexpr struct {
  const char* name;
  int (*run)(Arguments);
  const char* usage;
} kCommands[] = {
    {"dump", DumpCommand, "FILE..."},
    {"frame", FrameCommand, "FILE K OUT    frame K, from 0: little endian, top row first, colour as RGB"},
    {"convert", ConvertCommand, "IN OUT implicit|explicit|big|jpeg-lossless|rle|jpeg"},
    {"modules", ModulesCommand,
     "[--up-to-pixels] FILE...    a line for each module: its number, its count of items, their values"},
    {"save", SaveCommand, "IN BASE OUT [NUMBER...]    BASE with all modules of IN, or these, saved into it"},
    {"load", LoadCommand,
     "[--state FILE]... FILE...    as one stack: a line for each image, then the notices"},
    {"render", RenderCommand,
     "OUT.ppm WxH STEP,... [--state FILE]... FILE...    a cell after \"window 40 400,turn 90\""},
};

void ConnectBroker() { Require(SetDataBrokerProxy(0, 0)->IsConnected(), "Set DICOM_ENGINE_BROKER_FOLDER."); }

int Run(Arguments args) {
  if (!args.empty() && args[0] == "--broker") {
    // A broker that doesn't connect ends the run before any command has started.
    if (const int code = Attempt(args[0], ConnectBroker)) return code;
    args = args.subspan(1);
  }
  // Stays so when there is no word or no row has its name, which leads to the usage text.
  int code = kWrongUsage;
  // The loop doesn't stop at a match, so names must differ: two rows with one name would both run,
  // and the later code would win.
  for (const auto& command : kCommands) {
    if (!args.empty() && args[0] == command.name) code = command.run(args.subspan(1));
  }
  if (code == kWrongUsage) {
    std::cerr << "usage: probe [--broker] COMMAND\n";
    for (const auto& command : kCommands) std::cerr << "  " << command.name << ' ' << command.usage << '\n';
  }
  return code;
}

}  // namespace

int Attempt(const std::string& name, const std::function<void()>& work) {
  try {
    // Inside the try, so that what this throws is reported like a failure of the work itself.
    nuv_dicom_impl::RequireDDERegistry();
    work();
    return 0;
  } catch (const std::exception& failure) {
    std::cerr << Printable(name + ": " + failure.what()) << '\n';
    return 1;
  }
}

void Require(bool condition, const std::string& complaint) {
  if (!condition) throw std::runtime_error(complaint);
}

TanDicomFileObject ReadFile(const std::string& name, bool whole) {
  TanDicomFileObject file;
  if (const ProxyResult result = GetDICOMFileObjectProxy()->Read(name, file, whole); result != kProxyOk) {
    const std::string& message = file.GetMessage();
    throw std::runtime_error(message.empty() ? "Not read, with result " + std::to_string(result) + "."
                                             : message);
  }
  return file;
}

}  // namespace probe

// The vector lives until Run has returned, so the spans that commands take of it stay valid.
int main(int argc, char** argv) { return probe::Run(std::vector<std::string>(argv + 1, argv + argc)); }
