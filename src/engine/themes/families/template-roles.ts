// The parts of a widget's templates, styled by their roles alike in every family that has rules for pages.
import { getOrCreate } from '@engine/base/maps'
import type { VisualUIElement, VisualUIProps, VisualUIRect, VisualUIStyle } from '@engine/types/visual-ui'
import { visualUISubTemplateKind, visualUISubTemplateRole } from '@engine/ui/visual-ui/document/template-markers'
import {
  VISUAL_UI_SUB_TEMPLATE_DEFINITIONS,
  type VisualUISubTemplateKind,
} from '@engine/ui/visual-ui/templates/catalogue'
import { defaultSubTemplateTree } from '@engine/ui/visual-ui/templates/sub-templates'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { mapShared, themeRectFromDefault, withChildren } from '../data/document-tools'
import { GALGAME_DIALOGUE_FONT } from '../data/fonts'
import type { ShellPalette } from '../data/shell-recipe'
import { dress } from './element-patch'
import { BARE_BOX, PLAIN_GLYPHS } from './flat-look'

/** The template that an element lies in. */
export interface TemplateContext {
  readonly kind: string
  /** Where the default template of the kind has its parts, by role. Absent for templates that are left alone here. */
  readonly defaultRects?: ReadonlyMap<string | null, VisualUIRect>
}

/** The pipeline dresses character tabs, and the compact toolbars dress the other. */
const LEFT_ALONE: readonly VisualUISubTemplateKind[] = ['cg-character-tabs', 'toolbar-content']

const RESET = 'background-image: none; box-shadow: none; filter: none; text-shadow: none;'
const ONE_LINE_CSS =
  'white-space: nowrap; overflow: hidden; text-overflow: ellipsis; & [data-visual-ui-text-paint] { display: block; overflow: hidden; white-space: nowrap !important; text-overflow: ellipsis; }'

/** Where the parts go, in the units of the template's own canvas. */
const COMPACT_RECTS: { readonly [Kind in VisualUISubTemplateKind]?: Readonly<Record<string, RectRow>> } = {
  'save-slot': {
    'slot-image': [0, 0, 360, 148],
    'slot-text': [0, 158, 290, 28],
    'slot-index': [302, 158, 58, 28],
    'slot-time': [0, 194, 360, 24],
  },
  'save-empty-slot': {
    surface: [0, 0, 360, 148],
    'slot-empty': [20, 54, 320, 40],
    'slot-index': [302, 158, 58, 28],
  },
  'cg-item': { 'cg-image': [0, 0, 320, 164], 'cg-title': [0, 176, 320, 32] },
  'fragment-item': {
    'fragment-image': [0, 0, 360, 158],
    'fragment-title': [0, 170, 360, 34],
    'fragment-description': [0, 214, 360, 44],
    'fragment-status': [260, 12, 86, 30],
  },
  'history-item': {
    'history-speaker': [0, 12, 80, 34],
    'history-text': [98, 12, 552, 88],
    'history-voice': [670, 12, 46, 36],
  },
  'music-item': {
    'track-index': [0, 18, 38, 32],
    'track-title': [56, 7, 408, 32],
    'track-artist': [56, 43, 408, 25],
    'track-status': [482, 18, 76, 32],
  },
  'music-player': {
    'player-title': [28, 170, 304, 64],
    'player-description': [28, 244, 304, 90],
    'player-eyebrow': [28, 70, 304, 30],
  },
  'input-content': {
    'input-title': [76, 58, 1150, 78],
    'input-close': [1280, 60, 62, 62],
    'input-description': [76, 154, 1272, 106],
    'input-label': [76, 268, 1272, 44],
    'input-field-surface': [76, 332, 1272, 98],
    'input-control': [98, 334, 1228, 94],
    'input-error': [76, 450, 1080, 64],
    'input-counter': [1180, 450, 168, 42],
    'input-cancel': [960, 582, 170, 78],
    'input-confirm': [1154, 582, 194, 78],
  },
  'message-content': {
    'message-title': [80, 74, 1176, 96],
    'message-close': [1300, 74, 64, 64],
    'message-message': [80, 196, 1304, 126],
    'message-description': [80, 340, 1304, 90],
    'message-cancel': [1000, 488, 172, 82],
    'message-confirm': [1200, 488, 184, 82],
  },
}

