/*
 * Checks that a one-element dialogue box turns into separate layers without a visible change, and
 * that the conversion leaves other documents alone. Small builders make frozen documents, the
 * parser runs on them under the default shell's name, and the tests compare rectangles, props and
 * warnings. The last test goes further: it projects the untouched box and its parsed layers to the
 * same dialogue form and compares what each would draw.
 */
import { deepFreeze, deepMerge } from '@engine/base/records'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { ELEMENT_DEFAULTS } from '../../elements/catalogue'
import { visualUIDocumentToProjection } from '../../style-projection/project-document'
import { defaultShellVisualUIName } from '../names'
import { parseVisualUIDocument } from '../parse-document'

const MIGRATED = '旧版对话框已迁移为五个核心图层与可选独立头像组件'
/**
 * Right edge 1760 and bottom edge 1040: the expected places of the portrait and the cursor are
 * measured back from these.
 */
const FRAME = { x: 160, y: 800, w: 1600, h: 240 }
/**
 * The id defaults to the type, so a test needs to give its own id just where the two must differ.
 */
const element = (type: string, more: object = {}) => ({ id: type, type, rect: FRAME, anchor: 'b', ...more })
/**
 * The input is frozen in depth, so a conversion that wrote to it instead of copying would throw
 * here.
 */
const documentOf = (...elements: object[]) => deepFreeze({ canvas: { width: 1920, height: 1080 }, elements })
const parse = (input: object) => parseVisualUIDocument(input, { sourceName: defaultShellVisualUIName('dialogue-box') })
/**
 * The numbers come out in the key order of the rect, so the expected strings rely on x, y, w, h.
 */
const places = ({ elements }: VisualUIDocument) => elements.map(({ id, rect }) => `${id} ${Object.values(rect)}`)

// The text rect is the frame less its padding: 160 + 64 = 224 across, 800 + 32 = 832 down, 1600 -
// 128 = 1472 wide. The name ends where the frame begins, as 748 + 52 = 800.
test("the default shell's box is replaced in its place by layers, which a second parse leaves as they are", () => {
  const box = element('dialogue-box', { props: { portrait: { visible: true, placement: 'right' } } })
  const { document, warnings } = parse(documentOf(element('rect'), box, element('text')))
  expect(warnings).toEqual([MIGRATED])
  expect(places(document)).toEqual([
    'rect 160,800,1600,240',
    'dialogue-backdrop 0,0,1920,1080',
    'dialogue-frame 160,800,1600,240',
    'dialogue-text 224,832,1472,176',
    'dialogue-portrait 1496,800,240,240',
    'dialogue-name 360,748,384,52',
    'dialogue-wait-cursor 1712,996,20,20',
    'text 160,800,1600,240',
  ])
  // Index 6 is the wait cursor: the plain rect comes first, then the layers in paint order.
  expect(document.elements[6]?.props?.fixedDefaultRect).toEqual(document.elements[6]?.rect)
  const again = parse(document)
  expect(again.document).toStrictEqual(document)
  expect(again.warnings).toEqual([])
})

// The name lacks the default shell's prefix here, and that alone keeps the box whole.
test('any other document keeps its one-element box', () => {
  const { document } = parseVisualUIDocument(documentOf(element('dialogue-box')), { sourceName: 'dialogue-box' })
  expect(document.elements).toHaveLength(1)
})

test('a separate portrait is not doubled', () => {
  const box = element('dialogue-box', { props: { portrait: { visible: true } } })
  const { document } = parse(documentOf(box, element('dialogue-portrait', { id: 'mine' })))
  expect(document.elements.filter(({ type }) => type === 'dialogue-portrait')).toMatchObject([{ id: 'mine' }])
})

// With no visible portrait the layers are backdrop, frame, text, name and cursor, so index 1 is
// the frame and index 3 the name. The name is hidden through its own card's flag, not through the
// box's.
test('a hidden box overrides nothing, and a colour that was emptied stays empty', () => {
  const props = { runtimeOverride: true, nameCard: { color: '', visible: false } }
  const { document } = parse(documentOf(element('dialogue-box', { hidden: true, style: { fill: '' }, props })))
  expect(document.elements[1]).toMatchObject({ hidden: true, style: { fill: '' }, props: { runtimeOverride: false } })
  expect(document.elements[3]).toMatchObject({ hidden: true, style: { color: '' } })
})

