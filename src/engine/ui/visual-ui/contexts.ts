// What the renderer tells every widget of a page. Each has a value outside a page too.
import { finiteOr } from '@engine/base/numbers'
import { PAGE_LOOKS, type PageLook } from '@engine/themes/data/page-looks'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDialogueBehavior, VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type ComponentType, createContext, use } from 'react'

/** False until the page's pictures and fonts have arrived. Motion and focus wait for it. */
export const VisualUIAssetsReadyContext = createContext(true)

export const VisualUIPageLookContext = createContext<PageLook>(PAGE_LOOKS.dark)

/** The defaults that the widgets of the page share. */
export function usePageLook(): PageLook {
  return use(VisualUIPageLookContext)
}

/** The look's id, by which templates are chosen. Whoever wants to know more asks the look. */
export function useVisualUIStylePreset(): VisualUIStylePreset {
  return usePageLook().id
}

export const VisualUIShellThemeContext = createContext<PersonalizationShellThemeId | undefined>(undefined)

/** Screen pixels per design pixel, for what a widget draws over the page instead of inside its own, scaled box. */
export const VisualUIPageScaleContext = createContext(1)

/** The page's top-level elements, among which a counter text finds its gallery. */
export const VisualUIGalleryElementsContext = createContext<readonly VisualUIElement[]>([])

/** The active index of each "tabs" element, by element id. A new record stands for every change. */
export interface VisualUITabsState {
  get(tabsId: string, fallbackIndex: number): number
  set(tabsId: string, index: number): void
}

export const VisualUITabsStateContext = createContext<VisualUITabsState | undefined>(undefined)

/** The tabs that have nothing to show, each named by `emptyTabKey`. */
export const VisualUIEmptyTabsContext = createContext<ReadonlySet<string>>(new Set())

export const emptyTabKey = (tabsId: string, index: number) => `${index} ${tabsId}`

export function resolveTabsActiveIndex(
  tabs: VisualUIElement | undefined,
  state: VisualUITabsState | undefined,
): number {
  if (!tabs) return 0
  const authoredIndex = finiteOr(tabs.props?.activeIndex, 0)
  return state?.get(tabs.id, authoredIndex) ?? authoredIndex
}

export interface VisualUIDialoguePreview {
  behavior: Required<VisualUIDialogueBehavior>
  /** Rises when the sample line is to be typed again. */
  replayRevision: number
  waitPreviewMode: 'normal' | 'auto'
  /** A wait cursor that follows the last glyph is drawn by the text layer. */
  inlineWaitCursor?: { element: VisualUIElement; textElementId: string }
}

/** Only the editor provides it. */
export const VisualUIDialoguePreviewContext = createContext<VisualUIDialoguePreview | undefined>(undefined)

export type PreviewWidgets = Readonly<
  Record<string, ComponentType<{ el: VisualUIElement; services: VisualUIRuntimeServices }>>
>

/** By element type. Only the editor provides them. */
export const VisualUIPreviewWidgetsContext = createContext<PreviewWidgets>({})
