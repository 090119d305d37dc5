#include "core/sys_util.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <istream>
#include <random>

#include "base/bytes.h"
#include "base/text/split.h"
#include "base/text/utf16.h"
#include "core/math_util.h"
#include "host/app/log.h"
#include "host/tree/node.h"

namespace velmora {

void SysUtil::Assert(bool val, std::string_view msg) {
  if (!isDebug || val) return;
  host::LogInfo("assert failed:\n" + std::string(msg));
  DebugBreak();
}

std::string SysUtil::CreateGUID() {
  // Not from the program's own dice: runs with the same seed need different identifiers, too.
  std::random_device chance;
  std::array<uint8_t, 16> id;
  std::ranges::generate(id, [&] { return static_cast<uint8_t>(chance()); });
  id[6] = static_cast<uint8_t>((id[6] & 0x0F) | 0x40);  // a random one ...
  id[8] = static_cast<uint8_t>((id[8] & 0x3F) | 0x80);  // ... of the usual layout
  return Hex(id);
}

std::string SysUtil::GetMD5Str(std::string_view str) {
  std::string ascii;
  for (const char16_t c : ToUtf16(str)) ascii += c < 0x80 ? static_cast<char>(c) : '?';
  return Md5(AsBytes(ascii));
}

std::string SysUtil::GetMD5Str(std::istream& stream) {
  Md5Sum sum;
  std::array<char, 16384> piece;
  while (stream.read(piece.data(), piece.size()), stream.gcount() > 0) {
    sum.Add(AsBytes({piece.data(), static_cast<size_t>(stream.gcount())}));
  }
  return sum.Take();
}

std::string SysUtil::GetAddr(std::string_view ip, int port) {
  return std::string(ip) + ":" + std::to_string(port);
}

int SysUtil::MilliSecToFps(int64_t time) {
  const auto low = static_cast<int32_t>(time);
  return low == 0 ? 0 : 1000 / low;
}

std::string SysUtil::GetPureStr(std::string_view txt) {
  std::string pure = LowerCase(Trim(txt));
  std::ranges::replace_if(
      pure, [](char c) { return c == '\t' || c == ' ' || c == '-'; }, '_');
  return pure;
}

std::string SysUtil::RmEnterKeyInStr(std::string_view str) {
  return std::string(str.substr(0, str.find_last_not_of("\r\n") + 1));
}

bool SysUtil::IsEqual(float f1, float f2) {
  return std::abs(f1 - f2) < 0.00001f;
}

Ref<host::Node> SysUtil::CreateEmptyGameObj(std::string name) {
  Ref<host::Node> node = host::Node::Create(std::move(name));
  host::Keep(node);
  return node;
}

bool SysUtil::RaycastPlane(const Ray& ray, const Plane& plane, Vec3& pos) {
  const std::optional<float> distance = Hit(ray, plane);
  pos = distance ? ray.origin + ray.direction * *distance : Vec3();
  return distance.has_value();
}

bool SysUtil::RaycastPlane(Vec3 from, Vec3 dir, const Plane& plane, Vec3& pos) {
  return RaycastPlane({from, Normalized(dir)}, plane, pos);
}

Vec3 SysUtil::MakeOrientation(Vec3 target, Vec3 from) {
  return Normalized({target.x - from.x, 0, target.z - from.z});
}

float SysUtil::MultiLerp(std::span<const float> ary, float ratio) {
  if (ary.empty()) return 0;
  const auto segments = static_cast<float>(ary.size() - 1);
  for (size_t i = 1; i < ary.size(); ++i) {
    if (ratio > static_cast<float>(i) / segments) continue;
    return Lerp(ary[i - 1], ary[i], ratio * segments - static_cast<float>(i - 1));
  }
  return ary.back();
}

void SysUtil::DrawDebugBounds(const Box& bound, const Mat4& mtx, Rgba col) {
  if (!isDebug || !DebugLine) return;
  const std::array<Vec3, 8> corners = MathUtil::Corners(bound);
  for (size_t corner = 0; corner < corners.size(); ++corner) {
    for (const size_t axis : {1, 2, 4}) {
      if (corner & axis) continue;
      DebugLine(mtx * Vec4(corners[corner], 1), mtx * Vec4(corners[corner | axis], 1), col);
    }
  }
}

void SysUtil::DrawDebugDimension(Vec3 dim, int origin, Vec3 pos, Rgba col) {
  DrawDebugBounds(MathUtil::DimensionToBound(dim, origin), Place(pos, Quat(1, 0, 0, 0), Vec3(1)), col);
}

}  // namespace velmora
