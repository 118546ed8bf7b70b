// Makes the finished pages of a theme from what its folder says about them.
import { getOrCreate } from '@engine/base/maps'
import { deepFreeze } from '@engine/base/records'
import type { MessageMode } from '@engine/types/system-slots'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { enforceVisualUIMessageMode } from '@engine/ui/visual-ui/document/message-variants'
import { normalizeVisualUISelectorIds } from '@engine/ui/visual-ui/document/selector-id'
import type { FinishedPages } from '../apply/finished-pages'
import { baseDocumentOfFile, type ThemePageFile } from '../data/base-documents'
import { mapThemeDocument } from '../data/document-tools'
import { renderLegacyCanonicalDocument } from '../families/render-by-rule'
import { clearThemeMetadata } from '../merge/theme-fields'
import { themeCGCharacterTabs } from '../recolor/character-tabs'
import { editPage, type PageEdits } from './edit-page'
import { type IdStamp, renameElements, storedTemplateIds } from './generated-ids'
import { recipeBase } from './recipe-base'
import { BOXES_WITHOUT_SELECTOR_IDS, type RecipeBaseVariant } from './recipe-base-variants'

/** A theme has two message boxes, which have the same recipe base. */
type ThemePageName = Exclude<ThemePageFile, 'message-box'> | 'message-alert' | 'message-confirm'

export interface ThemePageDesign extends PageEdits {
  /** Absent means the base page's. */
  name?: string
  /** For the dialogue box. */
  recipeBase?: RecipeBaseVariant
  /** Stored pages name the parts of their templates by it. Without it, the ids follow from the template's kind. */
  firstTemplateId?: IdStamp
  /** Whether the rules meet the templates under their stored ids. They recolour those instead of drawing new ones. */
  areTemplatesStored?: boolean
  /** Whether the edits start from the page as the rules of the theme's family dress it. Absent means as its theme. */
  isDressedByRules?: boolean
}

export interface ThemeDesign {
  themeId: PersonalizationShellThemeId
  isDressedByRules: boolean
  /** A page that is not listed has no edits. */
  pages: Readonly<Partial<Record<ThemePageName, ThemePageDesign>>>
}

/** A page is made when it is first asked for, then shared and frozen. */
export function createFinishedPages(theme: ThemeDesign): FinishedPages {
  const made = new Map<ThemePageName, VisualUIDocument>()
  const page = (name: ThemePageName) => getOrCreate(made, name, () => deepFreeze(makePage(theme, name)))
  return {
    getDocument: page,
    getMessageDocument: (mode) => page(`message-${mode}`),
  }
}

function makePage({ themeId, isDressedByRules, pages }: ThemeDesign, page: ThemePageName): VisualUIDocument {
  const design: ThemePageDesign = { isDressedByRules, ...pages[page] }
  const mode = messageMode(page)
  const file = page === 'message-alert' || page === 'message-confirm' ? 'message-box' : page
  const idScope = `${themeId}/${file}`
  const bare = recipeBase(file, design.recipeBase)
  const storedIds = design.firstTemplateId ? storedTemplateIds(bare, design.firstTemplateId) : new Map()
  // Otherwise the rules know a template that nobody changed by the ids of the recipe base.
  const elements = design.areTemplatesStored ? renameElements(bare, storedIds, idScope) : bare
  const base: VisualUIDocument = { ...baseDocumentOfFile(file), elements }
  const start = mode ? enforceVisualUIMessageMode(base, mode) : base
  const dressed = design.isDressedByRules ? dressByRules(start, page, themeId) : start
  const tabbed = dressed.elements.map((element) => themeCGCharacterTabs(element, themeId))

  const identify = (tree: readonly VisualUIElement[]) => {
    const identified = renameElements(tree, storedIds, idScope)
    normalizeVisualUISelectorIds(identified)
    return identified
  }
  const baseline = identify(elements)
  const finished = identify(editPage(tabbed, design))
  const isUnidentifiedBox = design.recipeBase !== undefined && BOXES_WITHOUT_SELECTOR_IDS.has(design.recipeBase)
  const exit = base.transition?.exit
  return {
    ...clearThemeMetadata(dressed),
    name: design.name ?? base.name,
    // The elements enter by themselves.
    ...(exit && { transition: { exit } }),
    elements: withoutSelectorIds(finished, (id) => isUnidentifiedBox || UNIDENTIFIED_DECORATIONS.includes(id)),
    themePreset: themeId,
    themeRecipeBase: { elements: withoutSelectorIds(baseline, () => page === 'dialogue-box') },
  }
}

/** What the rules add to some pages. Stored without selector ids. */
const UNIDENTIFIED_DECORATIONS: readonly string[] = ['selected-theme-color-spine', 'curated-shell-material']

/** The parser and the renderer derive a missing one from the element's id. */
function withoutSelectorIds(layers: VisualUIElement[], isUnidentified: (id: string) => boolean): VisualUIElement[] {
  return layers.map((element) => {
    const { selectorId, ...layer } = element
    return isUnidentified(element.id) ? layer : element
  })
}

/** Pages on which themes have all that the rules give them. */
const PAGES_BY_RULES_ALONE: readonly ThemePageName[] = ['gallery-screen', 'settings-screen', 'toolbar']

const CARD_MOTION = /^(card|image)(Hover|Transition)/
/** The rules write these members for pages of any author. The themes' own pages are stored without them. */
const REDUNDANT_PROPS: Readonly<Record<string, RegExp | undefined>> = {
  button: /^pressedFill$/,
  'choice-number': /^lineHeight$/,
  'input-dialog': /^toneColors$/,
  'save-grid': CARD_MOTION,
  'history-list': CARD_MOTION,
}

function dressByRules(
  document: VisualUIDocument,
  page: ThemePageName,
  themeId: PersonalizationShellThemeId,
): VisualUIDocument {
  const dressed = renderLegacyCanonicalDocument(document, themeId)
  if (PAGES_BY_RULES_ALONE.includes(page)) return dressed
  return mapThemeDocument(dressed, withoutRedundantProps)
}

function withoutRedundantProps(element: VisualUIElement): VisualUIElement {
  const { type, props } = element
  const redundant = REDUNDANT_PROPS[type]
  if (!redundant || !props) return element
  return { ...element, props: Object.fromEntries(Object.entries(props).filter(([name]) => !redundant.test(name))) }
}

function messageMode(page: ThemePageName): MessageMode | undefined {
  if (page === 'message-alert') return 'alert'
  return page === 'message-confirm' ? 'confirm' : undefined
}