// The text has a remembered rect and moves to it; the name's memory is null, so it stays. A hidden
// portrait vanishes, which leaves the cursor's props alone in the list, while a shown one keeps
// two props and loses its memories.
test.each([
  [true, []],
  [false, [{ objectFit: 'cover', previewPortraitAsset: '' }]],
])('a managed portrait (hidden: %s) gives the text its old place back, without a warning', (hidden, portraitProps) => {
  const props = { textLayoutMemory: { hiddenRect: { x: 1, y: 2, w: 3, h: 4 } }, nameLayoutMemory: null }
  const layers = ['dialogue-text', 'dialogue-name', 'dialogue-wait-cursor'].map((type) => element(type))
  const { document, warnings } = parse(documentOf(...layers, element('dialogue-portrait', { hidden, props })))
  expect(places(document).slice(0, 2)).toEqual(['dialogue-text 1,2,3,4', 'dialogue-name 160,800,1600,240'])
  expect(document.elements.slice(2).map(({ props }) => props)).toEqual([{ fixedDefaultRect: FRAME }, ...portraitProps])
  expect(warnings).toEqual([])
})

const GRADIENT = {
  type: 'linear-gradient',
  angle: 90,
  stops: [
    { color: '#ff0000', position: 0 },
    { color: '#0000ff', position: 100 },
  ],
}
const PAINTED = {
  style: {
    fill: '#102030',
    borderWidth: 2,
    radius: 9,
    backdropBlur: 4,
    italic: true,
    fontSize: 30,
    textFill: GRADIENT,
  },
  props: {
    backgroundImage: 'frame.png',
    backdropOpacity: 40,
    frameDecoration: { boxShadow: '0 2px 8px black' },
    textPadding: { left: 100 },
    textSurface: { fill: '#ffffff20', borderRadius: 6 },
    textStroke: { width: 2, color: '#000000' },
    textShadows: [{ offsetX: 1, offsetY: 1, blur: 2, color: '#000000' }],
    nameCard: {
      anchor: 'top-right',
      fontStyle: 'italic',
      textFill: GRADIENT,
      linearGradient: { enabled: true },
      textOpacity: 80,
    },
    waitCursor: { shape: 'dot', color: '#00ff00', size: 32, auto: { text: 'AUTO' } },
  },
}

/** What the box draws, without what the two forms only write differently. */
function lookOf(document: object) {
  // A document without a dialogue projection yields undefined members here instead of an error, so
  // the caller has to check for them.
  const { layout, appearance } =
    visualUIDocumentToProjection(document, { forceDialogueProjection: true })?.dialogue ?? {}
  // The trip through JSON also drops undefined members, so a missing key and an undefined one
  // compare as equal.
  const paint = JSON.stringify({ ...appearance, box: { ...appearance?.box, layer_order: undefined } })
  return {
    paint: JSON.parse(paint.replaceAll(' filter: opacity(1);', '')),
    places: [layout?.box, layout?.text_padding, layout?.name_card],
    cursor: layout?.wait_cursor,
  }
}

// The one-element form leaves these two to the slot's style, and the split writes them out.
const EXPLICIT = {
  props: {
    textSurface: { fill: 'transparent', borderColor: 'transparent', borderWidth: 0, borderRadius: 0 },
    waitCursor: { textEndSize: 20 },
  },
}

// The 1280 wide canvas scales the 1600 by 240 box by 1.5. A cursor of 20 becomes 30, so its left
// edge is 2400 - 42 - 30 = 2328 and its top 360 - 36 - 30 = 294. The painted cursor of 32 becomes
// 48, which gives 2310 and 276.
test.each([
  ['a new box', {}, ['2328px', '294px']],
  ['a painted box', PAINTED, ['2310px', '276px']],
])('%s is drawn the same in one element and in layers', (_, edits, cursorCorner) => {
  const { style, props } = deepMerge<{ style: object; props: object }>(
    ELEMENT_DEFAULTS['dialogue-box'],
    EXPLICIT,
    edits,
  )
  const legacy = { ...documentOf(element('dialogue-box', { style, props })), canvas: { width: 1280, height: 720 } }
  // The first look skips the parser, so it shows the box before any split.
  const [whole, split] = [lookOf(legacy), lookOf(parse(legacy).document)]
  // Without this, two failed projections would both hold undefined and pass as equal.
  expect(whole.places).not.toContain(undefined)
  expect(split.places).toEqual(whole.places)
  expect(split.paint).toEqual(whole.paint)
  // The same point of the 2400 by 360 box, measured from opposite corners.
  expect(whole.cursor).toMatchObject({ position: 'bottom-right', offset: ['-42px', '-36px'] })
  expect(split.cursor).toMatchObject({ position: 'top-left', offset: cursorCorner })
})
