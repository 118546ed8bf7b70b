/*
 * Runs whole documents through the projection and checks the dialogue, portrait, paragraph,
 * supplemental and motion parts of the result. Small builders fill in what a test does not care
 * about, so each case shows only the fields that matter. Most tests force the dialogue projection;
 * those on corrupt documents and on the frame's opt-in call the function directly.
 */
import { muteConsole } from '@engine/testing/probes/console'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { visualUIDocumentToProjection } from './project-document'

type Rect = [x: number, y: number, w: number, h: number]

/**
 * The id defaults to the type, so a test with two elements of one type gives one of them another
 * id. The 'tl' anchor makes positions plain pixel values.
 */
const element = (type: string, [x, y, w, h]: Rect = [0, 0, 100, 100], more: object = {}) => ({
  id: type,
  type,
  rect: { x, y, w, h },
  anchor: 'tl',
  ...more,
})
/**
 * This canvas size has a scale of 1, so expected lengths equal the authored ones unless a test
 * sets another canvas.
 */
const documentOf = (elements: object[], more: object = {}) => ({
  canvas: { width: 1920, height: 1080 },
  elements,
  ...more,
})
const project = (elements: object[], more?: object) =>
  visualUIDocumentToProjection(documentOf(elements, more), { forceDialogueProjection: true })

const FRAME = element('dialogue-frame', [200, 700, 800, 200])
/**
 * The text ends at 920, below the frame's end at 900, which exercises the clamped bottom padding.
 */
const TEXT = element('dialogue-text', [240, 720, 700, 200])

// Undoes the muted console, so its calls are not carried into the next test.
afterEach(() => vi.restoreAllMocks())

// Covers three ways to fail: a string that is not JSON, an object of the wrong shape, and a value
// that is no document at all.
test.each(['{ not json', { elements: 'none' }, 7])(
  'a corrupt document (%j) is logged once and projects to nothing',
  (raw) => {
    const warn = muteConsole('warn')
    expect(visualUIDocumentToProjection(raw)).toBeNull()
    expect(warn).toHaveBeenCalledOnce()
  },
)

test('unforced, only a frame that asks for it styles the box', () => {
  expect(visualUIDocumentToProjection(documentOf([FRAME]))).toMatchObject({ dialogue: null, motion: null })
  const asking = documentOf([{ ...FRAME, props: { runtimeOverride: true } }])
  expect(visualUIDocumentToProjection(asking)?.dialogue?.layout?.box?.size).toEqual(['800px', '200px'])
})

// The rectangle is 1700, 900, 200, 100. For 'c' its middle, 1800 and 950, is compared with the
// screen's, 960 and 540, which gives 840 and 410.
test.each([
  ['tl', ['1700px', '900px']],
  ['br', ['100%-220px', '100%-180px']],
  ['c', ['center+840px', 'center+410px']],
])('a layer anchored "%s" keeps its distance to that place', (anchor, position) => {
  const frame = element('dialogue-frame', [1700, 900, 200, 100], { anchor })
  expect(project([frame])?.dialogue?.layout?.box?.position).toEqual(position)
})

