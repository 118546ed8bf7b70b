export const GAME_CURSOR_HIDDEN_NATIVE_VALUE = 'none'

const GAME_CURSOR_NATIVE_HIDDEN_ATTRIBUTE = 'data-game-cursor-native-hidden'
const GAME_CURSOR_NATIVE_GUARD_ATTRIBUTE = 'data-game-cursor-native-guard'

function rule(selectors: string[], value: string): string {
  return `${selectors.join(', ')} { cursor: ${value} !important; }`
}

function withPseudoElements(selector: string): string[] {
  return [selector, `${selector}::before`, `${selector}::after`]
}

/** Everything inside the root inherits, so buttons and screens show the game's cursor too. No value, no rules. */
export function buildGameCursorCss(rootSelector: string, value: string): string {
  return value && `${rule([rootSelector], value)}\n${rule([`${rootSelector} *`], 'inherit')}`
}

export function buildGameCursorOverlayCss(rootSelector: string): string {
  const hidden = rule(withPseudoElements(rootSelector), GAME_CURSOR_HIDDEN_NATIVE_VALUE)
  return `${hidden}\n${rule(withPseudoElements(`${rootSelector} *`), 'inherit')}`
}

/** Hides the system's cursor over the whole page, until this and every other guard is released. */
export function acquireDocumentCursorGuard(): () => void {
  const style = document.createElement('style')
  style.setAttribute(GAME_CURSOR_NATIVE_GUARD_ATTRIBUTE, 'true')
  style.textContent = buildGameCursorOverlayCss(`:root[${GAME_CURSOR_NATIVE_HIDDEN_ATTRIBUTE}="true"]`)
  document.head.append(style)
  document.documentElement.setAttribute(GAME_CURSOR_NATIVE_HIDDEN_ATTRIBUTE, 'true')
  return () => {
    style.remove()
    if (document.head.querySelector(`[${GAME_CURSOR_NATIVE_GUARD_ATTRIBUTE}]`)) return
    document.documentElement.removeAttribute(GAME_CURSOR_NATIVE_HIDDEN_ATTRIBUTE)
  }
}
