/*
 * Draws the frame of one paragraph and leaves an empty span inside it for a typewriter to fill.
 * The row's state follows from its index and the active index, and is exposed as data attributes
 * on both the row and its inner box. Text paint takes one of two forms: set directly on the text
 * wrapper, or paired, with an outline layer beside the face.
 */
import {
  needsVisualUITextPaintLayer,
  visualUITextFaceLayerStyle,
  visualUITextOutlineLayerStyle,
  visualUITextPairedRevealKind,
  visualUITextPairedRevealVariables,
} from '@engine/ui/text/paint/layer-styles'
import type { TextPaintStyle } from '@engine/ui/text/paint/paint-properties'
import { USER_CONTENT } from '@engine/ui/text/user-content'
import type { ParagraphAppearance } from '@engine/ui/visual-ui/style-projection/paragraph'
import { resolveParagraphReadRowPresentation } from '@engine/ui/visual-ui/styles/paragraph-row'
import type { CSSProperties } from 'react'
import type { PageLook } from './use-page-look'
import '@engine/ui/text/styles/paired-paint.css'

interface Props {
  look: PageLook
  index: number
  activeIndex: number
}

/** One paragraph. Its words never pass through React: a typewriter writes them. */
export function ParagraphRow({ look, index, activeIndex }: Props) {
  const { projection, readPresentation, isPaired } = look
  // The read behaviour and the distance to the active row decide whether this row is current, read
  // or hidden, and how it looks.
  const row = resolveParagraphReadRowPresentation(readPresentation, { index, activeIndex })
  const isActive = row.state === 'current'
  const stateAttributes = {
    'data-paragraph-state': row.state,
    'data-paragraph-read': row.isRead,
    'data-paragraph-read-age': row.readAge,
  }
  // CSS transitions are not inherited. The paint sits on elements inside the styled box, so it
  // gets the same timing and changes in step with the row.
  const { transitionProperty, transitionDuration, transitionDelay, transitionTimingFunction } = row.style
  const transition = { transitionProperty, transitionDuration, transitionDelay, transitionTimingFunction }
  // Each row state has its own paint; without paints this stays undefined and no paint attributes
  // are set.
  const paint = look.paints && { ...look.paints[row.state], ...transition }
  return (
    <div
      className="paragraph"
      data-paragraph-row=""
      data-paragraph-active={isActive}
      {...stateAttributes}
      hidden={row.state === 'hidden'}
      style={projection ? projectedRowStyle(projection.appearance, isActive) : undefined}
    >
      <div
        data-paragraph-read-presentation=""
        {...stateAttributes}
        data-paragraph-read-style={row.state === 'read' && readPresentation.behavior.mode === 'dim' ? true : undefined}
        data-paragraph-paired={isPaired ? '' : undefined}
        style={row.style}
      >
        {isPaired && paint && (
          <span
            aria-hidden="true"
            data-paragraph-text-paint-effects=""
            data-visual-ui-text-paint-outline-host=""
            data-typewriter-paint-effect-host=""
            style={visualUITextOutlineLayerStyle(paint)}
          />
        )}
        <span data-paragraph-content-wrapper="" {...faceAttributes(paint, isPaired)}>
          <span data-paragraph-content="true" {...USER_CONTENT} />
        </span>
      </div>
    </div>
  )
}

/**
 * Colour is the one value here that depends on the row being active. The indent is in em and so
 * grows with the font size.
 */
function projectedRowStyle(appearance: ParagraphAppearance, isActive: boolean): CSSProperties {
  const { fontFamily, fontSize, fontWeight, fontStyle, textDecoration, letterSpacing, textAlign } = appearance
  return {
    margin: 0,
    width: '100%',
    fontFamily,
    fontSize,
    fontWeight,
    fontStyle,
    textDecoration,
    letterSpacing,
    textAlign,
    lineHeight: appearance.lineHeight,
    textIndent: `${appearance.firstLineIndent}em`,
    color: isActive ? appearance.color : appearance.inactiveColor,
  }
}

function faceAttributes(paint: TextPaintStyle | undefined, isPaired: boolean) {
  // Plain text needs neither the attributes nor a style.
  if (!paint) return undefined
  if (!isPaired) return { 'data-paragraph-text-paint': '', style: paint }
  // In the paired form the wrapper carries only the face. The variables are derived from the face
  // and the outline together, so both must come from the same paint.
  const face = visualUITextFaceLayerStyle(paint)
  return {
    'data-paragraph-text-paint': '',
    'data-typewriter-paint-face-host': '',
    'data-typewriter-paint-pair': visualUITextPairedRevealKind(paint),
    'data-typewriter-paint-has-effect': needsVisualUITextPaintLayer(paint) ? '' : undefined,
    style: { ...face, ...visualUITextPairedRevealVariables(face, visualUITextOutlineLayerStyle(paint)) },
  }
}
