/*
 * Checks how the parser turns loose input into a normal document, and which warnings it gives on
 * the way. Most tests wrap a few fields in a minimal frozen document, parse it and compare the
 * result strictly. Broken structure must throw, while a bad field or element is dropped, clamped
 * or replaced and the rest survives. The last tests cover older documents, whose ids, styles and
 * toolbar are brought up to date.
 */
import { deepFreeze, isRecord } from '@engine/base/records'
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { parseVisualUIDocument } from './parse-document'
import { createVisualUISelectorId } from './selector-id'

const canvas = { width: 1920, height: 1080 }
/**
 * The long fraction would expose any rounding of positions.
 */
const rect = { x: 0.123456789, y: -4, w: 100, h: 50 }
const box = (fields: object = {}) => ({ id: 'box', type: 'rect', rect, ...fields })

/**
 * The given fields come last, so they replace the default canvas or elements. Frozen input makes a
 * parser that writes to it fail.
 */
function parse(fields: object, sourceName?: string) {
  return parseVisualUIDocument(deepFreeze({ canvas, elements: [], ...fields }), { sourceName })
}

// Text is accepted as well as an object. A missing canvas is filled in with a warning.
test('an empty record gives the defaults', () => {
  const { document, warnings } = parseVisualUIDocument('{"elements":[]}')
  expect(document).toStrictEqual({ version: 2, canvas, elements: [] })
  expect(warnings).toEqual(['缺 canvas 字段,按 1920x1080 处理'])
})

// The input leaves many members out, so the first pass has defaults to fill in. Strict equality on
// the second pass also tells an absent member from an undefined one, and a repeated warning would
// show that the first pass left something unrepaired.
test('normalising twice changes nothing', () => {
  const child = box({ visibleIf: { conditions: [{ source: 'ui', target: 'tab' }] }, tab: { of: 't', index: 1.5 } })
  const once = parse({
    elements: [box({ animation: { enter: { preset: 'rise' } }, children: [child] })],
    state: [{ id: 'tab' }],
    transition: { exit: { preset: 'fade' } },
    themeRecipeBase: { elements: [box()] },
    stylePresetEffects: { suppressShadows: false },
  })
  const twice = parse(once.document)
  expect(twice.document).toStrictEqual(once.document)
  expect(twice.warnings).toEqual([])
  expect(twice.document.elements[0]?.rect).toEqual(rect)
})

// A width of 0.4 is raised to 1, but a height of exactly 0 is kept, because zero means hidden and
// not merely thin.
test('a box thinner than a pixel is drawn a pixel wide, and one without a size stays hidden', () => {
  const { document } = parse({ elements: [box({ rect: { ...rect, w: 0.4, h: 0 } })] })
  expect(document.elements[0]?.rect).toEqual({ ...rect, w: 1, h: 0 })
})

// The sample fills in many kinds of field, to give the probe many places to put a wrong value.
test('wrong types and hostile keys do no harm', () => {
  const visibleIf = { conditions: [{ source: 'game', target: 'trust', valueType: 'number', operator: 'gt', value: 3 }] }
  const screen = {
    canvas,
    name: 'Title',
    elements: [
      box({
        style: { customCss: 'backdrop-filter: blur(4px); color: red' },
        visibleIf,
        tab: { of: 't', index: 1 },
        animation: { enter: { preset: 'rise', durationMs: 200, distancePx: 8 } },
        children: [box()],
      }),
    ],
    state: [{ id: 'tab', type: 'string', initialValue: 'sound' }],
    container: { size: '(100%, 100%)', position: '(0, 0)' },
    transition: { enter: { preset: 'fade', hiddenScale: 1.1 } },
    dialogueBehavior: { text_speed: 30, text_reveal_parameters: { blur_px: 4 } },
    themeOverrides: [{ elementId: 'box', path: ['style', 'fill'], value: 'red' }],
  }
  // Input without an elements list is passed over, since the parser is meant to throw on it and
  // that would count as a fault here.
  const usable = (value: unknown) =>
    isRecord(value) && Array.isArray(value.elements) ? parseVisualUIDocument(value).document : undefined
  expect(hostileInputFaults(usable, screen)).toEqual([])
})

