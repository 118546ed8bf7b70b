// The elements of the default pages that a theme dresses alike.
import { SETTINGS_TITLE_IDS } from '../families/base-page'
import type { ElementEdit, ElementKey } from './edit-page'

export const SETTINGS_PARTS = {
  cards: ['vol-card', 'text-card', 'display-card', 'language-card', 'voice-card'],
  cardTitles: SETTINGS_TITLE_IDS,
  labels: [
    'vol-master-label',
    'vol-bgm-label',
    'vol-se-label',
    'vol-voice-label',
    'speed-label',
    'auto-speed-label',
    'skip-label',
    'stopvoice-label',
    'display-label',
    'language-label',
    'voice-label',
  ],
  sliders: [
    'vol-master-slider',
    'vol-bgm-slider',
    'vol-se-slider',
    'vol-voice-slider',
    'speed-slider',
    'auto-speed-slider',
  ],
  selects: ['skip-select', 'language-select', 'voice-select'],
  switches: ['stopvoice-switch', 'display-switch'],
  /** Restore the settings, leave the game, go to the title. */
  buttons: ['reset-btn', 'button-mrvvgpma-1', 'button-mrvvhi2h-2'],
} as const

export const TITLE_MENU_NUMBERS = ['menu-num-1', 'menu-num-2', 'menu-num-3', 'menu-num-4', 'menu-num-5'] as const

/** For cards of tracks and scenes with a ground of their own, whose edges the texts must not touch. */
export const GALLERY_CARD_TEXTS: Record<ElementKey, ElementEdit> = {
  'track-index': { rect: { x: 18 } },
  'track-title': { rect: { x: 72, y: 8, w: 392 } },
  'track-artist': { rect: { x: 72, y: 38, w: 392 } },
  'fragment-title': { rect: { x: 16, y: 168, w: 328 } },
  'fragment-description': { rect: { x: 16, y: 206, w: 328 } },
}

export const TOOLBAR_BUTTON_COUNT = 9

export function editEach(
  keys: readonly ElementKey[],
  edit: ElementEdit | ((index: number) => ElementEdit),
): Record<ElementKey, ElementEdit> {
  return Object.fromEntries(keys.map((key, index) => [key, typeof edit === 'function' ? edit(index) : edit]))
}

interface ToolbarRow {
  /** The left edge of the first button. */
  x: number
  y: number
  /** Of one button. */
  w: number
  h: number
}

/** Puts the toolbar's buttons side by side. Their labels take the whole button, and there are no icons. */
export function toolbarRow({ x, y, w, h }: ToolbarRow): Record<ElementKey, ElementEdit> {
  const buttons = Array.from({ length: TOOLBAR_BUTTON_COUNT }, (_, index) => `toolbar-part-${index + 1}`)
  const whole: ElementEdit = { rect: { x: 0, y: 0, w, h } }
  return {
    ...editEach(buttons, (index) => ({ rect: { x: x + index * w, y, w, h } })),
    ...editEach(
      buttons.flatMap((id) => [`${id}-0`, `${id}-2`]),
      whole,
    ),
  }
}
