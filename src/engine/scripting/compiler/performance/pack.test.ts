/*
 * Checks how the blocks between two segment markers become one timed operation. Most tests wrap
 * their members in a start and an end marker, compile them and compare a short text for each cue,
 * which shows its times and the operations in its ranges; others look at the packed data, the maps
 * from blocks to operations, or the warnings. The last two compile their own block lists, since
 * they deal with an older chapter and with markers that have no partner.
 */
import { createPerformanceCarry } from '@engine/content/performance/carry'
import { migrateLegacyChapterFile } from '@engine/content/performance/segment-migration'
import { block } from '@engine/testing/fixtures/blocks'
import { projectOf, stillCharacter, textBlock } from '@engine/testing/fixtures/project'
import { muteConsole } from '@engine/testing/probes/console'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { expect, onTestFinished, test } from 'vitest'
import { OPHideAllFloatingText, OPHideFloatingText } from '../../operations/effect/hide-floating-text'
import { OPPerformanceSegment } from '../../performance/performance-segment'
import type { BlockType } from '../block-type'
import { convertBlocksToOPNodesWithMap } from '../compile'
import { blockTypes } from '../converters/table'
import { openEndedTiming } from './block-timing'
import { claims } from './part'

/**
 * Two variables for the accumulation cases: a shared one with a former name, and a session one.
 * The second goes through JSON.parse so that a null in legacyNames gets past the type check.
 * 'score' is deliberately absent from the list, and adding to it is allowed.
 */
const project = projectOf(stillCharacter(), {
  getVariableDeclarations: () => [
    { name: 'best', kind: 'project', persistence: 'shared', legacyNames: ['record'] },
    JSON.parse('{ "name": "runs", "kind": "project", "persistence": "session", "legacyNames": null }'),
  ],
})

/**
 * The markers take the first and last place, so in the resulting maps index 0 is the start, the
 * last index is the end, and the members lie between them in their order.
 */
function compile(members: ChapterBlock[], start: BlockProps = {}) {
  const blocks = [block('performanceStart', start, 'play'), ...members, block('performanceEnd', {}, 'end')]
  const performanceCarry = createPerformanceCarry({ motion: 'project' })
  return convertBlocksToOPNodesWithMap(blocks, { ...project, performanceCarry, currentFragmentId: 'f' })
}

function pack(members: ChapterBlock[], start?: BlockProps) {
  const [segment] = compile(members, start).opNodes
  // Without a closed, packable segment the first operation would be of another type; throwing here
  // gives a clearer failure than a missing property later.
  if (!(segment instanceof OPPerformanceSegment)) throw new Error('The blocks made no segment.')
  return segment.data
}

/** What the project's speaking style adds to every line. */
const STAGING = ['SetStageBreath', 'RealCamera', 'SetCharacterFocus']

/** Each cue with its times and what it runs, the wrap-up behind a bar. */
function outline(members: ChapterBlock[], start?: BlockProps): string[] {
  const { nodes, cues } = pack(members, start)
  // Cuts a half-open range out of the node list, so a body of [0, 2] names nodes 0 and 1. Staging
  // operations are dropped by name to keep the expectations about the member itself.
  const names = ([from, to]: [number, number]) =>
    nodes
      .slice(from, to)
      .map(({ type }) => type.replace('OP_', ''))
      .filter((name) => !STAGING.includes(name))
  return cues.map(({ start, end, bodyRange, wrapUpRange }) =>
    [`${start}-${end}`, ...names(bodyRange), ...(wrapUpRange ? ['|', ...names(wrapUpRange)] : [])].join(' '),
  )
}

const line = (text: string, props: BlockProps = {}) => textBlock('dialogue', text, { characterId: 'ann', ...props })
const add = (key: string, props: BlockProps = {}) => block('setver', { key, op: '+=', aLit: '1', ...props })

test('a line enters with its speaker and tidies up when its time is over', () => {
  const speaks = line('走吧。', { showCharacter: true, keepCharacter: false, keepDialogue: false })
  // The line has text, so nothing is taken off its end: the cue keeps the member's full 1500 ms,
  // and the two destroying operations form the wrap-up.
  expect(outline([speaks])).toEqual(['0-1500 ShowCharacter Dialogue | DestroyCharacter DestroyDialogue'])
  const silent = line('', { showCharacter: true, keepCharacter: false })
  // With no text, the time for the exit is subtracted from the member's end, which leaves a cue of
  // 300 ms with the wrap-up starting there.
  expect(outline([silent])).toEqual(['0-300 ShowCharacter | DestroyCharacter'])
})