const FONT_SIZES: ReadonlyMap<string, number> = new Map([
  ['slot-text', 22],
  ['slot-time', 18],
  ['slot-index', 18],
  ['slot-empty', 21],
  ['cg-title', 24],
  ['cg-detail-title', 25],
  ['cg-detail-close', 22],
  ['fragment-title', 23],
  ['fragment-description', 18],
  ['fragment-status', 16],
  ['history-speaker', 20],
  ['history-text', 22],
  ['history-voice', 19],
  ['track-index', 19],
  ['track-title', 23],
  ['track-artist', 17],
  ['track-status', 17],
  ['player-eyebrow', 20],
  ['player-title', 28],
  ['player-description', 20],
  ['player-previous', 24],
  ['player-next', 24],
  ['player-toggle', 24],
  ['pagination-label', 19],
  ['pagination-previous', 24],
  ['pagination-next', 24],
  ['input-title', 44],
  ['input-description', 34],
  ['input-label', 32],
  ['input-control', 36],
  ['input-error', 28],
  ['input-counter', 24],
  ['input-close', 38],
  ['input-cancel', 34],
  ['input-confirm', 34],
  ['message-title', 48],
  ['message-message', 38],
  ['message-description', 30],
  ['message-close', 38],
  ['message-cancel', 34],
  ['message-confirm', 34],
])

const INVISIBLE_ROLES = [
  'cg-index',
  'fragment-index',
  'history-index',
  'player-eyebrow',
  'player-waveform-bar',
  'input-title-icon',
  'input-divider',
  'input-label-divider',
  'message-title-icon',
  'message-eyebrow',
]
const ONE_LINE_ROLES = ['slot-text', 'slot-time', 'cg-title', 'fragment-title', 'track-title', 'track-artist']
const CONFIRM_ROLES = ['input-confirm', 'message-confirm']
const RIGHT_ALIGNED_ROLES = ['slot-index', 'input-counter']
const SECONDARY_TEXT = /(?:index|time|artist|description|speaker|counter|status|pagination-label)$/
const DIALOG_KINDS = ['input-content', 'message-content']

const contexts = new Map<string, TemplateContext>()

/** A kind that is in no catalogue is the author's own and stays as it is. */
function contextFor(kind: string): TemplateContext {
  const definition = VISUAL_UI_SUB_TEMPLATE_DEFINITIONS.find((entry) => entry.kind === kind)
  if (!definition || LEFT_ALONE.includes(definition.kind)) return { kind }
  return getOrCreate(contexts, kind, () => {
    const tree = defaultSubTemplateTree(definition, 'dark')
    return { kind, defaultRects: new Map(tree.map(({ role, rect }) => [role, rect])) }
  })
}

/**
 * Styles an element that lies in a template, or is one. Elements outside every template have no context: they are
 * returned as they are, for the rules of the page. `inherited` is the parent's context.
 */
function applyGalgameSystemTemplate(
  element: VisualUIElement,
  palette: ShellPalette,
  inherited?: TemplateContext,
): { element: VisualUIElement; context?: TemplateContext } {
  const kind = visualUISubTemplateKind(element)
  const context = kind === null ? inherited : contextFor(kind)
  if (!context?.defaultRects) return { element, context }
  const role = visualUISubTemplateRole(element)
  if (role === null) return { element: dress(element, { style: { ...BARE_BOX, customCss: RESET } }), context }
  return {
    element: dress(element, {
      rect: compactRect(element, role, context),
      style: roleStyle(element.type, role, context.kind, palette),
      props: element.type === 'button' ? buttonProps(role, palette) : undefined,
    }),
    context,
  }
}

function compactRect(
  element: VisualUIElement,
  role: string,
  { kind, defaultRects }: TemplateContext,
): Partial<VisualUIRect> | undefined {
  const rects: Readonly<Record<string, Readonly<Record<string, RectRow>> | undefined>> = COMPACT_RECTS
  const compact = new Map(Object.entries(rects[kind] ?? {})).get(role)
  const base = defaultRects?.get(role)
  return compact && base && themeRectFromDefault(element, base, rectOf(compact))
}

