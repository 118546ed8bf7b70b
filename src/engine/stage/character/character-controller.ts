import type { CharacterDestroyTarget, CharacterPresentationHooks, CharacterShowData } from '@engine/types/character'
import type { QEVEngine } from '@engine/types/engine'
import { loadAppearance } from './appearance'
import { CharacterExpressions } from './character-expressions'
import { resolveCharacterId } from './character-ids'
import type { CharacterParts } from './character-parts'
import { CharacterStage } from './character-stage'
import { CharacterStyles } from './character-styles'
import { CharacterFocusControl } from './focus/character-focus'
import { cautionLog } from './log'
import { CharacterMotion } from './motion/character-motion'
import { CharacterPlacements } from './motion/character-placements'
import { CharacterPoses } from './pose/character-poses'
import {
  type CharacterPoseBox,
  type CharacterPoseProjection,
  listCharacterPoseBoxes,
  measureCharacterPoseProjection,
} from './pose/pose-measures'
import { releaseCharacter, removeCharacter } from './remove-character'
import { addCharacter } from './show/add-character'
import type { AddCharacterOptions } from './show/show-request'

/** Turns character records into sprites on the character layer. It draws at once; seeks are its owner's concern. */
export class QEVCharacterController implements CharacterParts {
  readonly stage: CharacterStage
  readonly motion: CharacterMotion
  readonly placements: CharacterPlacements
  readonly poses: CharacterPoses
  readonly styles: CharacterStyles
  readonly expressions: CharacterExpressions
  readonly focus: CharacterFocusControl

  constructor(engine: QEVEngine) {
    this.stage = new CharacterStage(engine, () => this.focus.getArrivingCamera())
    this.motion = new CharacterMotion(this.stage)
    this.placements = new CharacterPlacements(this.stage)
    this.poses = new CharacterPoses(this.stage)
    this.styles = new CharacterStyles(this.stage)
    this.expressions = new CharacterExpressions(this.stage, this.motion)
    this.focus = new CharacterFocusControl(this.stage, this)
  }

  addCharacter(data: CharacterShowData, hooks?: CharacterPresentationHooks, options?: AddCharacterOptions) {
    return addCharacter(this, data, hooks, options)
  }

  /** Swaps the texture and nothing else: no layout, no crossfade, no change of the snapshot. */
  async updateCharacter(id: string, uri: string): Promise<void> {
    const { stage } = this
    if (!uri.trim()) return cautionLog.warn(`跳过 updateCharacter: uri 为空 (id=${id})`)
    const appearance = await loadAppearance(stage, id, { uri }, () => false)
    try {
      const texture = appearance?.textures[0]
      if (texture && (stage.isInSeek() || stage.getSprite(id))) stage.layer.updateSpriteTexture(id, texture)
    } finally {
      appearance?.release()
    }
  }

  destroyCharacter(target: CharacterDestroyTarget): Promise<void> {
    return removeCharacter(this, { ...target, id: resolveCharacterId(target.id) })
  }

  /** Makes sure at once that the character is gone. One that never got a sprite is nothing to warn of. */
  async dismissCharacter(id: string): Promise<void> {
    if (this.stage.getSprite(id)) return this.destroyCharacter({ id, animated: false })
    releaseCharacter(this, id)
    this.stage.director.stageCharacter.hideCharacter(id)
  }

  getCharacterVisibility(id?: string): boolean | undefined {
    return this.stage.getStandingSprite(resolveCharacterId(id))?.visible
  }

  setCharacterVisibility(id: string | undefined, visible: boolean): boolean {
    const sprite = this.stage.getStandingSprite(resolveCharacterId(id))
    if (sprite) sprite.visible = visible
    return sprite !== undefined
  }

  listCharacterPoseBoxes(): CharacterPoseBox[] {
    return listCharacterPoseBoxes(this.stage)
  }

  measureCharacterPoseProjection(id: string): CharacterPoseProjection {
    return measureCharacterPoseProjection(this.stage, id)
  }

  /** Everything stops where it is, and every request in flight drops its result. */
  cancelAllPortraitMotionAnimations(): void {
    this.focus.cancelAll()
    this.styles.cancelAll()
    this.stage.outdateAllRequests()
    this.motion.cancelAll()
    this.placements.cancelAll()
    this.poses.cancelAll()
    this.stage.pendingLayoutBases.clear()
  }

  /** A seek starts from the end states of what was running. */
  settlePortraitAnimationsForSeek(): void {
    this.focus.settleForSeek()
    this.settlePortraitAnimations()
  }

  /** Entries, glides, poses and styles jump to their ends. */
  settlePortraitAnimations(): void {
    this.placements.settleAll()
    this.poses.settleAll()
    this.motion.settleAll()
    this.styles.settleAll()
  }
}
