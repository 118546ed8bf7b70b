import { isRecord, type UnknownRecord } from '@engine/base/records'
import { presentMembers, unlessEmpty } from '@engine/content/members'
import { optionalFlag, optionalText } from '@engine/content/optional-fields'
import { readLooseNumber, readNumeric, readOneOf, readRecord } from '@engine/content/read'
import { VISUAL_UI_ANCHORS, type VisualUIElement, type VisualUIRect, type VisualUIStyle } from '@engine/types/visual-ui'
import { parseAnimation } from './animation'
import { parseConditionGroup } from './conditions'
import { skipped } from './fields'
import { TOOLBAR_BUTTON_ROLE } from './template-markers'

const LEADING_BACKDROP_BLUR = /^\s*(?:-webkit-)?backdrop-filter\s*:\s*blur\(\s*(\d*\.?\d+)px\s*\)\s*(?:;|$)/i

/** The usable elements of a list. `path` names the list in warnings and in generated ids. */
export function parseElements(values: readonly unknown[], path: string, warnings: string[]): VisualUIElement[] {
  return values.flatMap((value, index) => parseElement(value, index, path, warnings) ?? [])
}

export function parseElement(
  value: unknown,
  index: number,
  path: string,
  warnings: string[],
): VisualUIElement | undefined {
  const label = `${path}[${index}]`
  if (!isRecord(value)) return skipped(warnings, `${label} 不是对象,已跳过`)
  const type = optionalText(value.type)
  if (!type) return skipped(warnings, `${label} 缺 type,已跳过`)
  const rect = parseRect(value.rect)
  if (!rect) return skipped(warnings, `${label} (type=${type}) rect 非法,已跳过`)

  let id = optionalText(value.id)
  if (!id) {
    id = `${path.replace(/\W+/g, '-')}-${index}`
    warnings.push(`${label} (type=${type}) 缺 id,已生成 "${id}"`)
  }
  const props = isRecord(value.props) ? value.props : undefined

  return presentMembers<VisualUIElement>({
    id,
    // Older toolbars mark their buttons by role alone.
    type: type === 'button' && props?.__smartTemplateRole === TOOLBAR_BUTTON_ROLE ? 'toolbar-button' : type,
    rect,
    anchor: readOneOf(value.anchor, VISUAL_UI_ANCHORS, 'c'),
    selectorId: typeof value.selectorId === 'string' ? value.selectorId : '',
    name: optionalText(value.name),
    refId: optionalText(value.refId),
    style: isRecord(value.style) ? parseStyle(value.style) : undefined,
    animation: parseAnimation(value.animation, `${label}.animation`, warnings),
    props,
    events: isRecord(value.events) ? value.events : undefined,
    visibleIf: parseConditionGroup(value.visibleIf, `${label}.visibleIf`, warnings),
    hidden: optionalFlag(value.hidden),
    locked: optionalFlag(value.locked),
    tab: parseTab(value.tab),
    children: Array.isArray(value.children)
      ? unlessEmpty(parseElements(value.children, `${label}.children`, warnings))
      : undefined,
  })
}

/** A copy of the style. Older documents wrote their backdrop blur at the head of the custom CSS; it becomes a field. */
function parseStyle(style: VisualUIStyle): VisualUIStyle {
  const copy: UnknownRecord = { ...style }
  if (typeof style.customCss !== 'string') return copy
  const legacyBlur = LEADING_BACKDROP_BLUR.exec(style.customCss)?.[1]
  if (legacyBlur === undefined) return copy

  let css = style.customCss
  while (LEADING_BACKDROP_BLUR.test(css)) css = css.replace(LEADING_BACKDROP_BLUR, '')
  if (Number.isNaN(readLooseNumber(style.backdropBlur, Number.NaN))) copy.backdropBlur = Number(legacyBlur)
  if (css.trim()) copy.customCss = css.trim()
  else delete copy.customCss
  return copy
}

/** Scaled-down toolbars have separators that are narrower than a pixel. They would fade or vanish. */
const THINNEST_PX = 1

/** Keeps every digit: themes find an author's edits by comparing rectangles. */
export function parseRect(value: unknown): VisualUIRect | undefined {
  const rect = readRecord(value)
  const [x, y, w, h] = [rect.x, rect.y, rect.w, rect.h].map(readNumeric)
  if (x === undefined || y === undefined || w === undefined || h === undefined) return undefined
  return { x, y, w: drawnSize(w), h: drawnSize(h) }
}

function drawnSize(size: number): number {
  return size > 0 ? Math.max(THINNEST_PX, size) : 0
}

function parseTab(value: unknown): VisualUIElement['tab'] {
  const tab = readRecord(value)
  const of = optionalText(tab.of)
  const index = readNumeric(tab.index)
  return of && index !== undefined ? { of, index: Math.max(0, Math.round(index)) } : undefined
}
