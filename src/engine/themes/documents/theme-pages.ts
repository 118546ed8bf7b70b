// Makes the finished pages of a theme from what its folder says about them.
import { getOrCreate } from '@engine/base/maps'
import { deepFreeze } from '@engine/base/records'
import type { MessageMode } from '@engine/types/system-slots'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { enforceVisualUIMessageMode } from '@engine/ui/visual-ui/document/message-variants'
import type { DocumentTheme } from '../apply/document-themes'
import { baseDocumentOfFile, type ThemePageFile } from '../data/base-documents'
import { renderLegacyCanonicalDocument } from '../families/render-by-rule'
import { themeCGCharacterTabs } from '../recolor/character-tabs'
import { editPage, type PageEdits } from './edit-page'
import { addSelectorIds, type IdStamp, stampTemplateIds, withoutSelectorIds } from './generated-ids'
import { recipeBase } from './recipe-base'
import type { RecipeBaseVariant } from './recipe-base-variants'

/** A theme has two message boxes, which have the same recipe base. */
export type ThemePageName = Exclude<ThemePageFile, 'message-box'> | 'message-alert' | 'message-confirm'

export interface ThemePageDesign extends PageEdits {
  /** Absent means the base page's. */
  name?: string
  recipeBase?: RecipeBaseVariant
  /** Stored pages name the parts of their templates by it. Without it, the ids follow from the template's kind. */
  firstTemplateId?: IdStamp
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
export function createDocumentTheme(theme: ThemeDesign): DocumentTheme {
  const made = new Map<ThemePageName, VisualUIDocument>()
  const page = (name: ThemePageName) => getOrCreate(made, name, () => deepFreeze(makePage(theme, name)))
  return {
    getDocument: page,
    getMessageDocument: (mode) => page(`message-${mode}`),
  }
}

const MESSAGE_MODES = new Map<ThemePageName, MessageMode>([
  ['message-alert', 'alert'],
  ['message-confirm', 'confirm'],
])

function pageFile(page: ThemePageName): ThemePageFile {
  return page === 'message-alert' || page === 'message-confirm' ? 'message-box' : page
}

function makePage({ themeId, isDressedByRules, pages }: ThemeDesign, page: ThemePageName): VisualUIDocument {
  const design: ThemePageDesign = { isDressedByRules, ...pages[page] }
  const mode = MESSAGE_MODES.get(page)
  const file = pageFile(page)
  const bare = recipeBase(file, design.recipeBase)
  const stamped = design.firstTemplateId ? stampTemplateIds(bare, design.firstTemplateId) : bare
  const identified = addSelectorIds(stamped, `${themeId}/${file}`)

  const base: VisualUIDocument = { ...baseDocumentOfFile(file), elements: identified }
  const start = mode ? enforceVisualUIMessageMode(base, mode) : base
  const dressed = design.isDressedByRules ? renderLegacyCanonicalDocument(start, themeId) : start
  const tabbed = dressed.elements.map((element) => themeCGCharacterTabs(element, themeId))
  return {
    ...dressed,
    name: design.name ?? base.name,
    elements: addSelectorIds(editPage(tabbed, design), `${themeId}/${file}`),
    themePreset: themeId,
    // The dialogue box of a preset is parsed anew, which adds the selector ids.
    themeRecipeBase: { elements: page === 'dialogue-box' ? withoutSelectorIds(identified) : identified },
  }
}
