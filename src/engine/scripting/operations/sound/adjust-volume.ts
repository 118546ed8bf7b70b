import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import type { StoryVolumeChange } from '@engine/types/sound'
import { ReplayableNode } from '../replayable-node'

export class OPAdjustVolume extends ReplayableNode<StoryVolumeChange> {
  constructor(data: StoryVolumeChange) {
    super(OPType.OP_AdjustVolume, data)
  }

  run(engine: QEVEngine): void {
    engine.getSubSystem(QEVEngineSubSystem.SoundSystem).adjustStoryVolume(this.data)
  }

  runImmediately(engine: QEVEngine): void {
    const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
    if (!sound.recordSeekSoundVolume(this.data)) sound.adjustStoryVolume({ ...this.data, fadeDuration: 0 })
  }
}
