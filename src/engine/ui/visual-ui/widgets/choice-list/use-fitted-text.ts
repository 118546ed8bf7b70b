import { type CSSProperties, type RefObject, useLayoutEffect } from 'react'

const TIGHT_LINE_HEIGHT = 1.15
const SIZE_STEP = 0.05
/** Below this part of its size a text is no longer easy to read, so what is still too long is cut off. */
const SMALLEST_SIZE = 0.6

/**
 * Keeps an option readable that is too long for its place: its lines move closer together, and then its letters
 * become smaller.
 */
export function useFittedText(
  layer: RefObject<HTMLElement | null>,
  { fontSize, lineHeight }: CSSProperties,
  content: unknown,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text needs another size
  useLayoutEffect(() => {
    const element = layer.current
    if (!element || typeof fontSize !== 'number' || typeof lineHeight !== 'number') return
    let size = 1
    let height = lineHeight
    const apply = () => Object.assign(element.style, { fontSize: `${fontSize * size}px`, lineHeight: `${height}` })
    // The room above and below the letters of a line may be cut off.
    const isCutOff = () => element.scrollHeight - (fontSize * size * (height - 1)) / 2 > element.clientHeight + 1
    apply()
    if (!isCutOff()) return
    height = Math.min(lineHeight, TIGHT_LINE_HEIGHT)
    apply()
    while (isCutOff() && size > SMALLEST_SIZE) {
      size -= SIZE_STEP
      apply()
    }
  }, [layer, fontSize, lineHeight, content])
}
