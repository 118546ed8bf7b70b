/*
 * Shows and hides stage masks, waiting for their fades in live play but no longer than the run,
 * and using a duration of 0 in a replay. A mask also tells which real scenes or characters it
 * needs and which image to preload; only one in clip mode needs either.
 */
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import type { StageMaskDefinition } from '@engine/types/stage-mask'
import { ReplayableNode } from '../replayable-node'
import { untilRunOver } from './until-run-over'

const masksOf = (engine: QEVEngine) => engine.getSubSystem(QEVEngineSubSystem.StageMaskSystem)

type ShowStageMaskData = StageMaskDefinition & { enterDuration: number }

export class OPShowStageMask extends ReplayableNode<ShowStageMaskData> {
  constructor(data: ShowStageMaskData) {
    super(OPType.OP_ShowStageMask, data)
  }

  run(engine: QEVEngine): Promise<void> {
    return untilRunOver(engine, masksOf(engine).showMask(this.data, this.data.enterDuration))
  }

  runImmediately(engine: QEVEngine): Promise<void> {
    return masksOf(engine).showMask(this.data, 0)
  }

  override requiresSceneMaterialization(): boolean {
    // For a selected scope the targets decide, and a list with one scene and one character answers
    // true here and for characters too. Otherwise "stage" and "particles" need scenes, and
    // "characters" does not.
    const { mode, scope, targets } = this.data
    if (mode !== 'clip') return false
    return scope === 'selected' ? targets.some(({ kind }) => kind !== 'character') : scope !== 'characters'
  }

  override requiresCharacterMaterialization(): boolean {
    const { mode, scope, targets } = this.data
    if (mode !== 'clip') return false
    if (scope === 'selected') return targets.some(({ kind }) => kind === 'character')
    return scope === 'characters' || scope === 'stage'
  }

  override getPreloadURIs(): string[] {
    const { mode, shape, image } = this.data
    // A leftover image on a mask of another shape or mode is not loaded.
    return mode === 'clip' && shape === 'image' && image ? [image] : []
  }
}

interface HideStageMaskData {
  /** Absent hides every mask. */
  id?: string
  exitDuration: number
}

export class OPHideStageMask extends ReplayableNode<HideStageMaskData> {
  constructor(data: HideStageMaskData) {
    super(OPType.OP_HideStageMask, data)
  }

  run(engine: QEVEngine): Promise<void> {
    return untilRunOver(engine, masksOf(engine).hideMask(this.data.id, this.data.exitDuration))
  }

  runImmediately(engine: QEVEngine): Promise<void> {
    return masksOf(engine).hideMask(this.data.id, 0)
  }
}
