/*
 * Lays out a composed toolbar and reads the styles of its box. `layOutToolbar` finds the content
 * container, chooses a canvas and pairs each shown child with a placed copy, while two readers
 * supply the box style and the picture layer. `loneButtonToolbar` builds a whole toolbar element
 * around a single button, with a content container of its own.
 */
import { readNumeric, readTrimmed } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import type { AssetUrlResolver } from '../../../../text/paint/css-values'
import { VISUAL_UI_SUB_TEMPLATE_KIND_PROP } from '../../../document/template-markers'
import {
  isToolbarButtonComponent,
  layoutToolbarButtons,
  TOOLBAR_COMPOSITION_SCHEMA,
  toolbarCompositionContainer,
} from '../../../elements/toolbar-composition'
import { resolveVisualUIFontFamily, visualUIBackgroundImageStyle } from '../../../styles/element-style'
import type { TemplateCanvas } from '../../../templates/trees/part'
import { shownChildren } from '../../pointer-policy'
import type { WidgetProps } from '../../widget'

const FALLBACK_CANVAS: TemplateCanvas = { width: 1510, height: 82 }

interface ToolbarEntry {
  key: string | number
  /** As authored. */
  source: VisualUIElement
  /** With its rectangle in the layout canvas. */
  placed: VisualUIElement
}

/** The shown buttons and decorations in paint order, and the canvas they are placed in. */
export function layOutToolbar(
  toolbar: VisualUIElement,
  conditionVisible: WidgetProps['conditionVisible'],
): { canvas: TemplateCanvas; entries: ToolbarEntry[] } {
  const container = toolbarCompositionContainer(toolbar)
  if (!container) return { canvas: FALLBACK_CANVAS, entries: [] }

  // A width or height of zero also takes the fallback, which keeps the divisions in `stretch` away
  // from zero.
  const design = {
    width: container.rect.w || FALLBACK_CANVAS.width,
    height: container.rect.h || FALLBACK_CANVAS.height,
  }
  // A flow toolbar is laid out at its own current size, at least 1 by 1. Any other layout keeps
  // the size of the container it was designed in.
  const isFlow = toolbar.props?.toolbarLayout === 'flow'
  const canvas = isFlow ? { width: Math.max(1, toolbar.rect.w), height: Math.max(1, toolbar.rect.h) } : design
  const sources = shownChildren(container, conditionVisible)
  // The result is read by the index of `sources`, so that list must not be reordered or filtered
  // in between. An index without a result falls back to the element as authored.
  const laidOut = layoutToolbarButtons(toolbar, sources, canvas)
  const entries = sources.map((source, index) => ({
    // The place among all children stands in for a missing selector id: ids can repeat.
    key: source.selectorId || (container.children?.indexOf(source) ?? index),
    source,
    placed: isFlow && !isToolbarButtonComponent(source) ? stretch(source, design, canvas) : (laidOut[index] ?? source),
  }))
  return { canvas, entries }
}

/**
 * Each axis scales on its own, so proportions may change. From 1510 by 82 to 755 by 164, a
 * rectangle at 100, 10 of 40 by 20 becomes one at 50, 20 of 20 by 40. The style, font size
 * included, is left as it is.
 */
function stretch(element: VisualUIElement, from: TemplateCanvas, to: TemplateCanvas): VisualUIElement {
  const { x, y, w, h } = element.rect
  const scaleX = to.width / from.width
  const scaleY = to.height / from.height
  return { ...element, rect: { x: x * scaleX, y: y * scaleY, w: w * scaleX, h: h * scaleY } }
}

/**
 * Only an explicit `showFill: false` forces a transparent background. An empty fill gives
 * undefined, which sets no background at all.
 */
export function toolbarBoxStyle({ props = {}, style = {} }: VisualUIElement): CSSProperties {
  return {
    color: readTrimmed(style.color, '#e8edf2'),
    fontSize: readNumeric(style.fontSize) ?? 18,
    fontFamily: resolveVisualUIFontFamily(style),
    borderRadius: readNumeric(style.radius),
    border: `${readNumeric(style.borderWidth) ?? 0}px solid ${readTrimmed(style.borderColor, 'transparent')}`,
    background: props.showFill === false ? 'transparent' : readTrimmed(style.fill) || undefined,
  }
}

/** For a layer of its own, because the fill may be a gradient, which is a background image too. */
export function toolbarImageStyle({ props }: VisualUIElement, resolve: AssetUrlResolver): CSSProperties | undefined {
  const image = readTrimmed(props?.bgImage)
  return visualUIBackgroundImageStyle({ image, fit: 'stretch', position: 'center', repeat: 'no-repeat' }, resolve)
}

/** A toolbar that holds only this button. The button's own frame already shows, fades and turns it. */
export function loneButtonToolbar({ hidden: _, visibleIf: __, ...button }: VisualUIElement): VisualUIElement {
  // Host, content and button share this rectangle, so the button fills its toolbar: one at 300, 40
  // of 120 by 48 becomes 0, 0 of 120 by 48.
  const rect = { ...button.rect, x: 0, y: 0 }
  const content = {
    id: `${button.id}-runtime-content`,
    type: 'group',
    rect,
    props: { [VISUAL_UI_SUB_TEMPLATE_KIND_PROP]: 'toolbar-content' },
    children: [{ ...button, rect, style: { ...button.style, opacity: 100, rotation: 0, flipX: false, flipY: false } }],
  }
  // With `free`, `layOutToolbar` takes the content's rectangle as the canvas, which here equals
  // the host's. The host has no fill of its own, so nothing is painted behind the button.
  return {
    id: `${button.id}-runtime-host`,
    type: 'toolbar',
    rect,
    props: {
      compositionSchema: TOOLBAR_COMPOSITION_SCHEMA,
      toolbarLayout: 'free',
      showFill: false,
      accentColor: button.props?.accentColor,
    },
    children: [content],
  }
}
