# Everything comes from the distribution's packages; scripts/packages.sh installs them.
find_package(Threads REQUIRED)
find_package(SQLite3 REQUIRED)
find_package(LibLZMA REQUIRED)
find_package(CURL REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(PNG REQUIRED)
find_package(JPEG REQUIRED)
find_package(nlohmann_json REQUIRED)
find_package(glm REQUIRED)
find_package(Protobuf REQUIRED)

add_library(client_dependencies INTERFACE)
target_link_libraries(client_dependencies INTERFACE Threads::Threads SQLite::SQLite3 LibLZMA::LibLZMA CURL::libcurl
  OpenSSL::Crypto PNG::PNG JPEG::JPEG nlohmann_json::nlohmann_json glm::glm)
