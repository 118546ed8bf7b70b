/*
 * Loads generated pictures through the real assets system in a browser and checks the decoded
 * size, the laid-out size, the drawn pixels and the moment each texture is destroyed. `setUp` or
 * `setUpStage` builds an engine, and `serve` then replaces the device limit, `fetch` and
 * `console.warn`, so it has to run before the first load. Tests request textures by name and
 * compare what they get with the list of fetched names and the recorded warnings. Image elements
 * bypass the `fetch` mock, so pictures loaded that way need a data URL, an object URL or
 * `serveImages`.
 */
import { bytesToBase64 } from '@engine/base/base64'
import { QEVSprite } from '@engine/stage/sprite/qev-sprite'
import { createTestStage, pixelAt } from '@engine/testing/rigs/test-stage'
import { createTestEngine, type TestEngineOptions } from '@engine/testing/test-engine'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { EngineConfig, TextureVariantManifest } from '@engine/types/engine-config'
import { QEVObjectType } from '@engine/types/kinds'
import { Sprite, Texture } from 'pixi.js'
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { QEVAssetsServerSystem } from '../assets-server-system'
import { retainTextureResidency } from './texture-residency'

/**
 * Small enough that pictures of 100 or 200 pixels count as oversized, which keeps encoding and
 * decoding quick.
 */
const LIMIT = 64
/**
 * Lists no variants, yet its presence matters: tests that configure it expect a texture to be
 * destroyed as soon as its last holder leaves, while tests without it expect the texture to stay
 * within the budget.
 */
const BOUNDED: TextureVariantManifest = { version: 1, maxTextureSize: LIMIT, variants: {} }

function picture(width: number, height: number, type = 'image/png', color = 'red'): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')
  if (!context) throw new Error('No canvas')
  context.fillStyle = color
  context.fillRect(0, 0, width, height)
  return canvas.convertToBlob({ type })
}

const parts: TestEngineOptions['parts'] = { AssetsServerSystem: (engine) => new QEVAssetsServerSystem(engine) }

/**
 * Keyed by the name that remains once `/assets/` is removed from the address. The values are
 * promises, so a test can pass `picture(...)` without awaiting it.
 */
type Files = Record<string, Promise<Blob>>

function setUp(files: Files, config: Partial<EngineConfig> = {}, limit = LIMIT) {
  return serve(createTestEngine({ config, parts }).engine, files, limit)
}

/**
 * Separate from `setUp` because the layer tests bring an engine that already has a stage.
 */
function serve(engine: QEVEngine, files: Files, limit = LIMIT) {
  vi.spyOn(engine, 'getMaximumTextureSize').mockReturnValue(limit)
  const requested: string[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    const name = String(url).replace('/assets/', '')
    requested.push(name)
    // The record is read on every request, so a test can add a file later and see the next load
    // succeed. An unlisted name gets a 404 with no body.
    return new Response(await files[name], { status: name in files ? 200 : 404 })
  })
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {})
  return { assets: engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem), requested, warnings }
}

/** Image elements do not go through `fetch`. */
function serveImages(urls: Record<string, string>) {
  // The setter itself is replaced, so the address is written as an attribute, which starts the
  // load just the same. Addresses that are not listed, such as object URLs, pass through
  // unchanged. The lookup happens at each assignment, so later changes to `urls` take effect.
  vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(function (this: HTMLImageElement, url) {
    this.setAttribute('src', urls[url] ?? url)
  })
}

/**
 * Describes a 32x64 copy of the 100x200 picture `Tall.png`. A test controls whether the copy
 * applies through the limit and through `sourceUrl`, which must resolve to the address of the
 * original.
 */
function withVariant(sourceUrl: string, variantUrl: string): Partial<EngineConfig> {
  const sizes = { originalWidth: 100, originalHeight: 200, physicalWidth: 32, physicalHeight: 64 }
  const entry = { sourceUrl, variantUrl, ...sizes, sourceBytes: 1, variantBytes: 1 }
  return { androidTextureVariants: { ...BOUNDED, variants: { 'Tall.png': entry } } }
}

