// Where a theme's own values have changed since pages were stored with them.
import { isRecord } from '@engine/base/records'
import { mapValues, presentMembers } from '@engine/content/members'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { visualUISubTemplateKind } from '@engine/ui/visual-ui/document/template-markers'
import { CURATED_SHELL_DESIGNS, CURATED_SHELL_RECIPES } from '../data/curated-shell-designs'
import { collectElementsById, mapShared, TITLE_MENU_IDS, withChildren } from '../data/document-tools'
import { type ElementKey, elementKeys } from '../documents/edit-page'
import { sameValue } from '../merge/same-value'
import { memberOf } from '../merge/values'
import type { ThemeMigration } from '../themes'

const FIELDS = ['rect', 'style', 'props'] as const

/**
 * An element that still has all of these takes today's in their place. `undefined` stands for a value that it did not
 * have, and a pattern for one that is written in several ways.
 */
type EarlierValues = Partial<Record<(typeof FIELDS)[number], Readonly<Record<string, unknown>>>> & {
  refId?: undefined
}

const ANY = /^/

const FAINT_READ_PARAGRAPHS: EarlierValues = { props: { inactiveColor: /^#(808080|898989)$/ } }
const FAINT_ACCENT: EarlierValues = { style: { color: '#e77c69' } }
const FAINT_BLUE: EarlierValues = { style: { color: '#778da2' } }
const FAINT_NUMBER: EarlierValues = { style: { color: '#888780' } }
const SMALL_PRINT: EarlierValues = { style: { color: 'rgba(70,62,39,0.52)' } }

const SEE_THROUGH: EarlierValues = { style: { fill: 'transparent' } }
const ALWAYS_SHOWN: EarlierValues = { style: { customCss: undefined } }
const WITHOUT_MODE: EarlierValues = { props: { textByGridMode: undefined } }
const TEXTS_BY_MODE = { textByGridMode: ANY, selectedInGridMode: ANY }
const PRESSED_TAB: EarlierValues = {
  style: { color: ANY, customCss: /::after/ },
  props: {
    pressSelectionGroup: 'campus-notes-save-mode',
    pressSelected: ANY,
    pressSelectionOnPointerEnter: false,
    selectedInGridMode: undefined,
  },
}

const UNFRAMED_SLOT: Record<ElementKey, EarlierValues> = {
  'save-slot/surface': { rect: { h: 220 }, style: { borderColor: 'transparent', borderWidth: 0, radius: 0 } },
}

const ALIGNED_LEFT: EarlierValues = { style: { textAlign: 'left' } }
const UNCENTRED_TOOLBAR: Record<ElementKey, EarlierValues> = {
  'toolbar-icon': ALIGNED_LEFT,
  'toolbar-label': ALIGNED_LEFT,
}

function titleMenu(customCss: RegExp): Record<ElementKey, EarlierValues> {
  return Object.fromEntries(TITLE_MENU_IDS.map((id) => [id, { style: { customCss } }]))
}

const HUGGING_TITLE_MENU = titleMenu(/flex-start !important; \} &:hover/)

const BARE_CARDS: Record<ElementKey, EarlierValues> = {
  ...UNFRAMED_SLOT,
  ...UNCENTRED_TOOLBAR,
  ...HUGGING_TITLE_MENU,
  'cg-item/surface': { rect: { h: 210 }, style: { fill: 'transparent', radius: 0 } },
  'fragment-item/surface': { rect: { h: 260 }, style: { fill: 'transparent', radius: 0 } },
  'close-btn': {
    style: { customCss: /outline-offset: 3px; \} & > div \{ justify-content: flex-start !important; \}$/ },
  },
}

const HUGGING_BACK_BUTTON: Record<ElementKey, EarlierValues> = {
  'close-btn': {
    style: {
      // On canvases 1280, 1920 and 2560 wide.
      fontSize: /^(12\.4|18\.6|24\.8)/,
      customCss: /outline-offset: 3px; \} & > div \{ justify-content: [^}]*\}$/,
    },
  },
}

