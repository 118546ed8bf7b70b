import { resolveRuntimeDifferentialPortrait } from '@engine/content/portrait/differential-state'
import { readTrimmed } from '@engine/content/read'
import type { CharacterExpressionData, PreparedCharacterExpression } from '@engine/types/character'
import type { StageSprite } from '@engine/types/sprite'
import { type Appearance, loadAppearance } from './appearance'
import { readCurrentCharacterBase } from './camera-bases'
import type { CharacterStage } from './character-stage'
import type { CharacterMotion } from './motion/character-motion'
import { canUpdateInPlace, resolvePortraitAddress, updateInPlace } from './portrait-displays'
import { hasExplicitSize, resolveExpressionSize } from './pose/pose-request'
import { applyCharacterSize, withExpressionCrossfade } from './sprite-layout'
import { syncStageCharacter } from './stage-sync'

interface Preparation {
  sprite: StageSprite
  /** Absent when the sprite's own model makes the change in place. */
  appearance?: Appearance
  stopListening(): void
}

/** Changes what a character shows in two steps, so that several changes load together and appear on one frame. */
export class CharacterExpressions {
  /** Only the records that are neither committed, discarded nor aborted. */
  private readonly preparations = new WeakMap<PreparedCharacterExpression, Preparation>()

  constructor(
    private readonly stage: CharacterStage,
    private readonly motion: CharacterMotion,
  ) {}

  async change(data: CharacterExpressionData, signal?: AbortSignal, differentialStateResolved?: boolean) {
    const prepared = await this.prepare(data, signal, differentialStateResolved)
    return prepared !== undefined && this.commit(prepared)
  }

  /** Changes nothing on screen. An abort of the signal discards the answer. */
  async prepare(
    request: CharacterExpressionData,
    signal?: AbortSignal,
    differentialStateResolved = false,
  ): Promise<PreparedCharacterExpression | undefined> {
    const { stage } = this
    const id = readTrimmed(request.id)
    const uri = resolvePortraitAddress(request)
    const sprite = stage.getStandingSprite(id)
    if (!sprite || !uri || signal?.aborted) return undefined

    const differential = differentialStateResolved
      ? request.differential
      : resolveRuntimeDifferentialPortrait(stage.engine, request.differential, sprite.getDifferentialPortraitState())
    const prepared = { id, data: { ...request, id, uri, differential } }
    let appearance: Appearance | undefined
    if (!canUpdateInPlace(sprite, prepared.data)) {
      appearance = await loadAppearance(
        stage,
        id,
        prepared.data,
        () => signal?.aborted || stage.getStandingSprite(id) !== sprite,
      )
      if (!appearance) return undefined
    }

    const discard = () => this.discard(prepared)
    const stopListening = () => signal?.removeEventListener('abort', discard)
    this.preparations.set(prepared, { sprite, appearance, stopListening })
    if (signal?.aborted) discard()
    else signal?.addEventListener('abort', discard)
    return prepared
  }

  /** False when the request was aborted, its sprite has left the stage, or its model refuses. */
  commit(prepared: PreparedCharacterExpression): boolean {
    const preparation = this.preparations.get(prepared)
    try {
      return (
        preparation !== undefined &&
        this.stage.getStandingSprite(prepared.id) === preparation.sprite &&
        this.show(prepared, preparation)
      )
    } finally {
      this.discard(prepared)
    }
  }

  discard(prepared: PreparedCharacterExpression): void {
    const preparation = this.preparations.get(prepared)
    this.preparations.delete(prepared)
    preparation?.stopListening()
    preparation?.appearance?.release()
  }

  private show({ id, data }: PreparedCharacterExpression, { sprite, appearance }: Preparation): boolean {
    const { stage } = this
    this.motion.settleEntryForReplacement(id)
    if (!appearance && !updateInPlace(sprite, data)) return false

    const pose = stage.poseStates.get(id)
    const sizeSpec = resolveExpressionSize(pose, data)
    const change = () => {
      const keptSize = hasExplicitSize(sizeSpec) ? undefined : readCurrentCharacterBase(stage, sprite)
      const flipX = pose?.flipX ?? data.flipX ?? sprite.isHorizontallyFlipped()
      sprite.updateCharacterBaseLayout(() => {
        appearance?.installOn(sprite)
        applyCharacterSize(stage, sprite, sizeSpec, keptSize)
        sprite.setHorizontalFlip(flipX)
      })
      stage.beginRequest(id)
      const { uri, expression } = data
      // The text comes to a change in the middle of a line sooner or later, which must not decide who stands in front.
      syncStageCharacter(stage, sprite, { uri, expression, ...sizeSpec, flipX }, { keepsPlace: true })
    }
    withExpressionCrossfade(stage, sprite, appearance && data.expressionTransition, change)
    return true
  }
}
