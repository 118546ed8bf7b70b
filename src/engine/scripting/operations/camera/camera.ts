import type { CameraField, CameraPatch, OPCameraData } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { StageNode } from '../stage-node'
import { bindCharactersToCamera, prepareForCameraPatch } from './handover'

const FIELDS_THAT_REACH_CHARACTERS: readonly CameraField[] = [
  'offsetX',
  'offsetY',
  'zoom',
  'focalDistance',
  'blurStrength',
]

/** Applies a camera patch, at once or as a motion. */
export class OPCamera extends StageNode<OPCameraData> {
  constructor(data: OPCameraData) {
    super(OPType.OP_Camera, data)
  }

  protected async play(engine: QEVEngine): Promise<void> {
    const motion = this.tolerate(() => applyCamera(engine, this.data, this))
    if (this.data.waitForComplete !== false) await motion
  }

  protected replay(engine: QEVEngine): Promise<void> {
    return applyCamera(engine, { ...this.data, duration: 0 })
  }

  override getCameraValues(): CameraPatch[] {
    return [this.data]
  }

  /** A loop behind the story calls this at its place in the story, before the lines that play beside it. */
  bindCharacters(engine: QEVEngine): void {
    bindMovedCharacters(engine, this.data)
  }
}

function applyCamera(engine: QEVEngine, data: OPCameraData, owner?: OPCamera): Promise<void> {
  const { duration = 0, easing, tweenFields, waitForComplete: _, ...patch } = data
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  prepareForCameraPatch(engine)
  bindMovedCharacters(engine, patch)
  return director.applyCamera(patch, duration > 0 ? { duration, easing, tweenFields, owner } : undefined)
}

function bindMovedCharacters(engine: QEVEngine, patch: CameraPatch): void {
  if (FIELDS_THAT_REACH_CHARACTERS.some((field) => patch[field] !== undefined)) {
    bindCharactersToCamera(engine, patch.targets)
  }
}
