/*
 * Builds the GL programs for textured corners and makes one of them current. They share a vertex
 * shader and the head of the fragment shader; the rest is one of the sources here or a file from
 * res/shaders with spriteHead before it. Both forms of use look in programs_ first, build what
 * isn't there, and then set the uniforms. Texture unit 0 is for the page being drawn, and the
 * units from 1 up are for a second page or a shader's own pictures.
 */
#include "engine/graphics/Programs.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/graphics/PageStore.h"
#include "engine/graphics/Shader.h"

#include <epoxy/gl.h>

#include <fstream>
#include <iterator>

namespace engine {
namespace {

// Positions are in the units of `view`, from the lower left. With a view 800 wide, x = 600 becomes
// 600 * 2 / 800 - 1 = 0.5 in GL's range of -1 to 1.
constexpr std::string_view vertexSource = R"(#version 330 core
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uvIn;
layout(location = 2) in vec4 tintIn;
uniform vec2 view;
out vec2 uv;
out vec4 tint;
void main()
{
    uv = uvIn;
    tint = tintIn;
    gl_Position = vec4(position * 2.0 / view - 1.0, 0.0, 1.0);
}
)";

// Nothing sets `page`, so it keeps GL's initial value of 0 and reads from texture unit 0.
constexpr std::string_view fragmentHead = R"(#version 330 core
in vec2 uv;
in vec4 tint;
out vec4 color;
uniform sampler2D page;
)";

constexpr std::string_view plainSource = "void main() { color = texture(page, uv) * tint; }\n";

// The page's number stands before the place on it: 2 for each.
constexpr std::string_view twoPagesSource = R"(
uniform sampler2D page1;
void main()
{
    if (uv.x < 1.5)
        color = textureLod(page, uv, 0.0) * tint;
    else
        color = textureLod(page1, vec2(uv.x - 2.0, uv.y), 0.0) * tint;
}
)";

// As by moonlight: a breath of its colour is left, and what burns doesn't dazzle.
constexpr std::string_view greySource = R"(
void main()
{
    vec4 pixel = texture(page, uv) * tint;
    float light = dot(pixel.rgb, vec3(0.3, 0.59, 0.11));
    light *= 1.0 - 0.22 * light;
    color = vec4(0.75 * light * vec3(0.74, 0.88, 0.92) + 0.2 * pixel.rgb, pixel.a);
}
)";

// A discarded pixel doesn't reach the stencil buffer, so the picture's alpha decides the shape.
// The tint has no say in it.
constexpr std::string_view stencilSource = R"(
void main()
{
    if (texture(page, uv).a < 0.1)
        discard;
    color = vec4(0.0);
}
)";

// A shader file supplies shade(), which gets a place from 0 to 1 within the picture: with an area
// that starts at 0.25 and is 0.5 wide, a uv of 0.5 becomes 0.5. The clamp keeps a shader from
// reading neighbours on the page. Because of the #line, errors are counted from the first line of
// the file.
constexpr std::string_view spriteHead = R"(
uniform vec4 area;
vec4 pictureOf(sampler2D from, vec4 where, vec2 place) { return texture(from, where.xy + clamp(place, 0.0, 1.0) * where.zw); }
vec4 picture(vec2 place) { return pictureOf(page, area, place); }
vec4 shade(vec2 place);
void main() { color = shade((uv - area.xy) / area.zw) * tint; }
#line 1
)";

// Gives back the shader even if it didn't compile. Linking fails with it, and buildProgram turns
// that into 0.
unsigned compile(unsigned kind, std::string_view name, const std::string& source)
{
    const unsigned shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    int fine = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &fine);
    if (!fine) {
        char log[2000] = {};
        glGetShaderInfoLog(shader, sizeof log, nullptr, log);
        logError("shader {}: {}", name, log);
    }
    return shader;
}

}  // namespace

