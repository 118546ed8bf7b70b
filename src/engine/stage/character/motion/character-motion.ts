import type { CharacterShowData } from '@engine/types/character'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { PortraitMotion, PortraitMotionPhase } from '@engine/types/portrait-motion'
import { QEVSlotType } from '@engine/types/slots'
import type { StageSprite } from '@engine/types/sprite'
import { computeCharacterLayoutBase, readCurrentCharacterBase, resolveCameraContext } from '../camera-bases'
import type { CharacterStage } from '../character-stage'
import { runInBackground } from '../run-in-background'
import { showStageCharacter } from '../stage-sync'
import { CameraBoundMotion } from './camera-bound-motion'
import { characterSlotParams, resolveCameraBoundPortraitMotionLayout, resolveMotionTween } from './motion-tweens'

/** The entries and exits that the slots cannot play, those of camera-bound characters: at most one for each. */
export class CharacterMotion {
  private readonly running = new Map<string, CameraBoundMotion>()
  /** Where the characters come to rest whose entry a slot is playing. A camera may bind them on the way. */
  private readonly slotEntries = new Map<string, { x: number }>()

  constructor(private readonly stage: CharacterStage) {}

  /** Adds a dressed, camera-bound sprite to the layer and the snapshot. Waits for the entry if its motion says so. */
  async enterThroughCamera(sprite: StageSprite, data: CharacterShowData): Promise<void> {
    const { stage } = this
    const { id } = sprite
    const layout = resolveCameraBoundPortraitMotionLayout(stage, sprite, resolveCameraContext(stage, id, data))
    const tween = resolveMotionTween(stage, sprite, 'enter', data.entryMotion, layout)
    const motion = new CameraBoundMotion(stage, sprite, computeCharacterLayoutBase(sprite), tween)

    // Nothing is awaited until the entry runs: a request that came in between would find no entry to settle.
    const added = stage.layer.addSprite(sprite, false)
    stage.refreshPoseLayerOrder()
    stage.director.batch(() => {
      stage.director.preRegisterCharacterBase(id, motion.startBase)
      showStageCharacter(stage, id, data)
      this.play(id, motion)
    })
    await added
    if (data.entryMotion?.waitForComplete === true) await motion.finished
  }

  /** Adds a dressed sprite to the layer, whose slot plays the entry. Resolves when that has ended. */
  async enterThroughSlot(sprite: StageSprite, { animated, entryMotion }: CharacterShowData): Promise<void> {
    const { layer } = this.stage
    // Without an entry the character may be camera-bound already, and its place on screen is then not its base.
    if (animated === false) return layer.addSprite(sprite, false, undefined, entryMotion)
    await this.duringSlotEntry(sprite, () => layer.addSprite(sprite, true, undefined, entryMotion))
  }

  /** Where an entry that a slot is playing ends: the sprite, or the base once a camera has bound the character. */
  getDestinationX(id: string): number | undefined {
    return this.slotEntries.get(id)?.x
  }

  /** Plays the entry of a character that is on stage already, camera-bound or not. */
  async replayEntry(sprite: StageSprite, { entryMotion }: CharacterShowData): Promise<void> {
    const entry = this.stage.isCameraBound(sprite.id)
      ? this.playInPlace(sprite, 'enter', entryMotion)
      : this.duringSlotEntry(sprite, () => this.playEntrySlot(sprite, entryMotion))
    if (entryMotion?.waitForComplete === true) await entry
    else runInBackground(entry, '非阻塞立绘入场重播失败')
  }

  /** Resolves when the exit ends or is interrupted; removing the sprite is the caller's part. */
  exitThroughCamera(sprite: StageSprite, exitMotion: PortraitMotion | undefined): Promise<void> {
    return this.playInPlace(sprite, 'exit', exitMotion)
  }

  /** A running entry jumps to its end; a running exit returns to its start. Also those that the slots play. */
  settleEntryForReplacement(id: string): void {
    this.stage.layer.cancelPendingSpriteRemoval(id)
    this.slotEntries.delete(id)
    this.running.get(id)?.settleForReplacement()
  }

  isRunning(id: string): boolean {
    return this.running.has(id)
  }

  /** Waits for exits too. */
  async waitForCharacterEntryAnimations(ids: readonly string[]): Promise<void> {
    await Promise.all(ids.map((id) => this.running.get(id)?.finished))
  }

  /** Every motion stops where it is. */
  cancelAll(): void {
    for (const motion of this.running.values()) motion.cancel()
  }

  /** Every motion jumps to its end, and an exit lets its removal go on. */
  settleAll(): void {
    for (const motion of this.running.values()) motion.settle()
  }

  private async playInPlace(sprite: StageSprite, phase: PortraitMotionPhase, portraitMotion?: PortraitMotion) {
    const { stage } = this
    this.settleEntryForReplacement(sprite.id)
    const tween = resolveMotionTween(stage, sprite, phase, portraitMotion)
    const motion = new CameraBoundMotion(stage, sprite, readCurrentCharacterBase(stage, sprite), tween)
    this.play(sprite.id, motion)
    await motion.finished
  }

  private async duringSlotEntry({ id, x }: StageSprite, play: () => Promise<unknown>): Promise<void> {
    const entry = { x }
    this.slotEntries.set(id, entry)
    try {
      await play()
    } finally {
      if (this.slotEntries.get(id) === entry) this.slotEntries.delete(id)
    }
  }

  private playEntrySlot(sprite: StageSprite, entryMotion: PortraitMotion | undefined): Promise<unknown> {
    const slots = this.stage.engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
    return slots.useSlot(QEVSlotType.ShowCharacter, characterSlotParams(this.stage, sprite, 'enter', entryMotion))
  }

  private play(id: string, motion: CameraBoundMotion): void {
    this.running.set(id, motion)
    motion.play()
    void motion.finished.then(() => {
      // One whose frame failed or whose sprite vanished has not tidied up.
      motion.cancel()
      if (this.running.get(id) === motion) this.running.delete(id)
    })
  }
}
