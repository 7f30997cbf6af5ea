#pragma once

class Session;
namespace engine {
class App;
}

// Plays by commands on standard input, one a line, each answered by a line that begins with "ok" or "error".
void playByCommands(engine::App& app, Session& session);
