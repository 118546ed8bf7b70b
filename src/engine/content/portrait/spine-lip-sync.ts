/*
 * Settles how a Spine skeleton's mouth is driven, either from authored settings or by a guess from
 * names. The authored way keeps the names given for known shapes. The guess takes the last word of
 * an attachment's or animation's name and looks it up in a table of shape words. Both give
 * undefined when too little is left to move a mouth.
 */
import {
  LIP_SYNC_CONFIG_SHAPES,
  type LipSyncShape,
  type LipSyncShapeNames,
  type SpineLipSyncCandidates,
  type SpineLipSyncConfig,
  type SpineMouthConfig,
} from '@engine/types/portrait'
import { unlessEmpty } from '../members'
import { readRecord, readTrimmed } from '../read'

/**
 * Matches inside longer words too: "clip" passes because of "lip". A global flag would make `test`
 * carry its position over from one name to the next.
 */
const MOUTH_NAME = /mouth|lip|kuchi|嘴|口/i

/**
 * Names are lowercased before the lookup, so Latin words must stand here in lower case.
 */
const SHAPE_WORDS: Record<LipSyncShape, readonly string[]> = {
  closed: ['close', 'closed', 'shut', 'mm', '闭', '閉', '闭嘴', '閉嘴', 'ん'],
  open: ['open', '开', '開', '开口', '開口'],
  a: ['a', 'あ', 'ア', '啊', '阿'],
  i: ['i', 'い', 'イ', '咦', '衣'],
  u: ['u', 'う', 'ウ', '呜', '嗚', '乌', '烏'],
  e: ['e', 'え', 'エ', '诶', '誒', '欸'],
  o: ['o', 'お', 'オ', '哦', '喔'],
}

/** Returns undefined for a record without a usable mouth; the runtime then detects one from the skeleton's names. */
export function normalizeSpineLipSync(value: unknown): SpineLipSyncConfig | undefined {
  const raw = readRecord(value)
  // Comes before the mode, so that lip sync switched off stays distinct from undefined, whatever
  // else the record holds.
  if (raw.enabled === false) return { enabled: false }
  if (raw.mode === 'slot') {
    const slotName = readTrimmed(raw.slotName)
    const attachments = unlessEmpty(shapeNames(raw.attachments))
    return slotName && attachments ? { mode: 'slot', slotName, attachments } : undefined
  }
  if (raw.mode !== 'animation') return undefined
  const animations = shapeNames(raw.animations)
  const openAnimationName = readTrimmed(raw.openAnimationName)
  // An open animation is enough by itself; `animations` may then be empty.
  if (openAnimationName) return { mode: 'animation', animations, openAnimationName }
  return unlessEmpty(animations) && { mode: 'animation', animations }
}

function shapeNames(value: unknown): LipSyncShapeNames {
  const names: LipSyncShapeNames = {}
  for (const shape of LIP_SYNC_CONFIG_SHAPES) {
    const name = readTrimmed(readRecord(value)[shape])
    if (name) names[shape] = name
  }
  return names
}

/** Guesses a skeleton's mouth from its names: the slot with most open shapes, else animations such as "mouth/a". */
export function detectSpineLipSync({ slots, animations }: SpineLipSyncCandidates): SpineMouthConfig | undefined {
  let best: SpineMouthConfig | undefined
  let mostOpenShapes = 0
  for (const slot of slots) {
    if (!MOUTH_NAME.test(slot.name)) continue
    const attachments = mapShapes(slot.attachments)
    const openShapes = Object.keys(attachments).filter((shape) => shape !== 'closed').length
    // A slot with closed shapes alone counts 0 and is passed over, and of equal slots the first
    // stays.
    if (openShapes <= mostOpenShapes) continue
    mostOpenShapes = openShapes
    best = { mode: 'slot', slotName: slot.name, attachments }
  }
  if (best) return best

  // The last word names the shape, so the words before it must name the mouth: "mouth/o" is tested
  // as "mouth", but a bare "o" as empty text, which fails.
  const shapes = mapShapes(animations.filter((name) => MOUTH_NAME.test(nameTokens(name).slice(0, -1).join(' '))))
  return unlessEmpty(shapes) && { mode: 'animation', animations: shapes }
}

function nameTokens(name: string): string[] {
  return name.split(/[\s_\-/\\.:|]+/).filter(Boolean)
}

function mapShapes(names: readonly string[]): LipSyncShapeNames {
  const shapes: LipSyncShapeNames = {}
  for (const name of names) {
    const word = nameTokens(name).at(-1)?.toLowerCase() ?? ''
    const shape = LIP_SYNC_CONFIG_SHAPES.find((candidate) => SHAPE_WORDS[candidate].includes(word))
    // The first name for a shape wins, and it is kept as written, since the skeleton knows it by
    // that spelling.
    if (shape) shapes[shape] ??= name
  }
  return shapes
}
