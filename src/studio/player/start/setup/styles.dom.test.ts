/*
 * Checks which look the dialogue box and the paragraph page take from a project's personalization,
 * what remains when a document can't be loaded, and that font sheets don't pile up. The two tables
 * pass their rows through a manifest data source into the functions under test, and the outcome is
 * read back from the engine.
 */
import { getDialogueVisualUIRuntimeIdentity } from '@engine/components/dialogue-box/style/binding'
import { getEngineActiveStyleTextSpeed } from '@engine/components/dialogue-box/style/injection'
import { hasParagraphVisualUIOverride } from '@engine/components/paragraph/visual-ui-overrides'
import { QEVCustomSlotSystem } from '@engine/components/slots/custom-slot-system'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import type { ProjectPersonalization } from '@engine/types/project-meta'
import { injectRuntimeFontsCss } from '@engine/ui/assets/font-sheet'
import { expect, onTestFinished, test } from 'vitest'
import { createManifestDataSource } from '../../project/data-source'
import { applyActiveDialogueStyle, applyProjectParagraphStyle, loadDefaultDialogueStyle } from './styles'

const PAGE = { elements: [{ id: 'text', type: 'paragraph' }] }
const NEON = { source: 'extension', extensionId: 'a.b', styleId: 'neon' }
const MINE = { source: 'user', id: 'mine' }
/**
 * The text speed works as a marker: 11 comes from the active box and 22 from the active style, so
 * the speed found on the engine tells which of them won.
 */
const look = (text_speed: number) => ({ dialogueBox: { text_speed }, dialogueBoxVisualUI: null })
const activeDialogueBox = { ...MINE, ...look(11) }

// The first row has both sources, and the style beats the box. In the second the identity equals
// that of the default style, so the speed of 22 instead of 30 is what shows that the active preset
// was applied.
test.each<[ProjectPersonalization, string | null, number]>([
  [{ activeDialogueBox, activeDialogueStyle: { ref: NEON, ...look(22) } }, 'style:extension:a.b:neon', 22],
  [{ activeDialogueStyle: { ref: { source: 'preset', id: 'landing' }, ...look(22) } }, 'style:system:landing', 22],
  [{ activeDialogueBox }, 'style:user:mine', 11],
  [{}, 'style:system:landing', 30],
])(
  'the dialogue box wears the active style, else the active preset, else the default one: %#',
  async (personalization, identity, speed) => {
    const { engine } = createTestEngine({ parts: { CustomSlotSystem: (owner) => new QEVCustomSlotSystem(owner) } })
    await engine.initSubSystems()
    const dataSource = createManifestDataSource({ personalization })
    const defaultStyle = await loadDefaultDialogueStyle(dataSource, async () => PAGE)
    applyActiveDialogueStyle(engine, dataSource, defaultStyle)
    expect([getDialogueVisualUIRuntimeIdentity(engine), getEngineActiveStyleTextSpeed(engine)]).toEqual([
      identity,
      speed,
    ])
  },
)

// The expected list names the preset documents that were loaded; it is empty where the style
// brings its own. A user style based on the unknown preset `gone` ends at the default `paragraph`,
// and an extension style without a document at its `fallbackPresetId`.
test.each<[ProjectPersonalization, string[]]>([
  [{}, ['paragraph']],
  [{ activeParagraphStyle: { source: 'preset', id: 'sharp' } }, ['paragraph-sharp']],
  [{ activeParagraphStyle: MINE, paragraphUserStyles: [{ id: 'mine', paragraphVisualUI: PAGE }] }, []],
  [{ activeParagraphStyle: MINE, paragraphUserStyles: [{ id: 'mine', basedOnPresetId: 'gone' }] }, ['paragraph']],
  [{ activeParagraphStyle: NEON, paragraphExtensionStyles: [{ ref: NEON, document: PAGE }] }, []],
  [
    { activeParagraphStyle: NEON, paragraphExtensionStyles: [{ ref: NEON, fallbackPresetId: 'literary' }] },
    ['paragraph-literary'],
  ],
])("the paragraph page wears its style's own document, else a preset's: %#", async (personalization, files) => {
  const { engine } = createTestEngine()
  const loaded: unknown[] = []
  await applyProjectParagraphStyle(engine, createManifestDataSource({ personalization }), async (name) => {
    loaded.push(name.split('/').at(-1))
    return PAGE
  })
  expect([loaded, hasParagraphVisualUIOverride(engine)]).toEqual([files, true])
})

test('a paragraph document that cannot be had leaves the native look', async () => {
  const warnings = muteConsole('warn')
  const { engine } = createTestEngine()
  // The rejection must not come through: the call resolves, warns once and sets no override.
  await applyProjectParagraphStyle(engine, {}, () => Promise.reject(new Error('offline')))
  expect([hasParagraphVisualUIOverride(engine), warnings.mock.calls.length]).toEqual([false, 1])
})

test('the page keeps one font sheet, at the newest address', () => {
  const links = () => [...document.head.querySelectorAll('link')]
  // The document outlives a single test, so the link is taken out again.
  onTestFinished(() => links()[0]?.remove())
  injectRuntimeFontsCss('./old/')
  injectRuntimeFontsCss('./assets', { cacheKey: 'a&b' })
  // The second call reuses the link of the first. It adds the missing slash after `./assets` and
  // encodes `&` as `%26`, which would otherwise end the value of `v`.
  expect(links().map((link) => link.getAttribute('href'))).toEqual(['./assets/fonts.css?v=a%26b'])
})
