#include "core/texts/locale_mod.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <stdexcept>

#include "base/text/split.h"
#include "base/type.h"
#include "config/conf.h"
#include "core/debug_log.h"

namespace velmora {

using namespace Game::Config;

namespace {

constexpr int channelTabs[] = {1, 2, 1024, 8192, 4096, 8, 4};

/// The table class that a template names.
const Type* TableNamed(const std::string& name) {
  const Type* type = Types::Named("Game.Conf" + name);
  return type ? type : Types::Named("Game.Config.Conf" + name);
}

/// The cell as text; empty when the table, its row or its column doesn't exist.
std::string CellText(const LocaleMod::FormatInfo& info) {
  const Type* table = TableNamed(info.TableName);
  const Method* get = table ? table->FindMethod("Get", 1) : nullptr;
  const Member* column = table ? table->Find(info.ColumnName) : nullptr;
  if (!get || !column) return {};
  const bool textKey = table->Find("sn")->kind->cppType == typeid(std::string);
  const Value key[] = {textKey ? Value(std::to_string(info.ID)) : Value(info.ID)};
  const Value row = get->call(nullptr, key);
  if (row.IsNone()) return {};
  return ToText(column->Get(table->self(*row.As<Tracked>())));
}

}  // namespace

std::string LocaleMod::TextOf(int id) {
  if (const auto row = ConfStr::Get(id)) return row->strContent;
  D::error("GetStringFromTable: id not found in table 'Str'. {0}", id);
  return {};
}

std::string LocaleMod::NumberFormat(float num, int formatID) {
  const auto row = ConfNumberFormat::Get(formatID);
  if (!row) return ToText(num);
  float v = row->multiplyBy * num + row->addBy;
  if (row->floorOrCeil == 1) v = std::floor(v);
  if (row->floorOrCeil == 2) v = std::ceil(v);
  if (row->floorOrCeil == 3) v = std::nearbyint(v);
  std::string pattern = "{0";
  if (row->decimalPoint >= 0) pattern += ":0";
  if (row->decimalPoint > 0) pattern += "." + std::string(static_cast<size_t>(row->decimalPoint), '0');
  return Format(pattern + "}" + (row->isPercent ? "%" : "") + row->suffixText, v);
}

std::vector<LocaleMod::FormatInfo> LocaleMod::ParseFormatInfo(std::string_view data) {
  std::vector<FormatInfo> items;
  FormatInfo item;
  std::string field;
  // What the characters belong to. The last field before "}" is the row's id; more than three are too many.
  enum { Outside, Table, Column, Dropped, FormatId } state = Outside;
  const auto complete = [&] {
    if (items.size() < MAX_FORMAT_COUNT) items.push_back(std::move(item));
    item = {};
    state = Outside;
  };
  for (const char c : data) {
    if (state == Outside) {
      if (c == '$') item.NeedNumberFormat = true;
      if (c == '{') state = Table;
      field.clear();
    } else if (c == '}' && state != FormatId) {
      item.ID = NumberIn<int32_t>(field);
      field.clear();
      state = FormatId;
      if (!item.NeedNumberFormat) complete();
    } else if (c == '$') {
      if (state != FormatId) continue;
      item.NumberFormatID = NumberIn<int32_t>(field);
      complete();
    } else if (c == ',' && state != FormatId) {
      if (state == Table) item.TableName = field;
      if (state == Column) item.ColumnName = field;
      state = state == Table ? Column : Dropped;
      field.clear();
    } else {
      field += c;
    }
  }
  return items;
}

std::string LocaleMod::FormatWithTable(std::string_view fmt, std::string_view data) {
  std::vector<Value> texts;
  for (const FormatInfo& info : ParseFormatInfo(data)) {
    std::string text = CellText(info);
    if (info.NeedNumberFormat && !text.empty()) {
      text = NumberFormat(NumberIn<float>(text), info.NumberFormatID);
    }
    texts.emplace_back(std::move(text));
  }
  return FormatWith(fmt, texts);
}

std::optional<std::string> LocaleMod::FormatAttr(const Value& obj) {
  if (obj.If<int32_t>()) return ToText(obj);
  if (obj.If<float>()) return ToText(obj) + "%";
  return std::nullopt;
}

std::string LocaleMod::BytesChange(int64_t bytes) {
  return Format("{0:0.##} MB", static_cast<float>(bytes) / 1048576);
}

Rgba LocaleMod::GetColor(std::string_view str) {
  const auto part = [str](size_t at) {
    if (str.size() < at + 2) throw BadFormat("No colour: " + std::string(str));
    return static_cast<float>(std::stoi(std::string(str.substr(at, 2)), nullptr, 16)) / 255;
  };
  return {part(1), part(3), part(5), str.size() < 9 ? 1 : part(7)};
}

int LocaleMod::ChatChannelToIdx(int channel) {
  const auto found = std::find(std::begin(channelTabs), std::end(channelTabs), channel);
  return found == std::end(channelTabs) ? -1 : static_cast<int>(found - std::begin(channelTabs));
}

int LocaleMod::ChatIdxToChannel(int idx) {
  if (idx < 0 || idx >= std::ssize(channelTabs)) throw std::out_of_range("There is no such chat tab");
  return channelTabs[idx];
}

std::optional<std::string> LocaleMod::GetChannerlName(int index) {
  static constexpr const char* names[] = {"系统", "世界", "当前", "组队", "队伍", "公会"};
  if (index < 0 || index >= std::ssize(names)) return std::nullopt;
  return names[index];
}

int LocaleMod::GetTeamLv(int level) {
  return level / 10 + (level % 10 > 0 ? 1 : 0);
}

std::string LocaleMod::GetArtWord(std::string_view mark, int64_t num) {
  std::string symbols;
  for (const char c : std::to_string(num)) symbols.append(mark).push_back(c);
  return symbols;
}

std::optional<std::string> LocaleMod::GetPKStateString(int param) {
  if (param < 0 || param > 3) return std::nullopt;
  return GetStringFromTable(1000002 + param);
}

std::vector<std::string> LocaleMod::GetScoreImages(int scoreLv) {
  const auto param = ConfParam::Get("rated_assets");
  if (!param) throw std::runtime_error("The parameter rated_assets is missing");
  const std::vector<std::string_view> names = Split(param->value, ",");
  const int count = static_cast<int>(names.size());
  if (scoreLv < count) return {std::string(names.at(static_cast<size_t>(scoreLv)))};
  return std::vector<std::string>(static_cast<size_t>(scoreLv - count + 2), std::string(names.back()));
}

int LocaleMod::GetDiffDayPerWeek(int week1, int week2) {
  return week2 - week1 + 1 + (week2 < week1 ? 7 : 0);
}

}  // namespace velmora