unsigned buildProgram(std::string_view name, const std::string& vertex, const std::string& fragment)
{
    const unsigned program = glCreateProgram();
    for (const unsigned shader : {compile(GL_VERTEX_SHADER, name, vertex), compile(GL_FRAGMENT_SHADER, name, fragment)}) {
        glAttachShader(program, shader);
        // GL keeps an attached shader until its program is deleted, so nobody has to remember it.
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    int fine = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &fine);
    if (fine)
        return program;
    logError("shader {} can't be used", name);
    glDeleteProgram(program);
    return 0;
}

Programs::~Programs()
{
    for (const auto& [name, program] : programs_)
        glDeleteProgram(program.id);
}

unsigned Programs::build(std::string_view name, const std::string& fragment)
{
    return buildProgram(name, std::string(vertexSource), std::string(fragmentHead) + fragment);
}

const Programs::Program& Programs::plain(std::string_view name, std::string_view source)
{
    auto known = programs_.find(name);
    if (known == programs_.end()) {
        Program program{build(name, std::string(source)), -1};
        program.view = glGetUniformLocation(program.id, "view");
        glUseProgram(program.id);
        // A uniform belongs to its program and keeps its value, so once is enough, but the program
        // must be current for it. Sources without page1 give the place -1, which GL ignores.
        glUniform1i(glGetUniformLocation(program.id, "page1"), 1);
        known = programs_.emplace(name, program).first;
    }
    return known->second;
}

void Programs::use(Kind kind, Size view)
{
    const auto& program = [&]() -> const Program& {
        switch (kind) {
        case Kind::TwoPages: return plain("two pages", twoPagesSource);
        case Kind::Grey: return plain("grey", greySource);
        case Kind::Stencil: return plain("stencil", stencilSource);
        case Kind::Plain: break;
        }
        return plain("plain", plainSource);
    }();
    glUseProgram(program.id);
    glUniform2f(program.view, view.width, view.height);
}

void Programs::use(const Shader& shader, const Frame& frame, PageStore& pages, Size view)
{
    // The path as key keeps a shader file called grey apart from the built-in program "grey".
    const std::string key = "res/shaders/" + shader.name() + ".frag";
    auto known = programs_.find(key);
    if (known == programs_.end()) {
        std::ifstream file(projectFile(key));
        const std::string source{std::istreambuf_iterator<char>(file), {}};
        Program program;
        if (source.empty())
            logWarning("no shader in {}", key);
        else
            program.id = build(key, std::string(spriteHead) + source);
        program.view = program.id ? glGetUniformLocation(program.id, "view") : -1;
        // Failures are kept too, with id 0: the file is tried and logged once, and its pictures
        // are drawn plain from then on.
        known = programs_.emplace(key, program).first;
    }
    const Program& program = known->second;
    if (program.id == 0)
        return use(Kind::Plain, view);

    glUseProgram(program.id);
    glUniform2f(program.view, view.width, view.height);
    const auto setArea = [&](const std::string& name, const Frame& picture) {
        glUniform4f(glGetUniformLocation(program.id, name.c_str()), picture.uv.x, picture.uv.y, picture.uv.width, picture.uv.height);
    };
    setArea("area", frame);
    int unit = 1;
    for (const auto& [name, uniform] : shader.uniforms()) {
        const int place = glGetUniformLocation(program.id, name.c_str());
        if (uniform.picture) {
            const Texture* texture = pages.page(uniform.picture->page);
            glActiveTexture(unsigned(GL_TEXTURE0 + unit));
            // Asking for the page has started its loading if it wasn't there; until it comes, the
            // unit has no texture.
            glBindTexture(GL_TEXTURE_2D, texture ? texture->id() : 0);
            glUniform1i(place, unit++);
            // For a picture uniform `mask`, the shader finds its place on the page in `mask_area`,
            // as pictureOf needs it.
            setArea(name + "_area", *uniform.picture);
        } else if (uniform.parts == 1) {
            glUniform1f(place, uniform.value[0]);
        } else if (uniform.parts == 2) {
            glUniform2f(place, uniform.value[0], uniform.value[1]);
        } else {
            glUniform4fv(place, 1, uniform.value.data());
        }
    }
    // Unit 0 has to be active again, or the next glBindTexture would replace one of the shader's
    // pictures.
    glActiveTexture(GL_TEXTURE0);
}

}  // namespace engine
