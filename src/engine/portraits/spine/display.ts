/*
 * Turns a Spine portrait configuration into a display that the host can step, tint and
 * reconfigure, whichever runtime version draws it. `createSpineDisplay` leases the model, checks
 * the configured names against its data and builds a figure; the display then owns both figure and
 * lease until `destroy`. In each `update` the mouth picks its target first, the figure then
 * advances and poses, and delayed loops are restarted last. Changes made between updates set one
 * flag, which the next `update` reports and clears.
 */
import { attempt } from '@engine/base/errors'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import type { PortraitRect, SpineLipSyncCandidates, SpinePortraitConfig } from '@engine/types/portrait'
import type { LipSyncSource, PortraitDisplay } from '@engine/types/portrait-display'
import { Container } from 'pixi.js'
import { spinePortraitAssetKey } from '../portrait-keys'
import { collectSpineLipSyncCandidates, SpineLipSyncController } from './lip-sync-controller'
import { applySpinePlayback, isSpinePlaybackMoving, spinePlaybackTracks, updateSpineLoopDelays } from './playback'
import { acquireSpineSkeletonData, type SpineModelLease, type SpineTextureLeases } from './skeleton-cache'
import type { SpineFigure, SpineModel, SpineSkeletonData } from './types'

export type SpineModelLoader = (
  config: SpinePortraitConfig,
  assets: AssetsServerSystemApi,
  leases: SpineTextureLeases,
) => Promise<SpineModel>

/** The display of either version: `loadModel` brings the runtime. */
export async function createSpineDisplay(
  config: SpinePortraitConfig,
  assets: AssetsServerSystemApi,
  loadModel: SpineModelLoader,
): Promise<PortraitDisplay> {
  const lease = await acquireSpineSkeletonData(config, assets, (leases) => loadModel(config, assets, leases))
  // Declared outside the `try` so that the `catch` can destroy a figure whose display failed to
  // build. It is still undefined when a name was missing.
  let figure: SpineFigure | undefined
  try {
    const problem = findMissingName(config, lease.model.data)
    if (problem) throw new Error(problem)
    figure = lease.model.createFigure()
    return new SpinePortraitDisplay(config, figure, lease)
  } catch (error) {
    // The first failure is the one that explains.
    attempt(() => figure?.destroy())
    lease.release()
    throw error
  }
}

/** The message for the first animation or skin that the configuration names and the skeleton lacks. */
function findMissingName(config: SpinePortraitConfig, data: SpineSkeletonData): string | undefined {
  const lacks = (list: readonly { name: string }[], wanted: string) => !list.some(({ name }) => name === wanted)
  const { animationName, skinName } = config
  if (animationName && lacks(data.animations, animationName)) return `Spine 动作“${animationName}”不存在`
  if (skinName && lacks(data.skins, skinName)) return `Spine 皮肤“${skinName}”不存在`
  // The main animation has passed its own check above, so a miss here belongs to an additional
  // track.
  const track = spinePlaybackTracks(config).find((each) => lacks(data.animations, each.animationName))
  return track && `Spine 轨道 ${track.trackIndex} 动作“${track.animationName}”不存在`
}

class SpinePortraitDisplay implements PortraitDisplay {
  readonly displayObject = new Container()
  readonly compositeAlpha = true
  bounds: PortraitRect

  private readonly assetKey: string
  private readonly candidates: SpineLipSyncCandidates
  private readonly mouth: SpineLipSyncController
  /** The picture changed outside `update`, which has yet to say so. */
  private hasChanged = true
  private isDestroyed = false

  constructor(
    private config: SpinePortraitConfig,
    private readonly figure: SpineFigure,
    private readonly lease: SpineModelLease,
  ) {
    this.assetKey = spinePortraitAssetKey(config)
    this.displayObject.addChild(figure.view)
    // The skin comes before the mouth, because `setConfig` keeps only the attachments that the
    // skeleton finds under its current skin.
    if (config.skinName) figure.setSkin(config.skinName)
    applySpinePlayback(config, figure.state)
    this.candidates = collectSpineLipSyncCandidates(lease.model.data)
    this.mouth = new SpineLipSyncController(figure.skeleton, figure.state, this.candidates)
    this.mouth.setConfig(config.lipSync)
    figure.update(0)
    this.bounds = figure.measure(config)
  }

  update(elapsedSeconds: number): boolean {
    const { figure } = this
    const hasMouthMoved = this.mouth.beforeUpdate()
    // Movement is judged before the figure advances, so the step that reaches an animation's end
    // still counts. With a one-shot of 1 s at 0.95 s, a step of 0.1 s reports a change, and the
    // next one, starting from 1.05 s, does not.
    const hasChanged = hasMouthMoved || this.hasChanged || figure.hasPhysics || isSpinePlaybackMoving(figure.state)
    this.hasChanged = false
    figure.update(elapsedSeconds)
    updateSpineLoopDelays(this.config, figure.state)
    return hasChanged
  }

  setTint(color: number): void {
    this.figure.setTint(color)
    this.hasChanged = true
  }

  setLipSyncSource(source: LipSyncSource): void {
    this.mouth.setSource(source)
  }

  getSpineLipSyncCandidates(): SpineLipSyncCandidates {
    return this.candidates
  }

  canUpdateSpinePresentation(config: SpinePortraitConfig): boolean {
    return !this.isDestroyed && spinePortraitAssetKey(config) === this.assetKey
  }

  updateSpinePresentation(config: SpinePortraitConfig): boolean {
    // Both checks come before anything is changed, so a refused configuration leaves the display
    // as it was.
    if (!this.canUpdateSpinePresentation(config) || findMissingName(config, this.lease.model.data)) return false
    const { figure, mouth, config: previous } = this
    this.config = config
    if (config.skinName !== previous.skinName) mouth.changeSkin(() => figure.setSkin(config.skinName))
    applySpinePlayback(config, figure.state)
    // Compared by content, since `setConfig` empties the mouth track and drops the current shape,
    // which an equal copy of the settings should not cause.
    if (JSON.stringify(config.lipSync) !== JSON.stringify(previous.lipSync)) mouth.setConfig(config.lipSync)
    figure.update(0)
    this.bounds = figure.measure(config)
    this.hasChanged = true
    return true
  }

  restartSpinePlayback(config: SpinePortraitConfig): boolean {
    if (!this.updateSpinePresentation(config)) return false
    // The call above leaves tracks alone that already play the right animation, so they are set
    // again here to begin from the start.
    applySpinePlayback(config, this.figure.state, { restart: true })
    this.figure.update(0)
    return true
  }

  destroy(): void {
    // A second call must not release the lease twice.
    if (this.isDestroyed) return
    this.isDestroyed = true
    try {
      this.figure.destroy()
      // Any other children are the host's fading pictures.
      this.displayObject.destroy()
    } finally {
      this.lease.release()
    }
  }
}
