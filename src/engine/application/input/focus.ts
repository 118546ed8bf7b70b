import { getEngineRootElement } from './root-element'

/** "true" on the game view of a player embedded in a page that owns the keyboard. */
export const ENGINE_PRESERVE_EXTERNAL_FOCUS_ATTRIBUTE = 'data-qev-engine-preserve-external-focus'
const ENGINE_FOCUS_ROOT_SELECTOR = `[${ENGINE_PRESERVE_EXTERNAL_FOCUS_ATTRIBUTE}]`
const ACTIVE_MODAL_SELECTOR = '[data-active-modal="true"]'

/** "player-input": the story asks the player to type, which outranks an outside button that merely started it. */
export type FocusReason = 'player-input'

type MaybeElement = Element | null | undefined

function resolveEngineFocusRoot(element: MaybeElement): Element | null {
  return element?.closest(ENGINE_FOCUS_ROOT_SELECTOR) ?? null
}

export function enginePreservesExternalFocus(element: MaybeElement): boolean {
  return resolveEngineFocusRoot(element)?.getAttribute(ENGINE_PRESERVE_EXTERNAL_FOCUS_ATTRIBUTE) === 'true'
}

export function shouldPreserveExternalFocus(context: MaybeElement): boolean {
  const root = resolveEngineFocusRoot(context)
  if (!root || !enginePreservesExternalFocus(root)) return false
  const { activeElement, body, documentElement } = root.ownerDocument
  if (!activeElement?.isConnected || activeElement === body || activeElement === documentElement) return false
  return !root.contains(activeElement)
}

/** Moves the keyboard to the target unless the embedding page must keep it. Returns whether it did. */
export function focusEngineElement(
  target: HTMLElement | null | undefined,
  context: MaybeElement = target,
  reason?: FocusReason,
): boolean {
  if (!target) return false
  const overridesPage = reason === 'player-input' && target.ownerDocument.activeElement instanceof HTMLButtonElement
  if (!overridesPage && shouldPreserveExternalFocus(context)) return false
  try {
    target.focus({ preventScroll: true })
  } catch {
    target.focus()
  }
  return true
}

/** For panels outside the engine that borrowed the keyboard. A modal screen that is open has it instead of the game. */
export function focusGameView(): boolean {
  const root = getEngineRootElement()
  return focusEngineElement(root?.querySelector<HTMLElement>(ACTIVE_MODAL_SELECTOR) ?? root)
}

/** Whether such a panel is open. Listeners on the window hear its keys too, and must leave them alone. */
export function isGameCovered(): boolean {
  return getEngineRootElement()?.closest('[inert]') != null
}
