/*
 * Turns the props and style of a choice list without item templates into the look that its menu
 * draws. The lengths of a row are worked out apart from the colours and fonts, and the option
 * style and the number style both use them. Colours for the hover, pressed and disabled states go
 * out as CSS variables on the option.
 */
import { clamp } from '@engine/base/numbers'
import { readNumeric, readOneOf, readTrimmed } from '@engine/content/read'
import { readableText } from '@engine/themes/data/readable-text'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import { resolveVisualUIFontFamily } from '../../styles/element-style'
import { choiceNumberLabel } from './entries'
import { builtInFlow, optionBoxStyle, readLength } from './flow'
import {
  type ChoiceLook,
  DEFAULT_FOCUS_COLOR,
  DEFAULT_OPTION_FILL,
  DEFAULT_OPTION_TEXT_COLOR,
  NUMBER_FONT_FAMILY,
} from './look'

export const NUMBER_INSET_PX = 30
const NUMBER_SIZE_RATIO = 0.58

/** The lengths along an option, from its left edge to its right. */
export function builtInRow({ props = {}, style = {} }: Pick<VisualUIElement, 'props' | 'style'>) {
  // Only an explicit false hides the numbers; a missing prop shows them.
  const showNumbers = props.showNumbers !== false
  // With the defaults, inset, number and gap take 30 + 34 + 18 = 82 px. Without numbers the inset
  // is 24 px and the gap 0, though the number width is still returned.
  return {
    showNumbers,
    borderWidth: readLength(style.borderWidth, 1),
    paddingLeft: showNumbers ? NUMBER_INSET_PX : 24,
    numberWidth: readLength(props.numberWidth, 34),
    numberGap: showNumbers ? readLength(props.numberGap, 18) : 0,
    paddingRight: 28,
  }
}

/** The list's own props and style draw every option. */
export function builtInLook(list: VisualUIElement): ChoiceLook {
  const { props = {}, style = {} } = list
  const flow = builtInFlow(props)
  const row = builtInRow(list)
  const focusColor = readTrimmed(props.focusColor, DEFAULT_FOCUS_COLOR)
  const fontSize = readNumeric(style.fontSize) ?? 24
  const borderRadius = readLength(style.radius, 12)
  const numberSpacing = readNumeric(props.numberLetterSpacing)
  // Both fills are read ahead of the style, because the default text colours are checked against
  // them.
  const normalFill = readTrimmed(props.normalFill, DEFAULT_OPTION_FILL)
  const hoverFill = readTrimmed(props.hoverFill, 'rgba(20, 48, 54, 0.94)')
  // An author or a theme may choose the ground alone, and a light one.
  const textOn = (fill: string, color: string) => readableText(fill, color, [])
  // By default the number measures 24 * 0.58 = 13.92 px. With a list font of 12 px the ratio would
  // give 6.96, so the lower bound of 8 applies. A letter spacing of 0 is kept, and a negative one
  // becomes 0.
  const numberStyle: CSSProperties = {
    minWidth: row.numberWidth,
    color: readTrimmed(props.numberColor, focusColor),
    fontFamily: readTrimmed(props.numberFontFamily) || resolveVisualUIFontFamily(style) || NUMBER_FONT_FAMILY,
    fontSize: Math.max(8, readNumeric(props.numberFontSize) ?? fontSize * NUMBER_SIZE_RATIO),
    fontWeight: clamp(readNumeric(props.numberFontWeight) ?? 700, 100, 900),
    letterSpacing: numberSpacing === undefined ? '0.12em' : Math.max(0, numberSpacing),
  }

  // The order in the option style matters: the undefined height must follow the spread box style
  // to cancel any fixed height there, so that an option can grow with its text while minHeight
  // keeps it from shrinking. A text colour set by the author wins over the readable one, and a
  // font weight may be a number or a keyword.
  return {
    flow,
    focusColor,
    itemProps: props,
    rootStyle: { background: readTrimmed(style.fill, 'transparent'), borderRadius },
    // This look adds no layer of its own behind the options.
    renderSurface: (background) => background,
    optionClass: 'vui-choice-button',
    optionStyle: {
      ...optionBoxStyle(flow),
      height: undefined,
      minHeight: flow.optionHeight,
      gap: row.numberGap,
      padding: `0 ${row.paddingRight}px 0 ${row.paddingLeft}px`,
      border: `${row.borderWidth}px solid ${readTrimmed(style.borderColor, 'rgba(127, 212, 200, 0.24)')}`,
      borderRadius,
      color: readTrimmed(props.normalTextColor) || textOn(normalFill, DEFAULT_OPTION_TEXT_COLOR),
      background: normalFill,
      fontSize,
      fontWeight: readNumeric(style.fontWeight) ?? (readTrimmed(style.fontWeight) || 560),
      letterSpacing: readNumeric(style.letterSpacing) ?? 1,
      textAlign: readOneOf(style.textAlign, ['center', 'right'], 'left'),
      '--choice-hover-fill': hoverFill,
      '--choice-hover-text': readTrimmed(props.hoverTextColor) || textOn(hoverFill, '#f5fffd'),
      '--choice-pressed-fill': readTrimmed(props.pressedFill, 'rgba(82, 184, 168, 0.24)'),
      '--choice-pressed-text': readTrimmed(props.pressedTextColor, '#ffffff'),
      '--choice-disabled-fill': readTrimmed(props.disabledFill, 'rgba(6, 12, 18, 0.58)'),
      '--choice-disabled-text': readTrimmed(props.disabledTextColor, 'rgba(190, 205, 203, 0.38)'),
    },
    // The number is hidden from assistive technology, so it is not read out as part of the label.
    renderOption: ({ index, text, images }) => (
      <>
        {images}
        <span className="vui-choice-line vui-choice-indicator" aria-hidden />
        {row.showNumbers && (
          <span className="vui-choice-number" aria-hidden style={numberStyle}>
            {choiceNumberLabel(index, props)}
          </span>
        )}
        <span className="vui-choice-label">{text}</span>
      </>
    ),
  }
}
