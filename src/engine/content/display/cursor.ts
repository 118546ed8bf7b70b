import { isFiniteNumber } from '@engine/base/numbers'
import { decodeOrKeep } from '@engine/base/percent-encoding'
import type { GameCursorSettings, GameCursorSize } from '@engine/types/engine-config'
import { readOneOf, readRecord, readStrictNumber, readTrimmed } from '../read'
import { NEON_OUTLINE_CURSOR_CSS, PETAL_POINTER_CURSOR_CSS, PIXEL_POINTER_CURSOR_CSS } from './cursor-recipes'

const MIN_GAME_CURSOR_SIZE = 8
const MAX_GAME_CURSOR_SIZE = 128
const MAX_GAME_CURSOR_SOURCE_HOTSPOT = 16383
const DEFAULT_SIDE_PX = 24
const MAX_PIXEL_RATIO = 4

const legacyImageCursor = (name: string) =>
  new RegExp(`^url\\s*\\([^)]*${name}@2x\\.png[^)]*\\)\\s+4\\s+4\\s*,\\s*default$`, 'i')

const LEGACY_CURSORS: readonly [stored: RegExp, recipe: string][] = [
  [/^var\(--wistral-(scarlet-star|pixel-pointer)-cursor, none\)$/, PIXEL_POINTER_CURSOR_CSS],
  [legacyImageCursor('css-amber-pointer'), PETAL_POINTER_CURSOR_CSS],
  [legacyImageCursor('css-neon-outline'), NEON_OUTLINE_CURSOR_CSS],
]

/** @public For an editor of project settings. */
export const DEFAULT_GAME_CURSOR_SETTINGS: Readonly<GameCursorSettings> = normalizeGameCursorSettings({})

/** The result shares nothing with the input. */
export function normalizeGameCursorSettings(value: unknown): GameCursorSettings {
  const raw = readRecord(value)
  const image = readTrimmed(raw.image)
  const { css, migrated } = migrateLegacyCursorCss(raw.css)
  return {
    mode: readOneOf(raw.mode, ['system', 'hidden', 'css', 'custom'], 'system'),
    image,
    imagePixelRatio: normalizePixelRatio(raw.imagePixelRatio, image),
    imageSize: normalizeGameCursorSize(raw.imageSize),
    hotspot: normalizeHotspot(raw.hotspot),
    fallback: readOneOf(raw.fallback, ['auto', 'default', 'pointer'], 'default'),
    css,
    cssImagePixelRatio: migrated ? 1 : normalizePixelRatio(raw.cssImagePixelRatio, ''),
    cssImageSize: normalizeGameCursorSize(migrated ? undefined : raw.cssImageSize),
  }
}

export const cloneGameCursorSettings = normalizeGameCursorSettings

function normalizeGameCursorSize(value: unknown): GameCursorSize {
  const raw = readRecord(value)
  const side = (px: unknown) =>
    Math.round(readStrictNumber(px, DEFAULT_SIDE_PX, MIN_GAME_CURSOR_SIZE, MAX_GAME_CURSOR_SIZE))
  return { width: side(raw.width), height: side(raw.height) }
}

function normalizeHotspot(value: unknown): GameCursorSettings['hotspot'] {
  const raw = readRecord(value)
  const offset = (px: unknown) => Math.round(readStrictNumber(px, 0, 0, MAX_GAME_CURSOR_SOURCE_HOTSPOT))
  return { x: offset(raw.x), y: offset(raw.y) }
}

function normalizePixelRatio(value: unknown, address: string): number {
  if (isFiniteNumber(value) && value >= 1) return Math.min(value, MAX_PIXEL_RATIO)
  return inferGameCursorAssetPixelRatio(address)
}

/** Reads the ratio from a file name such as "hand@2x.png" or "hand@1.5x-hover.png". */
export function inferGameCursorAssetPixelRatio(address: string): number {
  if (/^data:/i.test(address)) return 1
  const path = decodeOrKeep(address).replace(/[?#].*$/s, '')
  const ratio = Number(/@(\d+(?:\.\d+)?)x(?:-[^./\\]+)?\.[^./\\]+$/i.exec(path)?.[1])
  return readStrictNumber(ratio, 1, 1, MAX_PIXEL_RATIO)
}

function migrateLegacyCursorCss(value: unknown): { css: string; migrated: boolean } {
  const css = readTrimmed(value)
  const recipe = LEGACY_CURSORS.find(([stored]) => stored.test(css))?.[1]
  return { css: recipe ?? css, migrated: recipe !== undefined }
}
