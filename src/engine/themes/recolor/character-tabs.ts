import type { UnknownRecord } from '@engine/base/records'
import { readRecord } from '@engine/content/read'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIElement } from '@engine/types/visual-ui'
import {
  CG_CHARACTER_TABS_THEME_BASE_PROP,
  CG_CHARACTER_TABS_THEME_PROP_KEYS,
  CG_CHARACTER_TABS_THEME_STYLE_KEYS,
  visualUISubTemplateRole,
} from '@engine/ui/visual-ui/document/template-markers'
import { cgCharacterTabsAppearance } from '@engine/ui/visual-ui/templates/trees/cg-character-tabs'
import { mapShared, withChildren } from '../data/document-tools'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '../data/theme-recipes'

interface TabsLook {
  style: UnknownRecord
  props: UnknownRecord
}

interface TabsContext {
  gallery?: VisualUIElement
  /** The author's own containers of these tabs, by id. They take the place of what a theme rendered. */
  authored?: ReadonlyMap<string, VisualUIElement>
  /** Ids of containers that a finished page brought. */
  finished?: ReadonlySet<string>
}

/** Gives the tabs of CG galleries the theme's colours and font, except for those that the author chose by hand. */
export function themeCGCharacterTabs(
  root: VisualUIElement,
  themeId: PersonalizationShellThemeId,
  context: TabsContext = {},
): VisualUIElement {
  if (context.finished?.has(root.id)) return root
  const gallery = root.type === 'cg-gallery' ? root : context.gallery
  const element = context.authored?.get(root.id) ?? root
  const isTabs = element.type === 'tabs' && visualUISubTemplateRole(element) === 'cg-character-tabs'
  const themed = isTabs ? themeTabs(element, themeId, gallery) : element
  if (!themed.children) return themed
  const visit = (child: VisualUIElement) => themeCGCharacterTabs(child, themeId, { ...context, gallery })
  return withChildren(themed, mapShared(themed.children, visit))
}

function themeTabs(
  tabs: VisualUIElement,
  themeId: PersonalizationShellThemeId,
  gallery: VisualUIElement | undefined,
): VisualUIElement {
  const { accentColor } = gallery?.props ?? {}
  const { fontFamily } = gallery?.style ?? {}
  const appearance = cgCharacterTabsAppearance('dark', {
    recipe: PERSONALIZATION_SHELL_THEME_RECIPES[themeId],
    accentColor: typeof accentColor === 'string' ? accentColor : undefined,
    fontFamily: typeof fontFamily === 'string' ? fontFamily : undefined,
  })
  const base = appearance.props[CG_CHARACTER_TABS_THEME_BASE_PROP]
  const previous = cgCharacterTabsThemeBase(tabs)
  const style = followBase(tabs.style, CG_CHARACTER_TABS_THEME_STYLE_KEYS, previous.style, base.style)
  const props = followBase(tabs.props, CG_CHARACTER_TABS_THEME_PROP_KEYS, previous.props, base.props)
  return { ...tabs, style, props: { ...props, [CG_CHARACTER_TABS_THEME_BASE_PROP]: base } }
}

/** A value that is missing, or as the last theme left it, takes the new theme's. */
function followBase(
  values: UnknownRecord = {},
  keys: readonly string[],
  previous: UnknownRecord,
  base: UnknownRecord,
): UnknownRecord {
  const followed = keys.filter((key) => values[key] === undefined || values[key] === previous[key])
  return { ...values, ...Object.fromEntries(followed.map((key) => [key, base[key]])) }
}

/** What a theme last gave the tabs. Tabs without that record are taken for those of the recipe that fits them best. */
function cgCharacterTabsThemeBase({ style = {}, props = {} }: VisualUIElement): TabsLook {
  const recorded = readRecord(props[CG_CHARACTER_TABS_THEME_BASE_PROP])
  const look = { style: readRecord(recorded.style), props: readRecord(recorded.props) }
  const isWhole =
    CG_CHARACTER_TABS_THEME_STYLE_KEYS.every((key) => typeof look.style[key] === 'string') &&
    CG_CHARACTER_TABS_THEME_PROP_KEYS.every((key) => typeof look.props[key] === 'string')
  if (isWhole) return look

  const fits = Object.values(PERSONALIZATION_SHELL_THEME_RECIPES).map((recipe) => {
    const base = cgCharacterTabsAppearance('dark', { recipe }).props[CG_CHARACTER_TABS_THEME_BASE_PROP]
    const score =
      CG_CHARACTER_TABS_THEME_STYLE_KEYS.filter((key) => style[key] === base.style[key]).length +
      CG_CHARACTER_TABS_THEME_PROP_KEYS.filter((key) => props[key] === base.props[key]).length
    return { base, score }
  })
  return fits.reduce((best, fit) => (fit.score > best.score ? fit : best)).base
}