describe('split layers', () => {
  test('win over a composite box, and are scaled from their canvas to the UI layer', () => {
    // The doubled canvas halves every length. The composite box comes first in the list, so the
    // split layers are expected at 2, 3 and 4 although the box itself is ignored.
    const cursor = element('dialogue-wait-cursor', [900, 850, 30, 20])
    const { layout, appearance } =
      project([element('dialogue-box', undefined, { props: {} }), FRAME, TEXT, cursor], {
        canvas: { width: 3840, height: 2160 },
      })?.dialogue ?? {}
    expect(layout?.box).toEqual({ size: ['400px', '100px'], position: ['100px', '350px'], anchor: 'top-left' })
    expect(layout?.text_padding).toEqual({ top: 10, right: 30, bottom: 0, left: 20 })
    // The cursor is placed relative to the frame: 900 - 200 and 850 - 700, each halved.
    expect(layout?.wait_cursor?.offset).toEqual(['350px', '75px'])
    expect(appearance?.wait_cursor).toEqual({ size: 10, text_end_size: 10 })
    expect(appearance?.text?.font_size).toBe(14)
    expect(appearance?.box?.layer_order).toEqual({ frame: 2, text: 3, wait_cursor: 4 })
    expect(appearance?.name_card).toBeUndefined()
  })

  test('a cursor at the end of the text has no rectangle of its own', () => {
    const cursor = element('dialogue-wait-cursor', undefined, { props: { placement: 'text-end', textEndOffsetX: 14 } })
    const layout = project([FRAME, cursor])?.dialogue?.layout
    expect(Object.keys(layout?.layer_rects ?? {})).toEqual(['frame'])
    // Only the horizontal offset is authored; the vertical one becomes 0px.
    expect(layout?.wait_cursor).toMatchObject({ placement: 'text-end', text_end_offset: ['14px', '0px'] })
  })

  test('a hidden frame keeps its place and paints nothing', () => {
    const props = { backgroundImage: 'paper.png', frameDecoration: { boxShadow: '0 0 4px red' } }
    const dialogue = project([{ ...FRAME, hidden: true, style: { fill: 'red', borderWidth: 2 }, props }])?.dialogue
    expect(dialogue?.layout?.box?.position).toEqual(['200px', '700px'])
    // The pattern is tied to the end of the text, so the zero opacity has to be the last
    // declaration and nothing may follow that undoes it.
    expect(dialogue?.appearance?.box).toMatchObject({
      background: { css: 'background-color: transparent;', image: { asset_id: '' } },
      extra_css: expect.stringMatching(/border-style: none;.*blur\(0px\); filter: opacity\(0\);$/),
    })
  })

  test("the frame's own style sheet is kept apart, and colours that end their declaration stay out", () => {
    const style = { customCss: 'body { display: none }', fill: 'red; position: fixed', borderColor: '}' }
    // An exact comparison: neither the fill nor the border colour may leave a trace, while the
    // custom style sheet comes through unaltered beside them.
    expect(project([{ ...FRAME, style }])?.dialogue?.appearance?.box).toEqual({
      backdrop_opacity: 0,
      custom_css: { text: style.customCss, length_scale: 1, overridden_by: '' },
      layer_order: { frame: 1 },
    })
  })

  // The opacity counts only if there is something to paint: a hidden layer or a fully transparent
  // fill dims by 0, even at opacity 100.
  test.each([
    [{ style: { fill: '#000000', opacity: 40 } }, 0.4],
    [{ style: { opacity: 40 }, hidden: true }, 0],
    [{ style: { fill: 'transparent', opacity: 100 } }, 0],
    [{ style: { fill: 'rgba(0, 0, 0, 0)', opacity: 100 } }, 0],
  ])('the backdrop %j dims the stage by %d', (backdrop, dimming) => {
    const dialogue = project([element('dialogue-backdrop', undefined, backdrop), FRAME])?.dialogue
    expect(dialogue?.appearance?.box?.backdrop_opacity).toBe(dimming)
  })

  test("a name layer's two opacities fall back to the layer's own", () => {
    // The card has its own 25, while the name has none and takes the layer's 80.
    const name = element('dialogue-name', undefined, { style: { opacity: 80 }, props: { backgroundOpacity: 25 } })
    expect(project([FRAME, name])?.dialogue?.appearance?.name_card).toMatchObject({
      extra_css: 'box-sizing: border-box; display: block; filter: opacity(0.25);',
      text: { extra_css: 'display: flex; filter: opacity(0.8);' },
    })
  })
})

describe('without a frame', () => {
  test("what no layer replaces of the slot's box is hidden", () => {
    const { layout, appearance } = project([TEXT])?.dialogue ?? {}
    // The frame and the name card, including its text, are each switched off, while the text layer
    // that exists must not be.
    const hidden = { extra_css: 'display: none;' }
    expect(layout?.box).toBeUndefined()
    expect(layout?.wait_cursor?.visible).toBe(false)
    expect(appearance).toMatchObject({ box: hidden, name_card: { ...hidden, text: hidden } })
    expect(appearance?.text?.extra_css).toBe('text-decoration: none;')
  })

  test('a document without any layer leaves the box alone', () => {
    // A paragraph is no dialogue layer, so only the behaviour is projected, with text_speed passed
    // on as the character interval.
    const projection = project([element('paragraph')], { dialogueBehavior: { text_speed: 10 } })
    expect(projection?.dialogue).toEqual({ behavior: { text: { char_interval: 10 } } })
    expect(projection?.motion).toBeNull()
  })
})

