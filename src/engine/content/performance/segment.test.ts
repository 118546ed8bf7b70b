/*
 * Checks how segments are found in a flat block list and how older chapters are given markers.
 * Resolver cases are drawn as short sketches, turned into blocks by position and compared as
 * compact outlines. Migration cases build legacy stage animations and compare the resulting
 * blocks, down to object identity where nothing had to change.
 */
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { describe, expect, test } from 'vitest'
import { type PerformanceSegmentRange, resolvePerformanceSegmentRecords } from './segment'
import { migrateLegacyChapterFile, migrateLegacyPerformanceSegmentBlocks } from './segment-migration'

/**
 * The id defaults to the type, so two blocks of one type need explicit ids to be told apart.
 */
const block = (type: string, props: BlockProps = {}, id = type): ChapterBlock => ({ id, type, props })

/** Square brackets are markers, round ones disabled markers, a dot is any other block. */
function blocksOf(sketch: string): ChapterBlock[] {
  // Ids follow the position: '[.]' gives the start b0, the camera b1 and the end b2.
  return [...sketch].map((sign, index) => {
    const type = sign === '.' ? 'camera' : '[('.includes(sign) ? 'performanceStart' : 'performanceEnd'
    return block(type, { disabled: '()'.includes(sign) }, `b${index}`)
  })
}

/**
 * A start at 0 with members 1 and 2 and an end at 3 prints as 0<1,2>3, because a template joins an
 * array with commas. An unclosed range ends in null.
 */
const outline = (range: PerformanceSegmentRange) => `${range.startIndex}<${range.memberIndices}>${range.endIndex}`

// Each row holds a sketch, its active ranges, its inactive ranges and its issues. In '[[(]' both
// later starts become members of the first range, but only the enabled one is reported. In '(.[.]'
// the enabled start at 2 takes over and leaves the inactive range open with member 1.
test.each([
  ['.[.].[]', ['1<2>3', '5<>6'], [], []],
  ['[)]', ['0<1>2'], [], ['disabled-end-marker at 1 in b0']],
  ['[[(]', ['0<1,2>3'], [], ['nested-segment at 1 in b0']],
  [')]', [], [], ['orphan-end-marker at 1 in undefined']],
  ['[].[.', ['0<>1', '3<4>null'], [], ['unclosed-segment at 3 in b3']],
  ['(.[.]', ['2<3>4'], ['0<1>null'], []],
  ['(()]', [], ['0<1,2>3'], []],
])('the segments of %s', (sketch, active, inactive, issues) => {
  const { segments, inactiveSegments, records } = resolvePerformanceSegmentRecords(blocksOf(sketch))
  expect(segments.map(outline)).toEqual(active)
  expect(inactiveSegments.map(outline)).toEqual(inactive)
  expect(records.map(({ index, issue }) => `${issue.code} at ${index} in ${issue.segmentStartBlockId}`)).toEqual(issues)
})

describe('older chapters', () => {
  const clipJson = JSON.stringify({ events: [{ type: 'cameraShake' }] })
  // The props given come last and win, so performanceSegment: false builds a plain clip that still
  // carries a legacy prop.
  const legacy = (props: BlockProps) => block('stageAnimation', { performanceSegment: true, ...props }, 's')
  const end = block('performanceEnd')

  test('an active start becomes its clip, under a free id and not waited for, and a marker', () => {
    const start = legacy({
      name: '开场',
      clipJson,
      loop: '3',
      segmentForceWatch: true,
      segmentEndBehavior: 'next',
      segmentHold: 5,
      note: 'kept',
    })
    // The first two ids are already taken, which pushes the new clip on to 's-clip-3'. The cameras
    // and the end marker also make the segment active, hence the loop of '0' below.
    const members = [block('camera', {}, 's-clip'), block('camera', {}, 's-clip-2'), end]
    expect(migrateLegacyPerformanceSegmentBlocks([start, ...members])).toEqual({
      changed: true,
      blocks: [
        block(
          'stageAnimation',
          { name: '开场', clipJson, disabled: false, loop: '0', playbackRate: '1', waitForComplete: 'false' },
          's-clip-3',
        ),
        block('performanceStart', { name: '开场', disabled: false, note: 'kept', segmentForceWatch: true }, 's'),
        ...members,
      ],
    })
  })

  test.each([
    ['unclosed', [block('camera')]],
    ['empty', [block('comment'), end]],
  ])('the clip of an %s segment keeps its own settings', (_, rest) => {
    const { blocks } = migrateLegacyPerformanceSegmentBlocks([
      legacy({ clipJson, loop: '3', waitForComplete: '' }),
      ...rest,
    ])
    // Neither segment is active: one has no end, the other holds just a comment, which instructs
    // nothing. The loop of '3' therefore stays, and the empty waitForComplete falls back to
    // 'true'.
    expect(blocks[0]?.props).toMatchObject({ loop: '3', playbackRate: '1', waitForComplete: 'true' })
  })

  test('an unreadable clip leaves only the marker, and a plain clip only loses the old props', () => {
    const { blocks } = migrateLegacyPerformanceSegmentBlocks([
      legacy({ clipJson: '{' }),
      legacy({ performanceSegment: false, loop: '2' }),
    ])
    expect(blocks).toEqual([
      block('performanceStart', { name: '', disabled: false }, 's'),
      block('stageAnimation', { loop: '2' }, 's'),
    ])
  })

  test('only what needs it is replaced', () => {
    const current = { id: 'a', blocks: blocksOf('[.]') }
    const chapter = { fragments: [current] }
    // toBe asks for the very same object, so an equal copy would fail here.
    expect(migrateLegacyChapterFile(chapter)).toBe(chapter)
    const { fragments } = migrateLegacyChapterFile({ fragments: [current, { id: 'b', blocks: [legacy({})] }] })
    expect(fragments[0]).toBe(current)
    expect(fragments[1]?.blocks[0]?.type).toBe('performanceStart')
    // A null fragment, a fragment without blocks and a null block must all get through the check
    // without throwing.
    const broken = JSON.parse('{"fragments":[null,{},{"blocks":[null]}]}')
    expect(migrateLegacyChapterFile(broken)).toBe(broken)
  })
})
