// The dialogue box of the selected-shell themes: outlined glyphs straight over the scene.
import { ownValue } from '@engine/base/records'
import { readRecord } from '@engine/content/read'
import type { VisualUIDocument, VisualUIElement, VisualUIRect } from '@engine/types/visual-ui'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { mapThemeDocument } from '../data/document-tools'
import { GALGAME_DIALOGUE_FONT } from '../data/fonts'
import { EMPTY_BACKGROUND, GALGAME_DEFAULT_RECTS, moveFromLayout } from '../data/galgame-dialogue'
import { SELECTED_SHELL_THEME_RECIPES } from '../data/recipes'
import {
  SELECTED_SHELL_THEME_DESIGNS,
  type SelectedShellThemeId,
  type ShellComponentAppearance,
} from '../data/selected-shell-designs'
import { dress } from './element-patch'
import { BARE_BOX } from './flat-look'

/**
 * The target rects below are written for a canvas of this width.
 */
const CANVAS_WIDTH_PX = 1920

/**
 * Each layer spreads this first, so that a colour, opacity or font value given after it wins.
 */
const CLEAR_SURFACE = {
  ...BARE_BOX,
  borderColor: 'transparent',
  rotation: 0,
  fontFamily: GALGAME_DIALOGUE_FONT,
  textFill: { type: 'solid' },
  textShadows: [],
}
/**
 * Plain declarations without a selector, so that further declarations and nested rules can be
 * appended.
 */
const CLEAR_CSS = 'background: transparent; box-shadow: none; text-shadow: none;'
/**
 * Shades towards the bottom edge: nothing at the top, 4% at about a third of the height, 16% at
 * the end.
 */
const SHADE_CSS =
  'background: linear-gradient(180deg, transparent 0%, rgba(25,38,43,.04) 32%, rgba(25,38,43,.16) 100%); box-shadow: none; text-shadow: none;'

/**
 * Passes the document's elements through dialogueLayer, which returns types it does not know as
 * they are. Glyph colours and composition come from the design, the accent from the recipe's
 * palette.
 */
export function applySelectedDialogueTheme(
  document: VisualUIDocument,
  themeId: SelectedShellThemeId,
): VisualUIDocument {
  const design = SELECTED_SHELL_THEME_DESIGNS[themeId]
  const { accent } = SELECTED_SHELL_THEME_RECIPES[themeId].palette
  return mapThemeDocument(document, (element) => dialogueLayer(element, design, accent))
}

/**
 * The standard rect of the type tells moveFromLayout where the element started from. A type
 * without one keeps its rect, as there is nothing to measure the move against.
 */
function selectedDialogueRect({ type, rect }: VisualUIElement, target: RectRow): VisualUIRect {
  const standard = ownValue<VisualUIRect>(GALGAME_DEFAULT_RECTS, type)
  return standard ? moveFromLayout(rect, standard, rectOf(target)) : rect
}

