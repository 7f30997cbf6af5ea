#pragma once

// The desktop's version of a native part, until another one is put in its place.
template <class Part>
class Replaceable {
public:
    Part& get() { return other_ ? *other_ : own_; }
    void use(Part* other) { other_ = other; }

private:
    Part own_;
    Part* other_ = nullptr;
};