test('paragraphs share a page while the stage moves, and a line ends it', () => {
  const text = (words: string) => textBlock('storyParagraph', words, {}, words)
  const camera = block('camera', { zoom: '2', duration: '100' })
  const members = [text('一'), camera, text(''), text('二'), line('哎。'), text('三')]
  // The camera takes 1500 to 1600 without breaking the page, and the empty paragraph adds neither
  // a cue nor time. The dialogue does break it, so the third text opens a new page with
  // ShowParagraph.
  expect(outline(members)).toEqual([
    '0-1500 ShowParagraph',
    '1500-1600 Camera',
    '1600-3100 AdvanceParagraph | HideParagraph',
    '3100-4600 Dialogue',
    '4600-6100 ShowParagraph | HideParagraph',
  ])
  const { nodes, cues } = pack(members)
  // Both texts of the page sit in the first operation, and the group bears the id of its first
  // paragraph. The later cue then just points at index 1 of that group.
  expect(nodes[0]?.data).toMatchObject({ texts: ['一', '二'], timed: true, groupId: '一' })
  expect(cues[2]?.paragraph).toEqual({ groupId: '一', index: 1, last: true })
})

test('a curtain that opens again is two cues without a wait', () => {
  const curtain = block('curtain', { op: 'fadeInOut', fadeInDuration: 500, holdDuration: 1700, fadeOutDuration: 800 })
  // The whole member lasts 500 + 1700 + 800 = 3000 ms. The first cue ends after 500 and the second
  // starts at 3000 - 800 = 2200, so the hold belongs to neither.
  expect(outline([curtain])).toEqual(['0-500 Curtain', '2200-3000 Curtain'])
})

test('a type of block needs nothing but its own record to play, take turns, end and repeat in a segment', () => {
  const fog: BlockType = {
    convert: ({ props }) => (props?.lifts ? new OPHideAllFloatingText() : new OPHideFloatingText({ id: 'fog' })),
    performance: {
      inSegment: 'allowed',
      inLoop: 'allowed',
      lane: 'particle',
      // The fog stays until a later fog block with lifts set; any other type leaves it running.
      timing: () => openEndedTiming({ isEndedBy: ({ type, props }) => type === 'fog' && props?.lifts === true }),
      objectKeys: claims('fog'),
      lifetime: {
        fadeInField: 'rise',
        fadeOutField: 'fall',
        defaultFadeMs: 100,
        setFadeIn: () => undefined,
        endBlock: () => block('fog', { lifts: true }),
      },
    },
  }
  // The table is shared by the whole module, so the made-up type has to be taken out again when
  // the test finishes, or later tests would see it.
  Object.assign(blockTypes, { fog })
  onTestFinished(() => void Reflect.deleteProperty(blockTypes, 'fog'))

  const camera = block('camera', { zoom: '2', duration: '2000' })
  const members = [block('fog'), camera, block('fog', { lifts: true })]
  // Without a lifetime the fog lasts from 0 until the lifting block, which waits for the camera
  // and so stands at 2000 as a point without length.
  expect(outline(members)).toEqual(['0-2000 HideFloatingText', '0-2000 Camera', '2000-2000 HideAllFloatingText'])
  const limited = [block('fog', { segmentLifetime: 600 }), camera]
  // The lifetime of 600 and the default fade of 100 put the end cue at 600 - 100 = 500. Its
  // operation comes from endBlock, converted like an ordinary fog block.
  expect(outline(limited, { segmentBackgroundLoop: true })).toEqual([
    '0-600 HideFloatingText',
    '0-2000 Camera',
    '500-600 HideAllFloatingText',
  ])
  expect(pack(members).cues.map(({ objectKeys }) => objectKeys)).toEqual([['fog'], ['camera'], ['fog']])
})

test('a limited effect gets its end, with fades that fit', () => {
  const snow = block('particle', {
    textureUri: 'a.png',
    segmentLifetime: 600,
    fadeInDuration: '900',
    fadeOutDuration: '300',
  })
  // The fades add up to 1200 but have 600 to fit into. The fade-in becomes 600 * 900 / 1200 = 450,
  // the fade-out gets the remaining 150, and the end cue starts at 450.
  expect(outline([snow])).toEqual(['0-600 ShowParticles', '450-600 DestroyParticles'])
  expect(pack([snow]).nodes.map(({ data }) => data)).toMatchObject([{ duration: 450 }, { duration: 150 }])
})

