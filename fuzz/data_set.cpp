// The data-set reader. The first byte chooses the kind, the rest is a data set.
#include <cstdlib>

#include "dataset/factories.h"
#include "tests/dump.h"
#include "tests/wire.h"

using namespace NUV_dicom;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  if (size == 0) return 0;
  const TanIODFactory factory(static_cast<TransferSyntaxKind>(data[0] % 7 + 1));
  const platform::Bytes bytes(data + 1, size - 1);

  TanIOD streamed;
  std::istringstream stream = StreamOf(bytes);
  const bool read_from_stream = factory.Get()->ParseStream(streamed, stream, bytes.size(), false).ok;
  TanIOD parsed;
  if (!factory.Get()->ParseBuffer(parsed, bytes, false)) return 0;

  // What memory gives, a stream gives too; and what is written from it reads as the same again.
  const Blob written = Encoded(parsed);
  if (!read_from_stream || Encoded(streamed) != written || written.size() != parsed.GetEncodedLength())
    std::abort();
  TanIOD again;
  if (!factory.Get()->ParseBuffer(again, written, false) || Encoded(again) != written) std::abort();
  Dump(again);
  return 0;
}
