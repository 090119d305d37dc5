#include "support/name_service.h"

#include <dlfcn.h>
#include <netdb.h>

#include <string_view>

std::atomic<velmora::NameService> velmora::nameService = NameService::Knows;

extern "C" int getaddrinfo(const char* node, const char* service, const addrinfo* hints, addrinfo** found) {
  using velmora::NameService, velmora::nameService;
  static const auto system = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  const bool isAddress = hints && (hints->ai_flags & AI_NUMERICHOST);
  if (isAddress || !node || std::string_view(node) != "game.test") return system(node, service, hints, found);
  nameService.wait(NameService::KeepsSilent);
  return nameService == NameService::Knows ? system("127.0.0.1", service, hints, found) : EAI_NONAME;
}
