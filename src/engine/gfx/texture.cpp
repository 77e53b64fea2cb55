#include "engine/gfx/texture.h"

#include <algorithm>
#include <cstring>

#include "engine/base/console.h"
#include "engine/gfx/device.h"
#include "engine/gfx/gl.h"
#include "engine/gfx/picture.h"

namespace engine {

namespace {

std::shared_ptr<Texture> FromColors(int side, std::initializer_list<uint32_t> colors) {
    std::shared_ptr<Texture> texture = Texture::Create(side, side);
    std::vector<uint8_t> pixels;
    for (uint32_t color : colors) {
        for (int shift = 24; shift >= 0; shift -= 8) pixels.push_back(static_cast<uint8_t>(color >> shift));
    }
    texture->Update(0, 0, side, side, pixels.data());
    texture->SetFilter(false, false);
    texture->SetRepeat(true);
    return texture;
}

// Remade when the drawing context is a new one.
const std::shared_ptr<Texture>& Shared(int side, std::initializer_list<uint32_t> colors,
                                       std::shared_ptr<Texture>& texture, uint32_t& generation) {
    if (!texture || generation != Device::Generation()) {
        texture = FromColors(side, colors);
        generation = Device::Generation();
    }
    return texture;
}

}  // namespace

std::shared_ptr<Texture> Texture::Create(int width, int height, Format format) {
    const std::shared_ptr<Texture> texture(new Texture);
    texture->Make(width, height, format);
    return texture;
}

std::shared_ptr<Texture> Texture::Decode(std::string_view name, std::span<const uint8_t> bytes) {
    const Picture picture = DecodePicture(bytes);
    if (picture.pixels.empty()) {
        LogError("{0} is not a picture that can be read", name);
        return nullptr;
    }
    std::shared_ptr<Texture> texture = Create(picture.width, picture.height);
    texture->name = name;
    texture->Update(0, 0, picture.width, picture.height, picture.pixels.data());
    return texture;
}

std::shared_ptr<Asset> Texture::Load(const PackedAsset& packed, AssetSource&) {
    return Decode(packed.path, packed.bytes);
}

const std::shared_ptr<Texture>& Texture::Missing() {
    static auto* texture = new std::shared_ptr<Texture>;
    static uint32_t generation = 0;
    return Shared(2, {0xff00ffff, 0x000000ff, 0x000000ff, 0xff00ffff}, *texture, generation);
}

const std::shared_ptr<Texture>& Texture::White() {
    static auto* texture = new std::shared_ptr<Texture>;
    static uint32_t generation = 0;
    return Shared(1, {0xffffffff}, *texture, generation);
}

void Texture::Make(int width, int height, Format format) {
    width_ = std::max(width, 1);
    height_ = std::max(height, 1);
    format_ = format;
    generation_ = Device::Generation();
    if (!Device::IsReady()) return;
    glGenTextures(1, &texture_);
    Bind(0);
    if (format == Format::Alpha8) {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, width_, height_, 0, GL_RED, GL_UNSIGNED_BYTE, nullptr);
        for (GLenum part : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B}) {
            glTexParameteri(GL_TEXTURE_2D, part, GL_ONE);
        }
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
    } else {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width_, height_, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    }
    SetFilter(true, false);
    SetRepeat(false);
}

Texture::~Texture() {
    if (texture_ != 0 && Device::IsReady() && generation_ == Device::Generation())
        glDeleteTextures(1, &texture_);
}

void Texture::Bind(int unit) const {
    if (!Device::IsReady()) return;
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    glBindTexture(GL_TEXTURE_2D, generation_ == Device::Generation() ? texture_ : 0);
}

void Texture::Update(int x, int y, int width, int height, const uint8_t* pixels) {
    if (x < 0 || y < 0 || width <= 0 || height <= 0 || x + width > width_ || y + height > height_) {
        LogError("The part {0},{1} {2}x{3} is outside of texture {4}", x, y, width, height, name);
        return;
    }
    alpha_.clear();
    if (texture_ == 0) return;
    Bind(0);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, format_ == Format::Alpha8 ? GL_RED : GL_RGBA,
                    GL_UNSIGNED_BYTE, pixels);
    if (hasMipmaps_) glGenerateMipmap(GL_TEXTURE_2D);
}

void Texture::SetFilter(bool smooth, bool mipmaps) {
    hasMipmaps_ = mipmaps;
    if (texture_ == 0) return;
    Bind(0);
    if (mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
    const GLint near = smooth ? GL_LINEAR : GL_NEAREST;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, near);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmaps ? GL_LINEAR_MIPMAP_LINEAR : near);
}

void Texture::SetRepeat(bool repeat) {
    if (texture_ == 0) return;
    Bind(0);
    for (GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) {
        glTexParameteri(GL_TEXTURE_2D, axis, repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    }
}

float Texture::AlphaAt(float u, float v) const {
    if (texture_ == 0) return 1;
    const auto size = static_cast<size_t>(width_) * static_cast<size_t>(height_);
    if (alpha_.empty()) {
        std::vector<uint8_t> pixels(size * 4);
        GLuint buffer = 0;
        GLint before = 0;
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
        glGenFramebuffers(1, &buffer);
        glBindFramebuffer(GL_FRAMEBUFFER, buffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture_, 0);
        glReadPixels(0, 0, width_, height_, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(before));
        glDeleteFramebuffers(1, &buffer);
        alpha_.resize(size);
        for (size_t i = 0; i < size; ++i) alpha_[i] = pixels[i * 4 + (format_ == Format::Alpha8 ? 0 : 3)];
    }
    const int x = std::clamp(static_cast<int>(u * static_cast<float>(width_)), 0, width_ - 1);
    const int y = std::clamp(static_cast<int>(v * static_cast<float>(height_)), 0, height_ - 1);
    return static_cast<float>(alpha_[static_cast<size_t>(y * width_ + x)]) / 255;
}

// --- Render textures

std::shared_ptr<RenderTexture> RenderTexture::Create(int width, int height, bool withDepth) {
    const std::shared_ptr<RenderTexture> target(new RenderTexture);
    target->Make(width, height, Format::Rgba8);
    if (!Device::IsReady()) return target;
    GLint before = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &target->frameBuffer_);
    glBindFramebuffer(GL_FRAMEBUFFER, target->frameBuffer_);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, target->texture_, 0);
    if (withDepth) {
        glGenRenderbuffers(1, &target->depth_);
        glBindRenderbuffer(GL_RENDERBUFFER, target->depth_);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, target->width_, target->height_);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER,
                                  target->depth_);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(before));
    return target;
}

RenderTexture::~RenderTexture() {
    if (!Device::IsReady() || generation_ != Device::Generation()) return;
    if (frameBuffer_ != 0) glDeleteFramebuffers(1, &frameBuffer_);
    if (depth_ != 0) glDeleteRenderbuffers(1, &depth_);
}

void RenderTexture::Clear(const Color& color) {
    if (!Device::IsReady()) return;
    GLint before = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer_);
    Device::Apply({});
    glClearColor(color.r, color.g, color.b, color.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(before));
}

}  // namespace engine
