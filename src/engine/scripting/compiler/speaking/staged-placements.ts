/*
 * Gives a character the position, size and depth of its slot in the camera staging now in force,
 * and keeps two records for each character: its data without staging, and the placement it was
 * last given. `apply` creates both, so the methods that move a character or note its expression do
 * nothing until it has run. A move is found by working out the wanted placement afresh from the
 * unstaged record and comparing it with the last one, which covers the way into a slot and the way
 * back. Slots are looked up in the rules at each call, so a changed staging needs no notice here.
 */
import { positiveOr } from '@engine/base/numbers'
import { applyDistanceScaleToCharacterSize } from '@engine/content/character/size'
import { stagingSlotForCharacter, stagingSlotPositionValue } from '@engine/content/performance/staging'
import { normalizeCharacterPlacementTransition } from '@engine/content/stage/placement'
import type { CharacterExpressionData, CharacterShowData } from '@engine/types/character'
import type { CharacterGraphics } from '@engine/types/character-record'
import type { CameraStagingSlot } from '@engine/types/performance'
import type { PortraitSources } from '@engine/types/portrait'
import { collectSkinCandidates } from '../converters/character/skins'
import type { RuleInForce } from './rule-in-force'

const STAGING_MOVE_MS = 350

/**
 * Spread before a new expression, so that a field the expression lacks is cleared: after a spine
 * figure, an expression with just a `uri` must not keep the old `spine`.
 */
const NO_PICTURE = {
  uri: undefined,
  sequence: undefined,
  spine: undefined,
  live2d: undefined,
  differential: undefined,
  size: undefined,
  heightRatio: undefined,
}

type Placement = Pick<CharacterShowData, 'position' | 'size' | 'heightRatio' | 'realCameraDepth'>

/** Stands the cast of a camera staging at its slots, and remembers where each would stand without it. */
export class StagedPlacements {
  private readonly known = new Map<string, { unstaged: CharacterShowData; placed: Placement }>()

  constructor(private readonly rules: Pick<RuleInForce, 'staging'>) {}

  /** Writes the character's slot, when it has one, into `data`. */
  apply(id: string, data: CharacterShowData): void {
    // Copied before the slot is written in, or the way back from the slot would be lost.
    const unstaged = { ...data }
    Object.assign(data, this.stagedPlacement(id, data))
    this.known.set(id, { unstaged, placed: { ...data } })
  }

  /** The update that glides a character to its slot, or back from it, or undefined when it stands there already. */
  takeMove(id: string): CharacterShowData | undefined {
    const entry = this.known.get(id)
    if (!entry) return undefined
    // These belong to the original entrance or line; a glide that carried them along would play
    // them again.
    const {
      entryMotion: _motion,
      replayEntryMotion: _replay,
      initialStyle: _style,
      synchronizedSpeakerPortrait: _portrait,
      expressionTransition: _crossfade,
      ...wanted
    } = { ...entry.unstaged, ...this.stagedPlacement(id, entry.unstaged) }
    if (placementKey(wanted) === placementKey(entry.placed)) return undefined
    // Recorded at once, so a second call under the same staging returns undefined.
    entry.placed = wanted
    const placementTransition = normalizeCharacterPlacementTransition({ durationMs: STAGING_MOVE_MS })
    return { ...wanted, animated: false, placementTransition }
  }

  /** A tag has given the character another expression, which it keeps on its next way. */
  noteExpression(
    id: string,
    expression: CharacterExpressionData,
    bySkin: Readonly<Record<string, PortraitSources | undefined>> = {},
  ): void {
    const entry = this.known.get(id)
    if (!entry) return
    // An expression changes the picture and its size, not where the character stands.
    const { position, realCameraDepth } = entry.placed
    const { size, heightRatio } = this.resizeExpression(id, expression)
    entry.placed = { position, realCameraDepth, size, heightRatio }
    const { runtimeSkin } = entry.unstaged
    const skins = runtimeSkin && { selection: runtimeSkin.selection, ...collectSkinCandidates(bySkin) }
    // The unstaged record takes the expression's own size, not the one resized for the slot, since
    // later moves scale from it again.
    entry.unstaged = { ...entry.unstaged, ...NO_PICTURE, ...expression, runtimeSkin: skins }
  }

  /** The expression in the size that the character has at its slot. */
  resizeExpression(id: string, expression: CharacterExpressionData): CharacterExpressionData {
    const slot = this.slotOf(id)
    if (!slot) return expression
    const { realCameraDepth } = this.known.get(id)?.unstaged ?? {}
    return { ...expression, ...stagedSize(slot, { ...expression, realCameraDepth }) }
  }

  forget(id: string): void {
    this.known.delete(id)
  }

  forgetAll(): void {
    this.known.clear()
  }

  private stagedPlacement(id: string, presentation: Placement): Placement | undefined {
    const slot = this.slotOf(id)
    if (!slot) return undefined
    return {
      position: stagingSlotPositionValue(slot),
      ...stagedSize(slot, presentation),
      realCameraDepth: slot.depth,
    }
  }

  private slotOf(id: string): CameraStagingSlot | undefined {
    const { staging } = this.rules
    return stagingSlotForCharacter(staging?.scheme, staging?.cast, id)
  }
}

function stagedSize(slot: CameraStagingSlot, { size, heightRatio, realCameraDepth }: Placement): CharacterGraphics {
  // Scales by own depth over slot depth: a character made for depth 4 in a slot at depth 2 gets
  // the factor 2. Without a positive depth of its own it counts as 1, which gives 0.5 there.
  return applyDistanceScaleToCharacterSize({ size, heightRatio }, positiveOr(realCameraDepth, 1) / slot.depth)
}

function placementKey({ position, size, heightRatio, realCameraDepth }: Placement): string {
  return `${position}|${size}|${heightRatio}|${realCameraDepth}`
}
