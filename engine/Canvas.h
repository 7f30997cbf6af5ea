#pragma once

#include "engine/Geometry.h"

#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// The border between the node tree and whatever draws it. Nodes know only these interfaces, so a whole screen runs, is
// measured and is played without a window; the graphics side implements them.
//
// - Nothing is pushed or popped but clips: every call carries its complete Paint, which the tree works out on the way
//   down. The canvas is free to gather calls into batches, and draws in the order of the calls.
// - Pictures are frames, looked up once by name and kept as pointers; they live as long as the program. Their size is
//   known at once, their pixels may come later.
// - A text is shaped once into a TextBlock, which is measured without drawing and drawn as often as wanted.
namespace engine {

// A picture, or a part of an atlas page.
struct Frame {
    std::string name;
    Size size;          // as layouts see it, in design units
    Rect painted;       // where in `size` the packed pixels lie (empty borders are cut off), from the lower left
    Insets slice;       // borders that a nine-slice doesn't stretch; all 0 for other pictures
    Vec2 foot;          // the point that stands on its place in a scene, from the lower left
    int page = -1;      // atlas page; -1 while there is none: drawn as a plain tile
    Rect uv;            // of `painted` on its page, 0 to 1, v from the top of the page
    bool missing = false;  // no picture has this name
    const Frame* sign = nullptr;  // turns in its place while a missing picture is on its way
};

// A figure's motion, picture by picture. All pictures of a figure have the same size and foot.
struct Motion {
    std::vector<const Frame*> frames;
    std::chrono::milliseconds frameTime{100};
};

class Pictures {
public:
    virtual ~Pictures() = default;

    // Endings (".png", ".pvr.ccz") and a leading "#" don't matter. Never fails: an unknown name gives a tile marked
    // `missing`, and is logged once.
    virtual const Frame& frame(std::string_view name) = 0;
    virtual bool has(std::string_view name) const = 0;
    // "stand", "walk", "attack", "hit", "die", "cast"; nullptr when the figure doesn't do that.
    virtual const Motion* motion(std::string_view /*figure*/, std::string_view /*action*/) const { return nullptr; }
    // A picture that came late. Whatever shows its tile shows the picture from now on. False for a file that is none.
    virtual bool add(std::string_view /*name*/, const std::filesystem::path& /*png*/) { return false; }
};

enum class Font : std::uint8_t {
    Text,    // nearly everything
    Narrow,  // where space is short
    Title,   // titles, names of places, power
    Signs,   // glyphs of the icon font
};

enum class Align : std::uint8_t { Start, Middle, End };  // Start: left, or right in a right-to-left language

// Colour runs of one text, such as "842.6k" in green before " / 310,000" in grey. They're shaped as one paragraph.
struct TextSpan {
    std::string text;
    Color color;

    friend bool operator==(const TextSpan&, const TextSpan&) = default;
};

struct TextStyle {
    Font font = Font::Text;
    float size = 22;               // also the height of one line
    Color color = Color::hex(0xF4EAD2);
    Color colorBottom = Color::hex(0, 0);  // fill runs from `color` down to this one, unless its alpha is 0
    float outline = 0;
    Color outlineColor = Color::hex(0x0A1113);
    Vec2 shadow;                   // offset; {0, 0} for none
    Color shadowColor = Color::hex(0x0A1113, 160);
    float lineGap = 4;             // between two lines
    Align align = Align::Start;    // of the lines among each other
    bool underline = false;
    bool strike = false;

    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

struct TextRequest {
    std::vector<TextSpan> spans;
    TextStyle style;
    float wrapWidth = 0;  // 0: break only at "\n"
    int maxLines = 0;     // 0: as many as it takes; what doesn't fit is cut and ends with " ..."
    bool rightToLeft = false;  // the interface's direction; a text mostly in other letters keeps its own

    friend bool operator==(const TextRequest&, const TextRequest&) = default;
};

// A shaped text. Its size is what layouts see: one line is exactly `style.size` high, outline and shadow stand out.
class TextBlock {
public:
    virtual ~TextBlock() = default;

    Size size;
    int lines = 1;
    bool cut = false;  // something was left out
    // Lower left of the input mark before this byte.
    virtual Vec2 cursorPlace(std::size_t byte) const = 0;
};

class TextShaper {
public:
    virtual ~TextShaper() = default;

    // Equal requests may share one block.
    virtual std::shared_ptr<const TextBlock> shape(const TextRequest& request) = 0;
};

enum class Blend : std::uint8_t { Normal, Add };

class Shader;  // a program with its uniforms; only the graphics side looks inside

// How one node is drawn.
struct Paint {
    Transform transform;  // from the node's own points to the screen's
    Color color;          // multiplied with what is drawn; its alpha is the opacity
    Blend blend = Blend::Normal;
    bool grey = false;
    const Shader* shader = nullptr;
};

struct Vertex {
    Vec2 position;  // in the node's points
    Vec2 uv;        // 0 to 1 within the frame's `size`, from its lower left
    Color color;
};

struct Clip {
    enum class Shape : std::uint8_t { Rectangle, Circle, Picture };

    Shape shape = Shape::Rectangle;
    Rect area;                       // in the node's points; a circle touches its sides
    const Frame* picture = nullptr;  // what it paints stays visible
    bool inverted = false;
};

// Draws by itself: the 3D stage, for example.
class Painter {
public:
    virtual ~Painter() = default;
    virtual void paint(const Rect& area, const Paint& paint) = 0;
};

class Canvas {
public:
    virtual ~Canvas() = default;

    // `part` picks a rectangle of the frame's `size`; wider than the frame, it repeats.
    virtual void picture(const Frame& frame, const Rect& area, const Paint& paint) = 0;
    virtual void picturePart(const Frame& frame, const Rect& part, const Rect& area, const Paint& paint) = 0;
    // Where the area is smaller than two borders together, both shrink in proportion.
    virtual void nineSlice(const Frame& frame, const Insets& slice, const Rect& area, const Paint& paint) = 0;
    virtual void text(const TextBlock& text, Vec2 lowerLeft, const Paint& paint) = 0;
    virtual void rectangle(const Rect& area, const Paint& paint) = 0;
    // Three vertices a triangle; without a frame in plain colours. Radial bars, gradients, streaks, particles.
    virtual void triangles(const Frame* frame, std::span<const Vertex> vertices, const Paint& paint) = 0;
    virtual void custom(Painter& painter, const Rect& area, const Paint& paint) = 0;

    virtual void pushClip(const Clip& clip, const Paint& paint) = 0;  // clips nest
    virtual void popClip() = 0;
};

// Pictures and letters of the running program. Without graphics: frames of 64 x 64 and letters of even width.
Pictures& pictures();
TextShaper& textShaper();
void usePictures(Pictures* pictures);       // nullptr: back to the plain ones
// Hears once of each name that has no picture: somebody may know where to get it. Who does answers with the sign that turns
// until it is there.
using MissingPicture = std::function<const Frame*(const std::string& name)>;
void whenPictureMissing(MissingPicture call);
const Frame* tellPictureMissing(const std::string& name);
void useTextShaper(TextShaper* shaper);

}  // namespace engine
