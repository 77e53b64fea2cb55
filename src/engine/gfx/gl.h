#pragma once
// For the .cpp files of this folder only. What is bound goes through these, which skip what already is.

#include <GLES3/gl3.h>

namespace engine::gl {

inline constexpr int workUnit = 15;  // for textures that are being filled; no shader uses it

void BindTexture(int unit, GLuint texture, GLuint sampler = 0);
void UseProgram(GLuint program);
void BindVertexArray(GLuint array);
void BindFrameBuffer(GLuint buffer);  // for a moment: RestoreFrameBuffer goes back to the device's target
void RestoreFrameBuffer();
// The part that begins there in the first one; only 0, 0 while that has several samples.
void CopyFrameBuffer(GLuint from, GLuint to, int width, int height, GLbitfield what, int x = 0, int y = 0);

}  // namespace engine::gl
