import { type RefObject, useLayoutEffect } from 'react'

const SIZE_STEP = 0.05
/** Below this part of its size a name is no longer easy to read. */
const SMALLEST_SIZE = 0.6

/** Keeps a long name on its card: on one line of smaller letters, unless the card has room for several lines. */
export function useFittedName(card: RefObject<HTMLElement | null>, name: string, style: unknown): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another name or another look needs another size
  useLayoutEffect(() => {
    const element = card.current
    const content = element?.firstElementChild
    if (!element || !(content instanceof HTMLElement)) return
    const layOut = (whiteSpace: string, fontSize = '') => Object.assign(element.style, { whiteSpace, fontSize })
    const isTooWide = () => content.offsetWidth > element.clientWidth

    layOut('nowrap')
    if (!isTooWide()) return void layOut('')
    layOut('')
    if (content.offsetHeight <= element.clientHeight) return
    const fullSize = Number.parseFloat(getComputedStyle(element).fontSize)
    let size = 1
    do {
      size -= SIZE_STEP
      layOut('nowrap', `${fullSize * size}px`)
    } while (isTooWide() && size > SMALLEST_SIZE)
  }, [card, name, style])
}
