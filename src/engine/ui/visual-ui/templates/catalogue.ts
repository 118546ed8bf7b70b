/*
 * Lists the sub-templates that visual UI components are built from, with the canvas and schema
 * number of each. One table is the source of both the union types and the definition objects, so a
 * new row extends them together. Lookups go by component and kind, and the canvas for an
 * appearance is the catalogue's unless that appearance has its own.
 */
import type { VisualUIStylePreset } from '@engine/types/visual-ui'
import type { TemplateDefinition } from './container'
import type { TemplateCanvas } from './trees/part'

/**
 * The satisfies check rejects a name that is no preset, yet keeps the literal types.
 */
export const VISUAL_UI_SUB_TEMPLATE_APPEARANCES = [
  'dark',
  'light',
  'spring-book',
] as const satisfies readonly VisualUIStylePreset[]

/** Component, kind, label, canvas width, canvas height, current schema. */
const CATALOGUE = [
  ['music-gallery', 'music-item', '曲目模板', 560, 72, 1],
  ['music-gallery', 'music-player', '播放器模板', 360, 560, 1],
  ['music-gallery', 'music-pagination', '分页模板', 180, 36, 1],
  ['save-grid', 'save-slot', '已有存档模板', 360, 220, 3],
  ['save-grid', 'save-empty-slot', '空存档模板', 360, 220, 1],
  ['save-grid', 'save-pagination', '分页模板', 180, 36, 1],
  ['save-grid', 'save-scrollbar', '滚动条模板', 24, 360, 1],
  ['cg-gallery', 'cg-item', 'CG 卡片模板', 320, 210, 2],
  ['cg-gallery', 'cg-detail', 'CG 大图模板', 960, 600, 2],
  ['cg-gallery', 'cg-character-tabs', '角色页签模板', 960, 40, 1],
  ['cg-gallery', 'cg-pagination', '分页模板', 180, 36, 1],
  ['cg-gallery', 'cg-scrollbar', '滚动条模板', 24, 360, 1],
  ['fragment-gallery', 'fragment-item', '片段卡片模板', 360, 260, 1],
  ['fragment-gallery', 'fragment-pagination', '分页模板', 180, 36, 1],
  ['fragment-gallery', 'fragment-scrollbar', '滚动条模板', 24, 360, 1],
  ['history-list', 'history-item', '历史条目模板', 720, 112, 1],
  ['toolbar', 'toolbar-content', '工具栏内容模板', 1510, 82, 3],
  ['toolbar-button', 'toolbar-button-content', '按钮内容', 320, 72, 1],
  ['input-dialog', 'input-content', '输入框内容模板', 1424, 729, 10],
  ['message-box', 'message-content', '消息框内容模板', 1464, 657, 7],
] as const

/**
 * The union comes from the table's literal types. Without its "as const" it would widen to string
 * or number, and misspelt names would compile.
 */
type VisualUISubTemplateComponent = (typeof CATALOGUE)[number][0]
export type VisualUISubTemplateKind = (typeof CATALOGUE)[number][1]

export interface VisualUISubTemplateDefinition extends TemplateDefinition<VisualUISubTemplateKind> {
  readonly component: VisualUISubTemplateComponent
  /** Stamped on generated and upgraded containers. Raise it when the upgrade gains a step for the kind. */
  readonly schema: number
}

/** In the order in which themes add the containers that a component lacks. */
export const VISUAL_UI_SUB_TEMPLATE_DEFINITIONS: readonly VisualUISubTemplateDefinition[] = CATALOGUE.map(
  ([component, kind, label, width, height, schema]) => ({ component, kind, label, canvas: { width, height }, schema }),
)

/**
 * Takes plain strings, so names read from a document can be passed; an unknown pair gives
 * undefined.
 */
export function visualUISubTemplateDefinition(
  component: string,
  kind: string,
): VisualUISubTemplateDefinition | undefined {
  return VISUAL_UI_SUB_TEMPLATE_DEFINITIONS.find((entry) => entry.component === component && entry.kind === kind)
}

/**
 * Keeps the catalogue's order, and gives an empty list for a component without templates.
 */
export function visualUISubTemplateDefinitions(component: string): VisualUISubTemplateDefinition[] {
  return VISUAL_UI_SUB_TEMPLATE_DEFINITIONS.filter((entry) => entry.component === component)
}

/** Where an appearance draws a kind on another canvas than the catalogue says. */
const OWN_CANVASES: Readonly<
  Partial<Record<VisualUIStylePreset, Partial<Record<VisualUISubTemplateKind, TemplateCanvas>>>>
> = { 'spring-book': { 'message-content': { width: 1672, height: 941 } } }

export function visualUISubTemplateAppearanceCanvas(
  { kind, canvas }: VisualUISubTemplateDefinition,
  appearance: VisualUIStylePreset,
): TemplateCanvas {
  // For "spring-book" a message-content is drawn on 1672 by 941 instead of 1464 by 657. Its other
  // kinds, and the other appearances, keep the catalogue's canvas.
  return OWN_CANVASES[appearance]?.[kind] ?? canvas
}
