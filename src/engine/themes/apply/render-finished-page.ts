import { deepEqual, isRecord } from '@engine/base/records'
import { mapValues, presentMembers } from '@engine/content/members'
import { readRecord } from '@engine/content/read'
import type { MessageMode } from '@engine/types/system-slots'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement, VisualUIRect } from '@engine/types/visual-ui'
import { visualUISubTemplateKind, visualUISubTemplateRole } from '@engine/ui/visual-ui/document/template-markers'
import { baseDocumentOfFile, THEME_PAGE_FILES, type ThemePageFile, themePageFile } from '../data/base-documents'
import { collectElementsById } from '../data/document-tools'
import { detectVisualUIThemePage } from '../data/page-kind'
import { alignSelectedThemeReferenceIdentity } from '../merge/identity'
import { restoreAuthoredThemeOverrides } from '../merge/restore-edits'
import { preserveAuthoredRootElementOrder } from '../merge/root-order'
import { ensureSubTemplates } from '../merge/sub-templates'
import { clearThemeMetadata } from '../merge/theme-fields'
import { byId } from '../merge/values'
import { THEMES } from '../themes'
import type { FinishedPages, PagesByTheme } from './finished-pages'

interface RenderedPage {
  document: VisualUIDocument
  /** The CG character tabs that the theme brings finished. */
  characterTabTemplateIds: ReadonlySet<string>
}

/** An unthemed page as the theme's finished page with the author's edits; undefined when the theme has none for it. */
export function renderJsonShellTheme(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  pagesByTheme: PagesByTheme,
): RenderedPage | undefined {
  const theme = pagesByTheme[themeId]
  const file = theme && pageFileOf(document)
  if (!file) return undefined
  const base = baseDocumentOfFile(file)
  const page = pageOfTheme(theme, file, document)
  if (!page.themeRecipeBase) throw new Error(`内置主题 JSON 缺少合并基线：${themeId}/${file}`)
  const { version, elements: authored } = document
  const alignToPage = (elements: readonly VisualUIElement[]) =>
    alignSelectedThemeReferenceIdentity(elements, authored)
  const baseline = page.themeRecipeBase.elements.map(ensureSubTemplates)
  const alignedBaseline = alignToPage(baseline)
  const renamed = renameTexts(
    adoptEditedCloseButton(page.elements, base, document),
    renamedIds(baseline, alignedBaseline),
  )
  // The baseline still has the parts that the author deleted, so the theme's own form of them is known and left out.
  const themed = alignToPage(alignSelectedThemeReferenceIdentity(renamed, alignedBaseline))

  const merged = restoreAuthoredThemeOverrides(
    {
      base: { ...base, version, elements: alignedBaseline },
      current: document,
      pick: document,
      themed: { ...clearThemeMetadata(page), version, elements: themed },
    },
    { strict: true },
  )
  const elements = preserveAuthoredRootElementOrder({
    base: alignToPage(base.elements),
    current: authored,
    themed,
    result: merged.elements,
  })
  const ordered = { ...merged, elements }
  const current = THEMES[themeId].updatePage?.(ordered, ordered, theme) ?? ordered
  const containers = [...collectElementsById(themed).values()].filter(
    (element) => visualUISubTemplateKind(element) === 'cg-character-tabs',
  )
  return {
    document: file === 'message-box' ? withMessageMode(current, messageMode(document)) : current,
    characterTabTemplateIds: new Set(containers.map(({ id }) => id)),
  }
}

/**
 * A theme may replace the page's close button by one of another id. Where the author changed the old one, which
 * therefore stays, the theme's takes its id, so that the merge makes one button of both.
 */
function adoptEditedCloseButton(
  themed: readonly VisualUIElement[],
  base: VisualUIDocument,
  { elements: authored }: VisualUIDocument,
): readonly VisualUIElement[] {
  const [themedById, baseById, authoredById] = [byId(themed), byId(base.elements), byId(authored)]
  const isEdited = (element: VisualUIElement) => {
    const original = baseById.get(element.id)
    return original !== undefined && !deepEqual(element, original)
  }
  const edited = authored.find((element) => closesPage(element) && !themedById.has(element.id) && isEdited(element))
  const own = themed.find((element) => closesPage(element) && !authoredById.has(element.id))
  if (!edited || !own) return themed
  return themed.map((element) => (element === own ? { ...element, id: edited.id } : element))
}

