import { hasCoarsePointer } from '@engine/base/coarse-pointer'

export const POINTER_IN_USE_ATTRIBUTE = 'data-qev-pointer-in-use'

/**
 * Marks the game view until the next key. A screen focuses its first button when it opens, and browsers ring a button
 * that a script focuses even if the player has only clicked or tapped so far. Returns the remover.
 */
export function markPointerUse(root: HTMLElement): () => void {
  const onPointerDown = () => root.setAttribute(POINTER_IN_USE_ATTRIBUTE, '')
  const onKeyDown = () => root.removeAttribute(POINTER_IN_USE_ATTRIBUTE)
  if (hasCoarsePointer()) onPointerDown()
  window.addEventListener('pointerdown', onPointerDown, true)
  window.addEventListener('keydown', onKeyDown, true)
  return () => {
    window.removeEventListener('pointerdown', onPointerDown, true)
    window.removeEventListener('keydown', onKeyDown, true)
  }
}
