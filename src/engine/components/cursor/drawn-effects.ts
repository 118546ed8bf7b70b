import { keysOf } from '@engine/base/records'
import type { GameCursorSize } from '@engine/types/engine-config'
import type { OverlayImage } from './overlay'

/** The classes of each effect's layers, bottom first. A rule for the first one marks a text as that effect. */
const EFFECT_LAYERS = {
  'pixel-pointer': ['wistral-pixel-pointer__body', 'wistral-pixel-pointer__shade'],
  'petal-pointer': ['wistral-petal-pointer__outline', 'wistral-petal-pointer__fill', 'wistral-petal-pointer__dot'],
  'neon-outline': ['wistral-neon-pointer__outline', 'wistral-neon-pointer__core'],
} as const
type GameCursorCssEffect = keyof typeof EFFECT_LAYERS

const EFFECT_HOTSPOT = { x: 2, y: 2 }
const LOADS_A_FILE = /url\s*\(|@import/i

export function findGameCursorCssEffect(css: string): GameCursorCssEffect | null {
  if (LOADS_A_FILE.test(css)) return null
  const hasRuleFor = (className: string) => new RegExp(`\\.${className}\\s*\\{`, 'i').test(css)
  return keysOf(EFFECT_LAYERS).find((effect) => hasRuleFor(EFFECT_LAYERS[effect][0])) ?? null
}

/** The shadow root keeps the author's rules away from the page. */
export function createGameCursorCssEffectVisual(
  effect: GameCursorCssEffect,
  css: string,
  size: GameCursorSize,
): OverlayImage {
  const element = document.createElement('div')
  element.setAttribute('data-game-cursor-css-effect', effect)
  const style = Object.assign(document.createElement('style'), { textContent: css })
  const layers = EFFECT_LAYERS[effect].map((className) => Object.assign(document.createElement('span'), { className }))
  element.attachShadow({ mode: 'open' }).append(style, ...layers)
  return { element, ...size, hotspot: EFFECT_HOTSPOT }
}