test('a composite box places its name card against itself and moves as a whole', () => {
  // The card's corner is 200 + 800 - 100 and 700 + 200 - 40, hence 900 and 860.
  const nameCard = { anchor: 'bottom-right', width: 100, height: 40, offsetX: 0, offsetY: 0 }
  const props = { nameCard, backdropOpacity: 30, waitCursor: { offsetX: 4, offsetY: -4, auto: { text: '自动' } } }
  const projection = project([element('dialogue-box', [200, 700, 800, 200], { props })])
  expect(projection?.dialogue).toMatchObject({
    layout: { name_card: { position: ['900px', '860px'] }, wait_cursor: { offset: ['4px', '-4px'] } },
    appearance: { box: { backdrop_opacity: 0.3, layer_order: { name: 1 } }, auto_wait_cursor: { text: '自动' } },
  })
  expect(projection?.motion).toMatchObject({
    targets: [],
    diagnostics: ['composite dialogue supports root animation only'],
  })
})

test('the first visible portrait is projected, and the other elements keep their place in the stack', () => {
  // Hidden and nested elements matter for the numbering: the hidden portrait still takes place 1,
  // so the visible one is at 6, and a group counts once whatever its children. The echo text
  // precedes TEXT, yet is expected among the supplemental elements, at 4.
  const projection = project([
    element('dialogue-portrait', undefined, { id: 'old', hidden: true }),
    element('group', undefined, { children: [element('image'), element('save-grid')] }),
    FRAME,
    element('dialogue-text', undefined, { id: 'echo' }),
    TEXT,
    element('dialogue-portrait', undefined, { style: { opacity: 50, flipX: true } }),
  ])
  expect(projection?.portrait).toMatchObject({ zIndex: 6, opacity: 0.5, transform: { flip_x: true } })
  expect(projection?.supplemental?.zIndexByElementId).toEqual({ group: 2, echo: 4 })
  // The save grid is filtered out of the group, which stays with its image.
  expect(projection?.supplemental?.document.elements[0]?.children).toMatchObject([{ type: 'image' }])
})

test.each([
  [true, 300],
  [false, 0],
])('with motion enabled: %s, the text waits %d ms', (enabled, contentDelayMs) => {
  const enter = (delayMs: number) => ({ enter: { preset: 'fade', durationMs: 100, delayMs } })
  // The frame has no animation but still becomes a target, while the hidden name does not.
  const elements = [FRAME, { ...TEXT, animation: enter(300) }, element('dialogue-name', undefined, { hidden: true })]
  const motion = project([...elements, element('rect')], {
    dialogueMotion: { version: 1, enabled },
    transition: enter(120),
  })?.motion
  // The later of 120 and 300 applies, and disabling motion removes the wait but leaves the targets
  // in the plan.
  expect(motion?.contentDelayMs).toBe(contentDelayMs)
  expect(motion?.targets.map(({ role }) => role)).toEqual(['dialogue-frame', 'dialogue-text', 'supplemental'])
})

// An anchor of 'b' centres the horizontal axis and ties the vertical one to the bottom. The fluid
// case has the same rectangle, but measures across in percent and stretches down.
test.each([
  [{ anchor: 'b' }, { left: 'calc(50% - 768px)', top: 'calc(100% - 980px)', width: '960px', height: '800px' }],
  [
    { props: { layoutMode: 'native-fluid' } },
    { left: '10%', top: '100px', width: '50%', height: 'calc(100% - 280px)' },
  ],
])('a paragraph %j is laid out in CSS lengths, and a hidden mask is ignored', (more, layout) => {
  // Its red and its 10 would show up in the appearance if the hidden mask were used; the defaults
  // are expected instead. It still takes place 1 in the stack.
  const mask = element('background-mask', undefined, { hidden: true, style: { fill: 'red', opacity: 10 } })
  expect(project([mask, element('paragraph', [192, 100, 960, 800], more)])?.paragraph).toMatchObject({
    layout,
    zIndex: 2,
    appearance: { backdropColor: '#000000', backdropOpacity: 0.7 },
  })
})
