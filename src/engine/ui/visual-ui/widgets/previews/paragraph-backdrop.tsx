/*
 * Covers its positioned container with one flat colour that lets pointers through, black unless
 * the author chose another.
 */
import { readLooseNumber, readTrimmed } from '@engine/content/read'
import type { ControlProps } from '../widget'

const DEFAULT_OPACITY_PERCENT = 70

/** Tints the page as paragraph mode would. */
export function VisualUIParagraphBackdrop({ el: { props = {} } }: Pick<ControlProps, 'el'>) {
  // 33.4 paints at an opacity of 0.334, while the data attribute, being rounded, says 33.
  const percent = readLooseNumber(props.backdropOpacity, DEFAULT_OPACITY_PERCENT, 0, 100)
  return (
    <div
      data-visual-ui-paragraph-backdrop=""
      data-visual-ui-paragraph-backdrop-opacity={Math.round(percent)}
      aria-hidden
      style={{
        position: 'absolute',
        inset: 0,
        pointerEvents: 'none',
        opacity: percent / 100,
        backgroundColor: readTrimmed(props.backdropColor, '#000000'),
      }}
    />
  )
}
