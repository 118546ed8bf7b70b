/*
 * Checks what speaking rules add around lines and entrances, mostly by compiling short block lists
 * and looking at the resulting operations. Small builders make the blocks and a project with two
 * characters, ann and bo; other helpers boil the nodes down to short strings or to the data of the
 * shown figures. The expectations therefore depend on the order of operations as well as their
 * content. Later groups cover motions, crossfades, cameras and lists nested in choices, conditions
 * and calls.
 */
import { createPerformanceCarry } from '@engine/content/performance/carry'
import { readRecord } from '@engine/content/read'
import { block } from '@engine/testing/fixtures/blocks'
import { stillCharacter, textBlock } from '@engine/testing/fixtures/project'
import type { BlockProps, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { CharacterRecord } from '@engine/types/character-record'
import type { OPNode } from '@engine/types/operation'
import type { CharacterGlobalSettings } from '@engine/types/project-meta'
import { describe, expect, test } from 'vitest'
import { OPRealCamera } from '../../operations/camera/real-camera'
import { OPChangeCharacter, OPUpdateCharacter } from '../../operations/character/change-character'
import { OPSetCharacterFocus, OPSetCharacterStyle } from '../../operations/character/character-presentation'
import { OPDialogue } from '../../operations/dialogue/dialogue'
import { convertBlocksToOPNodes } from '../compile'
import { armsOf } from '../retarget'
import { PortraitSpeakingStateManager } from './portrait-pass'

/**
 * The overrides go to the first character only; bo stays plain, which lets a test compare a
 * character that has its own settings with one that has none.
 */
function project(settings: CharacterGlobalSettings = {}, ann: Partial<CharacterRecord> = {}): ChapterCompileContext {
  const characters = [stillCharacter(ann), stillCharacter({ id: 'bo', name: 'Bo' })]
  return { dataSource: { getCharacters: () => characters, getCharacterGlobalSettings: () => settings } }
}

/**
 * Version 2 marks a plain rule. The tests that speak of an old rule build the same block type
 * without this version.
 */
const rule = (props?: BlockProps) => block('portraitStyleRule', { portraitMotionSemanticsVersion: 2, ...props })
/**
 * The same block type as `rule`, but the state version makes it a performance state block, whose
 * parts are switched one by one.
 */
const state = (props: BlockProps) => block('portraitStyleRule', { performanceStateVersion: 1, ...props })
const show = (characterId: string, props?: BlockProps) => block('showCharacter', { characterId, ...props })
const remove = (characterId: string, props?: BlockProps) => block('removeCharacter', { characterId, ...props })
const narrate = () => textBlock('narration', 'Rain.')
/** A line that leaves its speaker's figure alone. */
const say = (characterId: string) => textBlock('dialogue', 'Hi.', { characterId, isFirst: false })
/**
 * Shows the speaker as part of the line itself, without a separate show block.
 */
const enterAndSay = (characterId: string, props?: BlockProps, text = 'Hi.') =>
  textBlock('dialogue', text, { characterId, showCharacter: true, ...props })
/**
 * A choice with a single option that holds the given blocks. Called with none it still compiles to
 * a branch, which is enough to test what follows a nested list.
 */
const choice = (...arm: ChapterBlock[]) => [
  block('choiceStart'),
  block('choiceOption', { text: 'Go' }),
  ...arm,
  block('choiceEnd'),
]

const LIT = state({ stateSpeaking: 'set' })
const BOTH = [show('ann'), show('bo')]

/**
 * The default project is built anew for each call, so nothing carries over from one compilation to
 * the next.
 */
const compile = (blocks: ChapterBlock[], context = project()) => convertBlocksToOPNodes(blocks, context)

/**
 * Gives texts such as `inactive bo, blocking` or `focus:focus ann`. Several characters are joined
 * by commas without a space, as in `listening ann,bo`.
 */
function describeNode(node: OPNode): string {
  if (node instanceof OPSetCharacterStyle) {
    return `${node.data.state} ${node.data.characterIds}${node.data.transition?.blocking ? ', blocking' : ''}`
  }
  if (node instanceof OPSetCharacterFocus) return `focus:${node.data.cameraMotion} ${node.data.characterIds}`
  // Other operations are named by their type without its prefix.
  return node.type.replace('OP_', '')
}

/** The styles and focus requests that go before each line of the list. */
function beforeLines(nodes: OPNode[]): string[][] {
  // Starts with an open group for the first line; each dialogue closes the current group and opens
  // the next.
  const lines: string[][] = [[]]
  for (const node of nodes) {
    if (node instanceof OPDialogue) lines.push([])
    else if (node instanceof OPSetCharacterStyle || node instanceof OPSetCharacterFocus) {
      lines.at(-1)?.push(describeNode(node))
    }
  }
  // The last group holds what follows the final line, so it is cut off. A list with one line gives
  // exactly one group.
  return lines.slice(0, -1)
}

/**
 * Updates count as well as entrances: the staging test below finds its glides here and again as
 * `OPUpdateCharacter`.
 */
const showsOf = (nodes: OPNode[]) => nodes.filter((node) => node instanceof OPChangeCharacter).map(({ data }) => data)

// The empty choice matters here: leaving a nested list must not add anything either while no rule
// is installed.
test('without a rule a line gets no operation added', () => {
  expect(compile([...BOTH, say('ann'), ...choice(), narrate()]).map(describeNode)).toEqual([
    'ShowCharacter',
    'ShowCharacter',
    'Dialogue',
    'Branch',
    'Dialogue',
  ])
})

test('breath, real camera and styles go between the entrance and the line; the exit still follows it', () => {
  const everything = state({ stateSpeaking: 'set', stateBreath: 'set', stateCamera: 'real' })
  const nodes = compile([everything, show('bo'), enterAndSay('ann', { keepCharacter: false })])
  // Skips the two nodes ahead of ann's entrance. No `speaking ann` is expected, because she
  // already enters with that style.
  expect(nodes.slice(2).map(describeNode)).toEqual([
    'ShowCharacter',
    'SetStageBreath',
    'RealCamera',
    'inactive bo',
    'Dialogue',
    'DestroyCharacter',
  ])
  // Index 4 of the whole list is the third entry above, the real camera, which must aim at the
  // speaker.
  expect(nodes[4]?.data).toMatchObject({ shot: { shot: { subjectId: 'ann' } } })
})

// Each expected entry is the group of operations before one line. In the first row both enter
// listening, so the opening narration needs nothing; ann's first line lights her and dims bo, her
// second changes nothing, bo's line swaps the two, and the closing narration sets both back to
// listening.
test.each<[string, ChapterBlock[], string[][]]>([
  [
    'only changes are asked for',
    [LIT, ...BOTH, narrate(), say('ann'), say('ann'), say('bo'), narrate()],
    [[], ['speaking ann', 'inactive bo'], [], ['speaking bo', 'inactive ann'], ['listening ann,bo']],
  ],
  ['one shown by a line before the rule counts', [enterAndSay('ann'), rule(), narrate()], [[], ['listening ann']]],
  ['but not under an old rule', [enterAndSay('ann'), block('portraitStyleRule'), narrate()], [[], []]],
  [
    'a disabled rule leaves the last in force',
    [show('bo'), rule(), rule({ enabled: false }), say('bo')],
    [['speaking bo']],
  ],
  [
    'under a disabled old rule lines show nobody',
    [block('portraitStyleRule', { enabled: false }), enterAndSay('ann'), rule(), narrate()],
    [[], []],
  ],
  [
    'a state block keeps the rest of a plain rule',
    [show('bo'), rule(), state({ stateBreath: 'set' }), say('bo')],
    [['speaking bo']],
  ],
  ['the first state block starts from everything off', [show('bo'), state({ stateBreath: 'set' }), say('bo')], [[]]],
  ['one who has left gets no style', [...BOTH, LIT, remove('bo'), narrate()], [['listening ann']]],
  ['nor does anybody after "all"', [...BOTH, LIT, remove('all'), narrate()], [[]]],
  ['an update shows nobody', [LIT, block('updateCharacter', { characterId: 'bo' }), say('bo')], [[]]],
  [
    'a speaker may be given by name',
    [show('bo'), LIT, textBlock('dialogue', 'Hi.', { characterName: 'Bo', isFirst: false })],
    [['speaking bo']],
  ],
  [
    'the others settle first when the rule waits for them',
    [rule({ focusMotionEnabled: true, focusMotionWaitPreviousExit: true }), ...BOTH, say('ann'), say('bo')],
    [
      ['inactive bo, blocking', 'speaking ann', 'focus:focus ann'],
      ['inactive ann, blocking', 'focus:none ann', 'speaking bo', 'focus:focus bo'],
    ],
  ],
])('%s', (_, blocks, expected) => expect(beforeLines(compile(blocks))).toEqual(expected))

test('a figure hidden behind its speaker portrait gets no style until it is back, and leaves unseen', () => {
  // The speaker portrait has to be enabled for ann, or her line would have nothing to show in
  // place of her figure.
  const context = project({}, { dialoguePortraitEnabled: true })
  const offStage = (props: BlockProps) => enterAndSay('ann', { dialoguePortraitOnly: true, ...props })
  // The last line is marked as not the end of its group, so ann is still hidden when the removal
  // comes.
  const blocks = [...BOTH, rule(), offStage({}), narrate(), offStage({ isLast: false }), remove('ann')]
  const nodes = compile(blocks, context)
  // The narration in the middle finds ann back on stage, which is why she is styled there and in
  // neither of the lines around it.
  expect(beforeLines(nodes)).toEqual([['inactive bo'], ['listening ann,bo'], ['inactive bo']])
  // The exact match also rules out an exit motion.
  expect(nodes.at(-1)?.data).toEqual({ id: 'ann', animated: false })
})

describe('entrances and exits', () => {
  // Every source of a motion has presets of its own, so the preset that comes out tells where it
  // was taken from: pop and rise from the project, slide and zoom from the rule, fade from a block
  // or line.
  const inherited = { portraitMotion: { enter: { preset: 'pop' }, exit: { preset: 'rise' } } }
  const ruled = { entryMotionPreset: 'slide', exitMotionPreset: 'zoom' }
  const visit = [show('ann'), remove('ann')]
  // The figure leaves after the line, so one block gives both an entrance and an exit.
  const byLine = (props?: BlockProps) => enterAndSay('ann', { keepCharacter: false, ...props })

  // Lists one entry for each node that carries a character id: the preset of its entrance or exit,
  // or `cut` when it is not animated. Nodes without an id, such as dialogue, are skipped.
  function motionsOf(nodes: OPNode[]): unknown[] {
    return nodes.flatMap(({ data }) => {
      const { id, animated, entryMotion, exitMotion } = readRecord(data)
      return id ? [animated ? readRecord(entryMotion ?? exitMotion).preset : 'cut'] : []
    })
  }

  // In the newcomer row ann is shown twice and then removed. The first show uses the rule's slide,
  // the second finds her on stage and takes the project's pop, and the exit uses the rule's zoom.
  test.each<[string, ChapterBlock[], string[]]>([
    ['are cuts without a rule', [...visit, byLine()], ['cut', 'cut', 'cut', 'cut']],
    ['unless the block names one', [show('ann', { motionPreset: 'fade' }), remove('ann')], ['fade', 'cut']],
    ['or the line does', [byLine({ exitMotionPreset: 'fade' })], ['cut', 'fade']],
    ["are the project's when set", [state({ stateMotion: 'set', ...ruled }), ...visit], ['pop', 'rise']],
    ["are the block's when custom", [state({ stateMotion: 'custom', ...ruled }), byLine()], ['slide', 'zoom']],
    ["are a plain rule's for newcomers", [rule(ruled), show('ann'), ...visit], ['slide', 'pop', 'zoom']],
    ['stay inherited under an old rule', [block('portraitStyleRule', ruled), ...visit], ['pop', 'rise']],
    ['are cuts again when off', [rule(ruled), state({ stateMotion: 'off' }), ...visit], ['cut', 'cut']],
  ])('%s', (_, blocks, expected) => expect(motionsOf(compile(blocks, project(inherited)))).toEqual(expected))

  test("a character keeps its own against the rule's, also when several leave at once", () => {
    // This project sets no motions, so the choice is between ann's own wipe and the rule's zoom.
    const context = project({}, { portraitMotion: { exit: { preset: 'wipe' } } })
    const leave = block('removeCharacter', { characterTargetsJson: JSON.stringify([{ id: 'ann' }, { id: 'bo' }]) })
    // One removal block gives one operation with a target for each character, and each target gets
    // its motion separately.
    expect(compile([rule(ruled), ...BOTH, leave], context).at(-1)?.data).toMatchObject({
      targets: [{ exitMotion: { preset: 'wipe' } }, { exitMotion: { preset: 'zoom' } }],
    })
  })

  test('the pass says whether they are off', () => {
    // Drives the pass directly, since the flag does not show in the compiled nodes. It starts as
    // true because motions are cuts until a rule or state says otherwise.
    const pass = new PortraitSpeakingStateManager(project())
    expect(pass.portraitMotionOff).toBe(true)
    pass.processBlock(state({ stateMotion: 'set' }), [])
    expect(pass.portraitMotionOff).toBe(false)
  })
})

// The number is the brightness in the style that the last shown figure enters with: 1.08 for
// speaking, 0.88 for listening and 0.8 for inactive. Undefined means that the entrance carries no
// style, or one without a brightness.
test.each<[string, ChapterBlock[], number | undefined, Partial<CharacterRecord>?]>([
  ['a speaker enters lit', [LIT, enterAndSay('ann')], 1.08],
  ['anybody else listening', [rule({ narrationState: 'keep' }), show('ann')], 0.88],
  ['or inactive, as in narration', [rule({ narrationState: 'inactive' }), show('ann')], 0.8],
  ['one who stands there keeps the style', [LIT, show('ann'), show('ann')], undefined],
  ['an old rule gives none', [block('portraitStyleRule'), show('ann')], undefined],
  [
    'but to one with styles of its own',
    [block('portraitStyleRule'), show('ann')],
    0.5,
    { portraitPerformance: { speaking: { listeningBrightness: 0.5 } } },
  ],
])('%s', (_, blocks, brightness, ann) => {
  // Only the last show is read, so the row that shows ann twice checks her second one.
  expect(showsOf(compile(blocks, project({}, ann))).at(-1)?.initialStyle?.brightness).toBe(brightness)
})

describe('crossfades', () => {
  // The avatar transition is left empty, so the 100 expected below is its default duration.
  const settings = { portraitPerformance: { expressionTransition: { durationMs: 250 }, avatarTransition: {} } }
  const custom = { expressionTransitionMode: 'custom', expressionTransitionDuration: 400 }
  // Switches off one crossfade and shortens the other, to show that the character's settings win
  // in both directions.
  const own = {
    portraitPerformance: { expressionTransition: { enabled: false }, avatarTransition: { durationMs: 50 } },
  }

  // The three durations are the figure's expression at its entrance, the expression changed within
  // the line, and the speaker portrait. The custom rule sets only expressions, so the portrait
  // stays at 100 there.
  test.each<[string, ChapterBlock, (number | undefined)[], Partial<CharacterRecord>?]>([
    ['are off until a block switches them on', LIT, [undefined, undefined, undefined]],
    ["are the project's", state({ stateCrossfade: 'set' }), [250, 250, 100]],
    ["or the rule's", rule(custom), [400, 400, 100]],
    ["or the character's, even when that is none", rule(custom), [undefined, undefined, 50], own],
  ])('%s', (_, first, expected, ann) => {
    // The tag in the middle of the text makes the line change the expression on stage.
    const nodes = compile([first, enterAndSay('ann', {}, 'Oh. [expression=smile]Hi.')], project(settings, ann))
    const line = nodes.find((node) => node instanceof OPDialogue)?.data
    const crossfades = [
      showsOf(nodes)[0]?.expressionTransition,
      line?.stageExpressionTransition,
      line?.speakerPortraitTransition,
    ]
    expect(crossfades.map((crossfade) => crossfade?.durationMs)).toEqual(expected)
    // The entrance and the line have to agree on the portrait's crossfade, also when there is
    // none.
    expect(showsOf(nodes)[0]?.speakerPortraitTransition).toEqual(line?.speakerPortraitTransition)
  })
})

describe('cameras', () => {
  const REAL = state({ stateCamera: 'real' })
  const slots = [{ id: 'back', left: 20, top: 60, depth: 2 }]
  const staged = project({ portraitPerformance: { cameraStagings: [{ id: 'deep', slots }] } })
  // The cast is JSON text that maps a slot's id to the character who takes it.
  const stage = (id: string) => state({ stateCamera: 'real', stateStaging: id, stateStagingCast: '{"back":"ann"}' })
  // Follows from the slot: left 20 and top 60 become the position, and depth 2 becomes the camera
  // distance and halves the height, 1 / 2 = 0.5.
  const AT_SLOT = { id: 'ann', position: '(20%,60%)', heightRatio: 0.5, cameraBound: true, cameraDistance: 2 }

  test('the focus camera binds those whom lines show', () => {
    const nodes = compile([state({ stateCamera: 'spatial' }), show('ann'), enterAndSay('bo')])
    // Ann is shown by a block of her own and stays unbound; bo is shown by his line and is bound.
    expect(showsOf(nodes).map(({ cameraBound }) => cameraBound)).toEqual([false, true])
  })

  test('the real camera binds at the depth of the placement, unless the block sets a distance', () => {
    const nodes = compile([REAL, show('ann', { distance: 'far' }), show('bo', { cameraDistance: 3 }), narrate()])
    // The far placement counts as a depth of 1 / 0.72, about 1.39. The comparison allows for
    // rounding.
    const far = expect.closeTo(1 / 0.72, 2)
    expect(showsOf(nodes)).toMatchObject([
      { cameraBound: true, cameraDistance: far },
      { cameraBound: true, cameraDistance: 3 },
    ])
    // The camera must be configured with the same depths that the figures were given, or the two
    // would disagree on where a figure stands.
    expect(nodes.find((node) => node instanceof OPRealCamera)?.data.configure?.depths).toEqual({ ann: far, bo: 3 })
  })

  test('configured again after a choice, it leaves a character at the depth of its pose', () => {
    const nodes = compile([REAL, show('ann', { poseDepth: 2 }), enterAndSay('ann'), ...choice(), narrate()])
    // The last real camera node is the one that is set again after the choice. Ann's line has
    // shown her once more by then, and her depth must still be the 2 of her pose.
    expect(nodes.findLast((node) => node instanceof OPRealCamera)?.data.configure?.depths).toEqual({ ann: 2 })
  })

  test('a staging glides its cast to the slots, holds it there, and clearing it glides them back', () => {
    const left = show('ann', { position: 'left', motionPreset: 'fade' })
    // The same staging is set twice on purpose: the second must not move anybody. Showing ann at
    // the left while it holds must leave her in the slot.
    const nodes = compile([left, show('bo'), stage('deep'), stage('deep'), left, stage('none')], staged)
    // The skipped second entry is bo's entrance, and `more` catches any surplus movement.
    const [unstaged, , toSlot, shownAgain, back, ...more] = showsOf(nodes)
    const glide = { animated: false, placementTransition: { enabled: true, durationMs: 350, waitForComplete: false } }
    expect(toSlot).toMatchObject({ ...AT_SLOT, ...glide })
    // Ann already stands on stage, so the fade of her show block must not be played again.
    expect(toSlot).not.toHaveProperty('entryMotion')
    expect(shownAgain).toMatchObject(AT_SLOT)
    // Once the staging is cleared she returns to the position she had at first, at full height and
    // distance 1.
    expect(back).toMatchObject({ position: unstaged?.position, heightRatio: 1, cameraDistance: 1, ...glide })
    expect(more).toEqual([])
    // The two updates are the glide to the slot and the glide back.
    expect(nodes.filter((node) => node instanceof OPUpdateCharacter)).toHaveLength(2)
  })

  describe('an expression that a tag gives a character', () => {
    // With a skin configured, the line holds its expression changes a second time for each skin,
    // and both copies need the right size.
    const skins = { portraitSkinConfig: { skins: ['winter'], attributeName: 'outfit' } }
    const context = project({ portraitPerformance: { cameraStagings: [{ id: 'deep', slots }] } }, skins)
    const speech = enterAndSay('ann', { distance: 'far' }, 'Oh. [expression=smile]Hi.')

    test('has the size that the character has at its slot', () => {
      const nodes = compile([stage('deep'), speech], context)
      const line = nodes.find((node) => node instanceof OPDialogue)?.data
      // The line asks for the far distance, but the slot decides: the figure and its new
      // expression are both at 0.5.
      const atSlot = { smile: { heightRatio: 0.5 } }
      expect(showsOf(nodes)).toMatchObject([{ heightRatio: 0.5 }])
      expect(line?.inlineExpressionChanges).toMatchObject(atSlot)
      expect(line?.runtimeSkin?.inlineExpressionChanges).toMatchObject({ winter: atSlot })
    })

    test('stays when the character glides to its slot', () => {
      // The entrance is skipped. Ann's expression was changed within her line, so the glide has to
      // carry the changed picture for the plain figure and for the skin, instead of returning to
      // the one she entered with.
      const [, toSlot, ...more] = showsOf(compile([REAL, speech, stage('deep'), stage('deep')], context))
      const uri = 'winter-smile.png'
      expect(toSlot).toMatchObject({ ...AT_SLOT, uri, expression: 'smile', runtimeSkin: { uris: { winter: uri } } })
      expect(more).toEqual([])
    })
  })

  test('a staging that the project lacks moves nobody', () => {
    // The one entry is ann's own entrance.
    expect(showsOf(compile([show('ann'), stage('gone')], staged))).toHaveLength(1)
  })
})

describe('nested lists', () => {
  const aside = [enterAndSay('bo')]
  const context = { ...project(), fragments: [{ id: 'aside', blocks: aside }] }
  // Describes what follows the first node that holds nested lists. An empty arm counts too, as
  // `armsOf` returns the list itself whatever its length.
  const typesAfter = (nodes: OPNode[]) =>
    nodes.slice(nodes.findIndex((node) => armsOf(node).length > 0) + 1).map(describeNode)
  // Breath and camera are listed although the rule in use sets neither: after a nested list their
  // state is unknown, so they are set explicitly.
  const SET_AGAIN = ['SetStageBreath', 'RealCamera', 'speaking ann', 'inactive bo', 'focus:clear ann,bo', 'Dialogue']

  test.each<[string, ChapterBlock[]]>([
    ['a choice', choice(...aside)],
    ['a condition', [block('conditionStart', { expression: 'true' }), ...aside, block('conditionEnd')]],
    ['a call', [block('callFragment', { fragmentId: 'aside' })]],
    ['an if block', [block('if', { expression: 'true', thenFragmentId: 'aside' })]],
    ['a branch block', [block('branch', { choices: [{ text: 'Go', fragmentId: 'aside' }] })]],
  ])('after %s the next line sets everything again', (_, nested) => {
    // The line after the wait shows that setting everything again happens once; with nothing
    // changed since, it gets no operation.
    const nodes = compile([LIT, ...BOTH, say('ann'), ...nested, say('ann'), block('wait'), say('ann')], context)
    expect(typesAfter(nodes)).toEqual([...SET_AGAIN, 'Wait', 'Dialogue'])
  })

  // The styles are worked out from the characters who stand on stage, given here as ann and bo.
  // Bo's second line in a row changes nothing and gives undefined.
  test.each([
    ['one whom it shows', [enterAndSay('bo'), say('ann')], [['inactive ann'], ['speaking ann']]],
    ['the same one again', [say('bo'), say('bo')], [['speaking bo', 'inactive ann'], undefined]],
    ['one who stood there before', [say('bo'), narrate()], [['speaking bo', 'inactive ann'], ['listening ann,bo']]],
  ])('the lines of an arm light %s and dim the others, without operations of their own', (_, arm, expected) => {
    const [first, second] = compile([LIT, ...BOTH, say('ann'), ...choice(...arm)])
      .flatMap(armsOf)
      .flat()
      .filter((node) => node instanceof OPDialogue)
      .map(({ data }) =>
        data.standingStyles?.(['ann', 'bo']).map((styles) => describeNode(new OPSetCharacterStyle(styles))),
      )
    expect([first, second]).toEqual(expected)
  })

  test('an arm that changes the state is followed by the outer state, which switches it off again', () => {
    const nodes = compile([enterAndSay('ann'), ...choice(state({ stateBreath: 'set' })), narrate()])
    expect(typesAfter(nodes)).toEqual(['ExecuteClosure', 'SetStageBreath', 'RealCamera', 'focus:clear ann', 'Dialogue'])
    // Counted from the end, this is the breath operation, which switches off what the arm had
    // switched on.
    expect(nodes.at(-4)?.data).toMatchObject({ config: { enabled: false } })
  })

  // Bo's entrance inside the arm tells the two apart: he has an initial style only if the outer
  // state reached the arm.
  test.each([
    ['performance state is carried into an arm', LIT, true],
    ['a plain rule is not', rule(), false],
  ])('%s', (_, first, isStyled) => {
    const arm = compile([first, ...choice(...aside)])
      .flatMap(armsOf)
      .flat()
    expect(showsOf(arm)[0]?.initialStyle !== undefined).toBe(isStyled)
  })

  test('a state set before the first option holds after the choice too', () => {
    // Splits off the start marker, so that the state block can be put between it and the first
    // option.
    const [start, ...rest] = choice()
    expect(beforeLines(compile([show('bo'), ...(start ? [start] : []), LIT, ...rest, say('bo')]))[0]).toContain(
      'speaking bo',
    )
  })

  test('a list that continues another follows each change of the carried state', () => {
    // The shared carry object is what links the separate compilations below.
    const continued = { ...project(), performanceCarry: createPerformanceCarry() }
    const brightnessAfter = (change: ChapterBlock) => {
      compile([change], continued)
      return showsOf(compile(aside, continued))[0]?.initialStyle?.brightness
    }
    // The order counts, because each change is compiled on top of the carry that the one before it
    // left: the default 1.08, then the custom 2, then no style at all.
    const changes = [LIT, state({ stateSpeaking: 'custom', speakingBrightness: 2 }), state({ stateSpeaking: 'off' })]
    expect(changes.map(brightnessAfter)).toEqual([1.08, 2, undefined])
  })
})
