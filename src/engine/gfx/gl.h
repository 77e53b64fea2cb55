#pragma once
// For the .cpp files of this folder only.

#include <GLES3/gl3.h>
