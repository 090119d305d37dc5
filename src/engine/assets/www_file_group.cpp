#include "engine/assets/www_file_group.h"

namespace velmora {

void WWWFileGroup::GetTextFile(const std::string& name, const TextCallback& func, bool fromStream) {
  if (!name.empty()) loadFile(name, WWWType::Text, false, fromStream)->AddGotTextCallback(func);
}

void WWWFileGroup::GetByteFile(const std::string& name, const BytesCallback& func, bool fromStream) {
  if (!name.empty()) loadFile(name, WWWType::Text, false, fromStream)->AddGotBytesCallback(func);
}

void WWWFileGroup::getWWWFileFromServer(const std::string& name, const WebCallback& func) {
  if (!name.empty()) loadFile(name, WWWType::WWW, true, false)->AddGotWWWCallback(func);
}

std::shared_ptr<Resource> WWWFileGroup::loadFile(const std::string& name, WWWType type, bool fromWeb, bool fromStream) {
  std::shared_ptr<Resource> file = GetDownloadResource(name);
  if (file && !file->ResOK() && file->Loader().IsFromWeb == fromWeb) {
    file->Resume();
    return file;
  }
  file = CreateResource(name, LoadPriority::Default);
  file->Loader().Type = type;
  file->Loader().IsFromWeb = fromWeb;
  file->Loader().IsFromStream = fromStream;
  file->LoadRes();
  return file;
}

}  // namespace velmora
