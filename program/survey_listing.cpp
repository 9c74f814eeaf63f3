/*
 * Writes a text listing of the survey datasets in a workspace: surveys by folder, classes with
 * their counts, and the computations of each survey in the order in which they can run.
 * ListSurveys makes a fresh DatasetListing per dataset, whose constructor collects the survey
 * classes that the later counts go through. Printing the surveys also gathers them for the
 * computations, so that part has to come first. Rows are held in a Table until the widths of its
 * columns are known.
 */
#include "program/survey_listing.h"

#include <algorithm>
#include <string>
#include <vector>

#include "com/module.h"
#include "com/variant.h"
#include "idl/host_fields.h"
#include "os/text.h"
#include "program/workspace_file.h"

namespace program {

namespace {

using com::Ref;

// Stored texts may hold line ends and other signs that would act on the terminal.
std::string OneLine(std::u16string_view text) {
  std::u16string line(text);
  // One blank for each control character, so "Main\nStreet" becomes "Main Street". This is done
  // before the conversion, because in UTF-8 the bytes 0x80 to 0x9f are also parts of ordinary
  // letters.
  std::replace_if(
      line.begin(), line.end(), [](char16_t c) { return c < 0x20 || (c >= 0x7f && c < 0xa0); }, u' ');
  return os::ToUtf8(line);
}

std::string NameOf(IHostDataset* dataset) {
  com::String name;
  Do("A name can't be read", dataset->GetName(name.Out()));
  return OneLine(name.view());
}

// Columns as wide as their longest entry, exceptional ones apart. Numbers stand on the right.
class Table {
 public:
  void Add(std::vector<std::string> row) { rows_.push_back(std::move(row)); }
  bool empty() const { return rows_.empty(); }
  void Print(std::ostream& out, const std::string& indent) const {
    std::vector<std::size_t> widths;
    for (const auto& row : rows_) {
      // Rows may differ in length, as a folder has a name and no counts. The widths only grow; new
      // columns start at 0.
      widths.resize(std::max(widths.size(), row.size()));
      for (std::size_t i = 0; i < row.size(); ++i) {
        // An entry of more than 40 characters doesn't widen its column. With entries of 5, 12 and
        // 55 the column is 12 wide, and the longest one pushes only its own row to the right.
        if (Width(row[i]) <= kUsual) widths[i] = std::max(widths[i], Width(row[i]));
      }
    }
    for (const auto& row : rows_) {
      std::string line = indent;
      for (std::size_t i = 0; i < row.size(); ++i) {
        // The minimum keeps the subtraction from wrapping below zero for such a long entry, which
        // then gets no padding.
        const std::string space(widths[i] - std::min(widths[i], Width(row[i])), ' ');
        // Digits only, and never in the first column, so the step numbers "1." stay on the left.
        const bool number =
            i > 0 && !row[i].empty() && row[i].find_first_not_of("0123456789") == std::string::npos;
        line += (i > 0 ? "  " : "") + (number ? space + row[i] : row[i] + space);
      }
      // Drops the padding after the last entry. If nothing but blanks is there, npos + 1 is 0 and
      // the whole line is emptied.
      out << line.erase(line.find_last_not_of(' ') + 1) << '\n';
    }
  }

 private:
  static constexpr std::size_t kUsual = 40;
  // Counted in UTF-16 units instead of bytes, so that letters outside ASCII don't upset the
  // columns: "Höhe" is 4 wide, not 5.
  static std::size_t Width(const std::string& text) { return os::FromUtf8(text).size(); }
  std::vector<std::vector<std::string>> rows_;
};

const char* Plural(voskSurveyObjectType type) {
  switch (type) {
    case voskSurveySOSurveyPoint:
      return "survey points";
    case voskSurveySOSimpleMeasurement:
      return "measurements";
    case voskSurveySOCompositeMeasurement:
      return "composite measurements";
    case voskSurveySOCoordinate:
      return "coordinates";
    default:
      return "computations";
  }
}

class DatasetListing {
 public:
  DatasetListing(ISurveyDataset* dataset, std::ostream& out) : dataset_(dataset), out_(out) {
    Ref<IEnumSurveyClass> classes;
    Do("The survey classes can't be read",
       com::Query<ISurveyClassContainer>(dataset)->get_SurveyClasses(voskSurveySOAny, classes.Out()));
    Ref<ISurveyClass> surveyClass;
    while (classes->Next(surveyClass.Out()) == S_OK && surveyClass) classes_.push_back(surveyClass);
  }

