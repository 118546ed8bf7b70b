// Which of a theme's finished pages a page gets.
import { deepEqual } from '@engine/base/records'
import { presentMembers } from '@engine/content/members'
import type { MessageMode } from '@engine/types/system-slots'
import type { VisualUIDocument, VisualUIRect } from '@engine/types/visual-ui'
import { visualUISubTemplateRole } from '@engine/ui/visual-ui/document/template-markers'
import { baseDocumentOfFile, THEME_PAGE_FILES, type ThemePageFile, themePageFile } from '../data/base-documents'
import { collectElementsById } from '../data/document-tools'
import { detectVisualUIThemePage } from '../data/page-kind'
import type { FinishedPages } from './finished-pages'

/** The theme's page for the document, or undefined when it has none. */
export function finishedPageOf(
  document: VisualUIDocument,
  theme: FinishedPages | undefined,
): VisualUIDocument | undefined {
  const file = theme && pageFileOf(document)
  return file && pageOfTheme(theme, file, document)
}

export function pageFileOf({ name, elements, canvas }: VisualUIDocument): ThemePageFile | undefined {
  const file = themePageFile(detectVisualUIThemePage(elements))
  if (!file || !deepEqual(canvas, baseDocumentOfFile(file).canvas)) return undefined
  // A toolbar component draws itself. The theme's page is for the toolbar of separate parts.
  if (file === 'toolbar' && elements.some(({ id, type }) => id === 'toolbar' && type === 'toolbar')) return undefined
  return filesLike(file).find((variant) => baseDocumentOfFile(variant).name === name) ?? file
}

/** Only the names of the paragraph pages tell which of them a page is. */
function filesLike(file: ThemePageFile): ThemePageFile[] {
  return file === 'paragraph' ? THEME_PAGE_FILES.filter((variant) => variant.startsWith('paragraph')) : [file]
}

export function pageOfTheme(theme: FinishedPages, file: ThemePageFile, document: VisualUIDocument): VisualUIDocument {
  return file === 'message-box' ? theme.getMessageDocument(messageMode(document)) : theme.getDocument(file)
}

/**
 * Takes the theme off what is no element of a page: its name, by which the next theme finds its own page, and its
 * transition. The recorded message box gets the mode of the stored one, as that of a theme is always an alert.
 */
export function withoutPageTheme(
  stored: VisualUIDocument,
  recorded: VisualUIDocument,
  theme: FinishedPages | undefined,
): VisualUIDocument {
  const file = themePageFile(detectVisualUIThemePage(recorded.elements))
  if (!file) return recorded
  const page = file === 'message-box' ? withMessageMode(recorded, messageMode(stored)) : recorded
  if (!theme) return page
  const { name, transition } = stored
  const source = filesLike(file).find((variant) => pageOfTheme(theme, variant, stored).name === name) ?? file
  const [finished, defaultPage] = [pageOfTheme(theme, source, stored), baseDocumentOfFile(source)]
  return presentMembers({
    ...page,
    name: name === finished.name ? defaultPage.name : name,
    transition: deepEqual(transition, finished.transition) ? defaultPage.transition : transition,
  })
}

/**
 * The mode that a stored message box was drawn for. The page may have been given the other one since. Undefined for all
 * other pages.
 */
export function drawnMessageMode(stored: VisualUIDocument, theme: FinishedPages): MessageMode | undefined {
  if (detectVisualUIThemePage(stored.elements) !== 'message') return undefined
  const rects = rectsByRole(stored)
  const countFits = (mode: MessageMode) =>
    [...rectsByRole(theme.getMessageDocument(mode))].filter(([role, rect]) => deepEqual(rects.get(role), rect)).length
  const mode = messageMode(stored)
  const other = mode === 'alert' ? 'confirm' : 'alert'
  return countFits(other) > countFits(mode) ? other : mode
}

function rectsByRole({ elements }: VisualUIDocument): Map<string | null, VisualUIRect> {
  const parts = [...collectElementsById(elements).values()]
  return new Map(parts.map((part) => [visualUISubTemplateRole(part), part.rect]))
}

export function messageMode({ elements }: VisualUIDocument): MessageMode {
  return elements.find(({ type }) => type === 'message-box')?.props?.mode === 'confirm' ? 'confirm' : 'alert'
}

export function withMessageMode(document: VisualUIDocument, mode: MessageMode): VisualUIDocument {
  const box = document.elements.find(({ type }) => type === 'message-box')
  const elements = document.elements.map((element) =>
    element === box ? { ...element, props: { ...element.props, mode } } : element,
  )
  return { ...document, elements }
}
