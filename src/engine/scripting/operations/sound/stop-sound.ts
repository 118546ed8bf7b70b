import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { QEVSoundType } from '@engine/types/kinds'
import { type OPCompletion, OPType } from '@engine/types/operation'
import { ReplayableNode } from '../replayable-node'

interface StopSoundData {
  /** Absent stops the sound. */
  action?: 'pause' | 'resume'
  type: QEVSoundType
  id: string
  fadeDuration?: number
}

/** Stops, pauses or resumes a track. */
export class OPStopSound extends ReplayableNode<StopSoundData> {
  constructor(data: StopSoundData) {
    super(OPType.OP_StopSound, data)
  }

  run(engine: QEVEngine): OPCompletion {
    return this.apply(engine, this.data.fadeDuration)
  }

  runImmediately(engine: QEVEngine): OPCompletion {
    const { action, type, id } = this.data
    const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
    const isRecorded = action ? sound.recordSeekSoundControl(type, id, action) : sound.recordSeekSoundStop(type, id)
    if (!isRecorded) return this.apply(engine, 0)
  }

  private apply(engine: QEVEngine, fadeDuration: number | undefined): OPCompletion {
    const { action, type, id } = this.data
    const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
    return action ? sound[action](type, id) : sound.stop(type, id, fadeDuration)
  }
}
