import { type CSSProperties, type RefObject, useLayoutEffect } from 'react'

const TIGHT_LINE_HEIGHT = 1.15
const SIZE_STEP = 0.05
/** Below this part of its size a text is no longer easy to read, so for what is still too long the option grows. */
const SMALLEST_SIZE = 0.75

/** How many times its authored height an option has. */
const STRETCH = '--vui-choice-stretch'

/** A length down an option or one of its layers, which follows the option when that grows. */
export function stretching(length: CSSProperties['height']): CSSProperties['height'] {
  return typeof length === 'number' ? `calc(${length}px * var(${STRETCH}, 1))` : length
}

/**
 * Keeps an option readable that is too long for its place: its lines move closer together, then its letters become
 * smaller, and then the whole option becomes higher.
 */
export function useFittedText(
  layer: RefObject<HTMLElement | null>,
  { fontSize, lineHeight }: CSSProperties,
  content: unknown,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text needs another size
  useLayoutEffect(() => {
    const element = layer.current
    const box = element?.closest<HTMLElement>('.vui-choice-layer')
    const option = element?.closest<HTMLElement>('.vui-choice-option')
    if (!element || !box || !option || typeof fontSize !== 'number' || typeof lineHeight !== 'number') return
    let size = 1
    let height = lineHeight
    const apply = () => Object.assign(element.style, { fontSize: `${fontSize * size}px`, lineHeight: `${height}` })
    // The room above and below the letters of a line may be cut off.
    const isCutOff = () => element.scrollHeight - (fontSize * size * (height - 1)) / 2 > element.clientHeight + 1
    // Measured in the authored place. The option itself keeps its height meanwhile, or a list scrolled to its end would
    // move.
    box.style.setProperty(STRETCH, '1')
    apply()
    if (isCutOff()) {
      height = Math.min(lineHeight, TIGHT_LINE_HEIGHT)
      apply()
    }
    while (isCutOff() && size > SMALLEST_SIZE) {
      size -= SIZE_STEP
      apply()
    }
    const stretch = isCutOff() ? element.scrollHeight / Math.max(1, element.clientHeight) : 1
    box.style.removeProperty(STRETCH)
    option.style.setProperty(STRETCH, `${stretch}`)
  }, [layer, fontSize, lineHeight, content])
}
