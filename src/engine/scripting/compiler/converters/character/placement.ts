/*
 * Works out where a character stands and how large it is drawn. `resolvePlacement` settles the
 * distance and position ids first and derives the coordinates and a scale from them. That scale is
 * what `resolveCharacterSize` expects as its last argument, so the placement has to be resolved
 * before the size.
 */
import { isPositive } from '@engine/base/numbers'
import {
  DEFAULT_CHARACTER_DISTANCE_ID,
  DEFAULT_POSITION_ID,
  getDistancePositionValue,
  resolvePlacementScale,
} from '@engine/content/character/layout'
import { applyDistanceScaleToCharacterSize } from '@engine/content/character/size'
import { optionalTrimmed } from '@engine/content/optional-fields'
import { readText } from '@engine/content/read'
import type { BlockProps, DialogueGroupState } from '@engine/types/chapter'
import type { CharacterExpression, CharacterGraphics, CharacterRecord } from '@engine/types/character-record'
import type { CharacterLayoutSettings } from '@engine/types/performance'
import { findExpression } from './lookup'

export type Placement = Pick<DialogueGroupState, 'distanceId' | 'positionId' | 'position' | 'positionScale' | 'anchor'>

/** What the block leaves open stays as in `previous`, or takes the layout's default. */
export function resolvePlacement(
  layout: CharacterLayoutSettings | undefined,
  props: BlockProps,
  previous?: Placement,
): Placement {
  // Empty text counts as left open, which is why these chains use `||`. The order is block,
  // previous placement, layout, built-in default; distance and position are settled separately, so
  // a block may change one and keep the other.
  const distanceId =
    readText(props.distance) || previous?.distanceId || layout?.defaultDistanceId || DEFAULT_CHARACTER_DISTANCE_ID
  const positionId =
    readText(props.position) || previous?.positionId || layout?.defaultPositionId || DEFAULT_POSITION_ID
  // Coordinates and scale are computed anew from the two ids, never taken from `previous`. The
  // anchor is not read from the block at all: it comes from `previous`, then the layout, then
  // 'center'.
  return {
    distanceId,
    positionId,
    position: getDistancePositionValue(layout, distanceId, positionId),
    positionScale: resolvePlacementScale(layout, distanceId, positionId),
    anchor: previous?.anchor || readText(layout?.defaultAnchor) || 'center',
  }
}

/** Another expression's ratio is the last resort, so that the figure keeps its height when its face changes. */
function resolveCharacterHeightRatio(
  character: CharacterRecord | undefined,
  expressionName: string | undefined,
  layout: CharacterLayoutSettings | undefined,
): number | undefined {
  const others = character?.expressions.map(({ graphicsOverride }) => graphicsOverride) ?? []
  // The expression's own ratio comes first, then the layout's, then those of the character's
  // expressions in their order. Missing, zero and negative ratios are passed over, so own 0,
  // layout none and a sibling's 0.8 give 0.8.
  return [findExpression(character, expressionName)?.graphicsOverride, layout?.graphics, ...others]
    .map((graphics) => graphics?.heightRatio)
    .find(isPositive)
}

export function resolveCharacterSize(
  character: CharacterRecord,
  expression: CharacterExpression | undefined,
  layout: CharacterLayoutSettings | undefined,
  placementScale: number,
): CharacterGraphics {
  // Unlike the ratio, a size is never borrowed from another expression. The two are looked up
  // independently, so a size from the expression may meet a ratio from the layout before both are
  // scaled.
  const size = optionalTrimmed(expression?.graphicsOverride?.size) ?? optionalTrimmed(layout?.graphics?.size)
  const heightRatio = resolveCharacterHeightRatio(character, expression?.name, layout)
  return applyDistanceScaleToCharacterSize({ size, heightRatio }, placementScale)
}
