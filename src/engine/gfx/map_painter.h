#pragma once
// Draws a level for its map: all that stands in it, seen from straight above, with the shadows of its main light. The client
// never does it.

#include <functional>

#include "engine/gfx/picture.h"
#include "engine/gfx/scenery_reader.h"

namespace engine {

class MapPainter : public SceneryReader {
  public:
    // The colours of a surface; none for a plain one.
    using FindPicture = std::function<const Picture*(const Texture&)>;

    // `area` is what the picture shows of the world, by x and z. What lies closer to its edges than `border`, in shares of
    // the picture, is only its surroundings.
    MapPainter(const Rect& area, const Vec2& border, int width, int height, FindPicture findPicture);

    Picture Paint() const;

  private:
    struct Triangle {
        Vec3 corners[3], normals[3];
        Vec2 uv[3];
        Color paint{1, 1, 1, 1};  // of its corners, on the average
        size_t surface;
    };
    struct Surface {
        Color color;
        const Picture* picture;
        bool isSolid, castsShadows;
    };
    struct Film;

    void AddLight(const Light& light) override;
    void AddRenderer(const MeshRenderer& renderer, const Matrix& toWorld) override;
    size_t AddSurface(const MeshRenderer& renderer, size_t part);
    Vec2 ToFilm(const Vec3& place, const Film& film) const;
    void Draw(const Triangle& triangle, const Vec2& slant, Film& film) const;
    Color ColorAt(const Triangle& triangle, const Vec2& place,
                  float& sun) const;  // and how it faces the main light
    bool IsInShade(const Film& shades, const Vec3& place, float sun) const;
    float MistAt(const Vec2& share) const;
    Color SpotAt(const Film& solid, const Film& clear, const Film& shades, size_t x, size_t y) const;

    const Rect area_;
    const Vec2 border_;
    const int width_, height_;
    const FindPicture findPicture_;
    Color lightColor_;
    float intensity_ = 0;
    Vec3 toLight_ = up3;
    std::vector<Surface> surfaces_;
    std::vector<Triangle> triangles_;
};

}  // namespace engine
