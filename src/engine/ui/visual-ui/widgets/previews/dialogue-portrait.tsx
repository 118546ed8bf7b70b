/*
 * Draws the portrait element with the author's sample picture, or with a labelled placeholder
 * while no picture is set. Both sit in the frame that the real portrait uses, which is kept
 * visible here.
 */
import { parseCssColor } from '@engine/base/css-color'
import { isPositive } from '@engine/base/numbers'
import { readRecord, readTrimmed } from '@engine/content/read'
import type { PortraitCrop } from '@engine/types/portrait'
import { PortraitFrame, PortraitPicture } from '../dialogue-portrait/dialogue-portrait'
import type { ControlProps } from '../widget'
import './previews.css'

export function DialoguePortraitPreview({ el, services }: ControlProps) {
  const uri = readTrimmed(el.props?.previewPortraitAsset)
  const portrait = { uri, expression: '', crop: readCrop(el.props?.previewPortraitCrop) }
  return (
    <PortraitFrame el={el} visible>
      {uri ? (
        <PortraitPicture el={el} services={services} portrait={portrait} preparedSurface={null} />
      ) : (
        <PortraitPlaceholder isFilled={isVisibleFill(el.style?.fill)} />
      )}
    </PortraitFrame>
  )
}

function PortraitPlaceholder({ isFilled }: { isFilled: boolean }) {
  return (
    <div
      className="vui-portrait-placeholder"
      data-visual-ui-dialogue-portrait-placeholder=""
      data-editor-only-preview=""
      data-unfilled={isFilled ? undefined : ''}
      aria-hidden
    >
      <span>头像预览</span>
    </div>
  )
}

function readCrop(value: unknown): PortraitCrop | undefined {
  const { x, y, w, h } = readRecord(value)
  // A crop counts whole or not at all. Its corner may be 0 or negative, but a width or height of 0
  // would leave no picture, so { x: 0, y: 0, w: 1, h: 0 } gives undefined.
  return typeof x === 'number' && typeof y === 'number' && isPositive(w) && isPositive(h) ? { x, y, w, h } : undefined
}

/** A colour that cannot be read, such as a variable, is taken for one that shows. */
function isVisibleFill(fill: unknown): boolean {
  // A missing fill reads as 'transparent' and so does not show, nor does a colour whose parsed
  // alpha is 0.
  const color = readTrimmed(fill, 'transparent')
  return color !== 'transparent' && parseCssColor(color)?.alpha !== 0
}