/**
 * One byte for each character, so the text may only hold codes up to 0xff.
 */
const bytesOf = (text: string) => Uint8Array.from(text, (byte) => byte.charCodeAt(0))

async function dataUrl(png: Blob): Promise<string> {
  return `data:image/png;base64,${bytesToBase64(new Uint8Array(await png.arrayBuffer()))}`
}

/**
 * The first pair is what the source holds in pixels, the second what a sprite takes up on the
 * stage. They differ when a picture was reduced but keeps its layout, as in `64x32 shown as
 * 200x100`.
 */
function describeSizes(texture: Texture): string {
  const { width, height } = new Sprite(texture).getLocalBounds()
  return `${texture.source.pixelWidth}x${texture.source.pixelHeight} shown as ${width}x${height}`
}

const svg = (width: number) =>
  `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="10"></svg>`

// The spies sit on globals such as `fetch` and `createImageBitmap` and would leak into the next
// test. Stubbed globals are tracked apart from spies and need their own call.
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

describe('the device limit', () => {
  // 200x100 within 64 gives 200 * 64 / 200 = 64 by 100 * 64 / 200 = 32. The header supplies the
  // size before decoding, so one decode goes straight to the target. Both spellings of the path
  // must lead to one cache entry.
  test('an oversized picture is fetched and decoded once, at its reduced size', async () => {
    const { assets, requested } = setUp({ 'a.png': picture(200, 100) })
    const decodes = vi.spyOn(globalThis, 'createImageBitmap')
    const [first, second] = await Promise.all([assets.toTexture('a.png'), assets.toTexture('/a.png')])
    expect(describeSizes(first)).toBe('64x32 shown as 200x100')
    expect(second).toBe(first)
    expect([requested.length, decodes.mock.calls.length]).toEqual([1, 1])
  })

  test('a turned photo keeps its proportions', async () => {
    const photo = await picture(200, 100, 'image/jpeg')
    const exif = '\xff\xe1\0\x22Exif\0\0MM\0\x2a\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0'
    // The segment is inserted right behind the two bytes that open a JPEG. The expected layout has
    // its sides swapped, so the target must be worked out from the turned size, or the picture
    // would be squeezed.
    const turned = new Blob([photo.slice(0, 2), bytesOf(exif), photo.slice(2)])
    const { assets } = setUp({ 'a.jpg': Promise.resolve(turned) })
    expect(describeSizes(await assets.toTexture('a.jpg'))).toBe('32x64 shown as 100x200')
  })

  test('bytes that the bitmap decoder refuses are loaded as an image and still reduced', async () => {
    const { assets } = setUp({ 'a.png': picture(200, 100) })
    // Only the first decode fails. The fallback loads the same bytes into an image element and
    // then calls `createImageBitmap` again on that element to reduce it, which has to reach the
    // real function.
    vi.spyOn(globalThis, 'createImageBitmap').mockRejectedValueOnce(new Error('unsupported'))
    expect(describeSizes(await assets.toTexture('a.png'))).toBe('64x32 shown as 200x100')
  })

  test('a local file is reduced too, unless its exact pixels are asked for', async () => {
    const bytes = new Uint8Array(await (await picture(200, 100)).arrayBuffer())
    vi.stubGlobal('__QEV_DESKTOP__', { fs: { readFile: async () => bytes } })
    const { assets } = setUp({})
    // The option is part of the cache key, as `original` or `compatible:`, so the second request
    // does not receive the unreduced texture of the first.
    const exact = await assets.toTexture('local:///a.png', { maxTextureSizeCompatibility: false })
    expect(describeSizes(exact)).toBe('200x100 shown as 200x100')
    expect(describeSizes(await assets.toTexture('local:///a.png'))).toBe('64x32 shown as 200x100')
  })

  // At 64 the 32x64 variant fits as it is; at 32 it is halved once more, while the layout stays
  // that of the original. At 256 the original fits, so the variant is ignored. In the last row the
  // variant was made from another address, so the original is fetched and reduced on the device.
  test.each([
    [64, '/assets/', 'small.webp', '32x64 shown as 100x200'],
    [32, '/assets/', 'small.webp', '16x32 shown as 100x200'],
    [256, '/assets/', 'Tall.png', '100x200 shown as 100x200'],
    [64, 'https://elsewhere.test/', 'Tall.png', '32x64 shown as 100x200'],
  ])('with a limit of %i and a variant made from %s, %s is loaded', async (limit, origin, file, sizes) => {
    const files = { 'Tall.png': picture(100, 200), 'small.webp': picture(32, 64, 'image/webp') }
    const { assets, requested } = setUp(files, withVariant(`${origin}Tall.png`, './small.webp'), limit)
    expect(describeSizes(await assets.toTexture('Tall.png'))).toBe(sizes)
    // A single request shows that the original is not downloaded as well when the variant serves.
    expect(requested).toEqual([file])
  })

  test.each([
    [64, '32x64 shown as 100x200'],
    [32, '16x32 shown as 100x200'],
  ])('with a limit of %i, a variant that only an image can decode stands for its original', async (limit, sizes) => {
    const files = { 'small.webp': picture(32, 64, 'image/webp') }
    const { assets } = setUp(files, withVariant('Tall.png', 'small.webp'), limit)
    vi.spyOn(globalThis, 'createImageBitmap').mockRejectedValueOnce(new Error('unsupported'))
    const revoked = vi.spyOn(URL, 'revokeObjectURL')
    // At 64 the image texture is kept and only given another layout, so its object URL is revoked
    // on release. At 32 it is replaced by a reduced bitmap and disposed at once, which revokes the
    // URL earlier. Either way there must be exactly one revocation.
    const { texture, release } = await assets.acquireTexture('Tall.png')
    // Taken before the release, since both objects are checked after the texture has been
    // destroyed.
    const { source } = texture
    expect(describeSizes(texture)).toBe(sizes)
    release()
    expect([texture.destroyed, source.destroyed, revoked.mock.calls.length]).toEqual([true, true, 1])
  })

  test('a variant that only an image can fetch stands for its original too', async () => {
    // No files are served, so `fetch` answers the data URL with a 404 and there are no bytes to
    // reuse. The image element then loads the address itself.
    const { assets } = setUp({}, withVariant('Tall.png', await dataUrl(await picture(32, 64))))
    expect(describeSizes(await assets.toTexture('Tall.png'))).toBe('32x64 shown as 100x200')
  })

  // Both attempts at the variant fail, first its bytes and then the image element, before the
  // original is loaded and reduced.
  test('a missing variant costs nothing: the original is reduced on the device', async () => {
    const { assets } = setUp({ 'Tall.png': picture(100, 200) }, withVariant('Tall.png', 'lost.webp'))
    expect(describeSizes(await assets.toTexture('Tall.png'))).toBe('32x64 shown as 100x200')
  })

  test('an animated picture is never reduced', async () => {
    const still = await picture(200, 100)
    // One frame, repeated for ever, with its checksum; it follows the 33 bytes of signature and header.
    const animationControl = bytesOf('\0\0\0\x08acTL\0\0\0\x01\0\0\0\0\xb4\x2d\xe9\xa0')
    const animated = new Blob([still.slice(0, 33), animationControl, still.slice(33)], { type: 'image/png' })
    const { assets } = setUp({ 'moving.png': Promise.resolve(animated) })
    // Once the header reports an animation, the fetched bytes are left aside and an image element
    // loads the address, so that route has to be served too. The local file below takes an object
    // URL instead.
    serveImages({ '/assets/moving.png': await dataUrl(animated) })
    expect(describeSizes(await assets.toTexture('moving.png'))).toBe('200x100 shown as 200x100')
    vi.stubGlobal('__QEV_DESKTOP__', { fs: { readFile: async () => new Uint8Array(await animated.arrayBuffer()) } })
    expect(describeSizes(await assets.toTexture('local:///a.png'))).toBe('200x100 shown as 200x100')
  })
})

