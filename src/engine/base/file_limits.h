#pragma once
// Which files this process reaches. A game's scripts come over the net, and many classes open what a script names, some of
// them later and on other threads. So the limits hold for the whole process, where it opens, moves and deletes files.
// Without any it reaches all that its user may.

#include <string>
#include <vector>

namespace engine {

// Folders with all that is in them, or single files. What may be written may be read, too. Links in what is only read may
// lead anywhere: whoever has installed it may keep its files elsewhere.
void LimitFiles(const std::vector<std::string>& writable, const std::vector<std::string>& readable);
void LiftFileLimits();

// One more, such as a picture that the player has picked himself.
void AllowReading(const std::string& path);

// Whoever opens a path that he hasn't put together himself asks first. When it may not be, errno is EACCES. Any thread.
bool MayRead(const std::string& path);
bool MayWrite(const std::string& path);

// Whether the path is the folder or something in it, all links followed. It needn't be there yet.
bool LiesIn(const std::string& path, const std::string& folder);

}  // namespace engine
