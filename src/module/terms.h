// The texts that an enumerated attribute may have, and the codes that items keep for them.
#pragma once

#include <optional>
#include <string_view>

namespace ndl_impl {

template <typename Code>
struct Term {
  Code code;
  std::string_view text;
};

// Letter case counts.
template <typename Code, std::size_t Count>
constexpr std::optional<Code> CodeOf(const Term<Code> (&terms)[Count], std::string_view text) {
  for (const Term<Code>& term : terms) {
    if (term.text == text) return term.code;
  }
  return std::nullopt;
}

// Empty for a code that has no text.
template <typename Code, std::size_t Count>
constexpr std::string_view TextOf(const Term<Code> (&terms)[Count], Code code) {
  for (const Term<Code>& term : terms) {
    if (term.code == code) return term.text;
  }
  return {};
}

constexpr bool IsYes(std::string_view text) { return text == "Y"; }
constexpr std::string_view YesOrNo(bool yes) { return yes ? "Y" : "N"; }

}  // namespace ndl_impl