test('colours that are multiplied by alpha already are not multiplied again', async () => {
  const { assets } = setUp({ 'a.png': picture(1, 1, 'image/png', 'rgb(255 0 0 / 50%)') })
  const gl = new OffscreenCanvas(1, 1).getContext('webgl2')
  if (!gl) throw new Error('No WebGL')
  // Uploads the resource without any pixel store setting, so the value read back is what the
  // decoded bitmap holds. WebGL reads pixels from a framebuffer, hence the detour through an
  // attachment.
  const uploadedRed = ({ source }: Texture) => {
    const target = gl.createTexture()
    gl.bindTexture(gl.TEXTURE_2D, target)
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, source.resource)
    gl.bindFramebuffer(gl.FRAMEBUFFER, gl.createFramebuffer())
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, target, 0)
    const pixel = new Uint8Array(4)
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel)
    return pixel[0]
  }
  // Half transparent red is stored as 255 * 0.5, about 128, after the decoder multiplies it. With
  // `premultipliedAlpha` the decoder must leave the 255 alone. The option is also part of the key,
  // so the two requests do not share a texture.
  expect(uploadedRed(await assets.toTexture('a.png'))).toBe(128)
  expect(uploadedRed(await assets.toTexture('a.png', { premultipliedAlpha: true }))).toBe(255)
  // Browsers allow only a limited number of live WebGL contexts, so this one is given up at once
  // instead of waiting for garbage collection.
  gl.getExtension('WEBGL_lose_context')?.loseContext()
})

