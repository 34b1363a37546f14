/*
 * Hashes a run of bytes that is wholly in memory and answers the digest as text. A copy of the
 * input is padded to full blocks, each block is mixed into five running words, and these are
 * written out one after the other.
 */
#pragma once

#include <array>
#include <bit>
#include <string>
#include <vector>

#include "platform/bytes.h"
#include "platform/text.h"

namespace probe {

// As FIPS 180 has it, in lower-case hexadecimal: what `sha1sum` prints.
inline std::string Sha1(platform::Bytes bytes) {
  constexpr std::size_t kBlockSize = 64;
  constexpr std::uint32_t kRoundConstants[] = {0x5A827999, 0x6ED9EBA1, 0x8F1BBCDC, 0xCA62C1D6};
  std::vector<std::uint8_t> message(bytes.begin(), bytes.end());
  message.push_back(0x80);
  // Rounds up to whole blocks with room for the 8 bytes of length: 55 bytes of input still fit
  // into 64, while 56 need 128. The new bytes are zero.
  message.resize((message.size() + 8 + kBlockSize - 1) / kBlockSize * kBlockSize);
  // The length is that of the input in bits, not of the padded copy.
  platform::Store<std::uint64_t>(8 * bytes.size(), &message[message.size() - 8], std::endian::big);

  std::array<std::uint32_t, 5> digest = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
  for (std::size_t block = 0; block < message.size(); block += kBlockSize) {
    std::uint32_t w[80];
    auto state = digest;
    for (std::size_t t = 0; t < std::size(w); ++t) {
      w[t] = t < 16 ? platform::Load<std::uint32_t>(&message[block + 4 * t], std::endian::big)
                    : std::rotl(w[t - 3] ^ w[t - 8] ^ w[t - 14] ^ w[t - 16], 1);
      const auto [a, b, c, d, e] = state;
      // All four are worked out in each round, and t / 20 picks one: round 45 takes the third, and
      // the third constant with it.
      const std::uint32_t mixes[] = {(b & c) | (~b & d), b ^ c ^ d, (b & c) | (b & d) | (c & d), b ^ c ^ d};
      state = {std::rotl(a, 5) + mixes[t / 20] + e + kRoundConstants[t / 20] + w[t], a, std::rotl(b, 30), c,
               d};
    }
    for (std::size_t k = 0; k < digest.size(); ++k) digest[k] += state[k];
  }
  std::string text;
  for (const std::uint32_t word : digest) text += platform::Hex(word, 8);
  for (char& digit : text) digit = std::tolower(digit);
  return text;
}

}  // namespace probe
