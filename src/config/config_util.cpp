/*
 * Decodes binary configuration cells into typed arrays or `Value`s, and passes asset and log
 * requests on to the services of `RootCore`. For a stream of rows, `ReadColumnData` must run
 * first: it turns the type names into the codes by which `GetIntermData` later decodes each cell
 * for `GetRowIntermData`. Reads move the `ByteReader` forward, so their order must be that of the
 * stored data.
 */
#include "config/config_util.h"

#include "engine/root/engine_log.h"
#include "engine/root/root_core.h"

namespace velmora::Game {

namespace {

/// Reads `count` elements that take at least `size` bytes each: a count that lies is found out before it costs memory.
template <class T, class Read>
void ReadElements(ByteReader& reader, std::vector<T>& array, size_t size, Read read) {
  const auto count = reader.Number<int32_t>();
  // Dividing the bytes left avoids a product that could overflow. With 10 bytes left and a size of
  // 4, a count of 3 exceeds 2 and throws before `array` is touched.
  if (count < 0 || static_cast<size_t>(count) > reader.Left() / size) throw EndOfData("An array cell ends early");
  array.clear();
  array.reserve(static_cast<size_t>(count));
  for (int i = 0; i < count; ++i) array.push_back(read());
}

// `Stored` is the width in the data, `T` the type each number is cast to before boxing. With
// int32_t and int16_t, a stored 70000 takes four bytes and becomes the int 4464.
template <class Stored, class T = Stored>
Value NumberArray(ByteReader& reader) {
  std::vector<Value> items;
  ReadElements(reader, items, sizeof(Stored), [&] { return Value::From(static_cast<T>(reader.Number<Stored>())); });
  return std::make_shared<ValueArray>(ValueArray{std::move(items)});
}

// Stands for a type code that `GetIntermData` doesn't know, so the result is an object and not
// none.
struct Placeholder : Tracked {};

}  // namespace

void ConfigUtil::LoadRes(const std::string& name, AssetCallback callback) {
  // Without a resource service the request is dropped and the callback isn't called.
  if (IProjectResource* service = RootCore::ResMgr()) service->GetAsset(name, std::move(callback));
}

void ConfigUtil::ReleaseAsset(const std::string& name, Ref<host::Object> asset) {
  if (IProjectResource* service = RootCore::ResMgr()) service->ReleaseAsset(name, asset);
}

void ConfigUtil::RemoveAsset(const std::string& name) {
  if (IProjectResource* service = RootCore::ResMgr()) service->RemoveAsset(name, true, true);
}

void ConfigUtil::LogError(const std::string& text) {
  RootCore::GetLogger("Config").LogError(text);
}

void ConfigUtil::LogWarning(const std::string& text) {
  RootCore::GetLogger("Config").LogWarning(text);
}

Value ConfigUtil::GetIntermData(ByteReader& reader, int type) {
  switch (type) {
    case 1:
      return reader.Number<int32_t>();
    case 2:
      return reader.Text();
    case 3:
      return reader.Number<float>();
    case 4:
      return reader.Number<uint8_t>() != 0;
    case 5:
      // `From` gives an int value for shorts and bytes alike.
      return Value::From(reader.Number<int16_t>());
    case 6:
      return Value::From(reader.Number<uint8_t>());
    case 7:
      return reader.Number<int64_t>();
    case 8:
      return reader.Number<double>();
    case 11:
      return NumberArray<int32_t>(reader);
    case 12: {
      std::vector<Value> items;
      // Texts vary in length, so the count is checked against just one byte each; a text that ends
      // early is left to `Text` to notice.
      ReadElements(reader, items, 1, [&] { return Value(reader.Text()); });
      return std::make_shared<ValueArray>(ValueArray{std::move(items)});
    }
    case 13:
      return NumberArray<float>(reader);
    case 14:
      return NumberArray<uint8_t, bool>(reader);
    case 15:
      return NumberArray<int32_t, int16_t>(reader);
    case 16:
      return NumberArray<int32_t, uint8_t>(reader);
    case 17:
      return NumberArray<int64_t>(reader);
    case 18:
      return NumberArray<double>(reader);
    default:
      return std::make_shared<Placeholder>();
  }
}

Value ConfigUtil::GetArrayData(const DataTable& reader, int columnIdx, int type) {
  // The reader spans this one cell, so decoding it can't run on into the next column.
  ByteReader cell(reader.GetBytes(columnIdx));
  return GetIntermData(cell, type);
}

void ConfigUtil::ReadArray(ByteReader& reader, std::vector<int>& array) {
  ReadElements(reader, array, 4, [&] { return reader.Number<int32_t>(); });
}

void ConfigUtil::ReadArray(ByteReader& reader, std::vector<std::string>& array) {
  ReadElements(reader, array, 1, [&] { return reader.Text(); });
}

void ConfigUtil::ReadArray(ByteReader& reader, std::vector<float>& array) {
  ReadElements(reader, array, 4, [&] { return reader.Number<float>(); });
}

// Appends to both lists without clearing them. They must come in empty if column i is to stand at
// index i, where `GetRowIntermData` looks for it.
void ConfigUtil::ReadColumnData(ByteReader& reader, int col_cnt, std::vector<int>& dic_type,
                                std::vector<std::string>& field_list) {
  static constexpr const char* kinds[] = {"int", "string", "float", "bool", "short", "byte", "long"};
  for (int i = 0; i < col_cnt; ++i) {
    field_list.push_back(reader.Text());
    const std::string kind = reader.Text();
    // The code is the place in `kinds` plus one, and a bracket adds 10 for the array form:
    // "float[]" gives 3, then 13. "double" isn't in `kinds` and takes 8; an unknown name stays 0
    // and ends as a `Placeholder`.
    int code = kind.find("double") != std::string::npos ? 8 : 0;
    for (int k = 0; k < 7; ++k) {
      if (kind.starts_with(kinds[k])) code = k + 1;
    }
    dic_type.push_back(code + (kind.find('[') != std::string::npos ? 10 : 0));
  }
}

void ConfigUtil::GetRowIntermData(ByteReader& reader, int col_cnt, std::map<std::string, Value>& dic_interm_val,
                                  const std::vector<int>& dic_type, const std::vector<std::string>& field_list) {
  for (size_t i = 0; i < static_cast<size_t>(col_cnt); ++i) {
    // `at` throws when either list is shorter than `col_cnt`. A field name that occurs twice keeps
    // the later value.
    dic_interm_val[field_list.at(i)] = GetIntermData(reader, dic_type.at(i));
  }
}

}  // namespace velmora::Game
