// rescomp <file.rc> <block> [-d <dependencies>] [-I <folder>]...
// Compiles a deliverable's strings, dialogs, menus, pictures and data into one block.
#include <cstdio>
#include <fstream>

#include "compilers.h"

namespace rescomp {
namespace {

// Ties the word that names an entry in the file to its number in the block and to the compiler for
// what follows.
struct Kind {
  std::string_view keyword;
  uint32_t number;
  Data (*compile)(Source& source);
};

constexpr Kind kKinds[] = {
    {"CURSOR", 1, CompileCursor},
    {"BITMAP", 2, CompileData},
    {"ICON", 3, CompileData},
    {"MENU", 4, [](Source& source) { return CompileMenu(source, false); }},
    {"MENUEX", 4, [](Source& source) { return CompileMenu(source, true); }},
    {"DIALOG", 5, [](Source& source) { return CompileDialog(source, false); }},
    {"DIALOGEX", 5, [](Source& source) { return CompileDialog(source, true); }},
    {"RCDATA", 10, CompileData},
    {"HTML", 23, CompileData},
};

void SkipOptions(Source& source) {
  constexpr std::string_view kOptions[] = {"DISCARDABLE", "MOVEABLE", "FIXED",     "PURE",
                                           "IMPURE",      "PRELOAD",  "LOADONCALL"};
  for (bool found = true; found;) {
    found = false;
    // Take stands before `|| found`, or one hit would keep the rest of the pass from being tried.
    // Options may come in any order: of PURE MOVEABLE the first pass takes PURE, the second
    // MOVEABLE, and the third finds nothing and ends the loop.
    for (std::string_view option : kOptions) found = source.Take(option) || found;
  }
}

void CompileEntry(Source& source, Block& block) {
  const Token start = source.Peek();
  const int64_t number = source.Number();
  const Token keyword = source.Next();
  // Stays null for a number or a word outside the table. Such a word must be a constant, so a
  // misspelt keyword is reported as not defined.
  const Kind* kind = nullptr;
  for (const Kind& known : kKinds) {
    if (keyword.kind == Token::Name && keyword.text == known.keyword) kind = &known;
  }
  // Kinds of one's own are numbers.
  const auto kindNumber = kind                            ? kind->number
                          : keyword.kind == Token::Number ? static_cast<uint32_t>(keyword.number)
                                                          : static_cast<uint32_t>(source.Constant(keyword));
  SkipOptions(source);
  if (!block.Add(kindNumber, number, kind ? kind->compile(source) : CompileData(source))) {
    source.Fail(keyword.text + " " + std::to_string(number) + " is there already", start);
  }
}

Block Compile(Source& source) {
  Block block;
  while (source.Peek().kind != Token::End) {
    // STRINGTABLE and LANGUAGE have no number in front, so they must be tried before CompileEntry,
    // which starts by reading one.
    if (source.Take("STRINGTABLE")) {
      SkipOptions(source);
      CompileStrings(source, block);
    } else if (source.Take("LANGUAGE")) {  // a file holds one language; which, its library's name says
      source.Number();
      source.Expect(",");
      source.Number();
    } else {
      CompileEntry(source, block);
    }
  }
  return block;
}

void Write(const std::string& file, const std::string& bytes) {
  std::ofstream stream(file, std::ios::binary);
  // Flushing before the test brings out errors that buffering would hold back until the stream
  // closes, when nobody asks any more.
  if (!stream.write(bytes.data(), static_cast<std::streamsize>(bytes.size())).flush()) {
    throw Error("Can't write '" + file + "'");
  }
}

std::string EscapeBlanks(const std::string& name) {
  std::string escaped;
  for (char c : name) {
    if (c == ' ') escaped += '\\';
    escaped += c;
  }
  return escaped;
}

std::string Dependencies(const std::string& target, const Source& source) {
  std::string text = EscapeBlanks(target) + ":";
  for (const auto& file : source.files()) text += " \\\n  " + EscapeBlanks(file.string());
  return text + "\n";
}

}  // namespace
}  // namespace rescomp

int main(int count, char** arguments) {
  using namespace rescomp;
  std::vector<std::string> names;
  std::vector<std::filesystem::path> folders;
  std::string dependencies;
  for (int i = 1; i < count; ++i) {
    const std::string_view argument = arguments[i];
    // An option at the very end has no value and falls through to the names; after two names it is
    // the third and brings up the usage.
    if (argument == "-I" && i + 1 < count) {
      folders.emplace_back(arguments[++i]);
    } else if (argument == "-d" && i + 1 < count) {
      dependencies = arguments[++i];
    } else {
      names.emplace_back(argument);
    }
  }
  if (names.size() != 2) {
    std::fputs("rescomp <file.rc> <block> [-d <dependencies>] [-I <folder>]...\n", stderr);
    return 2;
  }
  try {
    Source source(names[0], folders);
    std::string bytes;
    try {
      bytes = Compile(source).Bytes();
    } catch (const Unfit& unfit) {
      // Unfit carries no place, so the last token read provides the line. Fail throws an Error,
      // which the outer handler prints.
      source.Fail(unfit.what(), source.Last());
    }
    // Only now is the list of files complete, since whatever ReadFile opens is added during
    // Compile.
    if (!dependencies.empty()) Write(dependencies, Dependencies(names[1], source));
    Write(names[1], bytes);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