test('a missing picture is the empty texture, and is tried again the next time', async () => {
  const files: Files = {}
  const { assets, warnings } = setUp(files)
  expect(await assets.toTexture('late.png')).toBe(Texture.EMPTY)
  expect(warnings.mock.lastCall?.[0]).toContain('使用缺失纹理兜底')
  // The failed load has removed its own entry, so the next request starts a new one and finds the
  // file that was added.
  files['late.png'] = picture(4, 4)
  expect((await assets.toTexture('late.png')).width).toBe(4)
})

test('a picture that only an image can load is tried again after the network was away', async () => {
  const { assets } = setUp({})
  // An empty data URL makes the image element fail. The rejected promise must leave the page-wide
  // map of shared textures, or the second request would receive the same failure again.
  const images = { '/assets/late.svg': 'data:,' }
  serveImages(images)
  expect((await assets.acquireTexture('late.svg')).texture).toBe(Texture.EMPTY)
  images['/assets/late.svg'] = svg(4)
  expect((await assets.acquireTexture('late.svg')).texture.width).toBe(4)
})

describe('on a layer', () => {
  function setUpStage(files: Files) {
    const { engine, characters, ticker } = createTestStage({ parts, config: { androidTextureVariants: BOUNDED } })
    return {
      ...serve(engine, files),
      characters,
      show(texture: Texture) {
        const sprite = new QEVSprite('hero', QEVObjectType.Character, texture)
        void characters.addSprite(sprite, false)
        return sprite
      },
      // Asks for a render and runs one step of the ticker before reading, so the pixel reflects
      // the current textures.
      drawnAt(x: number, y: number) {
        characters.requestRender()
        ticker.step()
        return pixelAt(characters, x, y)
      },
    }
  }

  // With a limit of 64, a side of 40 fits and a side of 80 is reduced. Refusing the first decode
  // sends the same picture through an image element, so all four ways to a texture are drawn.
  test.each([
    ['a bitmap', 40, false],
    ['a reduced bitmap', 80, false],
    ['an image', 40, true],
    ['a reduced image', 80, true],
  ])('%s is drawn at its full size, and half transparent without turning dark', async (_, side, isRefused) => {
    const { assets, show, drawnAt } = setUpStage({ 'a.png': picture(side, side, 'image/png', 'rgb(200 0 0 / 50%)') })
    if (isRefused) vi.spyOn(globalThis, 'createImageBitmap').mockRejectedValueOnce(new Error('unsupported'))
    show(await assets.toTexture('a.png'))
    // Just inside the far corner: a reduced picture drawn at 64 instead of 80 would leave the
    // point 78,78 empty. Colours multiplied by alpha twice would read about 100 instead of 200.
    // The precision of -1 allows a difference of less than 5.
    const [red, , , alpha] = drawnAt(side - 2, side - 2)
    expect([red, alpha]).toEqual([expect.closeTo(200, -1), expect.closeTo(128, -1)])
    expect(drawnAt(side + 2, side + 2)).toEqual([0, 0, 0, 0])
  })

  test('a texture outlasts its acquisition and a seek while a sprite shows it, and goes with the next picture', async () => {
    const stage = setUpStage({ 'a.png': picture(8, 8), 'b.png': picture(8, 8, 'image/png', 'blue') })
    const { assets, characters, drawnAt } = stage
    const { texture, release } = await assets.acquireTexture('a.png')
    const sprite = stage.show(texture)
    release()
    characters.setSeekMode(true)
    // Neither the acquisition nor the preload window holds the texture now, so only the sprite's
    // own hold keeps it.
    assets.updateTexturePreloadWindow([])
    characters.setSeekMode(false)
    expect(drawnAt(4, 4)).toEqual([255, 0, 0, 255])

    sprite.texture = await assets.toTexture('b.png')
    expect([texture.destroyed, drawnAt(4, 4)]).toEqual([true, [0, 0, 255, 255]])
    sprite.texture = await assets.toTexture('a.png')
    expect(drawnAt(4, 4)).toEqual([255, 0, 0, 255])
    expect(stage.warnings).not.toHaveBeenCalled()
  })
})