// Columns after the title: members, properties of the start marker, number of operations that
// survive, and a piece of the expected warning. Undefined demands that no warning is given at all,
// which sets the switched-off lane apart from a forbidden block. In the detour, the copy survives
// and the changed value on its way back is refused, hence 1.
test.each<[string, ChapterBlock[], BlockProps, number, string | undefined]>([
  ['a choice of the player', [block('systemMessage')], {}, 0, 'systemMessage 已跳过'],
  ['text in a background loop', [line('哎。')], { segmentBackgroundLoop: true }, 0, 'dialogue 已跳过'],
  ['adding to a Steam stat', [block('steamAction', { action: 'stat.add', name: 'a' })], {}, 0, 'Steam 统计'],
  ['setting a Steam stat', [block('steamAction', { action: 'stat.set', name: 'a' })], {}, 1, undefined],
  ['adding to a shared variable', [add('best')], {}, 0, '「best」'],
  ['under its former name', [add('record')], {}, 0, '「record」'],
  ['adding to a session variable', [add('runs')], {}, 0, '「runs」'],
  ['adding to a variable of the save', [add('score')], {}, 1, undefined],
  [
    'a detour over another variable',
    [
      add('copy', { op: '=', aKind: 'var', aVar: 'best' }),
      add('best', { op: '=', aKind: 'var', aVar: 'copy', bKind: 'lit', bLit: '1' }),
    ],
    {},
    1,
    '「best」',
  ],
  [
    'a plain copy there and back',
    [add('copy', { op: '=', aKind: 'var', aVar: 'best' }), add('best', { op: '=', aKind: 'var', aVar: 'copy' })],
    {},
    2,
    undefined,
  ],
  [
    'a lane that is switched off',
    [block('camera', { zoom: '2' })],
    { segmentDisabledTracks: '["camera"]' },
    0,
    undefined,
  ],
])('%s', (_, members, start, kept, warning) => {
  // Has to come before packing, as the warnings are given while the segment is built.
  const warnings = muteConsole('warn')
  expect(pack(members, start).nodes).toHaveLength(kept)
  if (warning) expect(warnings.mock.calls.join()).toContain(warning)
  else expect(warnings).not.toHaveBeenCalled()
})

test('every block of the segment leads to it, and the end marker to the wait', () => {
  const members = [block('camera', { zoom: '2', duration: '100' }), line('哎。')]
  const { opNodes, ...maps } = compile(members, {
    segmentEndBehavior: 'waitForClick',
    segmentForceWatch: true,
    name: ' 雨 ',
  })
  expect(opNodes.map(({ type }) => type)).toEqual(['OP_PerformanceSegment', 'OP_PerformanceEndWait'])
  expect(opNodes[0]?.data).toMatchObject({ id: 'play', name: '雨', duration: 1600, forceWatch: true })
  // The four entries stand for start, camera, line and end. The line begins at 100, behind the
  // camera, and the end marker gets the segment's duration, 100 + 1500. Its generated operation is
  // the wait at index 1, though its other index still names the segment.
  expect(maps).toMatchObject({
    blockLastOpIdx: [0, 0, 0, 0],
    blockLastGeneratedOpIdx: [0, 0, 0, 1],
    blockPerformanceTime: [0, 0, 100, 1600],
  })
  const looping = compile([], {
    segmentBackgroundLoop: true,
    segmentEndBehavior: 'waitForClick',
    segmentForceWatch: true,
  })
  // A background loop overrides both requests: no wait follows it, and forceWatch becomes false.
  expect(looping.opNodes.map(({ data }) => data)).toMatchObject([{ backgroundLoop: true, forceWatch: false }])
})

test('an older chapter, whose scene began with a stage animation, plays the clip and then the scene', () => {
  const clipJson = JSON.stringify({ events: [{ type: 'cameraShake' }] })
  const opening = block('stageAnimation', { performanceSegment: true, segmentForceWatch: true, clipJson }, 'old')
  const blocks = [opening, line('哎。', { segmentHold: 700 }), block('performanceEnd')]
  const [fragment] = migrateLegacyChapterFile({ fragments: [{ id: 'f', blocks }] }).fragments
  const { opNodes } = convertBlocksToOPNodesWithMap(fragment?.blocks ?? [], project)
  expect(opNodes.map(({ type }) => type)).toEqual(['OP_StageAnimation', 'OP_PerformanceSegment'])
  // The segment keeps the old id and the forced watching. Its 700 ms are the line's hold alone,
  // because the clip now plays as an operation before it.
  expect(opNodes[1]?.data).toMatchObject({ id: 'old', duration: 700, forceWatch: true })
})

test('an unclosed segment and a lone end are named, and their blocks play in turn', () => {
  const warnings = muteConsole('warn')
  const wait = block('wait', { time: 5 })
  const blocks = [block('performanceEnd', {}, 'lone'), block('performanceStart', { name: '雨' }), wait]
  // Neither marker leaves an operation behind, so the wait between them is all that remains.
  expect(convertBlocksToOPNodesWithMap(blocks).opNodes.map(({ type }) => type)).toEqual(['OP_Wait'])
  const told = warnings.mock.calls.join('\n')
  expect(told).toContain('演出段「雨」没有结束标记，按普通指令顺序播放')
  expect(told).toContain('孤立的演出结束标记（lone）没有对应的开始标记，已忽略')
})
