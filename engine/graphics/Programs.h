#pragma once

#include "engine/Geometry.h"

#include <map>
#include <string>
#include <string_view>

namespace engine {

class Shader;
class PageStore;

// The programs that run on the graphics card, made on first use.
class Programs {
public:
    ~Programs();

    enum class Kind { Plain, TwoPages, Grey, Stencil };
    // Makes it the current one, with `view` as the size of the screen.
    void use(Kind kind, Size view);
    void use(const Shader& shader, const struct Frame& frame, PageStore& pages, Size view);

private:
    struct Program {
        unsigned id = 0;
        int view = -1;
    };
    const Program& plain(std::string_view name, std::string_view source);
    static unsigned build(std::string_view name, const std::string& fragment);

    std::map<std::string, Program, std::less<>> programs_;
};

// Compiles and links; logs what is wrong and gives 0 then.
unsigned buildProgram(std::string_view name, const std::string& vertex, const std::string& fragment);

}  // namespace engine
