// The only file that imports the Live2D library. Import it dynamically, once the Core is registered: without the Core
// the library throws, and the browser remembers a failed module for the life of the page.
import { addPipeToLiveRenderers } from '@engine/application/render/sync-renderer'
import { attempt, unlessFailing } from '@engine/base/errors'
import { readList, readRecord } from '@engine/content/read'
import { type Container, extensions, type Matrix, type Renderer, type Texture, WebGLRenderer } from 'pixi.js'
import {
  CubismInternalModel,
  CubismModelSettings,
  config,
  Live2DFactory,
  Live2DLoader,
  Live2DModel,
  Live2DPlugin,
  MotionPreloadStrategy,
  MotionPriority,
  startUpCubism,
} from 'untitled-pixi-live2d-engine/cubism'
import { shareCubismCoreMemory } from './core-memory'
import type { Live2DModelSettings } from './in-memory-model'
import { findLive2DInMemoryResource, parseJsonBytes } from './in-memory-resources'
import { log } from './log'
import { type Live2DTextureSources, loadModelImage, type ModelImage } from './model-images'
import type { Live2DParameter, Live2DParameters } from './parameters'

/** The library starts a motion of its idle group whenever nothing plays, so that group is one that no model has. */
const NO_IDLE_GROUP = '\0'
/** The library's types do not export the framework's levels. */
const LOG_LEVEL_WARNING = 3

type CoreModel = CubismInternalModel['coreModel']
type GL = WebGLRenderingContext

extensions.add(Live2DPlugin)
addPipeToLiveRenderers(Live2DPlugin)
// The library would play sounds past the player's volume and mute.
config.sound = false
Live2DLoader.middlewares.unshift(async (request, next) => {
  const { url, type, settings } = request
  const bytes = findLive2DInMemoryResource(url) ?? findLive2DInMemoryResource(settings?.resolveURL(url) ?? url)
  if (!bytes) return next()
  if (type === 'json') request.result = parseJsonBytes(bytes)
  else request.result = type === 'text' ? new TextDecoder().decode(bytes) : bytes.slice(0)
})

let isFrameworkStarted = false

function startFramework(): void {
  if (isFrameworkStarted) return
  try {
    startUpCubism({ loggingLevel: LOG_LEVEL_WARNING, logFunction: (line: string) => log.warn(line) })
    isFrameworkStarted = true
  } catch (cause) {
    throw new Error('Cubism 5 Framework 启动失败', { cause })
  }
}

function toLibrarySettings(settings: Live2DModelSettings): CubismModelSettings {
  // The library throws for settings without `Groups`.
  const json: unknown = { ...structuredClone(settings), Groups: readList(settings.Groups) }
  if (!CubismModelSettings.isValidJSON(json)) throw new Error('Live2D model3.json 内容无效')
  // Even with `config.sound` off, a motion that names a sound asks for a sound library.
  for (const motion of Object.values(readRecord(json.FileReferences.Motions)).flatMap(readList)) {
    Reflect.deleteProperty(readRecord(motion), 'Sound')
  }
  return new CubismModelSettings({ ...json, url: settings.url })
}

/** An R5 Core reports the order of drawing by a method, where the library reads a member of the drawables. */
function adaptR5Core(model: { drawables: object; getRenderOrders?(): Int32Array }): void {
  if ('renderOrders' in model.drawables) return
  Object.defineProperty(model.drawables, 'renderOrders', { get: () => model.getRenderOrders?.() })
}

function listParameters(model: CoreModel): Live2DParameters {
  const parameters = new Map<string, Live2DParameter>()
  for (let index = 0; index < model.getParameterCount(); index++) {
    const id = model.getParameterId(index).getString().s
    if (parameters.has(id)) continue
    parameters.set(id, {
      min: model.getParameterMinimumValue(index),
      max: model.getParameterMaximumValue(index),
      defaultValue: model.getParameterDefaultValue(index),
      get value() {
        return model.getParameterValueByIndex(index)
      },
      set value(value) {
        model.setParameterValueByIndex(index, value)
      },
    })
  }
  return parameters
}

/** A loaded model: what moves it, and how its meshes are drawn into a WebGL context. */
export class CubismRig {
  /** The framework keeps one set of shader programs for each context, page-wide, and can only drop all of them. */
  private static readonly alive = new Set<CubismRig>()
  /** The contexts for which the framework holds shader programs. */
  private static readonly contexts = new Set<GL>()

