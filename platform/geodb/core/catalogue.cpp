/*
 * Keeps descriptions of tables, fields and domains in the geodb_ tables of an SQLite file, in step
 * with the SQL tables they describe. Tables are handed out as shared TableInfo objects; `open_`
 * remembers them weakly by id, and Read renews an object in place when the stored revision
 * differs. Changes to a description run through Change, which refreshes, alters file and object
 * inside an Atomic and lets Store raise the revision, so that other connections notice. A private
 * table also gets a part in SQLite's temp schema, noted in `private_`, which is dropped before
 * such a change and made again after it.
 */
#include "geodb/core/catalogue.h"

#include <strings.h>

#include <cstdio>
#include <utility>

namespace geodb {
namespace {

// Sizes are compared first, since a view needn't end in a zero and "Road" would otherwise match
// "Roads". Ignoring case fits SQLite, for which "Name" and "NAME" are the same column.
bool SameName(std::string_view a, std::string_view b) {
  return a.size() == b.size() && strncasecmp(a.data(), b.data(), a.size()) == 0;
}

void CheckName(const std::string& name) {
  if (name.empty()) throw DatabaseError(Fault::kValue, "A name is missing.");
  // SQLite keeps sqlite_ names for itself; geodb_ belongs to the catalogue's own tables and to the
  // passing name in Rename.
  if (strncasecmp(name.c_str(), "sqlite_", 7) == 0 || strncasecmp(name.c_str(), "geodb_", 6) == 0)
    throw DatabaseError(Fault::kValue, "The name '" + name + "' is reserved.");
}

// Index names are shared by a whole SQLite schema, so the table's id goes in front: byName of
// table 12 is stored as 12.byName. Indexes takes the prefix off again.
std::string IndexName(const TableInfo& table, const std::string& name) {
  return Quoted(std::to_string(table.id) + "." + name);
}

FieldType TypeOf(int64_t stored, const std::string& owner) {
  // A type placed after kBlob would be taken for damage here. Types are stored as their numbers,
  // so their order must not change either.
  if (stored < 0 || stored > static_cast<int>(FieldType::kBlob))
    throw DatabaseError(Fault::kDamaged, "The description of '" + owner + "' is damaged.");
  return static_cast<FieldType>(stored);
}

std::string Join(const std::vector<double>& numbers) {
  std::string text;
  char number[40];
  for (const double value : numbers) {
    snprintf(number, sizeof number, text.empty() ? "%.17g" : ",%.17g", value);
    text += number;
  }
  return text;
}

std::vector<double> Split(const std::string& text) {
  std::vector<double> numbers;
  for (const char* at = text.c_str(); *at;) {
    char* end = nullptr;
    numbers.push_back(strtod(at, &end));
    // Without progress the loop would never end, so it stops where strtod finds no number.
    if (end == at) break;
    at = *end == ',' ? end + 1 : end;
  }
  return numbers;
}

}  // namespace

int TableInfo::Find(std::string_view field) const {
  for (std::size_t i = 0; i < fields.size(); ++i) {
    if (SameName(fields[i].name, field)) return static_cast<int>(i);
  }
  return -1;
}

int TableInfo::FindType(FieldType type) const {
  for (std::size_t i = 0; i < fields.size(); ++i) {
    if (fields[i].type == type) return static_cast<int>(i);
  }
  return -1;
}

// Derives what depends on name, fields and geometry, so it has to run after each change of those;
// Read and Store see to that. For Towns with the id field OBJECTID, a Name and a Shape of type 1,
// `insertSql` becomes INSERT INTO Towns(OBJECTID, Name, Shape, _x, _y) VALUES (?, ?, ?, ?, ?),
// with the names passed through Quoted. The key is bound first, then `columns` in order.
void TableInfo::Complete() {
  idField = FindType(FieldType::kId);
  shapeField = FindType(FieldType::kGeometry);
  key = idField < 0 ? kHiddenKey : fields[idField].name;
  columns.clear();
  for (const FieldInfo& field : fields) {
    if (field.type != FieldType::kId) columns.push_back(field.name);
  }
  extentColumns.clear();
  if (shapeField >= 0 && geometry && geometry->shapeType == 1) {
    extentColumns = {"_x", "_y"};
  } else if (shapeField >= 0) {
    extentColumns = {"_xmin", "_ymin", "_xmax", "_ymax"};
  }
  columns.insert(columns.end(), extentColumns.begin(), extentColumns.end());
  insertSql = "INSERT INTO " + Quoted(name) + "(" + Quoted(key);
  std::string places = ") VALUES (?";
  for (const std::string& column : columns) {
    insertSql += ", " + Quoted(column);
    places += ", ?";
  }
  insertSql += places + ")";
}

std::string DefaultText(const FieldInfo& field) {
  if (field.type == FieldType::kGeometry || field.type == FieldType::kBlob) return "";
  if (const auto* number = std::get_if<int64_t>(&field.defaultValue)) return std::to_string(*number);
  if (const auto* number = std::get_if<double>(&field.defaultValue)) {
    char text[40];
    snprintf(text, sizeof text, "%.17g", *number);
    return text;
  }
  if (const auto* text = std::get_if<std::string>(&field.defaultValue)) {
    // A quote inside the text is doubled: O'Hara becomes 'O''Hara'.
    std::string literal = "'";
    for (const char c : *text) literal.append(c == '\'' ? 2 : 1, c);
    return literal + "'";
  }
  // An empty result means no DEFAULT clause. A field that can't be null needs some value, as
  // SQLite adds a NOT NULL column only with a default that isn't null.
  if (field.nullable) return "";
  return field.type == FieldType::kString ? "''" : "0";
}

std::string ColumnText(const FieldInfo& field) {
  std::string text = Quoted(field.name);
  switch (field.type) {
    case FieldType::kGeometry:
    case FieldType::kBlob:
      return text + " BLOB";
    case FieldType::kString:
      text += " TEXT COLLATE NOCASE";
      break;
    case FieldType::kSmallInteger:
    case FieldType::kInteger:
      text += " INTEGER";
      break;
    default:
      text += " REAL";
  }
  if (!field.nullable) text += " NOT NULL";
  if (const std::string value = DefaultText(field); !value.empty()) text += " DEFAULT " + value;
  return text;
}

std::string ColumnTexts(const TableInfo& table, bool rules) {
  std::string texts;
  // Taken by value, as the rules are stripped from the copy. Each column brings a leading comma,
  // because Create puts the key column before it.
  for (FieldInfo field : table.fields) {
    if (field.type == FieldType::kId) continue;
    if (!rules) {
      field.nullable = true;
      field.defaultValue = Null();
    }
    texts += ", " + ColumnText(field);
  }
  for (const std::string& column : table.extentColumns) texts += ", " + column + " REAL";
  return texts;
}

// AUTOINCREMENT keeps the id of a dropped table from being used again, so an entry in `open_`
// can't come to mean another table. Columns without a type, such as default_value, keep a value in
// the type it was bound with.
void Catalogue::CreateTables(Connection& connection) {
  connection.Run(
      "CREATE TABLE geodb_info(name TEXT PRIMARY KEY, value) WITHOUT ROWID;"
      "CREATE TABLE geodb_tables(id INTEGER PRIMARY KEY AUTOINCREMENT, revision INTEGER NOT NULL,"
      " name TEXT NOT NULL UNIQUE COLLATE NOCASE, alias TEXT, row_class TEXT, keyword TEXT, direct INTEGER,"
      " registered INTEGER, shape_type INTEGER, average_points INTEGER, grids TEXT, has_z INTEGER,"
      " has_m INTEGER, reference);"
      "CREATE TABLE geodb_fields(table_id INTEGER, position INTEGER, name TEXT, alias TEXT, type INTEGER,"
      " length INTEGER, precision INTEGER, scale INTEGER, nullable INTEGER, editable INTEGER,"
      " required INTEGER, domain TEXT, default_value, PRIMARY KEY(table_id, position)) WITHOUT ROWID;"
      "CREATE TABLE geodb_domains(id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT NOT NULL UNIQUE COLLATE"
      " NOCASE, description TEXT, type INTEGER, range INTEGER, minimum, maximum);"
      "CREATE TABLE geodb_codes(domain_id INTEGER, position INTEGER, value, name TEXT,"
      " PRIMARY KEY(domain_id, position)) WITHOUT ROWID;");
}

Table Catalogue::Find(std::string_view name) const {
  int64_t id = 0;
  {
    auto search = connection_.Cached("SELECT id FROM geodb_tables WHERE name = ?");
    if (!search->Bind(1, name).Step()) return nullptr;
    id = search->Integer(0);
  }
  return Find(id);
}

Table Catalogue::Find(int64_t id) const {
  // A table that is still held somewhere is found here again, so its holders share one object. If
  // Read throws for a new one, the object dies with `table` and the weak entry just expires.
  std::weak_ptr<TableInfo>& known = open_[id];
  Table table = known.lock();
  if (!table) {
    table = std::make_shared<TableInfo>();
    table->id = id;
    known = table;
  }
  Read(*table);
  if (table->dropped) return nullptr;
  if (table->isPrivate && !private_.contains(id)) MakePrivate(*table);
  return table;
}

// Gives the connection its own part of a private table: temporary, of the same name and make.
void Catalogue::MakePrivate(const TableInfo& table) const {
  // Descending order puts the type table before index, as an index can't be made before its table.
  // Indexes that SQLite made on its own have no text and are left out.
  auto search = connection_.Cached(
      "SELECT sql FROM main.sqlite_schema WHERE tbl_name = ? AND sql IS NOT NULL ORDER BY type DESC");
  std::vector<std::string> statements;
  search->Bind(1, table.name);
  while (search->Step()) statements.emplace_back(search->Text(0));
  for (const std::string& sql : statements) {  // "CREATE TABLE ...", then "CREATE [UNIQUE] INDEX ..."
    const bool unique = sql.starts_with("CREATE UNIQUE");
    const bool index = unique || sql.starts_with("CREATE INDEX");
    // Both keywords are 6 characters long with their blank. SQLite keeps the text without the
    // schema name, so CREATE TABLE Roads(...) turns into CREATE TABLE IF NOT EXISTS
    // temp.Roads(...). IF NOT EXISTS allows a repeated call to add only what is new.
    const std::size_t name = index ? sql.find("INDEX ") + 6 : sql.find("TABLE ") + 6;
    connection_.Run((unique  ? "CREATE UNIQUE INDEX IF NOT EXISTS temp."
                     : index ? "CREATE INDEX IF NOT EXISTS temp."
                             : "CREATE TABLE IF NOT EXISTS temp.") +
                    sql.substr(name));
  }
  // temp.sqlite_sequence exists only once a temporary AUTOINCREMENT table does, so this follows
  // the loop. The condition keeps a repeated call from adding a row of 0 beside a counter in use.
  auto sequence = connection_.Cached(
      "INSERT INTO temp.sqlite_sequence SELECT ?1, 0 WHERE NOT EXISTS (SELECT 1 FROM temp.sqlite_sequence "
      "WHERE name = ?1)");
  sequence->Bind(1, table.name).Run();
  private_.insert(table.id);
}

std::vector<std::pair<std::string, bool>> Catalogue::Names() const {
  std::vector<std::pair<std::string, bool>> names;
  auto search = connection_.Cached("SELECT name, shape_type IS NOT NULL FROM geodb_tables ORDER BY id");
  while (search->Step()) names.emplace_back(search->Text(0), search->Integer(1) != 0);
  return names;
}

void Catalogue::Refresh() const {
  for (const auto& [id, known] : open_) {
    if (const Table table = known.lock()) Read(*table);
  }
}

void Catalogue::Refresh(const TableInfo& table) const {
  // The table must have been handed out by this catalogue, or `at` throws. The caller's const
  // reference sees the new contents.
  Read(*open_.at(table.id).lock());  // the same object
  if (!table.dropped) return;
  throw DatabaseError(Fault::kMissing,
                      "The table '" + table.name + "' has been deleted by another application.");
}

void Catalogue::Reload() {
  private_.clear();
  for (auto& [id, known] : open_) {
    if (const Table table = known.lock()) {
      // Store writes revisions from 1 upwards, so 0 differs from what is stored and Read can't
      // take its short way out.
      const int64_t revision = std::exchange(table->revision, 0);
      try {
        Read(*table);
      } catch (...) {
        // Read replaces the description only at its end, so the old one is still whole and gets
        // its own revision back.
        table->revision = revision;
        throw;
      }
      if (table->isPrivate && !table->dropped) MakePrivate(*table);
    }
  }
}

// All of it or nothing: the revision tells that the rest is known, too.
void Catalogue::Read(TableInfo& table) const {
  auto search = connection_.Cached(
      "SELECT revision, name, alias, row_class, keyword, direct, registered, shape_type, average_points, "
      "grids,"
      " has_z, has_m, reference FROM geodb_tables WHERE id = ?");
  table.dropped = !search->Bind(1, table.id).Step();
  // With an unchanged revision a call costs one lookup. A dropped table keeps its last
  // description, so its name can still go into a message.
  if (table.dropped || search->Integer(0) == table.revision) return;
  TableInfo now;
  now.id = table.id;
  now.revision = search->Integer(0);
  now.name = search->Text(1);
  now.alias = search->Text(2);
  now.rowClass = search->Text(3);
  now.keyword = search->Text(4);
  now.direct = search->Integer(5) != 0;
  // The column direct holds two flags: 0 neither, 1 direct, 2 direct and private. Store adds them
  // up, so a private table must be direct as well, or it would come back as 1.
  now.isPrivate = search->Integer(5) == 2;
  now.registered = search->Integer(6) != 0;
  if (!search->IsNullAt(7)) {
    now.geometry = GeometryInfo{static_cast<int>(search->Integer(7)),
                                static_cast<int>(search->Integer(8)),
                                Split(std::string(search->Text(9))),
                                search->Integer(10) != 0,
                                search->Integer(11) != 0,
                                search->At(12)};
  }
  auto fields = connection_.Cached(
      "SELECT name, alias, type, length, precision, scale, nullable, editable, required, domain, "
      "default_value"
      " FROM geodb_fields WHERE table_id = ? ORDER BY position");
  fields->Bind(1, table.id);
  while (fields->Step()) {
    FieldInfo field;
    field.name = fields->Text(0);
    field.alias = fields->Text(1);
    field.type = TypeOf(fields->Integer(2), now.name);
    field.length = static_cast<int>(fields->Integer(3));
    field.precision = static_cast<int>(fields->Integer(4));
    field.scale = static_cast<int>(fields->Integer(5));
    field.nullable = fields->Integer(6) != 0;
    field.editable = fields->Integer(7) != 0;
    field.required = fields->Integer(8) != 0;
    field.domain = fields->Text(9);
    field.defaultValue = fields->At(10);
    now.fields.push_back(std::move(field));
  }
  now.Complete();
  // Complete has run before, so the new description arrives with its derived parts. The object
  // stays the same for its holders, but references and positions into `fields` may no longer fit.
  table = std::move(now);
}

void Catalogue::Store(TableInfo& table) {
  auto row = connection_.Cached(
      "UPDATE geodb_tables SET revision = ?, name = ?, alias = ?, row_class = ?, keyword = ?, direct = ?,"
      " registered = ?, shape_type = ?, average_points = ?, grids = ?, has_z = ?, has_m = ?, reference = ?"
      " WHERE id = ?");
  row->Bind(1, table.revision + 1).Bind(2, table.name).Bind(3, table.alias).Bind(4, table.rowClass);
  row->Bind(5, table.keyword)
      .Bind(6, int64_t{table.direct} + table.isPrivate)
      .Bind(7, int64_t{table.registered});
  std::string grids;
  if (const auto& geometry = table.geometry) {
    grids = Join(geometry->grids);
    row->Bind(8, int64_t{geometry->shapeType}).Bind(9, int64_t{geometry->averagePoints}).Bind(10, grids);
    row->Bind(11, int64_t{geometry->hasZ}).Bind(12, int64_t{geometry->hasM}).Bind(13, geometry->reference);
  }
  row->Bind(14, table.id);
  row->Run();
  // The fields are written anew, so positions follow the vector without gaps: after the second of
  // three is dropped, the rows are 0 and 1.
  auto clear = connection_.Cached("DELETE FROM geodb_fields WHERE table_id = ?");
  clear->Bind(1, table.id);
  clear->Run();
  auto insert = connection_.Cached("INSERT INTO geodb_fields VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)");
  for (std::size_t i = 0; i < table.fields.size(); ++i) {
    const FieldInfo& field = table.fields[i];
    insert->Bind(1, table.id).Bind(2, static_cast<int64_t>(i)).Bind(3, field.name).Bind(4, field.alias);
    insert->Bind(5, static_cast<int64_t>(field.type)).Bind(6, int64_t{field.length});
    insert->Bind(7, int64_t{field.precision}).Bind(8, int64_t{field.scale}).Bind(9, int64_t{field.nullable});
    insert->Bind(10, int64_t{field.editable}).Bind(11, int64_t{field.required}).Bind(12, field.domain);
    insert->Bind(13, field.defaultValue);
    insert->Run();
  }
  // Raised only after the rows are written, to the number bound above; a throw before this leaves
  // the object's revision as it was.
  ++table.revision;
  table.Complete();
}

// Acts only when this connection has a private part of the table. The rows in that part go with
// it, even when just an alias changes.
void Catalogue::DropPrivate(const TableInfo& table) {
  if (private_.erase(table.id)) connection_.Run("DROP TABLE IF EXISTS temp." + Quoted(table.name));
}

// Runs one alteration from start to end. `change` is called after Refresh, which may have brought
// new names and fields, so it has to look up positions itself. It alters the object and, where
// needed, the SQL table; Store then writes the description from the object.
template <class Body>
void Catalogue::Change(TableInfo& table, Body change) {
  try {
    Atomic atomic(connection_, Atomic::kFile);
    // Before Refresh, as the private part still bears the name known until now, which another
    // application may have changed in the file.
    DropPrivate(table);
    Refresh(table);
    change();
    Store(table);
    if (table.isPrivate) MakePrivate(table);
    atomic.Commit();
  } catch (...) {
    // The object may be half changed. Revision 0 makes Read fetch the stored description again;
    // `atomic` has already left its scope by now.
    table.revision = 0;
    Read(table);
    throw;
  }
}

Table Catalogue::Create(const TableInfo& description) {
  CheckName(description.name);
  const Table table = std::make_shared<TableInfo>(description);
  table->dropped = false;
  for (std::size_t i = 0; i < table->fields.size(); ++i) {
    const std::string& name = table->fields[i].name;
    if (name.empty()) throw DatabaseError(Fault::kValue, "A field has no name.");
    // Find gives the first field of that name: with Name and NAME, the second one finds 0 instead
    // of 1.
    if (table->Find(name) != static_cast<int>(i))
      throw DatabaseError(Fault::kValue, "The field '" + name + "' is there twice.");
  }

  Atomic atomic(connection_, Atomic::kFile);
  if (Find(description.name))
    throw DatabaseError(Fault::kExists, "There is a table '" + description.name + "' already.");
  // This row serves to get an id, which Store and IndexName need. Store then fills it in, raises
  // the revision from 0 to 1 and calls Complete, without which `key` and `extentColumns` would not
  // be ready for the statement below.
  auto insert = connection_.Cached("INSERT INTO geodb_tables(revision, name) VALUES (0, ?)");
  insert->Bind(1, description.name).Run();
  table->id = connection_.LastId();
  table->revision = 0;
  Store(*table);
  connection_.Run("CREATE TABLE main." + Quoted(table->name) + "(" + Quoted(table->key) +
                  " INTEGER PRIMARY KEY AUTOINCREMENT" + ColumnTexts(*table, true) + ")");
  auto sequence = connection_.Cached("INSERT INTO main.sqlite_sequence(name, seq) VALUES (?, 0)");
  sequence->Bind(1, table->name).Run();
  if (!table->extentColumns.empty()) {
    connection_.Run("CREATE INDEX main." + IndexName(*table, "_extent") + " ON " + Quoted(table->name) +
                    (table->extentColumns.size() == 2 ? "(_x, _y)" : "(_xmin, _xmax, _ymin, _ymax)"));
  }
  atomic.Commit();
  // Entered only after the commit, so a failed creation leaves no trace in `open_`.
  open_[table->id] = table;
  if (table->isPrivate) MakePrivate(*table);
  return table;
}

void Catalogue::Drop(TableInfo& table) {
  Atomic atomic(connection_, Atomic::kFile);
  DropPrivate(table);
  Refresh(table);
  // Without main. SQLite would look for the name in temp first. The indexes go with the table, so
  // only the descriptions remain to be deleted.
  connection_.Run("DROP TABLE main." + Quoted(table.name));
  for (const char* sql :
       {"DELETE FROM geodb_fields WHERE table_id = ?", "DELETE FROM geodb_tables WHERE id = ?"}) {
    auto clear = connection_.Cached(sql);
    clear->Bind(1, table.id);
    clear->Run();
  }
  atomic.Commit();
  table.dropped = true;
}

void Catalogue::Rename(TableInfo& table, const std::string& name) {
  CheckName(name);
  const Table other = Find(name);
  // The same id means another spelling, such as ROADS for Roads, which is allowed.
  if (other && other->id != table.id)
    throw DatabaseError(Fault::kExists, "There is a table '" + name + "' already.");
  Change(table, [&] {
    // SQLite takes another spelling of the same name for a name that is in use.
    const std::string between = "geodb_" + std::to_string(table.id);
    // CheckName refuses geodb_ names, so the passing name can't meet a user's table. Index names
    // contain the id and needn't change.
    connection_.Run("ALTER TABLE main." + Quoted(table.name) + " RENAME TO " + Quoted(between));
    connection_.Run("ALTER TABLE main." + Quoted(between) + " RENAME TO " + Quoted(name));
    table.name = name;
  });
}

void Catalogue::PutAlias(TableInfo& table, const std::string& alias) {
  Change(table, [&] { table.alias = alias; });
}

void Catalogue::PutRegistered(TableInfo& table, bool registered) {
  Change(table, [&] { table.registered = registered; });
}

void Catalogue::AddField(TableInfo& table, const FieldInfo& field) {
  if (field.name.empty()) throw DatabaseError(Fault::kValue, "A field has no name.");
  if (field.type == FieldType::kId || field.type == FieldType::kGeometry)
    throw DatabaseError(Fault::kValue, "Object IDs and shapes can't be added to an existing table.");
  Change(table, [&] {
    if (table.Find(field.name) >= 0)
      throw DatabaseError(Fault::kExists, "There is a field '" + field.name + "' already.");
    // SQLite puts the new column last, behind _x or _xmin; `insertSql` names its columns, so the
    // differing order does no harm.
    connection_.Run("ALTER TABLE main." + Quoted(table.name) + " ADD COLUMN " + ColumnText(field));
    table.fields.push_back(field);
  });
}

void Catalogue::DropField(TableInfo& table, const std::string& name) {
  Change(table, [&] {
    const int position = table.Find(name);
    if (position < 0) throw DatabaseError(Fault::kMissing, "There is no field '" + name + "'.");
    const FieldType type = table.fields[position].type;
    if (type == FieldType::kId || type == FieldType::kGeometry)
      throw DatabaseError(Fault::kValue, "Object IDs and shapes can't be taken from a table.");
    // SQLite refuses this while an index uses the column; that index has to be dropped before.
    connection_.Run("ALTER TABLE main." + Quoted(table.name) + " DROP COLUMN " + Quoted(name));
    table.fields.erase(table.fields.begin() + position);
  });
}

void Catalogue::PutField(TableInfo& table, int position, const std::string& alias,
                         const std::string& domain) {
  // A copy of the name, as the position may mean another field after Refresh. A negative position
  // turns into a huge one and `at` throws.
  const std::string name = table.fields.at(static_cast<std::size_t>(position)).name;
  Change(table, [&] {
    const int now = table.Find(name);
    if (now < 0) throw DatabaseError(Fault::kMissing, "There is no field '" + name + "'.");
    FieldInfo& field = table.fields[now];
    field.alias = alias;
    field.domain = domain;
  });
}

std::vector<IndexInfo> Catalogue::Indexes(const TableInfo& table) const {
  std::vector<IndexInfo> indexes;
  const std::string prefix = std::to_string(table.id) + ".";
  // One row comes per indexed field. The order keeps the rows of an index together, which the
  // comparison with the last entry relies on.
  auto list = connection_.Cached(
      "SELECT l.name, l.\"unique\", i.name FROM pragma_index_list(?1, 'main') AS l, pragma_index_info(l.name,"
      " 'main') AS i ORDER BY l.seq DESC, i.seqno");
  list->Bind(1, table.name);
  while (list->Step()) {
    const std::string_view name = list->Text(0);
    const std::string_view field = list->Text(2);
    // Passes over indexes that SQLite made itself, which lack the prefix, and over the _extent
    // index, whose fields begin with _.
    if (name.substr(0, prefix.size()) != prefix || field.substr(0, 1) == "_") continue;
    const std::string_view plain = name.substr(prefix.size());
    if (indexes.empty() || indexes.back().name != plain)
      indexes.push_back({std::string(plain), list->Integer(1) != 0, {}});
    indexes.back().fields.emplace_back(field);
  }
  return indexes;
}

// Indexes are no part of TableInfo and are asked of SQLite each time, so neither adding nor
// dropping one raises the revision.
void Catalogue::AddIndex(const TableInfo& table, const IndexInfo& index) {
  if (index.name.empty() || index.fields.empty())
    throw DatabaseError(Fault::kValue, "An index needs a name and fields.");
  std::string fields;
  for (const std::string& field : index.fields) {
    if (table.Find(field) < 0) throw DatabaseError(Fault::kMissing, "There is no field '" + field + "'.");
    fields += (fields.empty() ? "" : ", ") + Quoted(field);
  }
  connection_.Run(std::string(index.unique ? "CREATE UNIQUE INDEX main." : "CREATE INDEX main.") +
                  IndexName(table, index.name) + " ON " + Quoted(table.name) + "(" + fields + ")");
  // A repeated call passes over what exists and adds just the new index.
  if (table.isPrivate) MakePrivate(table);
}

void Catalogue::DropIndex(const TableInfo& table, const std::string& name) {
  connection_.Run("DROP INDEX main." + IndexName(table, name));
  if (table.isPrivate) connection_.Run("DROP INDEX IF EXISTS temp." + IndexName(table, name));
}

std::vector<DomainInfo> Catalogue::Domains() const {
  std::vector<std::string> names;
  {
    auto search = connection_.Cached("SELECT name FROM geodb_domains ORDER BY id");
    while (search->Step()) names.emplace_back(search->Text(0));
  }
  std::vector<DomainInfo> domains;
  for (const std::string& name : names) {
    if (auto domain = Domain(name)) domains.push_back(*std::move(domain));  // a damaged file may lose one
  }
  return domains;
}

std::optional<DomainInfo> Catalogue::Domain(const std::string& name) const {
  auto search = connection_.Cached(
      "SELECT id, name, description, type, range, minimum, maximum FROM geodb_domains WHERE name = ?");
  // The name column is NOCASE, so the result may carry another spelling than the one asked for.
  if (!search->Bind(1, name).Step()) return std::nullopt;
  DomainInfo domain;
  domain.id = static_cast<int>(search->Integer(0));
  domain.name = search->Text(1);
  domain.description = search->Text(2);
  domain.type = TypeOf(search->Integer(3), name);
  domain.range = search->Integer(4) != 0;
  domain.minimum = search->At(5);
  domain.maximum = search->At(6);
  auto codes =
      connection_.Cached("SELECT value, name FROM geodb_codes WHERE domain_id = ? ORDER BY position");
  codes->Bind(1, int64_t{domain.id});
  while (codes->Step()) domain.codes.emplace_back(codes->At(0), codes->Text(1));
  return domain;
}

int Catalogue::AddDomain(const DomainInfo& domain) {
  if (domain.name.empty()) throw DatabaseError(Fault::kValue, "A domain has no name.");
  Atomic atomic(connection_, Atomic::kFile);
  if (Domain(domain.name))
    throw DatabaseError(Fault::kExists, "There is a domain '" + domain.name + "' already.");
  auto insert = connection_.Cached(
      "INSERT INTO geodb_domains(name, description, type, range, minimum, maximum) VALUES (?, ?, ?, ?, ?, "
      "?)");
  insert->Bind(1, domain.name).Bind(2, domain.description).Bind(3, static_cast<int64_t>(domain.type));
  insert->Bind(4, int64_t{domain.range}).Bind(5, domain.minimum).Bind(6, domain.maximum);
  insert->Run();
  const int64_t id = connection_.LastId();
  auto code = connection_.Cached("INSERT INTO geodb_codes VALUES (?, ?, ?, ?)");
  // The position keeps the codes in the order given, in which Domain returns them.
  for (std::size_t i = 0; i < domain.codes.size(); ++i) {
    code->Bind(1, id)
        .Bind(2, static_cast<int64_t>(i))
        .Bind(3, domain.codes[i].first)
        .Bind(4, domain.codes[i].second);
    code->Run();
  }
  atomic.Commit();
  return static_cast<int>(id);
}

}  // namespace geodb
