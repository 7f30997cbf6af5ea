#pragma once

// A question's answer comes in its group, under the number after its own.
constexpr int answerOf(int question)
{
    return question + 1;
}
