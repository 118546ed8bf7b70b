import { createTestEngine } from '@engine/testing/test-engine'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { EngineConfig, TextureVariantManifest } from '@engine/types/engine-config'
import { Sprite, Texture } from 'pixi.js'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { retainTextureResidency } from '../../sprite/texture-residency'
import { QEVAssetsServerSystem } from '../assets-server-system'

const LIMIT = 64
const BOUNDED: TextureVariantManifest = { version: 1, maxTextureSize: LIMIT, variants: {} }

function picture(width: number, height: number, type = 'image/png', color = 'red'): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')
  if (!context) throw new Error('No canvas')
  context.fillStyle = color
  context.fillRect(0, 0, width, height)
  return canvas.convertToBlob({ type })
}

function setUp(files: Record<string, Promise<Blob>>, config: Partial<EngineConfig> = {}, limit = LIMIT) {
  const { engine } = createTestEngine({ config, parts: { AssetsServerSystem: (e) => new QEVAssetsServerSystem(e) } })
  vi.spyOn(engine, 'getMaximumTextureSize').mockReturnValue(limit)
  const requested: string[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    const name = String(url).replace('/assets/', '')
    requested.push(name)
    return new Response(await files[name], { status: name in files ? 200 : 404 })
  })
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {})
  return { assets: engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem), requested, warnings }
}

function describeSizes(texture: Texture): string {
  const { width, height } = new Sprite(texture).getLocalBounds()
  return `${texture.source.pixelWidth}x${texture.source.pixelHeight} shown as ${width}x${height}`
}

const svg = (width: number) =>
  `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="10"></svg>`

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

describe('the device limit', () => {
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
    const turned = new Blob([photo.slice(0, 2), Uint8Array.from(exif, (byte) => byte.charCodeAt(0)), photo.slice(2)])
    const { assets } = setUp({ 'a.jpg': Promise.resolve(turned) })
    expect(describeSizes(await assets.toTexture('a.jpg'))).toBe('32x64 shown as 100x200')
  })

  test('bytes that the bitmap decoder refuses are loaded as an image and still reduced', async () => {
    const { assets } = setUp({ 'a.png': picture(200, 100) })
    vi.spyOn(globalThis, 'createImageBitmap').mockRejectedValueOnce(new Error('unsupported'))
    expect(describeSizes(await assets.toTexture('a.png'))).toBe('64x32 shown as 200x100')
  })

  test('a local file is reduced too, unless its exact pixels are asked for', async () => {
    const bytes = new Uint8Array(await (await picture(200, 100)).arrayBuffer())
    vi.stubGlobal('__QEV_DESKTOP__', { fs: { readFile: async () => bytes } })
    const { assets } = setUp({})
    const exact = await assets.toTexture('local:///a.png', { maxTextureSizeCompatibility: false })
    expect(describeSizes(exact)).toBe('200x100 shown as 200x100')
    expect(describeSizes(await assets.toTexture('local:///a.png'))).toBe('64x32 shown as 200x100')
  })

  test.each([
    [64, '/assets/', 'small.webp', '32x64 shown as 100x200'],
    [32, '/assets/', 'small.webp', '16x32 shown as 100x200'],
    [256, '/assets/', 'Tall.png', '100x200 shown as 100x200'],
    [64, 'https://elsewhere.test/', 'Tall.png', '32x64 shown as 100x200'],
  ])('with a limit of %i and a variant made from %s, %s is loaded', async (limit, origin, file, sizes) => {
    const entry = {
      sourceUrl: `${origin}Tall.png`,
      variantUrl: './small.webp',
      originalWidth: 100,
      originalHeight: 200,
      physicalWidth: 32,
      physicalHeight: 64,
      sourceBytes: 1,
      variantBytes: 1,
    }
    const files = { 'Tall.png': picture(100, 200), 'small.webp': picture(32, 64, 'image/webp') }
    const androidTextureVariants = { ...BOUNDED, variants: { 'Tall.png': entry } }
    const { assets, requested } = setUp(files, { androidTextureVariants }, limit)
    expect(describeSizes(await assets.toTexture('Tall.png'))).toBe(sizes)
    expect(requested).toEqual([file])
  })
})

test('colours that are multiplied by alpha already are not multiplied again', async () => {
  const { assets } = setUp({ 'a.png': picture(1, 1, 'image/png', 'rgb(255 0 0 / 50%)') })
  const gl = new OffscreenCanvas(1, 1).getContext('webgl2')
  if (!gl) throw new Error('No WebGL')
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
  expect(uploadedRed(await assets.toTexture('a.png'))).toBe(128)
  expect(uploadedRed(await assets.toTexture('a.png', { premultipliedAlpha: true }))).toBe(255)
  gl.getExtension('WEBGL_lose_context')?.loseContext()
})

test('a missing picture is the empty texture, and is tried again the next time', async () => {
  const files: Record<string, Promise<Blob>> = {}
  const { assets, warnings } = setUp(files)
  expect(await assets.toTexture('late.png')).toBe(Texture.EMPTY)
  expect(warnings.mock.lastCall?.[0]).toContain('使用缺失纹理兜底')
  files['late.png'] = picture(4, 4)
  expect((await assets.toTexture('late.png')).width).toBe(4)
})

describe('residency', () => {
  const bounded = () => setUp({ 'a.png': picture(4, 4), 'b.png': picture(4, 4) }, { androidTextureVariants: BOUNDED })

  test('a texture goes with its last holder, and loads afresh afterwards', async () => {
    const { assets } = bounded()
    const { texture, release } = await assets.acquireTexture('a.png')
    const bitmap: ImageBitmap = texture.source.resource
    const releaseSprite = retainTextureResidency(texture)
    release()
    release()
    expect(texture.destroyed).toBe(false)
    releaseSprite()
    expect([texture.destroyed, bitmap.width]).toEqual([true, 0])
    expect((await assets.toTexture('a.png')).destroyed).toBe(false)
  })

  test('a holder that leaves does not take the texture from one that is just arriving', async () => {
    const { assets } = bounded()
    const leaving = await assets.acquireTexture('a.png')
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
    const textures = [...held.map(({ texture }) => texture), await assets.toTexture('b.png')]
    for (const acquisition of held) acquisition.release()
    expect(textures.map((texture) => texture.destroyed)).toEqual([false, false, false])
    assets.updateTexturePreloadWindow([])
    expect(textures.map((texture) => texture.destroyed)).toEqual([true, false, false])
  })

  test('a preload that is dropped on its way ends without a warning and spares its successor', async () => {
    const { assets, warnings } = bounded()
    const dropped = assets.toTexture('a.png', { usage: 'preload' })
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
    expect(texture.destroyed).toBe(true)
  })

  test('where memory is not bounded, textures stay until the end', async () => {
    const { assets } = setUp({ 'a.png': picture(4, 4) })
    const { texture, release } = await assets.acquireTexture('a.png')
    release()
    assets.updateTexturePreloadWindow([])
    expect(texture.destroyed).toBe(false)
    assets.destroy()
    expect(texture.destroyed).toBe(true)
    expect(await assets.toTexture('a.png')).toBe(Texture.EMPTY)
  })
})
