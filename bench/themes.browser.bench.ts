import { applyPersonalizationShellTheme } from '@engine/themes/apply/apply-theme'
import { selectedShellCustomTemplateKinds } from '@engine/themes/apply/custom-templates'
import { loadFinishedPages } from '@engine/themes/apply/finished-pages'
import { baseDocument } from '@engine/themes/data/base-documents'
import { applyThemeOnDemand } from '@engine/themes/theme-on-demand'
import { PERSONALIZATION_SHELL_THEME_IDS } from '@engine/types/theme'
import { defaultShellVisualUIName } from '@engine/ui/visual-ui/document/names'
import { selectedShellLayoutTheme } from '@engine/ui/visual-ui/shell-layouts/layout-theme'
import { expect, test, vi } from 'vitest'
import { createDefaultShellThemedVisualUILoader } from '../src/studio/player/screens/themed-loader'
import { msPerCall, report } from './figures'

const CALLS = 10

test('the gallery page, in every theme', () => {
  const gallery = baseDocument('gallery')
  const stringify = vi.spyOn(JSON, 'stringify')
  const clone = vi.spyOn(globalThis, 'structuredClone')
  const firstMs = msPerCall(1, () => applyPersonalizationShellTheme(gallery, 'weave', {}))
  for (const themeId of PERSONALIZATION_SHELL_THEME_IDS) {
    expect(applyPersonalizationShellTheme(gallery, themeId, {}).themePreset).toBe(themeId)
  }
  report('themes: serialisations, gallery page', 'copies', stringify.mock.calls.length + clone.mock.calls.length)
  vi.restoreAllMocks()
  report('themes: the gallery page, first of all', 'ms', firstMs)

  const plainMs: number[] = []
  const storedMs: number[] = []
  for (const themeId of PERSONALIZATION_SHELL_THEME_IDS) {
    const stored = applyPersonalizationShellTheme(gallery, themeId, {})
    plainMs.push(msPerCall(CALLS, () => applyPersonalizationShellTheme(gallery, themeId, {})))
    storedMs.push(msPerCall(CALLS, () => applyPersonalizationShellTheme(stored, 'weave', {})))
  }
  report('themes: the gallery page', 'ms', Math.max(...plainMs))
  report('themes: the gallery page, stored in another theme', 'ms', Math.max(...storedMs))
})

test('the title page of a theme that brings its own', async () => {
  const themes = await loadFinishedPages(['weave'])
  const title = baseDocument('title')
  const firstMs = msPerCall(1, () => applyPersonalizationShellTheme(title, 'weave', themes))
  report('themes: the finished title page, first time', 'ms', firstMs)
  report(
    'themes: the finished title page',
    'ms',
    msPerCall(CALLS, () => applyPersonalizationShellTheme(title, 'weave', themes)),
  )
})

test('whether a save grid wears the layout of its theme', () => {
  const { elements } = applyPersonalizationShellTheme(baseDocument('save'), 'weave', {})
  const grid = elements.find(selectedShellLayoutTheme)
  if (!grid) throw new Error('The save page has no grid in the layout of weave.')
  const ask = () => void selectedShellCustomTemplateKinds(grid, 'weave', {})
  report('themes: save templates compared, first of all', 'ms', msPerCall(1, ask))
  const stringify = vi.spyOn(JSON, 'stringify')
  ask()
  report('themes: compared again at the second render', 'templates', stringify.mock.calls.length)
  vi.restoreAllMocks()
})

test('opening a screen for the second time', async () => {
  const raw = structuredClone(baseDocument('settings'))
  const applyTheme = vi.fn(applyThemeOnDemand)
  const load = createDefaultShellThemedVisualUILoader(
    async () => raw,
    () => 'literary',
    applyTheme,
  )
  const open = () => load(defaultShellVisualUIName('settings-screen'))
  await open()
  expect(applyTheme).toHaveBeenCalledTimes(1)
  applyTheme.mockClear()
  await open()
  report('themes: themed again at the second opening', 'pages', applyTheme.mock.calls.length)
})