const BARE_SCENE_PAGES: Record<ElementKey, EarlierValues> = {
  ...UNFRAMED_SLOT,
  'toolbar-label': ALIGNED_LEFT,
  copyright: { style: { textStroke: { width: 0 } } },
}

const SMALL_BUTTON: EarlierValues = { rect: { y: 515, h: 70 }, style: { fontSize: 26 } }

const SMALL_PRINT_OF_CLASSIC: Record<ElementKey, EarlierValues> = {
  'history-speaker': { rect: { y: 16, h: 22 }, style: { fontSize: 12 } },
  'input-error': { rect: { x: 940, y: 382, w: 300, h: 25 }, style: { fontSize: 17 } },
  'input-counter': { rect: { x: 0, y: 432, w: 1424, h: 28 }, style: { fontSize: 18, textAlign: 'center' } },
  'message-eyebrow': { style: { fontSize: 20 } },
  'message-message': { rect: { h: 88 }, style: { fontSize: 28 } },
  'message-description': { rect: { y: 330, h: 58 }, style: { fontSize: 22 } },
  'message-cancel': SMALL_BUTTON,
  'message-confirm': SMALL_BUTTON,
}

const WITHOUT_VEIL: Record<ElementKey, EarlierValues> = {
  'background-mask': { style: { fill: 'transparent', opacity: 0 } },
}

export type EarlierElements = Readonly<Record<ElementKey, EarlierValues>>

