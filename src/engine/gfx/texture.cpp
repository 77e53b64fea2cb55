/*
 * Keeps the bytes of a picture file, or a function that refills, so that the OpenGL texture can be
 * made when its name is asked for and made again when it is gone. A file is measured at once and
 * decoded by a worker or by the first caller in need; Name then uploads the pixels, or turns to
 * the picture of Missing. Bind and Update go through Name, so they need no separate loading step.
 * Render textures add frame buffers, and those with several samples draw into buffers of their own
 * until Resolve copies the color into the texture.
 */
#include "engine/gfx/texture.h"

#include <atomic>

#include "engine/base/console.h"
#include "engine/base/worker.h"
#include "engine/gfx/gl.h"

namespace engine {

namespace {

// Encoding the pixels first gives built-in pictures file bytes like the others, so Name can decode
// them again at need.
std::shared_ptr<Texture> FromPicture(const Picture& picture) {
    return Texture::Decode("built-in picture", EncodePng(picture));
}

}  // namespace

// Done by a worker, or by the main thread when that needs the picture sooner.
struct Texture::Decoding {
    std::span<const uint8_t> bytes;
    // Keeps the bytes alive for the worker, even when the texture goes before the decoding ends.
    std::shared_ptr<const void> memory;
    std::atomic<bool> isTaken = false, isDone = false;
    Picture picture;

