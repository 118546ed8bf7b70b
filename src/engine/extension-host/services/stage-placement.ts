/*
 * Reads where a character stands in the UI viewport, and tells whether two such readings look
 * alike. A reference is matched to a live sprite, whose transform in design pixels is then scaled
 * to the viewport. Nothing is kept between calls, so a caller holds the last placement itself and
 * compares it with a new one.
 */
import { clamp01, isPositive } from '@engine/base/numbers'
import type { QEVEngine } from '@engine/types/engine'
import { type Container, Matrix } from 'pixi.js'
import type { CharacterStageLayer, CharacterStagePlacement } from '../../../sdk/api/placement'

/** In viewport pixels. */
const PLACEMENT_TRANSLATE_TOLERANCE = 0.5
/**
 * Finer than the translation's, because a matrix entry is multiplied by a length: 0.0001 across
 * 1000 pixels already moves the far edge by 0.1.
 */
const PLACEMENT_MATRIX_TOLERANCE = 0.0001
const PLACEMENT_OPACITY_TOLERANCE = 0.005

export const CHARACTER_RENDER_LAYERS = { overlay: 'OverlayCharacter', normal: 'NormalCharacter' } as const
/**
 * The order decides which character wins when both layers have the same id.
 */
const LAYERS_FRONT_TO_BACK = ['overlay', 'normal'] as const

type StageView = Pick<QEVEngine, 'getConfig' | 'getUIViewport' | 'getRenderLayer'>

interface CharacterStageTarget {
  characterId: string
  layer: CharacterStageLayer
}

/** Reads "overlay:ID" and "normal:ID"; undefined for a plain character id. */
function parseCharacterStageTarget(reference: string): CharacterStageTarget | undefined {
  const layer = LAYERS_FRONT_TO_BACK.find((name) => reference.startsWith(`${name}:`))
  // The extra one skips the colon: "overlay:mio" is cut at 8 and leaves "mio".
  return layer && { characterId: reference.slice(layer.length + 1), layer }
}

/** Null in every doubtful case. */
export function readCharacterStagePlacement(engine: StageView, reference: string): CharacterStagePlacement | null {
  if (typeof reference !== 'string') return null
  // A character's own id may look like a reference with a layer, so the whole text is tried first.
  const targets = LAYERS_FRONT_TO_BACK.map((layer): CharacterStageTarget => ({ characterId: reference, layer }))
  // concat adds a parsed target as one more entry and an empty array as none, so a plain id has
  // two targets and a prefixed one three.
  for (const target of targets.concat(parseCharacterStageTarget(reference) ?? [])) {
    const display = engine
      .getRenderLayer(CHARACTER_RENDER_LAYERS[target.layer])
      .getSprite(target.characterId)?.rawSprite
    // A destroyed sprite is passed over and the search goes on, but the first live one settles the
    // answer, even when measuring it gives null.
    if (display && !display.destroyed) return measure(engine, target, display)
  }
  return null
}

/** Whether the two differ by less than anyone could see. */
export function samePlacement(one: CharacterStagePlacement | null, other: CharacterStagePlacement | null): boolean {
  if (one === other) return true
  if (!one || !other) return false
  // Viewport and bounds must match exactly, while the other numbers have some slack. The limit
  // itself still counts as the same: tx 50 and 50.5 are alike, 50 and 50.75 are not.
  return (
    one.characterId === other.characterId &&
    one.layer === other.layer &&
    one.visible === other.visible &&
    areWithin(PLACEMENT_OPACITY_TOLERANCE, one, other, ['opacity']) &&
    areWithin(0, one.viewport, other.viewport, ['width', 'height']) &&
    areWithin(0, one.localBounds, other.localBounds, ['x', 'y', 'width', 'height']) &&
    areWithin(PLACEMENT_TRANSLATE_TOLERANCE, one.transform, other.transform, ['tx', 'ty']) &&
    areWithin(PLACEMENT_MATRIX_TOLERANCE, one.transform, other.transform, ['a', 'b', 'c', 'd'])
  )
}

function measure(engine: StageView, target: CharacterStageTarget, display: Container): CharacterStagePlacement | null {
  const design = engine.getConfig()
  const viewport = engine.getUIViewport()
  // A design size of zero would divide by zero below, and a viewport size of zero would flatten
  // the transform.
  if (![design.width, design.height, viewport.width, viewport.height].every(isPositive)) return null

  // Worked out from the parents, because the stored world values are those of the last drawn frame.
  const { a, b, c, d, tx, ty } = display.getGlobalTransform(new Matrix(), false)
  const alpha = display.getGlobalAlpha(false)
  const { x, y, width, height } = display.getLocalBounds()
  if (![a, b, c, d, tx, ty, x, y, width, height, alpha].every(Number.isFinite)) return null

  // A design of 160 by 90 in a viewport of 80 by 45 gives 0.5 on both axes. They are kept apart
  // because the two ratios may differ.
  const scaleX = viewport.width / design.width
  const scaleY = viewport.height / design.height
  // The viewport scale comes after the character's own transform, so a, c and tx take scaleX, and
  // b, d and ty take scaleY. The bounds stay unscaled, since the transform is meant to be applied
  // to them.
  return {
    ...target,
    visible: alpha > 0 && isShown(display),
    opacity: clamp01(alpha),
    viewport: { width: viewport.width, height: viewport.height },
    localBounds: { x, y, width, height },
    transform: { a: a * scaleX, b: b * scaleY, c: c * scaleX, d: d * scaleY, tx: tx * scaleX, ty: ty * scaleY },
  }
}

/**
 * Climbs to the root, because hiding a parent leaves the child's own flag true.
 */
function isShown(display: Container): boolean {
  return display.visible && (!display.parent || isShown(display.parent))
}

/**
 * NoInfer lets the keys list alone decide Key, so both objects may carry further fields but must
 * have the listed ones.
 */
function areWithin<Key extends string>(
  tolerance: number,
  one: Record<NoInfer<Key>, number>,
  other: Record<NoInfer<Key>, number>,
  keys: readonly Key[],
): boolean {
  return keys.every((key) => Math.abs(one[key] - other[key]) <= tolerance)
}
