import { finiteOr } from '@engine/base/numbers'
import { keysOf } from '@engine/base/records'
import { CAMERA_FIELDS, copyCameraField, DEFAULT_CAMERA } from '@engine/content/stage/camera'
import { stageAnimationTargetKey } from '@engine/content/stage/target-key'
import type { CameraField, CameraPatch, CameraState } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import type { LensContainerResolver, LensObjectResolver, StageDirectorApi } from '@engine/types/stage'
import type {
  StageAnimationObjectCameraPatch,
  StageAnimationObjectCameraProperty,
  StageAnimationObjectTarget,
} from '@engine/types/stage-clip'
import { expandToSpriteTargets, getStageAnimationSprite, isStageAnimationSceneActive } from '../targets'

/** The lens effects of one character, layer or scene. It collects the values of one frame and writes them together. */
export class ObjectLens {
  /** A scope takes values whether or not its object is on stage. */
  readonly isPresent = true
  private readonly director: StageDirectorApi
  private readonly scopeId: string
  private readonly findContainer: LensContainerResolver
  private readonly findObjects?: LensObjectResolver
  private readonly initial: CameraPatch = {}
  /** What the fields of the patch events hold before the first event that sets them. */
  private unpatched?: CameraPatch
  private readonly values: CameraPatch = {}
  private hasValues = false
  /** What others have taken over. */
  private readonly givenUp = new Set<CameraField>()

  constructor(
    engine: QEVEngine,
    private readonly target: StageAnimationObjectTarget,
  ) {
    this.director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
    this.scopeId = `stage-animation:${stageAnimationTargetKey(target)}`
    this.findContainer = stageAnimationObjectCameraResolver(engine, target)
    this.findObjects = stageAnimationCameraObjectResolver(engine, target)
  }

  read(property: StageAnimationObjectCameraProperty): number {
    return finiteOr(this.state[property], 0)
  }

  /** Reads the value and keeps it for `restore`. */
  capture(property: StageAnimationObjectCameraProperty): number {
    copyCameraField(this.state, this.initial, property)
    return this.read(property)
  }

  capturePatched(patch: StageAnimationObjectCameraPatch): void {
    this.unpatched ??= {}
    for (const field of keysOf(patch)) {
      copyCameraField(this.state, this.initial, field)
      copyCameraField(this.state, this.unpatched, field)
    }
  }

  beginFrame(): void {
    if (this.unpatched) this.merge(this.unpatched)
  }

  set(property: StageAnimationObjectCameraProperty, value: number): void {
    this.values[property] = value
    this.hasValues = true
  }

  merge(patch: CameraPatch): void {
    Object.assign(this.values, patch)
    this.hasValues = true
  }

  /** Leaves to others for good what these channels name of it. */
  giveUp(channels: ReadonlySet<string>): void {
    const key = stageAnimationTargetKey(this.target)
    for (const field of CAMERA_FIELDS) if (channels.has(`${key}:${field}`)) this.givenUp.add(field)
  }

  write(): void {
    for (const field of this.givenUp) delete this.values[field]
    if (this.hasValues) this.apply(this.values)
    this.hasValues = false
  }

  restore(): void {
    if (keysOf(this.initial).length > 0) this.apply(this.initial)
  }

  private get state(): CameraState {
    return this.director.getScopedCameraState(this.scopeId) ?? DEFAULT_CAMERA
  }

  private apply(patch: CameraPatch): void {
    const domain = this.target.kind === 'character' ? 'characters' : 'scene'
    this.director.applyScopedCameraPatch(this.scopeId, domain, this.findContainer, patch, this.findObjects)
  }
}

/** A scope outlives its clip, so its resolvers look the object up anew each time. */
function stageAnimationObjectCameraResolver(
  engine: QEVEngine,
  target: StageAnimationObjectTarget,
): LensContainerResolver {
  if (target.kind !== 'scene') return () => getStageAnimationSprite(engine, target)?.rawSprite
  // The filters of a whole layer belong on the container that the real camera does not move.
  return () =>
    isStageAnimationSceneActive(engine, target.sceneId)
      ? engine.getRenderLayer(QEVRenderLayers.Scene).getFilterContainer()
      : undefined
}

function stageAnimationCameraObjectResolver(
  engine: QEVEngine,
  target: StageAnimationObjectTarget,
): LensObjectResolver | undefined {
  if (target.kind !== 'scene') return undefined
  return () => {
    if (!isStageAnimationSceneActive(engine, target.sceneId)) return []
    const { scene } = engine.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot()
    return expandToSpriteTargets(target, scene).flatMap(
      (layer) => getStageAnimationSprite(engine, layer)?.rawSprite ?? [],
    )
  }
}
