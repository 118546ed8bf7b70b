import { deepEqual, isRecord } from '@engine/base/records'
import { mapValues } from '@engine/content/members'
import { readRecord } from '@engine/content/read'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { visualUISubTemplateKind } from '@engine/ui/visual-ui/document/template-markers'
import { baseDocumentOfFile } from '../data/base-documents'
import { collectElementsById } from '../data/document-tools'
import { alignSelectedThemeReferenceIdentity } from '../merge/identity'
import { restoreAuthoredThemeOverrides } from '../merge/restore-edits'
import { preserveAuthoredRootElementOrder } from '../merge/root-order'
import { ensureSubTemplates } from '../merge/sub-templates'
import { clearThemeMetadata } from '../merge/theme-fields'
import { byId } from '../merge/values'
import { THEMES } from '../themes'
import { messageMode, pageFileOf, pageOfTheme, withMessageMode } from './find-finished-page'
import type { PagesByTheme } from './finished-pages'

interface RenderedPage {
  document: VisualUIDocument
  /** The CG character tabs that the theme brings finished. */
  characterTabTemplateIds: ReadonlySet<string>
}

/** A canonical page as the theme's finished page with the author's edits; undefined when the theme has none for it. */
export function renderJsonShellTheme(
  canonical: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  pagesByTheme: PagesByTheme,
): RenderedPage | undefined {
  const theme = pagesByTheme[themeId]
  const file = theme && pageFileOf(canonical)
  if (!file) return undefined
  const finished = pageOfTheme(theme, file, canonical)
  if (!finished.themeRecipeBase) throw new Error(`内置主题 JSON 缺少合并基线：${themeId}/${file}`)

  const defaultPage = baseDocumentOfFile(file)
  const { unthemed, themed } = underAuthoredIds(canonical, {
    unthemed: finished.themeRecipeBase.elements.map(ensureSubTemplates),
    themed: adoptEditedCloseButton(finished.elements, defaultPage, canonical),
  })
  const { version, elements: authored } = canonical
  const merged = restoreAuthoredThemeOverrides(
    {
      base: { ...defaultPage, version, elements: unthemed },
      current: canonical,
      pick: canonical,
      themed: { ...clearThemeMetadata(finished), version, elements: themed },
    },
    { strict: true },
  )
  const elements = preserveAuthoredRootElementOrder({
    base: unthemed,
    current: authored,
    themed,
    result: merged.elements,
  })
  const ordered = { ...merged, elements }
  const document = THEMES[themeId].updatePage?.(ordered, ordered, theme) ?? ordered
  const tabs = [...collectElementsById(themed).values()].filter(
    (element) => visualUISubTemplateKind(element) === 'cg-character-tabs',
  )
  return {
    document: file === 'message-box' ? withMessageMode(document, messageMode(canonical)) : document,
    characterTabTemplateIds: new Set(tabs.map(({ id }) => id)),
  }
}

interface FinishedElements {
  /** What the finished page was made from. */
  unthemed: readonly VisualUIElement[]
  themed: readonly VisualUIElement[]
}

/** The merge knows elements by their ids, so the theme's take those of their counterparts on the author's page. */
function underAuthoredIds({ elements: authored }: VisualUIDocument, { unthemed, themed }: FinishedElements) {
  const aligned = alignSelectedThemeReferenceIdentity(unthemed, authored)
  const renamed = renameTexts(themed, renamedIds(unthemed, aligned))
  // The unthemed page still has the parts that the author deleted, so the theme's own form of them is known and left out.
  const known = alignSelectedThemeReferenceIdentity(renamed, aligned)
  return { unthemed: aligned, themed: alignSelectedThemeReferenceIdentity(known, authored) }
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
