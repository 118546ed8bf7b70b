/*
 * Translates the authored boxes of the templates into styles for any number of options. The flow
 * places the options, a common shift then moves them by as much as the item template departs from
 * its place in the preview, and the layers are measured from the item's corner. A converted list
 * whose templates have not moved gets fluid widths in place of the fixed ones.
 */
import { readNumeric } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import { editorChoices } from './entries'
import { type ChoiceFlow, optionBoxStyle, previewFirstItemOrigin, templateFlow } from './flow'
import { getVisualUIChoiceLegacyMigrationMarker, unchangedSinceMigration } from './migration'
import type { ChoiceTemplateSet } from './templates'

interface TemplateLayout {
  flow: ChoiceFlow
  option: CSSProperties
  /** The box of each layer that is drawn. */
  layers: Partial<Record<keyof ChoiceTemplateSet, CSSProperties>>
  /** Holds the number and the text of a migrated list, so that a wide number pushes the text aside. */
  contentRow?: CSSProperties
}

/** Where each of `count` options and its layers lie. */
export function templateLayout(list: VisualUIElement, templates: ChoiceTemplateSet, count: number): TemplateLayout {
  const { item } = templates
  const flow = templateFlow(list.props, item)
  const previewOrigin = previewFirstItemOrigin(list.rect, flow, editorChoices(list.props).length)
  // Without an item, the place where the flow puts the first preview option stands in for its
  // corner. Layers and shift then work as if a template lay there.
  const corner = item?.rect ?? { x: list.rect.x + previewOrigin.x, y: list.rect.y + previewOrigin.y }

  const marker = getVisualUIChoiceLegacyMigrationMarker(list)
  const unchanged = marker && unchangedSinceMigration(list, templates, marker)
  // Both flows must be vertical: this tests the present list, and `unchangedSinceMigration` the
  // recorded one.
  const isFluid = flow.direction === 'vertical' && unchanged?.item === true

  // Many options start at the list's edge. Moved beyond it as a few would be, the first could not be scrolled to.
  const origin = previewFirstItemOrigin(list.rect, flow, count)
  // The first term is the authored distance from the preview's place. The second is a lower bound
  // that lets the first option reach the list's edge, or its authored place if that is already
  // beyond the edge. With 27 authored, 77 in the preview and an origin of 4, the shift is max(-50,
  // -4) = -4.
  const shift = (axis: 'x' | 'y') => {
    const authored = corner[axis] - list.rect[axis]
    return Math.max(authored - previewOrigin[axis], Math.min(0, authored) - origin[axis])
  }

  const boxOf = (template: VisualUIElement | undefined): CSSProperties | undefined => {
    if (!template || template.hidden) return undefined
    const { x, y, w, h } = template.rect
    // Just the item stretches with the option. Other templates keep their authored width even in a
    // fluid list.
    const width = isFluid && template === item ? '100%' : w
    return { position: 'absolute', left: x - corner.x, top: y - corner.y, width, height: h }
  }
  // The row replaces the separate boxes of number and text, whose styles are then flex items and
  // no longer absolute positions.
  const row = item && unchanged?.content ? contentRow(item, templates) : undefined
  return {
    flow,
    option: {
      ...optionBoxStyle(isFluid ? { ...flow, optionWidth: undefined } : flow),
      left: shift('x'),
      top: shift('y'),
      borderRadius: (marker && readNumeric(item?.style?.radius)) ?? 0,
    },
    layers: {
      item: boxOf(item),
      indicator: boxOf(templates.indicator),
      number: row ? row.number : boxOf(templates.number),
      text: row ? row.text : boxOf(templates.text),
    },
    contentRow: row?.box,
  }
}

function contentRow({ rect: item }: VisualUIElement, templates: ChoiceTemplateSet) {
  // A hidden template is treated like a missing one, so it neither widens the row nor leaves a
  // gap.
  const [number, text] = [templates.number, templates.text].map((el) => (el?.hidden ? undefined : el?.rect))
  // The rightmost part decides the right inset: the text, or the number where no text is shown.
  const last = text ?? number
  if (!last) return undefined
  const shown = [number, text].filter((rect) => rect !== undefined)
  const left = Math.min(...shown.map(({ x }) => x))
  const top = Math.min(...shown.map(({ y }) => y))
  const bottom = Math.max(...shown.map(({ y, h }) => y + h))
  // The text's margin counts from the end of the number's authored box. With a number at 535, 34
  // wide, and a text at 587 the margin is 18. A number that outgrows its minimum width pushes the
  // text along.
  const textStart = number ? number.x + number.w : left
  // Left and right are both set and no width is, so the row follows an option of fluid width.
  return {
    box: {
      left: left - item.x,
      right: Math.max(0, item.x + item.w - last.x - last.w),
      top: top - item.y,
      height: Math.max(0, bottom - top),
    },
    number: number && {
      flex: 'none',
      minWidth: number.w,
      height: number.h,
      marginLeft: number.x - left,
      top: number.y - top,
    },
    text: text && {
      flex: 1,
      minWidth: 0,
      height: text.h,
      marginLeft: Math.max(0, text.x - textStart),
      top: text.y - top,
    },
  }
}