function dialogueLayer(element: VisualUIElement, design: ShellComponentAppearance, accent: string): VisualUIElement {
  const { glyphFill, glyphEdge } = design
  const isAxis = design.composition === 'axis'
  // The margin applies on both sides of the text: 1920 - 2 * 260 leaves 1400 on the axis, and 151
  // * 4 / 3, about 201.3, leaves about 1517.3 otherwise.
  const marginPx = isAxis ? 260 : (151 * 4) / 3
  const outline = (width: number) => ({ width, color: glyphEdge, mode: 'outer' })
  const glyphs = {
    ...CLEAR_SURFACE,
    italic: false,
    color: glyphFill,
    textAlign: isAxis ? 'center' : 'left',
  }

  switch (element.type) {
    case 'dialogue-backdrop':
      // The layer stays in the document, but is invisible and lets clicks through.
      return dress(element, {
        style: { ...CLEAR_SURFACE, opacity: 0, customCss: `${CLEAR_CSS} pointer-events: none;` },
      })
    case 'dialogue-frame':
      // Spans the full width and ends at 650 + 430 = 1080.
      return dress(element, {
        rect: selectedDialogueRect(element, [0, 650, CANVAS_WIDTH_PX, 430]),
        style: { ...CLEAR_SURFACE, customCss: isAxis ? CLEAR_CSS : SHADE_CSS },
        props: EMPTY_BACKGROUND,
      })
    case 'dialogue-text': {
      // One object goes to both style and props, so that the two cannot disagree about the
      // outline.
      const textStroke = outline(2)
      return dress(element, {
        rect: selectedDialogueRect(element, [marginPx, 750, CANVAS_WIDTH_PX - 2 * marginPx, 206]),
        style: { ...glyphs, fontSize: 36, fontWeight: 500, letterSpacing: 1.26, textStroke, customCss: CLEAR_CSS },
        props: { lineHeight: 1.9, textStroke, textShadows: [] },
      })
    }
    case 'dialogue-name': {
      const textStroke = outline(4 / 3)
      // On the axis the box runs from 260 to 1660, so its middle is 960, the centre of the canvas.
      // The side rules are placed from that middle.
      return dress(element, {
        rect: selectedDialogueRect(element, [marginPx, 678, isAxis ? 1400 : 600, 52]),
        style: {
          ...glyphs,
          fontSize: isAxis ? 68 / 3 : 76 / 3,
          fontWeight: 400,
          letterSpacing: isAxis ? 3.4 : 3.8,
          textStroke,
          customCss: `${CLEAR_CSS} ${isAxis ? sideRulesCss(glyphEdge) : underlineCss(accent)}`,
        },
        props: { ...EMPTY_BACKGROUND, lineHeight: 1.5, textStroke, textShadows: [] },
      })
    }
    case 'dialogue-wait-cursor':
      return waitCursor(element, glyphFill, isAxis, outline(4 / 3))
    default:
      return element
  }
}

/**
 * Draws a short line on either side of the centred name. Both start 74px from the middle of the
 * box, which leaves 148px between them.
 */
function sideRulesCss(color: string): string {
  return `&::before, &::after { content: ''; position: absolute; top: 40%; width: 42.6667px; height: 1px; background: ${color}; opacity: .7; pointer-events: none; } &::before { right: calc(50% + 74px); } &::after { left: calc(50% + 74px); }`
}

/**
 * The line has a fixed length at the left edge and does not follow the width of the name.
 */
function underlineCss(color: string): string {
  return `&::after { content: ''; position: absolute; left: 0; bottom: 0; width: 81.3333px; height: 1px; background: ${color}; opacity: .6; pointer-events: none; }`
}

function waitCursor(element: VisualUIElement, color: string, isAxis: boolean, textStroke: object): VisualUIElement {
  // Shared by the cursor and its auto settings, so that neither brings back an image or an
  // animation.
  const still = { source: 'builtin', imageAsset: '', accentColor: color, animation: 'none' }
  // On the axis 952 + 16 / 2 is 960, the centre of the canvas. Otherwise the cursor ends at 1718,
  // just inside the right edge of the text box. The stored auto record is spread first, so fields
  // that the theme does not set survive.
  return dress(element, {
    rect: selectedDialogueRect(element, isAxis ? [952, 972, 16, 16] : [1702, 936, 16, 16]),
    style: { ...CLEAR_SURFACE, color, textStroke, customCss: CLEAR_CSS },
    props: {
      ...still,
      shape: 'chevron',
      placement: isAxis ? 'anchored' : 'text-end',
      textEndOffsetX: 12,
      textEndOffsetY: 0,
      textEndSize: 16,
      auto: {
        ...readRecord(element.props?.auto),
        ...still,
        shape: 'dot',
        size: 12,
        color,
        glowBlur: 0,
        textShadows: [],
      },
    },
  })
}
