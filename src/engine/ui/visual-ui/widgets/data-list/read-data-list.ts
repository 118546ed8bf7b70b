import { clamp } from '@engine/base/numbers'
import { isRecord } from '@engine/base/records'
import { readLooseNumber, readOneOf, readStrictNumber, readText } from '@engine/content/read'
import type { VisualUIAction, VisualUIElement } from '@engine/types/visual-ui'

const MAX_SIDE = 8
const DEFAULT_RADIUS_PX = 8

export function readDataListProps({ props = {}, style = {} }: VisualUIElement) {
  const side = (value: unknown, fallback: number) =>
    Math.floor(clamp(readLooseNumber(value, 0) || fallback, 1, MAX_SIDE))
  return {
    source: readText(props.source),
    layout: readOneOf(props.layout, ['row', 'media'], 'card'),
    titleField: readText(props.titleField, 'title'),
    subtitleField: readText(props.subtitleField),
    imageField: readText(props.imageField, 'image'),
    cols: side(props.cols, 3),
    rows: side(props.rows, 2),
    gap: readLooseNumber(props.gap, 0, 0),
    radius: readStrictNumber(style.radius, DEFAULT_RADIUS_PX, 0),
    emptyText: readText(props.emptyText, '暂无内容'),
    navigationMode: readOneOf(props.navigationMode, ['scroll'], 'pagination'),
    itemClickAction: readAction(props.itemClickAction),
  }
}

function readAction(value: unknown): VisualUIAction | undefined {
  return isRecord(value) ? value : undefined
}