describe('residency', () => {
  const bounded = () => setUp({ 'a.png': picture(4, 4), 'b.png': picture(4, 4) }, { androidTextureVariants: BOUNDED })

  test('a texture goes with its last holder, and loads afresh afterwards', async () => {
    const { assets } = bounded()
    const { texture, release } = await assets.acquireTexture('a.png')
    const bitmap: ImageBitmap = texture.source.resource
    const releaseSprite = retainTextureResidency(texture)
    release()
    // A repeated release must do nothing. If it counted, the number of holders would fall from two
    // to zero and the texture would vanish under the sprite.
    release()
    expect(texture.destroyed).toBe(false)
    releaseSprite()
    // A closed bitmap reports a width of 0, which shows that its pixels were freed along with the
    // texture.
    expect([texture.destroyed, bitmap.width]).toEqual([true, 0])
    expect((await assets.toTexture('a.png')).destroyed).toBe(false)
  })

  test('a holder that leaves does not take the texture from one that is just arriving', async () => {
    const { assets } = bounded()
    const leaving = await assets.acquireTexture('a.png')
    // Deliberately not awaited: the acquisition is still pending when the other holder releases,
    // and being counted as pending is what keeps the texture.
    const arriving = assets.acquireTexture('a.png')
    leaving.release()
    expect((await arriving).texture).toBe(leaving.texture)
    expect(leaving.texture.destroyed).toBe(false)
  })

  test('the preload window keeps what nobody holds; a plain request and a shared texture outlast it', async () => {
    const { assets } = bounded()
    assets.updateTexturePreloadWindow(['a.png', 'b.png', ' '])
    const held = await assets.acquireTextures(['a.png', svg(10)])
    await assets.toTexture('b.png', { usage: 'preload' })
    // The plain request for `b.png` comes from a user who never reports being done, so the cache
    // stops managing that texture. It therefore survives the emptied window, as does the shared
    // SVG, and only `a.png` goes.
    const textures = [...held.map(({ texture }) => texture), await assets.toTexture('b.png')]
    for (const acquisition of held) acquisition.release()
    expect(textures.map((texture) => texture.destroyed)).toEqual([false, false, false])
    assets.updateTexturePreloadWindow([])
    expect(textures.map((texture) => texture.destroyed)).toEqual([true, false, false])
  })

  test('a preload that is dropped on its way ends without a warning and spares its successor', async () => {
    const { assets, warnings } = bounded()
    const dropped = assets.toTexture('a.png', { usage: 'preload' })
    // Emptying the window cancels the load while it is under way. The successor then takes the
    // same key, and the late end of the first load must not remove that newer entry.
    assets.updateTexturePreloadWindow([])
    const successor = await assets.toTexture('a.png')
    expect(await dropped).toBe(Texture.EMPTY)
    expect(await assets.toTexture('a.png')).toBe(successor)
    expect(warnings).not.toHaveBeenCalled()
  })

  test('acquiring several is all or nothing', async () => {
    const { assets } = bounded()
    const texture = await assets.toTexture('a.png', { usage: 'preload' })
    await expect(assets.acquireTextures(['a.png', ' '])).rejects.toThrow('acquireTexture: uri 为空')
    // The preload alone would have stayed. That it is gone shows that `a.png` was acquired and
    // then released when the blank name failed.
    expect(texture.destroyed).toBe(true)
  })

  test('beyond the budget those go that were used longest ago, and none that is held or expected', async () => {
    // Holds three pictures of 2,400 px, and not four.
    vi.stubGlobal('navigator', { userAgent: '', deviceMemory: 1 })
    const names = ['held', 'expected', 'old', 'recent', 'new']
    const files = Object.fromEntries(names.map((name) => [`${name}.png`, picture(2400, 2400)]))
    const { assets, requested } = setUp(files, {}, 4096)
    const show = async (name: string) => {
      const { texture, release } = await assets.acquireTexture(`${name}.png`)
      return { texture, release }
    }
    const held = await show('held')
    const shown = [await show('old'), await show('recent')]
    // With `held`, three pictures reach the budget when `old` is released, so it goes. The two
    // that remain are below it, so `recent` stays for now.
    for (const { release } of shown) release()
    expect(shown.map(({ texture }) => texture.destroyed)).toEqual([true, false])

    assets.updateTexturePreloadWindow(['expected.png'])
    // Loading this one brings the total back to three, and `recent` is the only idle picture, so
    // it makes room.
    const expected = await assets.toTexture('expected.png', { usage: 'preload' })
    const latest = await show('new')
    latest.release()
    const textures = [held.texture, expected, ...shown.map(({ texture }) => texture), latest.texture]
    expect(textures.map((texture) => texture.destroyed)).toEqual([false, false, true, true, true])
    expect((await show('expected')).texture).toBe(expected)
    expect((await show('old')).texture.destroyed).toBe(false)
    // `held`, `expected`, `recent` and `new` were fetched once each. `old` is left out because it
    // had to be loaded again.
    expect(requested.filter((name) => name !== 'old.png')).toHaveLength(4)
  })

  test('within the budget textures stay until the end', async () => {
    const { assets } = setUp({ 'a.png': picture(4, 4) })
    const { texture, release } = await assets.acquireTexture('a.png')
    // The texture is idle from here on, but the total is far below the budget, so only `destroy`
    // ends it.
    release()
    assets.updateTexturePreloadWindow([])
    expect(texture.destroyed).toBe(false)
    assets.destroy()
    expect(texture.destroyed).toBe(true)
    expect(await assets.toTexture('a.png')).toBe(Texture.EMPTY)
  })
})

test('a picture that nobody has held for a while leaves graphics memory, and stays in the cache', async () => {
  const { assets, requested } = setUp({ 'a.png': picture(4, 4) })
  const texture = await assets.toTexture('a.png')
  const unload = vi.spyOn(texture.source, 'unload')
  // Switched on after the load, which needs real time, and before the first release, whose idle
  // timer must be a fake one.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // Starts the idle timer; the retain on the next line must cancel it, or the 60 seconds would
  // pass the idle time of 10 and unload a texture in use.
  retainTextureResidency(texture)()
  const release = retainTextureResidency(texture)
  vi.advanceTimersByTime(60_000)
  expect(unload).not.toHaveBeenCalled()
  release()
  vi.advanceTimersByTime(60_000)
  expect(unload).toHaveBeenCalledOnce()
  // The same object and a single request show that unloading frees only the copy in graphics
  // memory.
  expect(await assets.toTexture('a.png')).toBe(texture)
  expect(requested).toEqual(['a.png'])
})
