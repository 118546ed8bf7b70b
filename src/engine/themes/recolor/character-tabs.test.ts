/*
 * Moves CG character tabs from one theme to another and checks that a fill edited by hand
 * survives. It runs with the record of the last theme's look and without it, when
 * `themeCGCharacterTabs` has to find the recipe that fits best.
 */
import type { VisualUIElement } from '@engine/types/visual-ui'
import { CG_CHARACTER_TABS_THEME_BASE_PROP } from '@engine/ui/visual-ui/document/template-markers'
import { createVisualUISubTemplateContainer } from '@engine/ui/visual-ui/templates/sub-templates'
import { cgCharacterTabsAppearance } from '@engine/ui/visual-ui/templates/trees/cg-character-tabs'
import { expect, test } from 'vitest'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '../data/theme-recipes'
import { themeCGCharacterTabs } from './character-tabs'

/** The tabs as the grassland theme made them, with a fill of the author's. */
function editedTabs(isMarked: boolean): VisualUIElement {
  const { children: [tabs] = [], ...container } = createVisualUISubTemplateContainer(
    'cg-gallery',
    'cg-character-tabs',
    'dark',
    { cgCharacterTabs: { recipe: PERSONALIZATION_SHELL_THEME_RECIPES.grassland } },
  )
  // The record is taken out here and put back below for the marked case alone.
  const { [CG_CHARACTER_TABS_THEME_BASE_PROP]: base, ...props } = tabs?.props ?? {}
  const edited = { ...props, activeFill: '#123456', ...(isMarked && { [CG_CHARACTER_TABS_THEME_BASE_PROP]: base }) }
  return { ...container, children: tabs && [{ ...tabs, props: edited }] }
}

test.each([true, false])('a fill that the author chose stays, all else follows the theme; marked: %s', (isMarked) => {
  // Unmarked, the changed fill costs grassland one match, and its other values still have to
  // identify it.
  const [tabs] = themeCGCharacterTabs(editedTabs(isMarked), 'sharp').children ?? []
  const expected = cgCharacterTabsAppearance('dark', { recipe: PERSONALIZATION_SHELL_THEME_RECIPES.sharp })
  // The expected props include the record of the new theme, so it must have been renewed, with the
  // theme's own fill in it.
  expect(tabs).toMatchObject({ ...expected, props: { ...expected.props, activeFill: '#123456' } })
})