// The expected message is matched as a part of the real one, so the detail after the colon for
// broken JSON is left open.
test.each([
  ['{', '[visual-ui] JSON 解析失败: '],
  ['[]', '[visual-ui] 界面文档不是对象'],
  [{ elements: {} }, '[visual-ui] elements 不是数组'],
])('%j has no usable structure', (input, message) => expect(() => parseVisualUIDocument(input)).toThrow(message))

// Each row holds a field, its input, the expected value and the warnings. Some repairs are silent:
// a canvas width of 0 becomes 1, a height of 'x' becomes 1080, and a hiddenScale of 7 is clamped
// to 4. A null container stays null, while one with no usable member becomes undefined. Among the
// overrides, a width of 0 is refused but an x of 0 is kept.
test.each([
  ['version', 99, 2, ['文档版本 99 高于当前支持的 2,按当前版本尽力解析']],
  ['canvas', { width: 0, height: 'x' }, { width: 1, height: 1080 }, []],
  [
    'dialogueMotion',
    { version: 2, enabled: true },
    undefined,
    ['dialogueMotion 版本或启用标记无效，已回退原有显隐效果'],
  ],
  ['themePreset', 'weave', 'weave', []],
  ['themePreset', 'neon', undefined, []],
  ['container', null, null, []],
  ['container', { size: 'nonsense ' }, undefined, ['container.size "nonsense " 格式无效，已忽略']],
  [
    'container',
    { position: ' (0, 0) ', interactable: 1 },
    { position: '(0, 0)' },
    ['container.interactable 不是布尔值，已忽略'],
  ],
  [
    'transition',
    { enter: { preset: 'fade', motion: 'slide', hiddenScale: 7, hiddenBlur: -3, easing: 'ease-in' }, exit: {} },
    { enter: { preset: 'fade', hiddenScale: 4, hiddenBlur: 0, durationMs: 200, delayMs: 0 } },
    ['整体退场 transition.exit.preset 无效，已忽略'],
  ],
  [
    'dialogueBehavior',
    {
      text_speed: '12.5',
      wait_for_icon_delay: -1,
      text_reveal_parameters: { distance_px: '4', scale_percent: 30, blur_px: 20 },
    },
    { text_speed: 13, text_reveal_parameters: { scale_percent: 30 } },
    [
      'dialogueBehavior.wait_for_icon_delay 不是非负数字，已忽略',
      'dialogueBehavior.text_reveal_parameters.distance_px 不是数字，已忽略',
      'dialogueBehavior.text_reveal_parameters.blur_px 超出安全范围，已忽略',
    ],
  ],
  [
    'state',
    [{ id: ' tab ', type: 'number', initialValue: '2' }, { id: 'tab' }, { id: 'open', type: 'int' }],
    [
      { id: 'tab', name: '状态 1', type: 'number', initialValue: 2 },
      { id: 'open', name: '状态 2', type: 'string', initialValue: '' },
    ],
    ['界面状态 id "tab" 重复，后者已跳过', 'state[2].type 非法，已按 string 处理'],
  ],
  [
    'themeOverrides',
    [
      { elementId: 'a', path: ['style', 'fill'], remove: true },
      { elementId: 'a', path: ['props', '__proto__', 'x'], value: 1 },
      { elementId: 'a', path: ['rect', 'w'], value: 0 },
      { elementId: 'a', path: ['rect', 'x'], value: 0 },
      { elementId: 'a', path: ['type'], value: 'text' },
    ],
    [
      { elementId: 'a', path: ['style', 'fill'], remove: true },
      { elementId: 'a', path: ['rect', 'x'], value: 0 },
    ],
    [],
  ],
] as const)('the document field %s: %j', (field, value, expected, expectedWarnings) => {
  const { document, warnings } = parse({ [field]: value })
  expect(document[field]).toStrictEqual(expected)
  expect(warnings).toEqual(expectedWarnings)
})

