import { type RefObject, useLayoutEffect } from 'react'

const SIZE_STEP = 0.05
/** Smaller letters are no longer easy to read. */
const SMALLEST_PX = 18

/** Keeps a long name on its card: on one line of smaller letters, unless the card has room for several lines. */
export function useFittedName(card: RefObject<HTMLElement | null>, name: string, style: unknown): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another name or another look needs another size
  useLayoutEffect(() => {
    const element = card.current
    const content = element?.firstElementChild
    if (!element || !(content instanceof HTMLElement)) return
    const layOut = (whiteSpace: string, fontSize = '', letterSpacing = '') =>
      Object.assign(element.style, { whiteSpace, fontSize, letterSpacing })
    const isTooWide = (margin = 0) => content.offsetWidth + margin > element.clientWidth

    layOut('nowrap')
    if (!isTooWide()) return void layOut('')
    layOut('')
    if (content.offsetHeight <= element.clientHeight) return
    const { fontSize, letterSpacing } = getComputedStyle(element)
    const [glyphs, gaps] = [Number.parseFloat(fontSize), Number.parseFloat(letterSpacing) || 0]
    let size = 1
    do {
      size -= SIZE_STEP
      layOut('nowrap', `${glyphs * size}px`, `${gaps * size}px`)
      // Half a letter on each side keeps it out of round ends.
    } while (isTooWide(glyphs * size) && glyphs * size > SMALLEST_PX)
    if (isTooWide()) element.style.whiteSpace = ''
  }, [card, name, style])
}
