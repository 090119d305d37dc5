/*
 * Turns the command line into options and lets a ResourceSite do the work: read the content
 * folder, publish it under a version, and package the chosen bundles in a folder below the output.
 * Errors reach main as exceptions, where they become one line on stderr and a failing exit code.
 */
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <stdexcept>
#include <string>
#include <vector>

#include "world/resource_site.h"

namespace {

constexpr const char* usage =
    "Packs asset bundles for the resource server.\n\n"
    "  bundlepack CONTENT OUT --version VERSION [--package BUNDLE]... [--compress]\n\n"
    "CONTENT holds a folder for each bundle: its assets, and an optional bundle.json with \"level\", \"closable\" and\n"
    "\"dependencies\" (the bundles that its assets refer to are known). A folder among the assets holds configuration\n"
    "tables and becomes their database.\n"
    "OUT gets the bundles, their map and version.txt; OUT/packaged gets what ships with the program.\n\n"
    "  --package BUNDLE  ships this bundle with the program\n"
    "  --compress        as an LZMA file that the first start unpacks\n";

struct Options {
  std::string content, out, version;
  std::vector<std::string> package;
  bool compress = false;
};

// Words that are not options count as folders wherever they stand, the first as content and the
// second as output. A repeated --version replaces the one before, while --package adds to a list.
Options Parse(const std::vector<std::string>& words) {
  Options options;
  std::vector<std::string> folders;
  for (size_t i = 0; i < words.size(); ++i) {
    // Moves i on to the value, so that the loop does not read it again as an option or a folder.
    const auto value = [&]() -> const std::string& {
      if (i + 1 == words.size()) throw std::runtime_error(words[i] + " needs a value");
      return words[++i];
    };
    if (words[i] == "--version") {
      options.version = value();
    } else if (words[i] == "--package") {
      options.package.push_back(value());
    } else if (words[i] == "--compress") {
      options.compress = true;
    } else if (words[i].starts_with("--")) {
      throw std::runtime_error("Unknown option " + words[i]);
    } else {
      folders.push_back(words[i]);
    }
  }
  if (folders.size() != 2 || options.version.empty()) throw std::runtime_error("Two folders and a version are needed");
  options.content = folders[0];
  options.out = folders[1];
  return options;
}

}  // namespace

int main(int count, char** words) {
  const std::vector<std::string> arguments(words + 1, words + count);
  // Looks at the first word alone; Parse does not know --help.
  if (arguments.empty() || arguments[0] == "--help") {
    std::fputs(usage, stdout);
    return EXIT_SUCCESS;
  }
  try {
    const Options options = Parse(arguments);
    velmora::ResourceSite site;
    // The calls below are not given the content folder, so what they write has to come from this
    // one.
    site.Read(options.content);
    site.Publish(options.out, options.version);
    site.Package(options.out + "/packaged", options.package, options.compress);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "bundlepack: %s\n", error.what());
    return EXIT_FAILURE;
  }
  return EXIT_SUCCESS;
}
