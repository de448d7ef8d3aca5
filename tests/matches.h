#pragma once

#include <string>
#include <vector>

// The places where a text matches a regular expression, each with its groups; the first one is the whole match.
std::vector<std::vector<std::string>> FindMatches(const std::string& text, const std::string& pattern);

// The first group inside the first match, empty without one.
std::string FindGroup(const std::string& text, const std::string& pattern);
