/*
 * Runs std::regex over a text and copies what it finds into strings of their own.
 */
#include "tests/matches.h"

#include <regex>

std::vector<std::vector<std::string>> FindMatches(const std::string& text, const std::string& pattern)
{
    // The iterator below keeps a pointer to this expression, so it needs a name and has to outlive
    // the loop.
    const std::regex expression(pattern);
    std::vector<std::vector<std::string>> matches;
    for (std::sregex_iterator match(text.begin(), text.end(), expression), end; match != end; ++match)
        matches.emplace_back(match->begin(), match->end());
    return matches;
}

std::string FindGroup(const std::string& text, const std::string& pattern)
{
    std::smatch match;
    return std::regex_search(text, match, std::regex(pattern)) ? match[1].str() : "";
}
