// Registers the filter pipe, which the library would otherwise import during its asynchronous start. Its entry for
// browsers would do so too, but brings pointer events and accessibility along.
import 'pixi.js/filters'
// Only portrait runtimes draw meshes, and they are fetched after the renderers are made.
import 'pixi.js/mesh'
import './renderer-defaults'
import {
  AbstractRenderer,
  type Container,
  type RenderOptions,
  type Texture,
  unpremultiplyAlpha,
  type WebGLOptions,
  WebGLRenderer,
} from 'pixi.js'

/** Canvases only draw; these systems would listen to the whole page. */
const UNUSED_SYSTEMS = new Set(['events', 'accessibility'])

/** The private members that the library's own `init` uses. Upgrade the library only with this file's test green. */
interface RendererInternals {
  config: Record<'systems' | 'renderPipes' | 'renderPipeAdaptors', { name: string }[]>
  runners: { init: { items: { init(options: object): unknown }[] } }
  _systemsHash: Record<string, { constructor: { defaultOptions?: object } }>
  _initOptions: object
  filter: { _filterStackIndex: number }
  uniformGroup: { _cache: object; _uniformGroupSyncHash: object }
  _addSystems(systems: unknown[]): void
  _addPipes(pipes: unknown[], adaptors: unknown[]): void
}

/** WebGL promises as many to every shader. */
const LEAST_TEXTURES = 8
/** More than it takes to halve the most textures of any device down to none. */
const MAX_SHADER_TRIALS = 16

const liveRenderers = new Set<WebGLRenderer>()

/** A renderer that is ready when the call returns, has no ticker, takes no input and never evicts textures. */
export function createSyncRenderer(options: Partial<WebGLOptions>): WebGLRenderer {
  const renderer = new WebGLRenderer()
  const internals = renderer as unknown as RendererInternals
  const { systems, renderPipes, renderPipeAdaptors } = internals.config
  internals._addSystems(systems.filter(({ name }) => !UNUSED_SYSTEMS.has(name)))
  internals._addPipes(renderPipes, renderPipeAdaptors)
  limitShaderTrials(renderer)
  surviveLostContexts(renderer)

  let settings: object = { gcActive: false, ...options }
  for (const system of Object.values(internals._systemsHash)) {
    settings = { ...system.constructor.defaultOptions, ...settings }
  }
  settings = { ...AbstractRenderer.defaultOptions, ...settings }
  try {
    for (const system of internals.runners.init.items) {
      if (system.init(settings) instanceof Promise) throw new Error('A renderer system starts asynchronously.')
    }
  } catch (cause) {
    if (renderer.gl) throw cause
    // Players read this. The library's own advice is for programmers.
    throw new Error('游戏需要 WebGL，但此设备或浏览器不支持，或已将其关闭。请开启硬件加速，或更新浏览器后重试。', {
      cause,
    })
  }
  internals._initOptions = settings

  liveRenderers.add(renderer)
  renderer.runners.destroy.add({ destroy: () => liveRenderers.delete(renderer) })
  return renderer
}

/**
 * The library compiles ever shorter shaders until one succeeds. None does on a context that is being lost, as happens
 * when an overloaded system ends the browser's graphics process, and the page would hang. A context that comes back is
 * measured anew.
 */
function limitShaderTrials(renderer: WebGLRenderer): void {
  const { limits } = renderer
  const measure = limits.contextChange.bind(limits)
  limits.contextChange = () => {
    const { gl } = renderer
    const askDevice = gl.getShaderParameter.bind(gl)
    let trials = 0
    gl.getShaderParameter = (shader, name) => ++trials > MAX_SHADER_TRIALS || askDevice(shader, name)
    measure()
    Reflect.deleteProperty(gl, 'getShaderParameter')
    limits.maxTextures ||= LEAST_TEXTURES
    limits.maxBatchableTextures ||= LEAST_TEXTURES
  }
}

/**
 * The library would go on drawing on a lost context, and keep for good what it read there: shaders without uniforms.
 * A drawing that fails half-way would leave its filters on the stack, and every later one would be shifted by them.
 */
function surviveLostContexts(renderer: WebGLRenderer): void {
  const { filter, uniformGroup } = renderer as unknown as RendererInternals
  const render = renderer.render.bind(renderer)
  renderer.render = (request: Container | RenderOptions) => {
    if (renderer.gl.isContextLost()) return
    const openFilters = filter._filterStackIndex
    try {
      render(request)
    } catch (error) {
      filter._filterStackIndex = openFilters
      throw error
    }
  }
  const forgetUniforms = () => Object.assign(uniformGroup, { _cache: {}, _uniformGroupSyncHash: {} })
  renderer.runners.contextChange.add({ contextChange: forgetUniforms })
}

interface RenderPipeClass {
  readonly extension: { name: string }
  new (renderer: WebGLRenderer): object
}

/** A library imported after the renderers were made draws nothing, silently, until they are given its pipe. */
export function addPipeToLiveRenderers(Pipe: RenderPipeClass): void {
  const { name } = Pipe.extension
  for (const renderer of liveRenderers) {
    if (name in renderer.renderPipes) continue
    const pipe = new Pipe(renderer)
    Object.assign(renderer.renderPipes, { [name]: pipe })
    renderer.runners.destroy.add(pipe)
  }
}

/** Importing vector graphics registers them with the library, which gives them to later renderers only. */
export function addGraphicsToLiveRenderers(): void {
  for (const renderer of liveRenderers) {
    if (Object.hasOwn(renderer.renderPipes, 'graphics')) continue
    const internals = renderer as unknown as RendererInternals
    const { systems, renderPipes, renderPipeAdaptors } = internals.config
    internals._addSystems(systems.filter(({ name }) => name === 'graphicsContext'))
    internals._addPipes(
      renderPipes.filter(({ name }) => name === 'graphics'),
      renderPipeAdaptors,
    )
    // The pipe makes its shader when it is told of a context, and this context came long before.
    renderer.renderPipes.graphics.contextChange()
  }
}

/** The library's `extract.canvas` leaves the colours premultiplied, which darkens soft edges. */
export function extractCanvas(renderer: WebGLRenderer, texture: Texture): HTMLCanvasElement | undefined {
  const { pixels, width, height } = renderer.extract.pixels(texture)
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')
  if (!context) return undefined
  unpremultiplyAlpha(pixels)
  const image = context.createImageData(width, height)
  image.data.set(pixels)
  context.putImageData(image, 0, 0)
  return canvas
}
