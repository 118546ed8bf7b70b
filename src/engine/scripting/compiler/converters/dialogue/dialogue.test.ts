/*
 * Compiles dialogue, narration and story paragraph blocks against small fixture projects and
 * checks the nodes that come out. Most tests build a group of lines for one speaker and follow
 * what is carried from line to line: expression, distance, and whether the figure stands on stage
 * or is replaced by a portrait. Others cover names, voices, skins chosen at run time, and
 * characters whose pictures cannot be built. Since the expected data is mostly partial, the length
 * and order of the node lists matter as much as the fields.
 */
import { block } from '@engine/testing/fixtures/blocks'
import { layeredCharacter } from '@engine/testing/fixtures/layered-character'
import { compileToData, projectOf, stillCharacter, textBlock } from '@engine/testing/fixtures/project'
import { muteConsole } from '@engine/testing/probes/console'
import type { BlockProps, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import { OPType } from '@engine/types/operation'
import { expect, test } from 'vitest'
import { OPDialogue } from '../../../operations/dialogue/dialogue'
import { convertBlocksToOPNodes, convertBlocksToOPNodesWithMap } from '../../compile'

const project = projectOf(stillCharacter())
/**
 * With dialogue portraits enabled, lines also carry a speakerPortrait; the plain project above
 * leaves them out.
 */
const withPortrait = projectOf(stillCharacter({ dialoguePortraitEnabled: true }))
const { OP_ShowCharacter: SHOW, OP_Dialogue: LINE, OP_DestroyCharacter: EXIT, OP_DestroyDialogue: CLOSE } = OPType

/**
 * The flags isFirst and isLast are on when absent, so a line made without them is a whole group by
 * itself.
 */
const says = (text: string, props: BlockProps = {}) =>
  textBlock('dialogue', text, { characterId: 'ann', showCharacter: true, ...props }, 'b1')

/**
 * Drops the nodes for entering and leaving, so that tests can index the lines directly.
 */
const linesOf = (context: ChapterCompileContext, ...blocks: ChapterBlock[]) =>
  convertBlocksToOPNodes(blocks, context).filter((node) => node instanceof OPDialogue)

// An entry without words still shows the speaker and closes the box, whereas empty narration makes
// nothing even with keepDialogue false. The stale id and the unknown expression both lose the
// figure but keep the line.
test.each([
  ['a lone line that lets its speaker go', says('Hi', { keepCharacter: 'false' }), [SHOW, LINE, EXIT]],
  ['an entry without words', says('', { keepDialogue: false }), [SHOW, CLOSE]],
  ['a voice from off stage', says('Hi', { showCharacter: false, keepCharacter: false }), [LINE]],
  ['a stale id beside a known name', says('Hi', { characterId: 'gone', characterName: 'Ann' }), [LINE]],
  ['an unknown expression', says('Hi', { expression: 'gone' }), [LINE]],
  ['narration that closes the box', textBlock('narration', 'Rain.', { keepDialogue: false }), [LINE, CLOSE]],
  ['empty narration', textBlock('narration', '', { keepDialogue: false }), []],
])('%s', (_, given, types) => {
  expect(convertBlocksToOPNodes([given], project).map(({ type }) => type)).toEqual(types)
})

// The tag 'gone' names no expression, so 'smile' stays the last valid face and reappears when the
// figure moves for 'd'. Distance is given once, yet the later move still has the height ratio
// 0.72.
test('a group keeps its distance and the last tagged face, and touches the figure only for a change', () => {
  // Both flags must be switched off explicitly for a line inside a group.
  const middle = { isFirst: false, isLast: false }
  // Four lines give six nodes: the entry, the move before 'd', and the lines. Asking for the
  // center in 'c' moves nothing, and neither does 'e', which comes after 'd' has ended the group
  // by default.
  expect(
    compileToData(
      project,
      says('a[expression=smile]b[expression=gone]', { distance: 'far', isLast: false, entryMotionPreset: 'fade' }),
      says('c', { ...middle, position: 'center' }),
      says('d', { isFirst: false, position: 'left' }),
      says('e', { isFirst: false, position: 'right' }),
    ),
  ).toMatchObject([
    { id: 'ann', uri: 'calm.png', heightRatio: 0.72, animated: true, synchronizedSpeakerPortrait: null },
    { name: 'Ann', inlineExpressionChanges: { smile: { id: 'ann', uri: 'smile.png', heightRatio: 0.72 } } },
    { text: 'c' },
    { uri: 'smile.png', position: '(25%,50%)', heightRatio: 0.72, animated: false, placementOrigin: 'carried' },
    { text: 'd' },
    { text: 'e' },
  ])
})

// Entering with the tagged face removes the tag from the text, which is allowed only if the
// untagged and the tagged picture are both available. In the last row just a space would remain,
// so the tag stays.
test.each([
  ['both pictures exist', '[expression=smile]Hi', () => true, 'smile.png', 'Hi'],
  ['one is missing', '[expression=smile]Hi', (path: string) => path === 'calm.png', 'calm.png', '[expression=smile]Hi'],
  ['nothing follows the tag', '[expression=smile] ', () => true, 'calm.png', '[expression=smile] '],
])('entering on a leading tag when %s', (_, text, isAssetAvailable, uri, shown) => {
  const context = projectOf(stillCharacter(), { isAssetAvailable })
  expect(compileToData(context, says(text))).toMatchObject([{ uri }, { text: shown }])
})

// No node shows the figure at the start: the three lines hide it themselves, and the fourth node
// either makes it visible again or removes it without animation.
test.each([
  [true, { id: 'ann', visible: true }],
  [false, { id: 'ann', animated: false }],
])('a portrait-only group hides the figure while it speaks (keepCharacter %s)', (keepCharacter, ending) => {
  const only = { dialoguePortraitOnly: true, keepCharacter }
  const blocks = [
    says('a', { ...only, isLast: false }),
    says('b', { ...only, isFirst: false, isLast: false, expression: 'smile' }),
    says('c', { ...only, isFirst: false }),
  ]
  const line = (uri: string) => ({ stageCharacterVisibility: { visible: false }, speakerPortrait: { uri } })
  expect(compileToData(withPortrait, ...blocks)).toMatchObject([
    line('calm.png'),
    line('smile.png'),
    line('smile.png'),
    ending,
  ])
  // Only the first portrait line of the group asks for the stage visibility to be synchronized on
  // skip.
  const synchronized = linesOf(withPortrait, ...blocks).map((node) => node.synchronizeStageVisibilityOnSkip)
  expect(synchronized).toEqual([true, false, false])
})

// The skin is unknown at compile time, so the nodes hold pictures for both skins beside the
// variable that selects one. The first skin in the list is the default.
test('a skin that follows a variable is compiled for every skin', () => {
  const portraitSkinConfig = { skins: ['summer', 'winter'], attributeName: 'outfit' }
  const context = projectOf(stillCharacter({ dialoguePortraitEnabled: true, portraitSkinConfig }))
  const [entry, line] = compileToData(context, says('a[expression=smile]'))
  expect(entry).toMatchObject({
    runtimeSkin: {
      selection: { variableKey: 'ann.outfit', defaultSkin: 'summer' },
      uris: { summer: 'calm.png', winter: 'winter-calm.png' },
      synchronizedSpeakerPortraits: { winter: { uri: 'winter-calm.png' } },
    },
  })
  // Figure changes and portrait changes share one shape, skin first and then tag, so a single
  // expected object serves for both.
  const winter = { winter: { smile: { uri: 'winter-smile.png' } } }
  expect(line).toMatchObject({ runtimeSkin: { inlineExpressionChanges: winter, inlineSpeakerPortraits: winter } })
})

// A variable variant without a fallback uses the character's own name, while an explicit empty
// fallback stays empty. A name typed for an unknown speaker is localized under the block's id
// instead of the character's.
test.each([
  [{}, { name: 'Ann', nameLocalization: { blockId: 'character:ann', field: 'name' } }],
  [{ nameVariantId: 'veiled' }, { name: '???', nameLocalization: { field: 'nameVariant.veiled' } }],
  [{ nameVariantId: 'chosen' }, { name: 'Ann', nameVariable: 'nick', nameLocalization: { field: 'name' } }],
  [{ nameVariantId: 'unnamed' }, { name: '', nameVariable: 'nick' }],
  [
    { characterId: '', characterName: 'Guard' },
    { name: 'Guard', nameLocalization: { blockId: 'b1', field: 'name' } },
  ],
])('the name for %j', (props, expected) => {
  const character = stillCharacter({
    nameVariants: [
      { id: 'veiled', source: 'literal', value: '???' },
      { id: 'chosen', source: 'variable', variableKey: 'nick' },
      { id: 'unnamed', source: 'variable', variableKey: 'nick', fallback: '' },
    ],
  })
  const context = projectOf(character, { getLocalizationData: () => ({}) })
  // The line is the last node here; a speaker with a figure has an entry node before it.
  expect(compileToData(context, says('Hi', props)).at(-1)).toMatchObject(expected)
})

// For ja the block's own hash beats the table's v-ja. The locale de has no entry and falls back to
// en, while fr and the unlisted xx end at the block's base hash.
test('a voice follows overrides, the table and fallbacks; blips replace it', () => {
  const languages = [{ code: 'zh' }, { code: 'ja' }, { code: 'en' }, { code: 'de', fallback: 'en' }, { code: 'fr' }]
  const data = { sourceLocale: 'zh', defaultLocale: 'zh', languages, voiceTable: { v: { ja: 'v-ja', en: 'v-en' } } }
  const context = {
    dataSource: { getLocalizationData: () => data },
    voiceResolver: { resolve: (hash: string) => `${hash}.ogg` },
  }
  const props = { voiceHash: 'v', localizedVoiceHashesJson: '{"ja":"own"}' }
  const [voiced, blipped] = linesOf(context, says('a', props), says('b', { ...props, voiceBlip: 'true' }))
  const paths = ['zh', 'ja', 'de', 'fr', 'xx'].map((locale) => voiced?.data.voiceLocalization?.resolve(locale))
  expect(paths).toEqual(['v.ogg', 'own.ogg', 'v-en.ogg', 'v.ogg', 'v.ogg'])
  // The blip flag arrives as text, selects the 'classic' preset and empties the voice, although
  // the same hashes were given.
  expect(blipped?.data).toMatchObject({ voice: '', voiceBlip: { preset: 'classic' } })
  expect(blipped?.data).not.toHaveProperty('voiceLocalization')
})

// Three blocks ask for the character's pictures, but the error is logged once. No figure node is
// made, and both lines keep their full text, tag included.
test('a portrait too large to build is reported once and costs no words', () => {
  const errors = muteConsole('error')
  const character = layeredCharacter({ dialoguePortraitEnabled: true })
  for (const pose of character.differentialPortraitGroups ?? []) {
    pose.canvas = { mode: 'dynamic', x: 0, y: 0, width: 400, height: 600 }
    // Layers after the first reach x = 16000 + 4000 = 20000, which stretches the dynamic canvas
    // far beyond its declared 400 by 600.
    for (const layer of pose.layers.slice(1)) layer.rect = { x: 16_000, y: 0, width: 4000, height: 100 }
  }
  const blocks = [block('showCharacter', { characterId: 'ann' }), says('a[expression=smile]'), says('b')]
  expect(compileToData(projectOf(character), ...blocks)).toMatchObject([{ text: 'a[expression=smile]' }, { text: 'b' }])
  expect(errors).toHaveBeenCalledOnce()
  expect(errors.mock.calls.join()).toContain('PORTRAIT_CANVAS_TOO_LARGE')
})

// Parsing JSON bypasses the fixture's defaults, so the record really has no expression list. With
// no picture to show, the line is the sole node.
test('a character stored without expressions speaks', () => {
  const context = projectOf(JSON.parse('{"id":"ann","name":"Ann"}'))
  expect(compileToData(context, says('Hi'))).toMatchObject([{ name: 'Ann', text: 'Hi' }])
})

// The tag neither splits the line into several nodes nor disappears from its text.
test('a camera tag leaves its line whole', () => {
  muteConsole('warn')
  expect(compileToData(project, textBlock('narration', 'a[camera=k]b'))).toMatchObject([{ text: 'a[camera=k]b' }])
})

// Blank and disabled paragraphs add no text to the page. Its speed is 9, from 'two', and not the 7
// of the disabled block.
test('paragraphs in a row make one page, and each block points at its own paragraph', () => {
  const paragraph = (text: string, props?: BlockProps) => textBlock('storyParagraph', text, props)
  const { opNodes, ...maps } = convertBlocksToOPNodesWithMap([
    paragraph(''),
    paragraph('one', { speed: '5' }),
    paragraph('cut', { disabled: true, speed: 7 }),
    paragraph('two', { speed: 9 }),
    block('wait'),
  ])
  expect(opNodes.map(({ type }) => type)).toEqual([OPType.OP_ShowParagraph, OPType.OP_HideParagraph, OPType.OP_Wait])
  expect(opNodes[0]?.data).toMatchObject({ texts: ['one', 'two'], speed: 9 })
  // All four paragraphs point at the page, node 0, and the wait at node 2; the hide at 1 belongs
  // to none of them. Blocks without text of their own take sub-index 0 here, and 'two' has 1.
  expect(maps).toMatchObject({ blockLastOpIdx: [0, 0, 0, 0, 2], blockParagraphSubIdx: [0, 0, 0, 1, undefined] })
})