    void Run() {
        // Whoever comes first does the work. The second caller returns at once, perhaps before the
        // picture is there, and so has to wait for isDone.
        if (isTaken.exchange(true)) return;
        picture = DecodePicture(bytes);
        SpreadColors(picture);
        // Set after the picture is complete, since a waiting thread moves the picture out as soon
        // as it sees this.
        isDone = true;
        isDone.notify_all();
    }
};

Texture::Texture() = default;
Texture::~Texture() = default;

std::shared_ptr<Texture> Texture::Create(int width, int height, Format format) {
    const std::shared_ptr<Texture> texture(new Texture);
    texture->width_ = std::clamp(width, 1, largestPictureSide);
    texture->height_ = std::clamp(height, 1, largestPictureSide);
    texture->format_ = format;
    texture->mayRepeat_ = format != Format::Depth;
    texture->Make();
    return texture;
}

std::shared_ptr<Texture> Texture::Decode(std::string_view name, std::span<const uint8_t> bytes) {
    // The caller's bytes may go after this call, so the texture gets a copy, passed both as the
    // bytes and as what keeps them alive.
    const auto copy = std::make_shared<std::vector<uint8_t>>(bytes.begin(), bytes.end());
    return FromFile(name, *copy, copy);
}

std::shared_ptr<Asset> Texture::Load(const PackedAsset& packed, AssetSource&) {
    return FromFile(packed.path, packed.bytes, packed.memory);
}

std::shared_ptr<Texture> Texture::FromFile(std::string_view name, std::span<const uint8_t> bytes,
                                           std::shared_ptr<const void> memory) {
    const std::shared_ptr<Texture> texture(new Texture);
    // Width and height are known from here on, before a pixel is decoded.
    if (!ReadPictureSize(bytes, texture->width_, texture->height_)) {
        LogError("{0} is not a picture that can be read", name);
        return nullptr;
    }
    texture->name = name;
    texture->file_ = bytes;
    texture->memory_ = std::move(memory);
    // Without a device there is nothing to upload to yet. Name decodes the file later, when it is
    // asked with a device there.
    if (!Device::IsReady()) return texture;
    auto decoding = std::make_shared<Decoding>();
    decoding->bytes = bytes;
    decoding->memory = texture->memory_;
    texture->decoding_ = decoding;
    // The worker holds the decoding but not the texture, so the texture may be gone when the
    // second function runs. If it is still there, Name uploads the picture ahead of its first use.
    const Ref<Texture> made = texture.get();
    RunInBackground([decoding] { decoding->Run(); },
                    [made] {
                        if (made) made->Name();
                    });
    return texture;
}

const std::shared_ptr<Texture>& Texture::Missing() {
    static const auto* texture = [] {
        Picture checks{16, 16, {}};
        for (int i = 0; i < 256; ++i) {
            // Squares of 8 x 8 pixels: i / 8 is odd in the right half of a row, and i / 128 turns
            // from 0 to 1 after eight rows. Pixel 8 gives 1 ^ 0 and is magenta, pixel 136 gives 17
            // ^ 1 = 16, which is even, and is black.
            const uint8_t light = ((i / 8) ^ (i / 128)) & 1 ? 255 : 0;
            checks.pixels.insert(checks.pixels.end(), {light, 0, light, 255});
        }
        return new std::shared_ptr<Texture>(FromPicture(checks));
    }();
    return *texture;
}

const std::shared_ptr<Texture>& Texture::White() {
    static const auto* texture = new std::shared_ptr<Texture>(FromPicture({1, 1, {255, 255, 255, 255}}));
    return *texture;
}

void Texture::Make() {
    if (!Device::IsReady()) return;
    texture_ = GpuName(GpuName::Kind::Texture);
    // The new storage has one level only, so Bind has to make the smaller ones again.
    hasMipmaps_ = false;
    gl::BindTexture(gl::workUnit, texture_.Get());
    const auto set = [](GLenum what, GLenum value) {
        glTexParameteri(GL_TEXTURE_2D, what, static_cast<GLint>(value));
    };
    if (format_ == Format::Alpha8) {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, width_, height_, 0, GL_RED, GL_UNSIGNED_BYTE, nullptr);
        // The single byte is stored as red. Shaders read 1 for the three colors and find the byte
        // in alpha.
        for (GLenum part : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B})
            set(part, GL_ONE);
        set(GL_TEXTURE_SWIZZLE_A, GL_RED);
    } else if (format_ == Format::Depth) {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH24_STENCIL8, width_, height_, 0, GL_DEPTH_STENCIL,
                     GL_UNSIGNED_INT_24_8, nullptr);
    } else {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width_, height_, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    }
    // The minifying filter that OpenGL starts with wants mipmaps, and without them the texture
    // would count as incomplete. Depth isn't blended here; ShadowSampler brings its own filter.
    const GLenum filter = format_ == Format::Depth ? GL_NEAREST : GL_LINEAR;
    set(GL_TEXTURE_MIN_FILTER, filter);
    set(GL_TEXTURE_MAG_FILTER, filter);
    set(GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    set(GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

Picture Texture::TakePicture() {
    // Moving it out leaves decoding_ empty, so a later call decodes the file anew instead of
    // taking a picture that has been moved away.
    const std::shared_ptr<Decoding> decoding = std::move(decoding_);
    if (decoding) {
        // Decodes here if the worker hasn't begun. Otherwise this returns at once and the next
        // line waits for the worker.
        decoding->Run();
        decoding->isDone.wait(false);
        return std::move(decoding->picture);
    }
    Picture picture = DecodePicture(file_);
    SpreadColors(picture);
    return picture;
}

uint32_t Texture::Name() const {
    if (texture_ || !Device::IsReady()) return texture_.Get();
    // Filling on demand changes nothing that a caller could see.
    auto& self = const_cast<Texture&>(*this);
    if (file_.empty()) {
        // 0 tells Bind and Update that there is nothing to work with.
        if (!refill) return 0;
        // Make has to come before refill: refill calls Update, which calls Name, and that would
        // end up here again if texture_ were still empty.
        self.Make();
        refill(self);
        return texture_.Get();
    }
    const Picture picture = self.TakePicture();
    // The size came from the head of the file. If the decoded picture differs, Update would read a
    // wrong number of pixels from it.
    const bool isSound = picture.width == width_ && picture.height == height_;
    if (isSound && std::max(width_, height_) <= Device::LargestTexture()) {
        self.Make();
        self.Update(0, 0, width_, height_, picture.pixels.data());
        return texture_.Get();
    }
    LogError(isSound ? "{0} has {1} x {2} pixels, too many for this device" : "{0} is a damaged picture",
             name, width_, height_);
    // From now on this texture is the checkered one, with its size of 16 x 16 too. The error is
    // logged once, as the next call of Name decodes the replacement.
    self.file_ = Missing()->file_;
    self.memory_ = Missing()->memory_;
    self.width_ = Missing()->width_;
    self.height_ = Missing()->height_;
    return Name();
}

namespace {

GLuint ShadowSampler() {
    static auto* sampler = new GpuName;
    // Tests the name rather than relying on the static alone, so an empty one is made anew.
    if (!*sampler) {
        *sampler = GpuName(GpuName::Kind::Sampler);
        glSamplerParameteri(sampler->Get(), GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glSamplerParameteri(sampler->Get(), GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glSamplerParameteri(sampler->Get(), GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glSamplerParameteri(sampler->Get(), GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        // A lookup compares the given depth with the stored one and yields 1 where it is less or
        // equal. With the linear filter, neighbouring results can blend into a share between 0 and
        // 1.
        glSamplerParameteri(sampler->Get(), GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glSamplerParameteri(sampler->Get(), GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    }
    return sampler->Get();
}

}  // namespace

void Texture::Bind(int unit, Use use) const {
    const GLuint texture = Name();
    // The unit keeps whatever was bound to it.
    if (texture == 0) return;
    if (use == Use::Shadow) return gl::BindTexture(unit, texture, ShadowSampler());
    // Clamped edges come from the parameters that Make has set. Textures that may not repeat, such
    // as render textures, end up here even when used as a surface.
    if (use == Use::Picture || !mayRepeat_) return gl::BindTexture(unit, texture);
    // Mipmaps cost time and memory, so they are made at the first use as a surface. Update keeps
    // them current after that.
    if (!hasMipmaps_) {
        gl::BindTexture(gl::workUnit, texture);
        glGenerateMipmap(GL_TEXTURE_2D);
        const_cast<Texture&>(*this).hasMipmaps_ = true;
    }
    static auto* sampler = new GpuName;
    if (!*sampler) {
        *sampler = GpuName(GpuName::Kind::Sampler);
        glSamplerParameteri(sampler->Get(), GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
        glSamplerParameteri(sampler->Get(), GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glSamplerParameteri(sampler->Get(), GL_TEXTURE_WRAP_S, GL_REPEAT);
        glSamplerParameteri(sampler->Get(), GL_TEXTURE_WRAP_T, GL_REPEAT);
    }
    gl::BindTexture(unit, texture, sampler->Get());
}

void Texture::Update(int x, int y, int width, int height, const uint8_t* pixels) {
    // A part that sticks out is refused as a whole, not cut: 8 pixels from x = 10 would end at 18
    // in a texture 16 wide.
    if (x < 0 || y < 0 || width <= 0 || height <= 0 || x + width > width_ || y + height > height_) {
        LogError("The part {0},{1} {2}x{3} is outside of texture {4}", x, y, width, height, name);
        return;
    }
    // Name may fill the whole texture first, from its file or by refill, so that this part lands
    // on top of the rest.
    if (Name() == 0) return;
    gl::BindTexture(gl::workUnit, texture_.Get());
    const GLenum format = format_ == Format::Alpha8 ? GL_RED : GL_RGBA;
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, format, GL_UNSIGNED_BYTE, pixels);
    if (hasMipmaps_) glGenerateMipmap(GL_TEXTURE_2D);
}

float Texture::AlphaAt(float u, float v) const {
    if (file_.empty()) return 1;
    if (alpha_.empty()) {
        const Picture picture = DecodePicture(file_);
        // Four bytes for each pixel, alpha last. Only the alpha is kept, for later calls; the
        // graphics processor isn't asked.
        for (size_t i = 3; i < picture.pixels.size(); i += 4) alpha_.push_back(picture.pixels[i]);
        // A file that yields no pixels counts as opaque, which also gives the lookup below
        // something to index.
        if (alpha_.empty()) alpha_.assign(static_cast<size_t>(width_) * static_cast<size_t>(height_), 255);
    }
    const auto place = [](float share, int size) {
        // The upper limit keeps a share of 1 inside. In a picture of 16 x 16, u = 1 gives 16, cut
        // to column 15, and v = 0.5 gives row 8, so the index is 8 * 16 + 15 = 143.
        return static_cast<size_t>(
            std::clamp(share * static_cast<float>(size), 0.0f, static_cast<float>(size - 1)));
    };
    return static_cast<float>(alpha_[place(v, height_) * static_cast<size_t>(width_) + place(u, width_)]) /
           255;
}

// --- Render textures

void RenderTexture::Describe(TypeBuilder<RenderTexture>& type) {
    type.Fields<&RenderTexture::width_, &RenderTexture::height_, &RenderTexture::hasDepth_,
                &RenderTexture::samples_>(fieldReadOnly);
}

std::shared_ptr<RenderTexture> RenderTexture::Create(int width, int height, bool withDepth, int samples) {
    const std::shared_ptr<RenderTexture> target(new RenderTexture);
    target->width_ = width;
    target->height_ = height;
    target->hasDepth_ = withDepth;
    target->samples_ = samples;
    // The same path as for a target whose fields were loaded: limits first, then the buffers.
    target->FieldsLoaded();
    return target;
}

std::shared_ptr<RenderTexture> RenderTexture::CreateDepthOnly(int width, int height) {
    const std::shared_ptr<RenderTexture> target(new RenderTexture);
    target->width_ = width;
    target->height_ = height;
    target->hasColor_ = false;
    target->FieldsLoaded();
    return target;
}

void RenderTexture::FieldsLoaded() {
    width_ = std::clamp(width_, 1, largestPictureSide);
    height_ = std::clamp(height_, 1, largestPictureSide);
    samples_ = std::clamp(samples_, 1, 8);
    // Keeps Bind from making mipmaps, which would be out of date after the next drawing.
    mayRepeat_ = false;
    MakeFrameBuffer();
}

void RenderTexture::MakeFrameBuffer() {
    Make();
    // Only a target with one sample has a depth texture. With several, MakeSamples makes a render
    // buffer for the depth, and Depth stays null.
    if (hasDepth_ && samples_ == 1) depth_ = Texture::Create(width_, height_, Format::Depth);
    // FrameBuffer comes back here once it is asked for and finds no name.
    if (!Device::IsReady()) return;
    frameBuffer_ = GpuName(GpuName::Kind::FrameBuffer);
    gl::BindFrameBuffer(frameBuffer_.Get());
    if (hasColor_) {
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, Texture::Name(), 0);
    } else {
        // Nothing is attached for color, so OpenGL is told not to write any.
        const GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
    }
    if (depth_) {
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, NameOf(*depth_),
                               0);
    }
    if (samples_ > 1) MakeSamples();
    gl::RestoreFrameBuffer();
}

void RenderTexture::MakeSamples() {
    GLint most = 1;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    // With 8 wished for and 4 offered, the buffers get 4. samples_ stays at 8, so the target still
    // counts as one that needs Resolve.
    const GLsizei samples = std::min(samples_, most);
    sampleBuffer_ = GpuName(GpuName::Kind::FrameBuffer);
    sampleColor_ = GpuName(GpuName::Kind::RenderBuffer);
    gl::BindFrameBuffer(sampleBuffer_.Get());
    glBindRenderbuffer(GL_RENDERBUFFER, sampleColor_.Get());
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width_, height_);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, sampleColor_.Get());
    if (!hasDepth_) return;
    sampleDepth_ = GpuName(GpuName::Kind::RenderBuffer);
    glBindRenderbuffer(GL_RENDERBUFFER, sampleDepth_.Get());
    // Color and depth need the same number of samples, or the frame buffer isn't complete.
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, width_, height_);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER,
                              sampleDepth_.Get());
}

RenderTexture::~RenderTexture() {
    // The device would otherwise go on pointing to a target that is gone.
    if (Device::Target() == this) Device::SetTarget(nullptr);
}

uint32_t RenderTexture::FrameBuffer() const {
    if (!frameBuffer_) const_cast<RenderTexture&>(*this).MakeFrameBuffer();
    // With several samples, drawing goes to the sample buffer, and the texture shows none of it
    // before Resolve.
    return samples_ > 1 ? sampleBuffer_.Get() : frameBuffer_.Get();
}

void RenderTexture::Resolve() const {
    // With one sample, what was drawn is in the texture already.
    if (samples_ == 1 || !Device::IsReady()) return;
    gl::CopyFrameBuffer(FrameBuffer(), frameBuffer_.Get(), width_, height_, GL_COLOR_BUFFER_BIT);
}

void RenderTexture::CopyDepthTo(const RenderTexture& other, int x, int y) const {
    // The other's whole size has to fit from x, y on, or nothing is copied: 60 pixels from x = 50
    // don't fit into a width of 100.
    if (!Device::IsReady() || x + other.width_ > width_ || y + other.height_ > height_) return;
    gl::CopyFrameBuffer(FrameBuffer(), other.FrameBuffer(), other.width_, other.height_, GL_DEPTH_BUFFER_BIT,
                        x, y);
}

void RenderTexture::Clear(const Color& color) {
    const RenderTexture* before = Device::Target();
    Device::SetTarget(this);
    Device::SetViewport({0, 0, Size().x, Size().y});
    Device::Clear(&color, true);
    // Brings the color into the texture too, so that it shows even if nothing is drawn afterwards.
    Resolve();
    Device::SetTarget(before);
}

}  // namespace engine
