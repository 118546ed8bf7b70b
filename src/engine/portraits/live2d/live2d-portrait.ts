/*
 * Turns a portrait configuration into a display that plays a motion, shows an expression or
 * controls, and takes changes in place where it can. Loading prepares the files, creates the model
 * and takes a first pose before the display is handed out. The portrait keeps its own copy of the
 * latest configuration, which `present`, `showFace` and `playMotion` read when they run.
 * `updateLive2DPresentation` compares that copy with the new one and restarts no more than the
 * change calls for.
 */
import { attempt } from '@engine/base/errors'
import { normalizeLive2DControls } from '@engine/content/portrait/live2d'
import { readRecord } from '@engine/content/read'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import type { Live2DPortraitConfig, PortraitRect } from '@engine/types/portrait'
import type { LipSyncSource, PortraitDisplay } from '@engine/types/portrait-display'
import { Container } from 'pixi.js'
import { live2DPortraitAssetKey } from '../portrait-keys'
import { supportsCubismR5Core } from './cubism-core'
import { type PreparedLive2DModel, prepareLive2DInMemoryModel } from './in-memory-model'
import { createLive2DModel, type Live2DModel } from './live2d-model'
import { log } from './log'
import { runAllReleaseSteps } from './release-steps'

/** Always a new display. `coreUrl` overrides the address of the configuration's Core. */
export async function loadLive2DPortraitDisplay(
  config: Live2DPortraitConfig,
  assets: AssetsServerSystemApi,
  { coreUrl }: { coreUrl?: string } = {},
): Promise<PortraitDisplay> {
  // Stays outside the `try`, as there are no files or model to release until it has succeeded.
  const files = await prepareLive2DInMemoryModel(config, assets)
  let model: Live2DModel | undefined
  try {
    model = await createLive2DModel(files.settings, { coreUrl: coreUrl ?? assets.getURL(config.coreAssetPath) })
    const portrait = new Live2DPortrait(model, files, config)
    await portrait.takeFirstPose()
    return portrait
  } catch (error) {
    // The model goes before the files it was made from. A failure here is logged, so that the
    // caller still gets the error that broke the load.
    attempt(
      () => model?.destroy(),
      (failure) => log.warn('Failed to release portrait after setup failure', failure),
    )
    files.dispose()
    throw error
  }
}

/**
 * The exact name wins, then "Idle", then the first group. With just a "Wink" group, the name
 * "Unknown" gives "Wink"; with no groups the result is undefined.
 */
export function pickLive2DMotionGroup(groups: readonly string[], motionName: string | undefined): string | undefined {
  return groups.find((group) => group === motionName) ?? groups.find((group) => group === 'Idle') ?? groups[0]
}

/** A copy that later changes of the caller's record cannot reach. */
function toPresentation(config: Live2DPortraitConfig): Live2DPortraitConfig {
  return structuredClone({ ...config, controls: normalizeLive2DControls(config.controls) })
}

function playsTheSame(a: Live2DPortraitConfig, b: Live2DPortraitConfig): boolean {
  return a.motionName === b.motionName && a.expressionName === b.expressionName && a.loop === b.loop
}

/**
 * Compares the JSON text, so the same values in another key order count as different. That costs
 * no more than setting them again.
 */
const differs = (a: unknown, b: unknown) => JSON.stringify(a) !== JSON.stringify(b)

/** A motion or expression that cannot start leaves the model as it is; the library has warned already. */
const ignoreFailure = () => {}

class Live2DPortrait implements PortraitDisplay {
  readonly displayObject = new Container()
  readonly bounds: PortraitRect
  private readonly isR5 = supportsCubismR5Core()
  private readonly assetKey: string
  private readonly motionGroups: string[]
  private presentation: Live2DPortraitConfig
  private isDestroyed = false

  constructor(
    private readonly model: Live2DModel,
    private readonly files: PreparedLive2DModel,
    config: Live2DPortraitConfig,
  ) {
    this.displayObject.addChild(model.display.object)
    this.bounds = model.display.bounds
    this.assetKey = live2DPortraitAssetKey(config)
    this.motionGroups = Object.keys(readRecord(readRecord(files.settings.FileReferences).Motions))
    this.presentation = toPresentation(config)
  }

  /**
   * Has to finish before the display is shown. The lip sync settings are passed on here because
   * later updates send them just when they differ, and the update by 0 computes the pose without
   * moving time.
   */
  async takeFirstPose(): Promise<void> {
    this.model.lipSync.setConfig(this.presentation.lipSync)
    await this.present()
    this.model.update(0)
  }

  canUpdateLive2DPresentation(config: Live2DPortraitConfig): boolean {
    if (this.isDestroyed || live2DPortraitAssetKey(config) !== this.assetKey) return false
    // An R5 model can change motion, expression and loop in place. Others must keep all three,
    // which leaves controls and lip sync free to change.
    return this.isR5 || playsTheSame(config, this.presentation)
  }

  updateLive2DPresentation(config: Live2DPortraitConfig): boolean {
    if (!this.canUpdateLive2DPresentation(config)) return false
    const before = this.presentation
    const next = toPresentation(config)
    // Stored before anything restarts, because the calls below read their settings from here.
    this.presentation = next
    if (differs(next.lipSync, before.lipSync)) this.model.lipSync.setConfig(next.lipSync)
    // `present` shows the face as well, so changed controls need a call of their own just when
    // nothing else restarts. Neither call is awaited: the method returns while a motion may still
    // be loading.
    if (!playsTheSame(next, before)) void this.present()
    else if (differs(next.controls, before.controls)) void this.showFace()
    return true
  }

  update(elapsedSeconds: number): void {
    this.model.update(elapsedSeconds * 1000)
  }

  setLipSyncSource(source: LipSyncSource): void {
    if (!this.isDestroyed) this.model.lipSync.setSource(source)
  }

  setTint(color: number): void {
    if (!this.isDestroyed) this.model.display.object.tint = color
  }

  destroy(): void {
    if (this.isDestroyed) return
    // Set before the release, so that calls which arrive from then on are refused.
    this.isDestroyed = true
    runAllReleaseSteps(
      () => this.model.destroy(),
      () => this.displayObject.destroy(),
      () => this.files.dispose(),
    )
  }

  private async present(): Promise<void> {
    // The old motion must stop first, or its end could start a loop beside the new one.
    this.model.display.rig.stopMotions()
    await Promise.all([this.showFace(), this.playMotion()])
  }

  /** Controls take the place of the expression. */
  private async showFace(): Promise<void> {
    const { controls, expressionName } = this.presentation
    const { rig } = this.model.display
    // Clears the old expression first, since controls or an empty name may mean that no other one
    // follows.
    rig.resetExpression()
    this.model.controls.setControls(controls)
    if (!controls && expressionName) await rig.expression(expressionName).catch(ignoreFailure)
  }

  /** The rig reports no end of a motion that was stopped or destroyed, so an old loop cannot start again. */
  private async playMotion(): Promise<void> {
    const { motionName, loop } = this.presentation
    const group = pickLive2DMotionGroup(this.motionGroups, motionName)
    if (group === undefined) return
    // `loop` is the value from the start of this motion, while the restart reads the name and loop
    // afresh. A change of either goes through `present`, which stops this motion.
    const onFinish = () => loop && this.playMotion()
    await this.model.display.rig.motion(group, this.isR5 ? 0 : undefined, onFinish).catch(ignoreFailure)
  }
}