function buttonProps(role: string, palette: ShellPalette): VisualUIProps {
  const isConfirm = CONFIRM_ROLES.includes(role)
  return {
    hoverFill: isConfirm ? palette.accentStrong : palette.accentMuted,
    hoverColor: isConfirm ? palette.onAccent : palette.text,
    pressedFill: palette.muted,
    pressedOffsetY: 0,
    pressedScale: 100,
    transitionMs: 140,
  }
}

function roleStyle(type: string, role: string, kind: string, palette: ShellPalette): VisualUIStyle {
  const isConfirm = CONFIRM_ROLES.includes(role)
  const isButton = type === 'button'
  const isSecondary = SECONDARY_TEXT.test(role)
  const fontSize = FONT_SIZES.get(role)
  return {
    ...BARE_BOX,
    ...PLAIN_GLYPHS,
    fontFamily: GALGAME_DIALOGUE_FONT,
    fontWeight: role.includes('title') ? 500 : 400,
    letterSpacing: 0,
    italic: false,
    rotation: 0,
    ...(fontSize !== undefined && { fontSize }),
    color: isConfirm ? palette.onAccent : isSecondary ? palette.textMuted : palette.text,
    fill: isConfirm ? palette.accent : 'transparent',
    borderColor: 'transparent',
    radius: type === 'image' || isButton ? 4 : 0,
    textAlign: isButton ? 'center' : RIGHT_ALIGNED_ROLES.includes(role) ? 'right' : 'left',
    customCss: RESET,
    ...groundStyle(role, kind, palette),
    ...partStyle(role, palette),
    ...(ONE_LINE_ROLES.includes(role) && { customCss: `${RESET} ${ONE_LINE_CSS}` }),
    ...(INVISIBLE_ROLES.includes(role) && { opacity: 0 }),
    ...(isButton && { customCss: buttonCss(isConfirm, palette) }),
  }
}

function groundStyle(role: string, kind: string, { canvas, border }: ShellPalette): VisualUIStyle | undefined {
  if (role !== 'surface' && !role.endsWith('-background')) return undefined
  if (DIALOG_KINDS.includes(kind) || kind === 'cg-detail') return { fill: canvas, radius: 6 }
  if (kind === 'save-empty-slot') return { borderColor: border, borderWidth: 1, radius: 4 }
  if (kind === 'history-item' || kind === 'music-item') {
    return { customCss: `${RESET} border-bottom: 1px solid ${border};` }
  }
  return undefined
}

function partStyle(role: string, { surface, border, borderStrong, danger }: ShellPalette): VisualUIStyle | undefined {
  switch (role) {
    case 'input-field-surface':
      return { fill: surface, borderColor: border, borderWidth: 1, radius: 4 }
    case 'input-error':
      return { color: danger }
    case 'scrollbar-thumb':
      return { fill: borderStrong, radius: 2 }
    default:
      return undefined
  }
}

function buttonCss(isConfirm: boolean, { accent, accentMuted, accentStrong }: ShellPalette): string {
  const hoverFill = isConfirm ? accentStrong : accentMuted
  return `${RESET} white-space: nowrap; transition: background 140ms ease, color 140ms ease; &:hover:not(:disabled) { background: ${hoverFill}; } &:focus-visible { outline: 2px solid ${accent}; outline-offset: 2px; }`
}

interface FamilyRules {
  palette: ShellPalette
  /** Dresses an element that lies in no template. */
  page: (element: VisualUIElement) => VisualUIElement
  /** Refines a template's container or part, once it is styled by its role. */
  template?: (element: VisualUIElement, context: TemplateContext, inherited?: TemplateContext) => VisualUIElement
}

/** Dresses whole trees, parents first, since a part belongs to the template that its ancestor opens. */
export function dressTrees(
  elements: VisualUIElement[],
  rules: FamilyRules,
  inherited?: TemplateContext,
): VisualUIElement[] {
  return mapShared(elements, (original) => {
    const { element, context } = applyGalgameSystemTemplate(original, rules.palette, inherited)
    const dressed = context ? (rules.template?.(element, context, inherited) ?? element) : rules.page(element)
    return dressed.children ? withChildren(dressed, dressTrees(dressed.children, rules, context)) : dressed
  })
}
