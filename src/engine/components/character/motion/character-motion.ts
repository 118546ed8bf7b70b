import type { CharacterShowData } from '@engine/types/character'
import type { PortraitMotion } from '@engine/types/portrait-motion'
import type { StageSprite } from '@engine/types/sprite'
import type { CharacterBase } from '@engine/types/stage'
import { computeCharacterLayoutBase, resolveCameraContext } from '../camera-bases'
import type { CharacterStage } from '../character-stage'
import { stageAtBase, syncStageCharacter } from '../stage-sync'

/** A glide of a character that already stands at `from`. */
export interface CharacterPlacement {
  cameraBound: boolean
  from: CharacterBase
  to: CharacterBase
  durationMs: number
  easing: string
  /** The position string that `to` was resolved from. */
  position: string
}

/** The motions that the controller drives itself, where the slots cannot: through the camera, and between places. */
export interface CharacterMotion {
  /** Adds a dressed, camera-bound sprite to the layer and the snapshot. Waits for the entry if its motion says so. */
  enterThroughCamera(sprite: StageSprite, data: CharacterShowData, isLatest: () => boolean): Promise<void>
  replayEntry(sprite: StageSprite, data: CharacterShowData): Promise<void>
  /** Resolves when the exit ends or is interrupted; removing the sprite is the caller's part. */
  exitThroughCamera(sprite: StageSprite, exitMotion: PortraitMotion | undefined): Promise<void>
  /** A running entry jumps to its end; a running exit returns to its start. */
  settleEntryForReplacement(id: string): void

  playPlacement(sprite: StageSprite, placement: CharacterPlacement): Promise<void>
  /** The position string that the running placement moves to. */
  getPlacementTarget(id: string): string | undefined
  /** Stops it where it is. */
  stopPlacement(id: string): void

  cancelAll(): void
  settleAll(): void
}

const doNothing = () => {}

/** Every motion is a cut to its end state, so none is ever running. */
export function createCutMotion(stage: CharacterStage): CharacterMotion {
  return {
    async enterThroughCamera(sprite, data, isLatest) {
      stageAtBase(stage, sprite, computeCharacterLayoutBase(sprite), resolveCameraContext(stage, sprite.id, data))
      await stage.layer.addSprite(sprite, false)
      if (!isLatest()) return
      stage.refreshPoseLayerOrder()
      syncStageCharacter(stage, sprite, data)
    },
    async playPlacement(sprite, { cameraBound, to }) {
      if (cameraBound) return stage.director.setCharacterBase(sprite.id, to)
      sprite.x = to.baseX
      sprite.y = to.baseY
    },
    replayEntry: async () => {},
    exitThroughCamera: async () => {},
    settleEntryForReplacement: doNothing,
    getPlacementTarget: () => undefined,
    stopPlacement: doNothing,
    cancelAll: doNothing,
    settleAll: doNothing,
  }
}