function closesPage({ type, events }: VisualUIElement): boolean {
  return type === 'button' && readRecord(events?.onClick).type === 'ui.close'
}

/** The theme's page for the document, or undefined when it has none. */
export function finishedPageOf(document: VisualUIDocument, theme: FinishedPages): VisualUIDocument | undefined {
  const file = pageFileOf(document)
  return file && pageOfTheme(theme, file, document)
}

function pageFileOf({ name, elements, canvas }: VisualUIDocument): ThemePageFile | undefined {
  const file = themePageFile(detectVisualUIThemePage(elements))
  if (!file || !deepEqual(canvas, baseDocumentOfFile(file).canvas)) return undefined
  // A toolbar component draws itself. The theme's page is for the toolbar of separate parts.
  if (file === 'toolbar' && elements.some(({ id, type }) => id === 'toolbar' && type === 'toolbar')) return undefined
  return filesLike(file).find((variant) => baseDocumentOfFile(variant).name === name) ?? file
}

/** Only the names of the paragraph pages tell which of them a page is. */
function filesLike(file: ThemePageFile | undefined): ThemePageFile[] {
  if (file === 'paragraph') return THEME_PAGE_FILES.filter((variant) => variant.startsWith('paragraph'))
  return file ? [file] : []
}

/**
 * Takes the theme off what is no element of a page: its name, by which the next theme finds its own page, and its
 * transition. The baseline gets the mode of the page's message box, as that of a theme is always an alert.
 */
export function withoutPageTheme(
  document: VisualUIDocument,
  baseline: VisualUIDocument,
  theme: FinishedPages | undefined,
): VisualUIDocument {
  const file = themePageFile(detectVisualUIThemePage(baseline.elements))
  if (!file) return baseline
  const plain = file === 'message-box' ? withMessageMode(baseline, messageMode(document)) : baseline
  if (!theme) return plain
  const isNamedAs = (variant: ThemePageFile) => pageOfTheme(theme, variant, document).name === document.name
  const source = filesLike(file).find(isNamedAs) ?? file
  const [themed, base] = [pageOfTheme(theme, source, document), baseDocumentOfFile(source)]
  return presentMembers({
    ...plain,
    name: document.name === themed.name ? base.name : document.name,
    transition: deepEqual(document.transition, themed.transition) ? base.transition : document.transition,
  })
}

function pageOfTheme(theme: FinishedPages, file: ThemePageFile, document: VisualUIDocument): VisualUIDocument {
  return file === 'message-box' ? theme.getMessageDocument(messageMode(document)) : theme.getDocument(file)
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

function withMessageMode(document: VisualUIDocument, mode: MessageMode): VisualUIDocument {
  const box = document.elements.find(({ type }) => type === 'message-box')
  const elements = document.elements.map((element) =>
    element === box ? { ...element, props: { ...element.props, mode } } : element,
  )
  return { ...document, elements }
}

/** Old to new ids and selector ids. Both lists have the same shape. */
function renamedIds(
  before: readonly VisualUIElement[],
  after: readonly VisualUIElement[],
  names = new Map<string, string>(),
): Map<string, string> {
  for (const [index, old] of before.entries()) {
    const renamed = after[index]
    if (!renamed || renamed === old) continue
    if (old.id !== renamed.id) names.set(old.id, renamed.id)
    if (old.selectorId && renamed.selectorId && old.selectorId !== renamed.selectorId) {
      names.set(old.selectorId, renamed.selectorId)
    }
    if (old.children && renamed.children) renamedIds(old.children, renamed.children, names)
  }
  return names
}

/** So that the theme's own references, such as the target of an action, follow the ids of the author's elements. */
function renameTexts<Value>(value: Value, names: ReadonlyMap<string, string>): Value
function renameTexts(value: unknown, names: ReadonlyMap<string, string>): unknown {
  if (typeof value === 'string') return names.get(value) ?? value
  if (Array.isArray(value)) return value.map((item) => renameTexts(item, names))
  return isRecord(value) ? mapValues(value, (member) => renameTexts(member, names)) : value
}
