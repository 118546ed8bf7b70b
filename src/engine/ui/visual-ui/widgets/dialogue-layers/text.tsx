/*
 * Draws the current dialogue line as finished text. `VisualUIDialogueText` strips the markup,
 * resolves variables and hands the result to two parts: `DialogueTextLayer` for the box with its
 * typography, and `DialogueText` for the painted glyphs. The two parts know nothing of the line,
 * so they can also be used with text from elsewhere.
 */
import { readOneOf } from '@engine/content/read'
import { ParseMode } from '@engine/types/text-reveal'
import type { CSSProperties, ReactNode } from 'react'
import { dialogueContentParser } from '../../../text/markup'
import { needsVisualUITextPairedReveal } from '../../../text/paint/layer-styles'
import type { TextPaintStyle } from '../../../text/paint/paint-properties'
import { VisualUITextPaintLayer } from '../../../text/paint/text-paint-layer'
import { USER_CONTENT } from '../../../text/user-content'
import { pickTextProps } from '../../document/legacy/dialogue-records'
import type { ControlProps } from '../widget'
import { textSurfaceStyle } from './surface'
import { dialogueTextPaintStyle, dialogueTypography } from './text-paint'
import './dialogue-layers.css'

const TEXT_CONTENT = { ...USER_CONTENT, 'data-visual-ui-dialogue-text-paint': '' }
/**
 * Makes the paint layer as large as its box.
 */
const FILLING: CSSProperties = { display: 'block', width: '100%', height: '100%' }

/** The whole line at once, whatever the dialogue box has typed of it. Draws nothing while the box is hidden. */
export function VisualUIDialogueText({ el, services }: ControlProps) {
  const line = services.useDialogueLine()
  // Markup goes first, variables second: "[b]Welcome[/b] to {{town}}." becomes "Welcome to
  // {{town}}." and then "Welcome to Ashford." The hook has to run before the early return below,
  // so a missing line resolves an empty string.
  const text = services.useResolvedText(line ? dialogueContentParser.parse(line.text, ParseMode.Erase) : '')
  if (!line) return null
  return (
    <DialogueTextLayer el={el}>
      <DialogueText paint={dialogueTextPaintStyle(el.style, el.props, services.resolveAssetUrl)}>{text}</DialogueText>
    </DialogueTextLayer>
  )
}

/** The box that a text is set in. */
export function DialogueTextLayer({ el, children }: Pick<ControlProps, 'el'> & { children: ReactNode }) {
  // Later entries in the style object win, so alignment and line height replace what the
  // typography may hold. An alignment other than center or right ends as left. Long words may
  // break anywhere instead of running out of the box.
  const { style, props = {} } = el
  return (
    <div
      className="vui-dialogue-layer"
      data-visual-ui-smart-component="dialogue-text"
      data-visual-ui-dialogue-layer="text"
      style={{
        ...dialogueTypography(style),
        ...textSurfaceStyle(style),
        textAlign: readOneOf(style?.textAlign, ['center', 'right'], 'left'),
        lineHeight: pickTextProps(props).lineHeight,
        overflowWrap: 'anywhere',
      }}
    >
      {children}
    </div>
  )
}

/**
 * The paint decides the layout: the layer fills its box if the paint needs a paired reveal, and
 * otherwise gets no style from here.
 */
export function DialogueText({ paint, children }: { paint: TextPaintStyle; children: string }) {
  return (
    <VisualUITextPaintLayer
      paintStyle={paint}
      contentProps={TEXT_CONTENT}
      style={needsVisualUITextPairedReveal(paint) ? FILLING : undefined}
    >
      {children}
    </VisualUITextPaintLayer>
  )
}
