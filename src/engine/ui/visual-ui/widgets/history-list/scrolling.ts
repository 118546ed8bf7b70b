// Each `install…` function works on the list's scroll area and returns its remover.

/** The mask reaches this far beyond each edge, or a scaled page would show a seam there. */
const HISTORY_MASK_EDGE_OVERSCAN = 4

const PAGE_KEY_INTERVAL_MS = 300
const PAGE_KEY_DIRECTIONS = new Map([
  ['PageUp', -1],
  ['PageDown', 1],
])

/** A jump to the end has arrived when this many frames in a row found nothing left. */
const SETTLED_FRAMES = 3
/** Stops the jumps for a list that never settles, so that they cannot fight the player. */
const MAX_JUMP_FRAMES = 30
const ROUNDING_PX = 1

/** "instant" also overrides the smooth scrolling of the paper layout's style sheet. */
export function scrollArea(area: HTMLElement, top: number, behavior: 'smooth' | 'instant'): void {
  if (typeof area.scrollTo === 'function') area.scrollTo({ top, behavior })
  else area.scrollTop = top
}

/** Rows off screen have an estimated height. Each jump lays out the rows it reveals, which moves the end again. */
export function installJumpToEnd(area: HTMLElement): () => void {
  let frames = 0
  let settled = 0
  let request = requestAnimationFrame(jump)
  function jump(): void {
    const end = area.scrollHeight - area.clientHeight
    settled = end - area.scrollTop > ROUNDING_PX ? 0 : settled + 1
    if (settled === 0) scrollArea(area, end, 'instant')
    if (settled < SETTLED_FRAMES && ++frames < MAX_JUMP_FRAMES) request = requestAnimationFrame(jump)
  }
  return () => cancelAnimationFrame(request)
}

/** Page Up and Page Down scroll by `ratio` of the visible height, wherever in the game the focus is. */
export function installPageKeys(area: HTMLElement, ratio: number): () => void {
  let lastScrollAt = -Infinity
  function onKeyDown(event: KeyboardEvent): void {
    const direction = PAGE_KEY_DIRECTIONS.get(event.key)
    if (!direction || area.closest('[inert]')) return
    event.preventDefault()
    if (performance.now() - lastScrollAt < PAGE_KEY_INTERVAL_MS) return
    lastScrollAt = performance.now()
    scrollArea(area, area.scrollTop + direction * area.clientHeight * ratio, 'smooth')
  }
  window.addEventListener('keydown', onKeyDown, true)
  return () => window.removeEventListener('keydown', onKeyDown, true)
}

function historyTopMaskImage(scrollTop: number, fadeDistance: number): string {
  if (fadeDistance <= 0) return ''
  const top = `rgba(0,0,0,${Math.max(0, 1 - scrollTop / fadeDistance)})`
  return `linear-gradient(to bottom, ${top} 0%, ${top} 10%, #000 20%)`
}

/** Writes the mask straight to the area, so that scrolling renders nothing. */
export function installTopFade(area: HTMLElement, fadeDistance: number): () => void {
  const size = `calc(100% + ${2 * HISTORY_MASK_EDGE_OVERSCAN}px)`
  const offset = `${-HISTORY_MASK_EDGE_OVERSCAN}px`
  function setMask(mask: string): void {
    // Older web views know only the prefixed name.
    for (const name of ['-webkit-mask', 'mask']) area.style.setProperty(name, mask)
  }
  function update(): void {
    setMask(`${historyTopMaskImage(area.scrollTop, fadeDistance)} ${offset} ${offset} / ${size} ${size} no-repeat`)
  }
  const request = requestAnimationFrame(update)
  area.addEventListener('scroll', update, { passive: true })
  return () => {
    cancelAnimationFrame(request)
    area.removeEventListener('scroll', update)
    setMask('')
  }
}
