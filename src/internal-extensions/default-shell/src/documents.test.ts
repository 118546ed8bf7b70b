/*
 * Checks the shell's bundled screen documents against the engine code that consumes them. The
 * first tests run over every key of `visualUI`, so a new JSON file is covered without an entry
 * here. The later ones name single documents and what their users rely on: element ids, a usable
 * element of a certain type, or the look that a paragraph preset installs.
 */
import { getParagraphVisualUIProjection } from '@engine/components/paragraph/visual-ui-overrides'
import { readText } from '@engine/content/read'
import { visualUIDocumentHasUsableElement } from '@engine/extension-host/screens/usable-element'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import { compileVisualUICustomCssReportForScope } from '@engine/ui/visual-ui/custom-css/compile'
import { parseVisualUIName } from '@engine/ui/visual-ui/document/names'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import { expect, test } from 'vitest'
import { applyDefaultShellParagraphVisualUI } from '../../../studio/player/start/setup/styles'
import { documentName, visualUI } from './documents'
import { FULLSCREEN_ROW, RESET_BUTTON } from './settings-screen/settings-screen'

const parse = (key: string) => parseVisualUIDocument(visualUI[key], { sourceName: documentName(key) })

test.each(Object.keys(visualUI))('%s parses without a warning', (key) => {
  expect(parse(key).warnings).toEqual([])
})

test.each(Object.keys(visualUI))('none of the custom CSS of %s is refused', (key) => {
  // The scope `.box` merely gives the compiler a selector to work under. An element without custom
  // CSS goes through the same call.
  const issues = parse(key).document.elements.flatMap(
    ({ style }) => compileVisualUICustomCssReportForScope('.box', readText(style?.customCss)).issues,
  )
  expect(issues).toEqual([])
})

test('the settings page has every element that its controller addresses', () => {
  const refIds = parse('settings-screen').document.elements.map(({ refId }) => refId)
  // The page may hold further elements; only a missing one fails.
  expect(refIds).toEqual(expect.arrayContaining([...FULLSCREEN_ROW, RESET_BUTTON]))
})

test.each([
  ['choice-dialog', 'choice-list'],
  ['input-dialog', 'input-dialog'],
  ['message-box', 'message-box'],
])('%s holds the usable %s without which its system slot refuses it', (key, type) => {
  expect(visualUIDocumentHasUsableElement(parse(key).document, type)).toBe(true)
})

test.each([
  ['cinematic', '#000000'],
  ['cinematic-centered', '#05070d'],
  ['handwritten', '#241618'],
  ['literary', '#1a1410'],
  ['sharp', '#041224'],
])('the paragraph preset %s installs its own document without a warning', async (id, backdropColor) => {
  // Muted before the engine exists, so that warnings from its creation count as well.
  const warnings = muteConsole('warn')
  const { engine } = createTestEngine()
  // Serves the bundled documents from memory by the file part of the requested name.
  const load = async (name: string) => visualUI[parseVisualUIName(name)?.fileName ?? '']

  expect(await applyDefaultShellParagraphVisualUI(engine, load, { id })).toBe(true)
  // The colour differs for each preset, so it shows which document was installed.
  expect(getParagraphVisualUIProjection(engine)?.appearance).toMatchObject({ backdropColor })
  expect(warnings).not.toHaveBeenCalled()
})