  // PrintSurveys fills surveys_, which the loop at the end reads. A second call on the same object
  // would list the computations twice.
  void Print() {
    out_ << "Survey dataset " << NameOf(dataset_) << "\n\n";
    PrintSurveys();
    PrintClasses();
    for (const Ref<ISurvey>& survey : surveys_) PrintComputations(survey);
  }

 private:
  void PrintSurveys() {
    Table table;
    AddContainer(dataset_, "", table);
    if (table.empty()) {
      out_ << "  No surveys yet.\n\n";
      return;
    }
    out_ << "  Surveys\n";
    table.Print(out_, "    ");
    out_ << '\n';
  }

  // Walks the tree from the dataset down; dataset and folders are asked through the same two
  // interfaces. Surveys of a level come before its folders, and each level is indented by two more
  // blanks. surveys_ gets them in the same order, without the levels.
  void AddContainer(IUnknown* container, const std::string& indent, Table& table) {
    Ref<IEnumSurvey> surveys;
    Ref<IEnumSurveyFolder> folders;
    Do("The surveys can't be read", com::Query<ISurveyContainer>(container)->get_Surveys(surveys.Out()));
    Do("The folders can't be read",
       com::Query<ISurveyFolderContainer>(container)->get_SurveyFolders(folders.Out()));
    Ref<ISurvey> survey;
    while (surveys->Next(survey.Out()) == S_OK && survey) {
      table.Add({indent + NameOf(survey), ObjectCounts(survey)});
      surveys_.push_back(survey);
    }
    Ref<ISurveyFolder> folder;
    while (folders->Next(folder.Out()) == S_OK && folder) {
      table.Add({indent + NameOf(folder) + "/"});
      AddContainer(folder, indent + "  ", table);
    }
  }

  // Without a survey the filter stays open, and the count is that of the whole dataset.
  int32_t Count(ISurveyClass* surveyClass, ISurvey* survey) {
    Ref<ISurveyObjectFilter> filter;
    int32_t count = 0;
    Do("A search can't be made", com::CreateObject(CLSID_SurveyObjectFilter, &filter));
    if (survey) Do("A search can't be made", filter->AddSurvey(survey));
    Do("The objects can't be counted", surveyClass->ObjectCount(filter, &count));
    return count;
  }

  // "4 Points, 2 Distances"
  std::string ObjectCounts(ISurvey* survey) {
    std::string text;
    for (const Ref<ISurveyClass>& surveyClass : classes_) {
      if (const int32_t count = Count(surveyClass, survey)) {
        text += (text.empty() ? "" : ", ") + std::to_string(count) + " " + NameOf(surveyClass);
      }
    }
    return text.empty() ? "empty" : text;
  }

  void PrintClasses() {
    if (classes_.empty()) return;
    Table table;
    for (const Ref<ISurveyClass>& surveyClass : classes_) {
      voskSurveyObjectType type = voskSurveySOAny;
      Do("A survey class can't be read", surveyClass->get_SurveyObjectType(&type));
      table.Add({NameOf(surveyClass), std::to_string(Count(surveyClass, nullptr)), Plural(type)});
    }
    out_ << "  Classes\n";
    table.Print(out_, "    ");
    out_ << '\n';
  }

  int32_t CountComputations(ISurvey* survey) {
    int32_t count = 0;
    for (const Ref<ISurveyClass>& surveyClass : classes_) {
      // Classes of other kinds don't offer this interface and are passed over.
      if (surveyClass.As<IComputationClass>()) count += Count(surveyClass, survey);
    }
    return count;
  }

  void PrintComputations(ISurvey* survey) {
    const int32_t count = CountComputations(survey);
    if (!count) return;
    out_ << "  Computations of " << NameOf(survey) << '\n';
    // A problem is written in place of the order, so the surveys after this one are still listed.
    try {
      PrintOrder(survey, count);
    } catch (const Problem& problem) {
      out_ << "    " << problem.what() << '\n';
    }
    out_ << '\n';
  }