  readonly parameters: Live2DParameters
  /** The model's own canvas, in its pixels, before and after the `Layout` of its settings. */
  readonly canvas: { width: number; height: number }
  readonly laidOutCanvas: { width: number; height: number }
  private elapsedMs = 0
  private context?: GL
  private beforeModelUpdate?: () => void
  private motionRun?: { onFinish?: () => void }

  static async load(modelSettings: Live2DModelSettings): Promise<CubismRig> {
    startFramework()
    const settings = toLibrarySettings(modelSettings)
    const runtime = Live2DFactory.findRuntime(settings)
    const read = (url?: string) => (url ? Live2DLoader.load<ArrayBuffer>({ url, settings, type: 'arraybuffer' }) : null)
    const [moc, pose, physics] = await Promise.all([read(settings.moc), read(settings.pose), read(settings.physics)])
    // For a file that the Core refuses, the library throws a TypeError that says nothing.
    const coreModel: CoreModel | undefined = unlessFailing(() => runtime?.createCoreModel(moc ?? new ArrayBuffer(0)))
    if (!runtime || !coreModel) throw new Error('Live2D moc3 内容无效，或不受当前 Cubism Core 支持')
    adaptR5Core(coreModel.getModel())
    const options = { idleMotionGroup: NO_IDLE_GROUP, motionPreload: MotionPreloadStrategy.NONE }
    const model = runtime.createInternalModel(coreModel, settings, options)
    if (!(model instanceof CubismInternalModel)) throw new TypeError('The library made a model of another kind.')
    // A model can be shown without these two.
    const warn = (error: unknown) => log.warn('Failed to load pose or physics', error)
    if (pose) attempt(() => Object.assign(model, { pose: runtime.createPose(coreModel, pose) }), warn)
    if (physics) attempt(() => Object.assign(model, { physics: runtime.createPhysics(coreModel, physics) }), warn)
    return new CubismRig(model)
  }

  private constructor(private readonly model: CubismInternalModel) {
    this.parameters = listParameters(model.coreModel)
    this.canvas = { width: model.originalWidth, height: model.originalHeight }
    this.laidOutCanvas = { width: model.width, height: model.height }

    const leaveCoreMemory = shareCubismCoreMemory(model.coreModel)
    CubismRig.alive.add(this)
    model.on('beforeModelUpdate', () => this.beforeModelUpdate?.())
    model.motionManager.on('motionFinish', () => {
      const run = this.motionRun
      // The library refuses to start the same motion again until the update that reports its end is over.
      queueMicrotask(() => run === this.motionRun && run?.onFinish?.())
    })
    model.once('destroy', () => {
      this.motionRun = undefined
      leaveCoreMemory()
      this.leaveContext()
      if (CubismRig.alive.size === 1) CubismRig.dropShaders()
      CubismRig.alive.delete(this)
    })
  }

  /** In the order of the settings' textures. */
  loadImages(sources?: Live2DTextureSources): Promise<ModelImage[]> {
    const { settings } = this.model
    return Promise.all(settings.textures.map((file) => loadModelImage(settings.resolveURL(file), sources)))
  }

  /** Loads every motion ahead of its use. Returns how many motions could be read. */
  async preloadMotions(): Promise<number> {
    const { motionManager } = this.model
    const motions = Object.entries(motionManager.definitions).flatMap(([group, list = []]) =>
      list.map((_, index) => motionManager.loadMotion(group, index)),
    )
    return (await Promise.all(motions)).filter(Boolean).length
  }

  /** The hook runs after motions, expression, physics and pose, just before the Core computes the meshes. */
  onLive2DBeforeModelUpdate(hook: () => void): void {
    this.beforeModelUpdate = hook
  }

  /** Plays a motion once, in place of any other. Without an index the library draws one of the group. */
  async motion(group: string, index: number | undefined, onFinish: () => void): Promise<void> {
    const { motionManager } = this.model
    const run: { onFinish?: () => void } = {}
    this.motionRun = run
    // A file marked as looping would never report its end.
    const options = { loop: false }
    const hasStarted = await (index === undefined
      ? motionManager.startRandomMotion(group, MotionPriority.FORCE, options)
      : motionManager.startMotion(group, index, MotionPriority.FORCE, options))
    if (hasStarted) run.onFinish = onFinish
  }

