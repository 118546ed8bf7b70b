/*
 * Loads a model for an R5 Core and draws it outside the renderer. `loadInTime` gathers rig,
 * motions and textures under a time limit, and `create` makes the display and draws it once. Each
 * `update` moves the rig on, draws it in a WebGL context shared between models, and copies the
 * picture to the display's own canvas, which feeds the sprite. The lease on the context lasts from
 * `create` until `destroy`.
 */
import { clamp } from '@engine/base/numbers'
import { withinTime } from '@engine/base/signals'
import type { PortraitRect } from '@engine/types/portrait'
import { CanvasSource, type Container, Matrix, Sprite, Texture } from 'pixi.js'
import { supportsCubismR5Core } from '../cubism-core'
import { CubismRig } from '../cubism-library'
import type { Live2DModelSettings } from '../in-memory-model'
import { log } from '../log'
import type { ModelDisplay } from '../model-display'
import type { Live2DTextureSources } from '../model-images'
import { releaseAfterLoadFailure, runAllReleaseSteps } from '../release-steps'
import { ModelTextures } from './model-textures'
import { CANVAS_SIDE_PX, type ContextLease, sharedContext } from './shared-context'

const LOAD_TIMEOUT_MS = 30_000
const LONGEST_STEP_MS = 100

interface LoadedModel {
  rig: CubismRig
  textures: ModelTextures
  motionCount: number
}

/** The model of an R5 Core: drawn in the shared context, copied to a canvas of its own, and shown as a sprite. */
export class CubismR5ModelDisplay implements ModelDisplay {
  readonly rig: CubismRig
  readonly object: Sprite
  readonly bounds: PortraitRect = { x: 0, y: 0, width: CANVAS_SIDE_PX, height: CANVAS_SIDE_PX }
  private readonly textures: ModelTextures
  private readonly canvas = document.createElement('canvas')
  private readonly projection: Matrix

  static async create(settings: Live2DModelSettings, sources?: Live2DTextureSources): Promise<CubismR5ModelDisplay> {
    if (!supportsCubismR5Core()) {
      throw new Error('当前 Cubism Core 版本不支持 Cubism 5 R5，请在“协议与 SDK”中拖入最新版 Cubism SDK for Web。')
    }
    const startMs = performance.now()
    const context = sharedContext.lease()
    // Before the display exists, the lease is all there is to give back. Afterwards `destroy`
    // returns it along with the rest, so the two must not both run.
    let release = () => context.release()
    try {
      const model = await loadInTime(settings, sources)
      const display = new CubismR5ModelDisplay(model, context)
      release = () => display.destroy()
      const loadedMs = performance.now()
      // Draws although the sprite has no parent yet, because `isShown` takes a missing parent as
      // shown.
      display.update(0)
      log.debug('Model load performance', {
        url: settings.url,
        totalMs: msSince(startMs),
        firstUpdateMs: msSince(loadedMs),
        motions: model.motionCount,
      })
      return display
    } catch (error) {
      releaseAfterLoadFailure(release)
      throw error
    }
  }

  private constructor(
    { rig, textures }: LoadedModel,
    private readonly context: ContextLease,
  ) {
    this.rig = rig
    this.textures = textures
    // The model's height fills the square, and its middle is the square's.
    const { width, height } = rig.canvas
    // Maps model pixels to -1..1 with y turned upwards. In a model of 600 by 800, x = 300 gives
    // 0.75 - 0.75 = 0, y = 0 gives 1 and y = 800 gives -1.
    this.projection = new Matrix(2 / height, 0, 0, -2 / height, -width / height, 1)
    const source = new CanvasSource({ resource: this.canvas, width: CANVAS_SIDE_PX, height: CANVAS_SIDE_PX })
    this.object = new Sprite(new Texture({ source }))
  }

  update(elapsedMs: number): void {
    // Time goes on while the model is hidden, so it reappears in the right pose. Just the drawing
    // is saved.
    this.rig.advance(clamp(elapsedMs, 0, LONGEST_STEP_MS))
    if (isShown(this.object)) this.draw()
  }

  destroy(): void {
    // The lease goes last, after the textures that were used in its context.
    runAllReleaseSteps(
      () => this.rig.destroy(),
      () => this.textures.release(),
      () => this.object.destroy({ texture: true, textureSource: true }),
      // Gives the pixels back without waiting for the collector.
      () => Object.assign(this.canvas, { width: 0, height: 0 }),
      () => this.context.release(),
    )
  }

  private draw(): void {
    const gl = this.context.current()
    const pen = this.canvas.getContext('2d')
    // Without a context the canvas is left untouched and keeps its last picture.
    if (!gl || !pen) return
    // Other models draw in this context too, so size and background are set anew for each drawing.
    gl.viewport(0, 0, CANVAS_SIDE_PX, CANVAS_SIDE_PX)
    gl.clearColor(0, 0, 0, 0)
    gl.clear(gl.COLOR_BUFFER_BIT)
    this.rig.draw(gl, this.textures.in(gl), this.projection)
    // Replaces the old pixels, transparent ones included. The default mode would lay the new pose
    // over the old one.
    pen.globalCompositeOperation = 'copy'
    pen.drawImage(gl.canvas, 0, 0)
    // Tells the renderer that the canvas has changed; otherwise the sprite would keep showing the
    // texture uploaded before.
    this.object.texture.source.update()
  }
}

const msSince = (startMs: number) => Number((performance.now() - startMs).toFixed(1))

/**
 * Climbs through the parents, so one hidden or fully transparent ancestor is enough to skip the
 * drawing.
 */
function isShown(object: Container | null): boolean {
  return !object || (object.visible && object.renderable && object.alpha > 0 && isShown(object.parent))
}

/** A file that cannot be read fails at once; the time limit is for a load that never ends. */
async function loadInTime(settings: Live2DModelSettings, sources?: Live2DTextureSources): Promise<LoadedModel> {
  // Updated as the load moves on, so the time-out error can say which stage it was stuck in.
  let state = 'moc3'
  // Kept apart from the rest of the load, so that a failure in motions or textures can still reach
  // the rig and destroy it.
  const loadingRig = CubismRig.load(settings)
  const loading = loadingRig.then(async (rig) => {
    state = 'motions'
    const motionCount = await rig.preloadMotions()
    state = 'textures'
    return { rig, motionCount, textures: new ModelTextures(await rig.loadImages(sources)) }
  })
  try {
    const model = await withinTime(loading, LOAD_TIMEOUT_MS)
    if (model) return model
    throw new Error(`Cubism 5 模型加载超时（Framework 状态 ${state}），请检查 moc3、纹理和动作依赖是否完整`)
  } catch (error) {
    // Not awaited, so the error leaves at once even if the rig is still loading; a rig that
    // arrives later is destroyed then. If the rig itself failed, there is nothing to destroy, and
    // the empty handler keeps its rejection from going unhandled.
    loadingRig.then(
      (rig) => releaseAfterLoadFailure(() => rig.destroy()),
      () => {},
    )
    throw error
  }
}
