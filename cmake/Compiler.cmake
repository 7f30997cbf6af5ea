# What holds for every file, whoever compiles it.

add_compile_options(-Wall -Wextra -Wpedantic -Werror -Wno-missing-field-initializers)
# The client and the host compute the same numbers only if neither of them merges a multiplication with an addition.
add_compile_options(-ffp-contract=off)
if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)
  # The compiler cache must recognise a precompiled header that was built again from the same text.
  add_compile_options("SHELL:-Xclang -fno-pch-timestamp" -Wshadow -Wno-gnu-zero-variadic-macro-arguments)
else()
  # False alarms of this compiler with optimisation.
  add_compile_options(-Wshadow=local -Wno-maybe-uninitialized -Wno-array-bounds -Wno-stringop-overflow -Wno-restrict
                      -Wno-dangling-pointer -Wno-free-nonheap-object)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
endif()
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(fmt REQUIRED)
find_package(spdlog REQUIRED)
find_package(SQLite3 REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(CURL REQUIRED)
find_package(ZLIB REQUIRED)
find_package(Protobuf REQUIRED)
pkg_check_modules(GRAPHICS REQUIRED IMPORTED_TARGET sdl2 SDL2_mixer epoxy)
pkg_check_modules(TEXT REQUIRED IMPORTED_TARGET pangocairo pangoft2 fontconfig libpng)
# They bring options such as -pthread, which the precompiled header was built without.
set_target_properties(PkgConfig::GRAPHICS PkgConfig::TEXT PROPERTIES INTERFACE_COMPILE_OPTIONS "")

# Precompiled headers: for the plain floors, for those that speak the protocol, for those that draw, for the host, and for
# their tests. Each holds what nearly all of its files include.
function(realm_precompiled name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "HEADERS;LIBRARIES")
  # The compiler cache would keep one for two texts that differ only in comments, and the compiler refuses the wrong one.
  set(CMAKE_CXX_COMPILER_LAUNCHER "")
  file(WRITE ${CMAKE_BINARY_DIR}/precompiled/${name}.cpp "")
  add_library(${name} OBJECT ${CMAKE_BINARY_DIR}/precompiled/${name}.cpp)
  target_link_libraries(${name} PUBLIC realm-common ${arg_LIBRARIES})
  target_precompile_headers(${name} PRIVATE ${arg_HEADERS})
endfunction()

add_library(realm-common INTERFACE)
target_include_directories(realm-common INTERFACE ${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR}/generated)
target_link_libraries(realm-common INTERFACE Threads::Threads fmt::fmt)

set(standardHeaders <algorithm> <array> <chrono> <cmath> <cstdint> <functional> <map> <memory> <optional> <set> <span>
    <string> <string_view> <unordered_map> <utility> <variant> <vector> <fmt/core.h>)
set(protoHeaders ${standardHeaders} <google/protobuf/message.h> <google/protobuf/repeated_field.h>
    <google/protobuf/generated_message_util.h> <google/protobuf/extension_set.h>
    <google/protobuf/generated_message_reflection.h> <google/protobuf/unknown_field_set.h>)
realm_precompiled(pch-std HEADERS ${standardHeaders})
realm_precompiled(pch-proto HEADERS ${protoHeaders} LIBRARIES protobuf::libprotobuf)
realm_precompiled(pch-test HEADERS ${protoHeaders} <doctest/doctest.h> LIBRARIES protobuf::libprotobuf)
set(screenHeaders ${protoHeaders} <filesystem> <engine/base/Scheduler.h> <engine/node/Action.h> <engine/node/Node.h>
    <engine/widget/Button.h> <engine/widget/Label.h> <engine/widget/ListView.h>)
realm_precompiled(pch-screens HEADERS ${screenHeaders} LIBRARIES protobuf::libprotobuf)
realm_precompiled(pch-screens-test HEADERS ${screenHeaders} <doctest/doctest.h> LIBRARIES protobuf::libprotobuf)
set(hostHeaders ${protoHeaders} <host/core/Feature.h> <host/core/Goods.h>)
realm_precompiled(pch-host HEADERS ${hostHeaders} LIBRARIES protobuf::libprotobuf)
realm_precompiled(pch-host-test HEADERS ${hostHeaders} <tests/host/TestHost.h> <doctest/doctest.h>
                  LIBRARIES protobuf::libprotobuf)
add_dependencies(pch-host proto-headers)
add_dependencies(pch-host-test proto-headers)