  void PrintOrder(ISurvey* survey, int32_t count) {
    Ref<IComputationDependency> dependency;
    VARIANT_BOOL sorted = VARIANT_FALSE;
    Do("Their order can't be found", survey->get_ComputationDependency(dependency.Out()));
    // The result is kept instead of going straight to Do, since E_FAIL is treated as an ordinary
    // case here.
    const HRESULT result =
        dependency->Sort(nullptr, voskSurveyComputationDependencySortAll, VARIANT_TRUE, nullptr, &sorted);
    if (result == E_FAIL) {  // no point goes into them
      out_ << "    None starts from points.\n";
      return;
    }
    Do("Their order can't be found", result);
    Ref<IComputationSequence> sequence;
    Ref<IEnumComputationCycle> cycles;
    Do("Their order can't be read", dependency->get_Sequence(sequence.Out()));
    Do("Their order can't be read", dependency->get_Cycles(cycles.Out()));

    Table table;
    const auto steps = Computations(sequence.get());
    for (std::size_t i = 0; i < steps.size(); ++i) {
      table.Add({std::to_string(i + 1) + ".", ObjectName(steps[i]), Points(steps[i])});
    }
    table.Print(out_, "    ");
    // Computations neither in the order nor in a cycle. Of 7, with 4 in the order and a cycle of
    // 2, 1 is left to be mentioned.
    std::size_t rest = static_cast<std::size_t>(count) - steps.size();
    Ref<IComputationCycle> cycle;
    while (cycles && cycles->Next(cycle.Out()) == S_OK && cycle) {
      Table waiting;
      const auto computations = Computations(cycle.get());
      for (const Ref<IComputation>& computation : computations) {
        waiting.Add({"-", ObjectName(computation), Points(computation)});
      }
      out_ << "    These wait for each other and can't be computed:\n";
      waiting.Print(out_, "      ");
      rest -= computations.size();
    }
    if (rest > 0) out_ << "    " << rest << " more have no place in this order.\n";
  }

  // Of a sequence or a cycle.
  template <class List>
  std::vector<Ref<IComputation>> Computations(List* list) {
    std::vector<Ref<IComputation>> found;
    int32_t count = 0;
    Do("The computations can't be read", list->get_Count(&count));
    for (int32_t i = 0; i < count; ++i) {
      Ref<IComputationInfo> info;
      Ref<IComputation> computation;
      Do("A computation can't be read", list->get_ComputationInfo(i, info.Out()));
      Do("A computation can't be read", info->get_Computation(computation.Out()));
      found.push_back(computation);
    }
    return found;
  }

  // "Q1, Lighthouse -> Q2"
  std::string Points(IComputation* computation) {
    std::string inputs, outputs;
    Ref<IEnumRel> relations;
    Do("The points of a computation can't be read",
       computation->get_Rels(voskSurveySOSurveyPoint, voskSurveyAllRoles, relations.Out()));
    Ref<ISurveyObject> point;
    int32_t role = 0;
    VARIANT_BOOL active = VARIANT_FALSE;
    while (relations->NextRel(point.Out(), &role, &active) == S_OK && point) {
      if (!active) continue;
      // The role tells the direction: below the output role a point goes in, from there on it
      // comes out. Relations that aren't active are skipped, and an empty side is shown as "-".
      std::string& text = role < voskSurveyPointRoleOutput ? inputs : outputs;
      text += (text.empty() ? "" : ", ") + ObjectName(point);
    }
    return (inputs.empty() ? "-" : inputs) + " -> " + (outputs.empty() ? "-" : outputs);
  }

  // The value of the class's field "Name", else class and number.
  std::string ObjectName(ISurveyObject* object) {
    Ref<ISurveyClass> surveyClass;
    int32_t id = -1, field = -1;
    Do("An object can't be read", object->get_SurveyClass(surveyClass.Out()));
    // `field` stays -1 when the class has no schema or no such field. Then, as with an unreadable
    // or empty value, the class's name and the object's number stand in, such as "Point 12".
    if (const auto schema = surveyClass.As<ISchema>()) schema->FindField(com::String(u"Name").get(), &field);
    com::Variant name;
    if (field >= 0 && SUCCEEDED(object->get_Value(field, name.Out())) && !name.Text().empty()) {
      return OneLine(name.Text());
    }
    Do("An object can't be read", object->get_ID(&id));
    return NameOf(surveyClass) + " " + std::to_string(id);
  }

  Ref<ISurveyDataset> dataset_;
  std::ostream& out_;
  std::vector<Ref<ISurveyClass>> classes_;
  // Filled by AddContainer while the surveys are printed.
  std::vector<Ref<ISurvey>> surveys_;
};

}  // namespace

void ListSurveys(ISurveyDatasetExtension* database, std::ostream& out) {
  Ref<IHostEnumDataset> datasets;
  Do("The survey datasets can't be read", database->get_SurveyDatasets(datasets.Out()));
  bool any = false;
  Ref<IHostDataset> dataset;
  while (datasets->Next(dataset.Out()) == S_OK && dataset) {
    any = true;
    // A new object for each dataset, so classes and surveys of the previous one don't carry over.
    DatasetListing(dataset.As<ISurveyDataset>(), out).Print();
  }
  if (!any) out << "There are no survey datasets in this workspace.\n";
}

}  // namespace program