// Generated ids and warnings use the position in the input, so the third entry is elements-2
// although it comes first in the result. The nested 'box' keeps its id under a parent of the same
// id, while the later sibling is renamed.
test('unusable elements are dropped, missing ids generated and repeated ones renamed', () => {
  const children = [box({ id: '' }), box()]
  const { document, warnings } = parse({ elements: [7, box({ rect: {} }), box({ children }), box(), { rect }] })
  expect(document.elements.map(({ id }) => id)).toEqual(['box', 'box-dup'])
  expect(document.elements[0]?.children?.map(({ id }) => id)).toEqual(['elements-2-children-0', 'box'])
  expect(warnings).toEqual([
    'elements[0] 不是对象,已跳过',
    'elements[1] (type=rect) rect 非法,已跳过',
    'elements[2].children[0] (type=rect) 缺 id,已生成 "elements-2-children-0"',
    'elements[4] 缺 type,已跳过',
    '元素 id "box" 重复,已改为 "box-dup"',
  ])
})

// The first element keeps the shared selector id and the second gets a derived one. The literal
// pins that derivation, so changing how ids are computed fails here. The nested element repeats
// its parent's id and must still get a selector id of its own.
test('selector ids are unique, and those of older documents never change', () => {
  const selectorId = createVisualUISelectorId()
  const elements = [box({ selectorId }), box({ id: '按钮', selectorId, children: [box({ id: '按钮' })] })]
  const [first, second] = parse({ elements }, 'menu').document.elements
  expect([first?.selectorId, second?.selectorId]).toEqual([selectorId, 'vui-7d6a4966a57b5682957d04301342c56b'])
  expect(second?.children?.[0]?.selectorId).toMatch(/^vui-[0-9a-f]{32}$/)
  expect(second?.children?.[0]?.selectorId).not.toBe(second?.selectorId)
})

// A duration of 12.6 is rounded with a warning, while the text '300' is read as a number without
// one. A negative distance is dropped, but an unreadable index delay falls back to 0. 'rise' is
// valid for entering and not for leaving, so the whole exit goes.
test('an animation keeps what is usable and warns about the rest', () => {
  const enter = { preset: 'rise', durationMs: 12.6, delayMs: '300', distancePx: -1, indexDelayMs: 'x', fade: false }
  const { document, warnings } = parse({ elements: [box({ animation: { enter, exit: { preset: 'rise' } } })] })
  expect(document.elements[0]?.animation).toStrictEqual({
    enter: { preset: 'rise', durationMs: 13, delayMs: 300, indexDelayMs: 0, fade: false },
  })
  // The common prefix is cut off to keep the expected list short; the order of the warnings is
  // checked too.
  expect(warnings.map((warning) => warning.replace('elements[0].animation.', ''))).toEqual([
    'enter.distancePx 非法,已忽略',
    'enter.durationMs 已规整为 13',
    'enter.indexDelayMs 非有限数字,已回退为 0',
    'exit.preset 非法,已忽略退场动画',
  ])
})

// A plain blur moves out of the custom CSS into backdropBlur, and the prefixed copy goes with it,
// so 6 wins over 8. An explicit backdropBlur, even 0, is not overwritten. A filter with a second
// function cannot be expressed as one number and stays as text.
test.each([
  [{ customCss: 'backdrop-filter: blur(6px); -webkit-backdrop-filter: blur(8px);' }, { backdropBlur: 6 }],
  [
    { customCss: 'backdrop-filter:blur(6px); color: red', backdropBlur: 0 },
    { customCss: 'color: red', backdropBlur: 0 },
  ],
  [{ customCss: 'backdrop-filter: blur(6px) saturate(2)' }, { customCss: 'backdrop-filter: blur(6px) saturate(2)' }],
])('the older style %j', (style, expected) => {
  expect(parse({ elements: [box({ style })] }).document.elements[0]?.style).toStrictEqual(expected)
})

// Both repairs happen without a warning.
test('an older default toolbar gets its container and its button type', () => {
  const button = box({ type: 'button', props: { __smartTemplateRole: 'toolbar-button' } })
  const toolbar = { canvas: { width: 1920, height: 120 }, elements: [box({ children: [button] })] }
  const name = '@qev.internal.default-shell/toolbar'
  const { document, warnings } = parse(toolbar, name)
  expect(document.container?.size).toBeDefined()
  expect(document.elements[0]?.children?.[0]?.type).toBe('toolbar-button')
  expect(warnings).toEqual([])
  // A null container is a deliberate value, not a missing one, so it is not filled in.
  expect(parse({ ...toolbar, container: null }, name).document.container).toBeNull()
  // The same content under a project's own name gets no container.
  expect(parse(toolbar, 'toolbar').document.container).toBeUndefined()
})
