import { readStrictNumber } from '@engine/content/read'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { prepareForCameraReset } from '../camera/handover'
import { StageNode } from '../stage-node'

interface ResetCameraData {
  /** Anything but "animated" resets at once. */
  resetMode?: string
  duration?: number
  easing?: 'easeInOut' | 'linear'
  waitForComplete?: boolean
}

export class OPResetCamera extends StageNode<ResetCameraData> {
  constructor(data: ResetCameraData = {}) {
    super(OPType.OP_ResetCamera, data)
  }

  protected async play(engine: QEVEngine): Promise<void> {
    const { resetMode, easing, waitForComplete } = this.data
    const isAnimated = resetMode === 'animated'
    releaseCamera(engine, !isAnimated)
    const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
    const duration = readStrictNumber(this.data.duration, 0, 0)
    if (!isAnimated || duration === 0) return director.resetCamera()

    const motion = this.tolerate(() =>
      director.resetCamera({ duration, easing: easing === 'easeInOut' ? easing : 'linear', owner: this }),
    )
    if (waitForComplete !== false) await motion
  }

  protected replay(engine: QEVEngine): Promise<void> {
    releaseCamera(engine, true)
    return engine.getSubSystem(QEVEngineSubSystem.StageDirector).resetCamera()
  }
}

function releaseCamera(engine: QEVEngine, immediate: boolean): void {
  prepareForCameraReset(engine)
  engine.peekRealCameraController()?.release(undefined, immediate)
}