  stopMotions(): void {
    this.motionRun = undefined
    this.model.motionManager.stopAllMotions()
  }

  /** An unknown name does nothing. */
  async expression(name: string): Promise<void> {
    await this.model.motionManager.expressionManager?.setExpression(name)
  }

  resetExpression(): void {
    const manager = this.model.motionManager.expressionManager
    if (!manager) return
    manager.resetExpression()
    // The library would otherwise refuse the same expression next time, and still apply one that is loading.
    manager.currentExpression = manager.defaultExpression
    manager.reserveExpressionIndex = -1
  }

  advance(ms: number): void {
    this.elapsedMs += ms
    this.model.update(ms, this.elapsedMs)
  }

  /** Fills the context's own frame buffer. `projection` leads from the model's pixels to clip space. */
  draw(gl: GL, textures: readonly WebGLTexture[], projection: Matrix): void {
    this.enterContext(gl)
    for (const [index, texture] of textures.entries()) this.model.bindTexture(index, texture)
    this.model.viewport = [0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight]
    this.model.updateTransform(projection)
    this.model.draw(gl)
  }

  /** An object that draws the model straight into the renderer that it stands in. Destroying it destroys the rig. */
  createStageObject(textures: Texture[]): Container {
    const object = new Live2DModel({ autoUpdate: false, autoHitTest: false, autoFocus: false })
    Object.assign(object, { internalModel: this.model, textures })
    const { renderLive2D } = object
    object.renderLive2D = (renderer: Renderer) => {
      if (renderer instanceof WebGLRenderer) this.enterContext(renderer.gl)
      this.setColor(object.groupColorAlpha, renderer.globalUniforms.globalUniformData.worldColor)
      renderLive2D(renderer)
    }
    return object
  }

  destroy(): void {
    if (!this.model.destroyed) this.model.destroy()
  }

  /** The library ignores tint and alpha. Both colours are packed as Pixi packs them: alpha, blue, green, red. */
  private setColor(own: number, inherited: number): void {
    const { renderer } = this.model
    renderer.setModelColor(
      channelProduct(own, inherited, 0),
      channelProduct(own, inherited, 8),
      channelProduct(own, inherited, 16),
      channelProduct(own, inherited, 24),
    )
  }

  private enterContext(gl: GL): void {
    if (this.context === gl) return
    this.leaveContext()
    this.context = gl
    this.model.updateWebGLContext(gl, 0)
    CubismRig.contexts.add(gl)
    // When it is restored it is the same object, but has no program and no buffer.
    gl.canvas.addEventListener('webglcontextlost', CubismRig.dropShaders)
  }

  /** The framework never deletes its mask buffers, which would stay in the stage's context for good. */
  private leaveContext(): void {
    const { context: gl } = this
    if (!gl) return
    this.context = undefined
    const { _bufferData: buffers, _clippingManager: masks } = this.model.renderer
    for (const buffer of Object.values(buffers)) gl.deleteBuffer(buffer)
    if (!masks?._maskTexture) return
    for (let index = 0; index < masks._maskRenderTextures.getSize(); index++) {
      gl.deleteFramebuffer(masks._maskRenderTextures.at(index))
      gl.deleteTexture(masks._maskColorBuffers.at(index))
    }
    Object.assign(masks, { _maskTexture: null })
  }

  /** Also frees the framework's hold on contexts that are gone. Models build what they need when next drawn. */
  private static dropShaders(): void {
    for (const rig of CubismRig.alive) rig.leaveContext()
    const [anyRig] = CubismRig.alive
    if (!anyRig) return
    const contexts = [...CubismRig.contexts]
    CubismRig.contexts.clear()
    // Where a context was lost while its programs were compiled, the framework holds zeros, and fails to delete them.
    for (const gl of contexts) {
      const deleteProgram = gl.deleteProgram.bind(gl)
      gl.deleteProgram = (program) => program && deleteProgram(program)
    }
    // The library does not export its renderer's class.
    Reflect.get(anyRig.model.renderer.constructor, 'doStaticRelease')()
    for (const gl of contexts) Reflect.deleteProperty(gl, 'deleteProgram')
  }
}

function channelProduct(a: number, b: number, shift: number): number {
  return (((a >>> shift) & 0xff) * ((b >>> shift) & 0xff)) / (0xff * 0xff)
}
