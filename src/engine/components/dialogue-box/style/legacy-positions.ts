/*
 * Positions that use "right" are rewritten as plain pixels measured on the design-sized stage,
 * before a slot's data or a character's style is put to use. Each coordinate is handled by itself,
 * and whatever needs no change or cannot be read is passed on as it was. Unchanged strings matter
 * here, because comparing them decides whether the slot is patched at all.
 */
import { pairV2ToString, type Size } from '@engine/base/coordinates'
import { deepMerge } from '@engine/base/records'
import { DESIGN_HEIGHT_PX, DESIGN_WIDTH_PX } from '@engine/content/stage/design-scale'
import type { DialogueBoxConfig } from '@engine/types/slot-styles'
import { DEFAULT_DIALOGUE_BOX_V2_CONFIG } from '@engine/ui/built-in/default-styles'
import { formatNumber } from '@engine/ui/text/paint/css-values'
import { splitPair } from '../../slots/styles/pairs'

// Older presets may place a box by the keyword "right", which the engine's coordinate strings do not know.

const LEGACY_POSITION_PICKER_REFERENCE: Size = { width: DESIGN_WIDTH_PX, height: DESIGN_HEIGHT_PX }
const DEFAULT_DIALOGUE_SIZE = pairV2ToString(DEFAULT_DIALOGUE_BOX_V2_CONFIG.layout.box.size)
const DEFAULT_NAME_CARD_SIZE = pairV2ToString(DEFAULT_DIALOGUE_BOX_V2_CONFIG.layout.name_card.size)

const LENGTH = String.raw`-?\d+(?:\.\d+)?(?:px|%)?`
/**
 * A base, then at most one signed offset. The offset may carry its own minus, so "right--5" lies 5
 * pixels beyond the edge.
 */
const POSITION_UNIT = new RegExp(`^(${LENGTH}|left|top|center|right|bottom)(?:([+-])(${LENGTH}))?$`)

/** In pixels. "right" and "bottom" put the element's near edge on the far edge; only "center" minds its size. */
function parsePositionUnit(
  text: string,
  axis: 'x' | 'y',
  size: number,
  reference = LEGACY_POSITION_PICKER_REFERENCE,
): number | null {
  const [, base, sign, offset = '0'] = POSITION_UNIT.exec(text.trim().toLowerCase()) ?? []
  if (base === undefined) return null
  const extent = axis === 'x' ? reference.width : reference.height
  // A percentage is taken of the stage along the same axis, for offsets as well as for bases.
  const pixels = (length: string) => Number.parseFloat(length) * (length.endsWith('%') ? extent / 100 : 1)
  const keywords: Record<string, number> = {
    left: 0,
    top: 0,
    center: (extent - size) / 2,
    right: extent,
    bottom: extent,
  }
  // `??` lets the 0 of "left" and "top" stand; only a base that is no keyword is read as a length.
  // "right-10%" on a width of 1920 gives 1920 - 192 = 1728.
  const position = (keywords[base] ?? pixels(base)) + (sign === '-' ? -pixels(offset) : pixels(offset))
  return Number.isFinite(position) ? position : null
}

function usesRightKeyword(unit: string): boolean {
  return unit.toLowerCase().startsWith('right')
}

export function normalizeV1PositionForEngine(position: string, size: string): string {
  const pair = splitPair(position)
  if (!pair?.some(usesRightKeyword)) return position
  // A missing or unreadable size may count as 0, since only "center" depends on it and just the
  // units with "right" are converted.
  const [width = '0', height = '0'] = splitPair(size) ?? []
  const convert = (unit: string, axis: 'x' | 'y', length: string) => {
    if (!usesRightKeyword(unit)) return unit
    const pixels = parsePositionUnit(unit, axis, parsePositionUnit(length, axis, 0) ?? 0)
    // A unit such as "right-far" passes the keyword check but not the pattern, and stays as
    // written.
    return pixels === null ? unit : formatNumber(pixels)
  }
  return `(${convert(pair[0], 'x', width)},${convert(pair[1], 'y', height)})`
}

/** The record itself when no position had to change. */
export function normalizeDialogueBoxPositionsForRuntime(slot: DialogueBoxConfig | null): DialogueBoxConfig | null {
  if (!slot?.styles) return slot
  const dialogue = positionPatch(slot.styles.dialogue, DEFAULT_DIALOGUE_SIZE)
  const name_card = positionPatch(slot.styles.name_card, DEFAULT_NAME_CARD_SIZE)
  return dialogue || name_card ? deepMerge(slot, { styles: { dialogue, name_card } }) : slot
}

function positionPatch(box: { box_size?: string; box_position?: string } | undefined, defaultSize: string) {
  if (!box?.box_position) return undefined
  const box_position = normalizeV1PositionForEngine(box.box_position, box.box_size ?? defaultSize)
  // Undefined means no change; when both boxes report it, the caller returns the slot itself.
  return box_position === box.box_position ? undefined : { box_position }
}
