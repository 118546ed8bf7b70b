import type { Mover } from '@engine/base/mover'
import { finiteOr } from '@engine/base/numbers'
import { keysOf } from '@engine/base/records'
import { copyCameraField, DEFAULT_CAMERA, OBJECT_LENSES } from '@engine/content/stage/camera'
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
  /** What the mover knows the fields by. A reset of the camera takes the lenses too, so they are listed with it. */
  private readonly keys = new Map<CameraField, string>()

  constructor(
    engine: QEVEngine,
    private readonly target: StageAnimationObjectTarget,
    private readonly mover: Mover,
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
    this.take([property])
    copyCameraField(this.state, this.initial, property)
    return this.read(property)
  }

  capturePatched(patch: StageAnimationObjectCameraPatch): void {
    this.take(keysOf(patch))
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

  write(): void {
    if (!this.hasValues) return
    this.hasValues = false
    const { director, mover, values } = this
    for (const [field, key] of this.keys) if (!mover.moves(director.camera, key)) delete values[field]
    if (keysOf(values).length > 0) this.apply(values)
  }

  restore(): void {
    if (keysOf(this.initial).length > 0) this.apply(this.initial)
  }

  get isMoved(): boolean {
    return [...this.keys.values()].some((key) => this.mover.moves(this.director.camera, key))
  }

  takeAgain(): void {
    this.mover.take(this.director.camera, [OBJECT_LENSES, ...this.keys.values()])
  }

  private take(fields: readonly CameraField[]): void {
    for (const field of fields) this.keys.set(field, `${this.scopeId}:${field}`)
    this.takeAgain()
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