const EARLIER_VALUES: Readonly<Record<PersonalizationShellThemeId, EarlierElements>> = {
  classic: {
    ...SMALL_PRINT_OF_CLASSIC,
    paragraph: FAINT_READ_PARAGRAPHS,
    'save-empty-slot/slot-index': { style: { color: 'rgba(245,245,240,0.32)' } },
    'slot-empty': { style: { color: 'rgba(245,245,240,0.25)' } },
  },
  'scene-original': {
    ...HUGGING_BACK_BUTTON,
    ...BARE_SCENE_PAGES,
    ...UNCENTRED_TOOLBAR,
    'music-player/surface': { style: { fill: 'transparent', borderColor: 'transparent', borderWidth: 0 } },
  },
  'axis-original': {
    ...HUGGING_BACK_BUTTON,
    ...UNFRAMED_SLOT,
    ...UNCENTRED_TOOLBAR,
    'choice-dialog-list': { rect: { y: 335 } },
    'choice-dialog-item': { rect: { y: 412 } },
    'choice-dialog-indicator': { rect: { y: 424 } },
    'choice-dialog-number': { rect: { y: 413 } },
    'choice-dialog-text': { rect: { y: 413 } },
  },
  'scene-vivid': { ...HUGGING_BACK_BUTTON, ...BARE_SCENE_PAGES },
  'scene-electric': {
    ...HUGGING_BACK_BUTTON,
    ...BARE_SCENE_PAGES,
    ...titleMenu(/^(?=.*&:hover::before)(?!.*button-body)/s),
  },
  travel: { ...BARE_SCENE_PAGES, ...WITHOUT_VEIL },
  cinematic: BARE_CARDS,
  literary: BARE_CARDS,
  sharp: BARE_CARDS,
  handwritten: BARE_CARDS,
  weave: {
    ...BARE_SCENE_PAGES,
    ...WITHOUT_VEIL,
    'loading-background': SEE_THROUGH,
    ...titleMenu(/focus-visible \{ outline/),
  },
  'cinematic-centered': {
    ...HUGGING_TITLE_MENU,
    ...UNFRAMED_SLOT,
    ...UNCENTRED_TOOLBAR,
    'loading-background': SEE_THROUGH,
  },
  grassland: {
    'choice-dialog-list': { rect: { y: 326, h: 280 } },
    'choice-dialog-number': { rect: { h: 70 } },
    'choice-dialog-text': { rect: { y: /^(330|341)$/, h: /^(70|48)$/ } },
  },
  mascot: {
    ...SMALL_PRINT_OF_CLASSIC,
    'input-dialog-standard': { style: { customCss: /dialog-accent: #fb7185/ } },
    'message-box-standard': { style: { customCss: /dialog-accent: #fb7185/ } },
    toolbar: { rect: { x: 1042, y: 770, w: 744, h: 46 }, style: { radius: 23 } },
    'toolbar-button': { rect: { x: ANY, y: 776, w: ANY, h: 34 } },
    'toolbar-surface': { rect: { w: ANY, h: 34 }, style: { radius: 17 } },
    'toolbar-label': { rect: { w: ANY, h: 34 } },
    'save-empty-slot/slot-index': { style: { color: 'rgba(247,244,249,0.32)' } },
    'slot-empty': { style: { color: 'rgba(247,244,249,0.25)' } },
  },
  'campus-notes': {
    'choice-dialog-list': { style: { customCss: /line-clamp/ } },
    'input-dialog-standard': { style: { customCss: /#f3d796/ } },
    'input-error': { style: { color: '#c84c43' } },
    'input-counter': { style: { color: '#748795' } },
    'save-mode-save': PRESSED_TAB,
    'save-mode-load': PRESSED_TAB,
    'save-read-hint': WITHOUT_MODE,
    'save-empty-slot/slot-index': { style: { color: 'rgba(143,141,135,.6)' } },
    'slot-empty': { style: { color: '#9e988d' } },
  },
  'spring-book': {
    paragraph: FAINT_READ_PARAGRAPHS,
    'choice-dialog-list': { style: { customCss: /choice-menu \{ overflow: visible/ } },
    'choice-dialog-text': { rect: { y: 278, w: 482, h: 116 } },
    'save-slot/slot-index': { style: { customCss: undefined } },
    'save-empty-slot/slot-index': { style: { color: 'rgba(45,40,60,0.32)' } },
    'slot-time': SMALL_PRINT,
    'slot-text': SMALL_PRINT,
    'slot-empty': { style: { color: 'rgba(45,40,60,0.25)' } },
    // Each of these has been stored in two forms, the older one without the texts for both modes.
    'spring-book-save-tab': { style: { customCss: /^$|#e77968/ }, props: TEXTS_BY_MODE },
    'spring-book-load-tab': {
      style: { color: /^#(e77968|85837f)$/, borderColor: ANY, customCss: /#e77968/ },
      props: TEXTS_BY_MODE,
    },
    'spring-book-save-helper': { style: { color: '#85837d' }, props: { textByGridMode: ANY } },
    'settings-tabs': { style: { color: '#e77d68' } },
    'button-mrvvgpma-1': { style: { color: '#e77d68' } },
    'button-mrvvhi2h-2': { style: { fill: '#e67e69', customCss: /#e99682/ } },
    'message-confirm': { style: { customCss: /#f39a8d/ } },
    'cg-index': FAINT_NUMBER,
    'fragment-index': FAINT_NUMBER,
    'track-index': { style: { color: '#a09078' } },
    'track-artist': { style: { color: '#94918a' } },
    'player-eyebrow': { style: { color: '#b09d82' } },
    'player-description': { style: { color: '#92908a' } },
    'spring-cg-unlocked': FAINT_ACCENT,
    'spring-fragment-unlocked': FAINT_ACCENT,
    eyebrow: FAINT_BLUE,
    hint: FAINT_BLUE,
    'close-btn': FAINT_BLUE,
    'history-index': FAINT_BLUE,
    'history-voice': FAINT_BLUE,
    'spring-history-back-keycap': { style: { borderColor: '#778da2' } },
    'spring-history-back-key': FAINT_BLUE,
    'spring-history-back-label': FAINT_BLUE,
    'input-dialog-standard': { style: { customCss: undefined } },
    'input-error': { rect: { y: 382, h: 25 }, style: { color: '#1d79a1', fontSize: 17 } },
    'input-counter': { style: { color: 'rgba(75,44,41,0.62)' } },
    'input-confirm': { style: { color: '#efd2d2' } },
    'spring-book-display-fullscreen-symbol': { refId: undefined },
    'spring-book-message-enter-keycap': ALWAYS_SHOWN,
    'spring-book-message-enter-label': ALWAYS_SHOWN,
    'spring-book-message-enter-label-text': ALWAYS_SHOWN,
    'spring-book-message-key-divider': ALWAYS_SHOWN,
  },
}

/** Colours of a theme's palette, wherever one of its pages holds them. */
const EARLIER_COLORS: Partial<Record<PersonalizationShellThemeId, Readonly<Record<string, string>>>> = {
  travel: { '#64716a': CURATED_SHELL_DESIGNS.travel.muted, '#a24e3f': CURATED_SHELL_RECIPES.travel.palette.danger },
  weave: { '#776c5f': CURATED_SHELL_DESIGNS.weave.muted, '#a24e3f': CURATED_SHELL_RECIPES.weave.palette.danger },
}

type EarlierRelease = Pick<ThemeMigration, 'earlierValues' | 'earlierColors'>

/** What the theme's pages held when they were stored with an earlier release. */
export function earlierRelease(themeId: PersonalizationShellThemeId): EarlierRelease {
  return { earlierValues: EARLIER_VALUES[themeId], earlierColors: EARLIER_COLORS[themeId] }
}

/** Else the earlier values would pass for the author's edits, and stay in every theme. */
export function withCurrentValues(
  stored: VisualUIDocument,
  { earlierValues, earlierColors }: EarlierRelease,
  renderUnedited: () => readonly VisualUIElement[],
): VisualUIDocument {
  const page = earlierColors
    ? { ...stored, elements: mapShared(stored.elements, (element) => recolored(element, earlierColors)) }
    : stored
  let current: ReadonlyMap<string, VisualUIElement> | undefined

  const renew = (element: VisualUIElement, template?: string): VisualUIElement => {
    const { children } = element
    const kind = visualUISubTemplateKind(element) ?? template
    const renewed = children
      ? withChildren(
          element,
          mapShared(children, (child) => renew(child, kind)),
        )
      : element
    const values = elementKeys(element, template).flatMap((key) => earlierValues[key] ?? [])[0]
    if (!values || !hasValues(element, values)) return renewed
    current ??= collectElementsById(renderUnedited())
    const today = current.get(element.id)
    return today ? takeValues(renewed, today, values) : renewed
  }
  return { ...page, elements: mapShared(page.elements, (element) => renew(element)) }
}

function recolored(element: VisualUIElement, colors: Readonly<Record<string, string>>): VisualUIElement {
  const recolor = (value: unknown): unknown => {
    if (typeof value === 'string') {
      return Object.entries(colors).reduce((text, [earlier, today]) => text.replaceAll(earlier, today), value)
    }
    if (Array.isArray(value)) return value.map(recolor)
    return isRecord(value) ? mapValues(value, recolor) : value
  }
  const { style, props, children } = element
  return {
    ...element,
    ...(style && { style: mapValues(style, recolor) }),
    ...(props && { props: mapValues(props, recolor) }),
    ...(children && { children: children.map((child) => recolored(child, colors)) }),
  }
}

function hasValues(element: VisualUIElement, values: EarlierValues): boolean {
  if ('refId' in values && element.refId !== undefined) return false
  return FIELDS.every((field) =>
    Object.entries(values[field] ?? {}).every(([key, value]) => {
      const stored = memberOf(element[field], key)
      return value instanceof RegExp ? value.test(String(stored ?? '')) : sameValue(stored, value)
    }),
  )
}

function takeValues(element: VisualUIElement, today: VisualUIElement, values: EarlierValues): VisualUIElement {
  const taken = FIELDS.flatMap((field) => {
    const keys = Object.keys(values[field] ?? {})
    if (keys.length === 0) return []
    const current = Object.fromEntries(keys.map((key) => [key, memberOf(today[field], key)]))
    return [[field, presentMembers({ ...element[field], ...current })]]
  })
  const { refId } = today
  return { ...element, ...Object.fromEntries(taken), ...('refId' in values && refId !== undefined && { refId }) }
}
