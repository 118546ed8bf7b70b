/*
 * Guards the generated sub-templates against unintended change. Default trees of the dark look are
 * written out as one row of text per part and compared with a stored table, while other cases
 * check that containers survive being stored and parsed, share no records and are found again by
 * kind. The remaining cases pin single numbers of computed layouts, the differences between
 * message modes, and the colours that character tabs derive from an accent.
 */
import { childWithRole, templateElement, withoutIds } from '@engine/testing/fixtures/templates'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { describe, expect, test } from 'vitest'
import { parseElement } from '../document/element'
import { VISUAL_UI_SUB_TEMPLATE_APPEARANCES, VISUAL_UI_SUB_TEMPLATE_DEFINITIONS } from './catalogue'
import {
  createDefaultVisualUISubTemplate,
  createVisualUISubTemplateContainer,
  findVisualUISubTemplateContainer,
} from './sub-templates'
import { cgCharacterTabsAppearance } from './trees/cg-character-tabs'

/** Role, type, name, rectangle, style and content. */
function row({ type, name, rect, style, props = {} }: VisualUIElement): string {
  // The role is taken out of the props so that it can lead the row; whatever else the props hold
  // is listed at the end as content.
  const { __smartTemplateRole: role, ...content } = props
  const { opacity, ...look } = style ?? {}
  // Opacity is checked here and left out of the row, so the table need not repeat opacity=100 for
  // each part.
  expect(opacity).toBe(100)
  // Sorting makes the order in which keys were written irrelevant. Values are compared as plain
  // text, so 0.5 and .5 in a colour count as different.
  const list = (record: object) =>
    Object.entries(record)
      .map(([key, value]) => `${key}=${value}`)
      .sort()
      .join(' ')
  // The rectangle is printed in the order of its keys, which has to be x, y, w, h to match the
  // table. A part without content would end in a bar and a space; the space is trimmed, which is
  // why such rows in the table end in a bare bar.
  return [role, type, name, Object.values(rect).join(), list(look), list(content)].join(' | ').trimEnd()
}

/**
 * The spaces after the commas are part of the comparison. This string has them and the pager's
 * colours do not, so the two spellings can't be unified without changing the templates as well.
 */
const SURFACE = 'borderColor=rgba(150, 180, 210, 0.14) borderWidth=1 fill=rgba(7, 12, 18, 0.54) radius=10'
const PAGER_BUTTON =
  'borderColor=rgba(150,180,210,0.16) borderWidth=1 color=rgba(220,232,242,0.85) fill=rgba(255,255,255,0.035) fontSize=18 radius=7'

/** As the classic theme's documents store them. One differing digit would make a theme take them for an author's. */
const STORED: [component: string, kind: string, rows: string][] = [
  [
    'history-list',
    'history-item',
    `
    surface | rect | 条目背景 | 0,0,720,112 | ${SURFACE} |
    history-index | text | 记录序号 | 14,39,52,28 | color=rgba(232,237,242,0.52) fontSize=12 textAlign=center | text={{entry.index}}
    history-speaker | text | 说话人 | 86,16,548,22 | color=#7fd4c8 fontSize=12 fontWeight=700 textAlign=left | text={{entry.speaker}}
    history-text | text | 对话内容 | 86,43,548,52 | color=#e8edf2 fontSize=17 fontWeight=650 textAlign=left | text={{entry.text}}
    history-voice | button | 语音重播 | 656,35,42,42 | borderColor=rgba(150, 180, 210, 0.14) borderWidth=1 color=#7fd4c8 fill=rgba(7, 12, 18, 0.54) fontSize=16 radius=999 | text=▶`,
  ],
  [
    'save-grid',
    'save-slot',
    `
    surface | rect | 格子背景 | 0,0,360,220 | ${SURFACE} |
    slot-image | image | 存档截图 | 1,1,358,152 | radius=9 | asset={{slot.image}} fit=cover
    slot-index | text | 槽位编号 | 12,10,66,28 | color=#eaf1f7 fontSize=12 textAlign=center | text=#{{slot.index}}
    slot-time | text | 存档时间 | 14,162,332,22 | color=rgba(232,237,242,0.52) fontSize=13 textAlign=left | text={{slot.time}}
    slot-text | text | 存档文本 | 14,188,332,22 | color=rgba(232,237,242,0.52) fontSize=12 textAlign=left | text={{slot.text}}`,
  ],
  [
    'save-grid',
    'save-empty-slot',
    `
    surface | rect | 格子背景 | 0,0,360,220 | ${SURFACE} |
    slot-index | text | 槽位编号 | 12,10,66,28 | color=rgba(245,245,240,0.32) fontSize=12 textAlign=center | text=#{{slot.index}}
    slot-empty | text | 空槽提示 | 20,84,320,38 | color=rgba(245,245,240,0.25) fontSize=16 fontWeight=650 letterSpacing=6 textAlign=center | text=空`,
  ],
  [
    'save-grid',
    'save-pagination',
    `
    pagination-previous | button | 上一页按钮 | 0,3,36,30 | ${PAGER_BUTTON} | text=‹
    pagination-label | text | 页码 | 54,4,72,28 | color=rgba(245,245,247,0.7) fontSize=13 letterSpacing=2 textAlign=center | text={{pagination.current}} / {{pagination.total}}
    pagination-next | button | 下一页按钮 | 144,3,36,30 | ${PAGER_BUTTON} | text=›`,
  ],
  [
    'save-grid',
    'save-scrollbar',
    `
    scrollbar-track | rect | 滚动条轨道 | 8,4,8,352 | borderColor=rgba(150,180,210,0.16) borderWidth=1 fill=rgba(150,180,210,0.12) radius=999 |
    scrollbar-thumb | rect | 滚动滑块 | 6,4,12,72 | fill=rgba(220,232,242,0.72) radius=999 |`,
  ],
  [
    'input-dialog',
    'input-content',
    `
    input-background | image | 输入框背景 | 0,0,1424,729 | radius=0 | asset={{input.background}} fit=fill
    input-title-icon | text | 标题图标 | 400,49,66,48 | color=#7fd4c8 fontSize=38 textAlign=center | text=≋
    input-title | text | 标题 | 452,34,520,74 | color=#f4f8f7 fontSize=42 fontWeight=500 letterSpacing=7 textAlign=center | text={{input.title}}
    input-close | button | 关闭按钮 | 1310,72,62,62 | borderColor=rgba(170,210,204,.22) borderWidth=1 color=#e8edf2 fill=rgba(8,13,20,.72) fontSize=48 fontWeight=200 radius=12 | text=×
    input-description | text | 说明文字 | 180,166,1064,60 | color=#e8edf2 customCss=line-height: 1.6; fontSize=30 letterSpacing=3 textAlign=center | text={{input.description}}
    input-divider | rect | 说明分隔线 | 272,244,880,1 | fill=rgba(170,210,204,.36) |
    input-field-surface | rect | 输入区背景 | 150,326,1124,92 | borderColor=#7fd4c8 borderWidth=2 customCss=box-shadow: inset 0 1px 12px rgba(0,0,0,.2), 0 0 0 1px rgba(127,212,200,.08); fill=rgba(2,8,14,.55) radius=12 |
    input-label | text | 输入标签 | 178,343,222,58 | color=#f4f8f7 fontSize=28 letterSpacing=4 textAlign=left | text={{input.label}}
    input-label-divider | rect | 标签分隔线 | 400,343,1,58 | fill=rgba(170,210,204,.26) |
    input-control | rect | 输入控件 | 401,328,871,88 | borderColor=transparent borderWidth=0 color=#f4f8f7 fill=transparent fontSize=34 letterSpacing=1 radius=0 | placeholder={{input.placeholder}}
    input-error | text | 校验提示 | 940,382,300,25 | color=#e98b86 fontSize=17 letterSpacing=1 textAlign=right | text={{input.error}}
    input-counter | text | 字符计数 | 0,432,1424,28 | color=rgba(226,239,237,.62) fontSize=18 letterSpacing=3 textAlign=center | text={{input.counter}}
    input-cancel | button | 取消按钮 | 774,603,272,72 | borderColor=rgba(170,210,204,.24) borderWidth=1 color=#f4f8f7 fill=rgba(8,13,20,.72) fontSize=28 letterSpacing=5 radius=30 | text={{input.cancel}}
    input-confirm | button | 确认按钮 | 1072,603,272,72 | borderColor=rgba(127,212,200,.9) borderWidth=1 color=#071411 fill=#5fbbae fontSize=28 letterSpacing=5 radius=30 | text={{input.confirm}}`,
  ],
  [
    'message-box',
    'message-content',
    `
    message-background | image | 消息框背景 | 0,0,1464,657 | radius=0 | asset={{message.background}} fit=fill
    message-title-icon | text | 消息语义图标 | 110,58,26,34 | color={{message.accent}} fontSize=22 fontWeight=700 textAlign=center | text=●
    message-eyebrow | text | 消息语义 | 148,58,360,34 | color={{message.accent}} fontSize=20 fontWeight=700 letterSpacing=5 textAlign=left | text={{message.eyebrow}}
    message-title | text | 标题 | 110,122,1244,70 | color=#f4f8f7 fontSize=48 fontWeight=650 letterSpacing=1 textAlign=left | text={{message.title}}
    message-close | button | 关闭按钮 | 1300,54,54,54 | borderColor={{message.accent}} borderWidth=1 color=#f4f8f7 fill=rgba(255,255,255,.04) fontSize=36 fontWeight=200 radius=999 textAlign=center | text=×
    message-message | text | 消息内容 | 110,222,1244,88 | color=rgba(226,239,237,.7) customCss=line-height: 1.8; fontSize=28 letterSpacing=1 textAlign=left | text={{message.message}}
    message-description | text | 辅助说明 | 110,330,1244,58 | color=rgba(226,239,237,.7) customCss=line-height: 1.55; fontSize=22 letterSpacing=1 textAlign=left | text={{message.description}}
    message-cancel | button | 取消按钮 | 866,515,220,70 | borderColor={{message.accent}} borderWidth=1 color=#f4f8f7 fill=rgba(255,255,255,.04) fontSize=26 fontWeight=650 letterSpacing=2 radius=12 textAlign=center | text={{message.cancel}}
    message-confirm | button | 确认按钮 | 1110,515,244,70 | borderColor=transparent borderWidth=0 color=#071411 fill={{message.accent}} fontSize=26 fontWeight=700 letterSpacing=2 radius=12 textAlign=center | text={{message.confirm}}`,
  ],
]

test.each(STORED)('the dark %s/%s equals the classic theme’s stored template', (component, kind, rows) => {
  // The classic save slot has no delete button, the one part without a role.
  const parts = createDefaultVisualUISubTemplate(component, kind).filter(({ props }) => props?.__smartTemplateRole)
  // The table's text starts with a line break and is indented, so it is trimmed first and then
  // split at each line break together with the indentation after it. The order of the rows counts
  // too: a part that moves within its tree fails here.
  expect(parts.map(row)).toEqual(rows.trim().split(/\n\s+/))
})

test('every generated container is the same after it was stored and parsed', () => {
  // This runs over the catalogue, so a newly added kind is covered without a change here. The
  // content of a toolbar button is the one kind left out.
  for (const { component, kind } of VISUAL_UI_SUB_TEMPLATE_DEFINITIONS.filter(
    ({ kind }) => kind !== 'toolbar-button-content',
  )) {
    for (const appearance of VISUAL_UI_SUB_TEMPLATE_APPEARANCES) {
      const container = createVisualUISubTemplateContainer(component, kind, appearance)
      // JSON drops keys whose value is undefined, and toStrictEqual tells a missing key from an
      // undefined one. A generator that writes such a key, or a value that the parser changes or
      // rejects, is therefore caught here.
      expect(parseElement(JSON.parse(JSON.stringify(container)), 0, 'elements', [])).toStrictEqual(container)
    }
  }
})

// Shared records would let an edit of one container show up in another, and shared ids would make
// two elements indistinguishable.
test('two generated trees share neither ids nor records', () => {
  const generate = () => createVisualUISubTemplateContainer('save-grid', 'save-slot')
  const [first, second] = [generate(), generate()]
  // Apart from the ids the two trees must be equal, which makes sure that the comparison below
  // pairs up the same parts.
  expect(withoutIds(first)).toEqual(withoutIds(second))
  for (const [index, child] of (first.children ?? []).entries()) {
    for (const field of ['id', 'selectorId', 'rect', 'style', 'props', 'events'] as const) {
      // Ids are compared by value and records by identity. A field that is missing on both sides
      // would count as the same and fail, so each child has to carry all six fields.
      expect(child[field]).not.toBe(second.children?.[index]?.[field])
    }
  }
  // The last part is the delete button, which the comparison with the classic theme filters out,
  // so its action is checked here.
  expect(first.children?.at(-1)?.events).toEqual({ onClick: { type: 'archive.delete' } })
})

// The two functions treat an unknown pair differently: creating a container throws and names the
// pair, while asking for the default tree gives an empty list. The kind "constructor" makes sure
// that a name inherited from Object.prototype is not taken for a template.
test('a kind under the wrong component has no container and no tree', () => {
  expect(() => createVisualUISubTemplateContainer('save-grid', 'cg-item')).toThrow(
    '不支持的智能组件模板: save-grid/cg-item',
  )
  expect(createDefaultVisualUISubTemplate('choice-list', 'constructor')).toEqual([])
})

test('only a group child counts as a stored container', () => {
  const container = createVisualUISubTemplateContainer('save-grid', 'save-slot')
  // The decoy has the same markers as the real container and comes first, so a search by markers
  // alone would return it.
  const grid = templateElement('save-grid', { children: [{ ...container, type: 'rect' }, container] })
  // The stored container itself is returned, not a copy, so a change to the result is a change to
  // the grid's child.
  expect(findVisualUISubTemplateContainer(grid, 'save-grid', 'save-slot')).toBe(container)
  expect(findVisualUISubTemplateContainer(grid, 'save-grid', 'save-pagination')).toBeNull()
})

describe('computed layouts', () => {
  test('the middle waveform bar is the tallest', () => {
    const bar = createDefaultVisualUISubTemplate('music-gallery', 'music-player').find(
      ({ name }) => name === '波形条 09',
    )
    // The bar is 3 wide and starts at 178.5, so its centre lies at 180. It reaches from 150 to
    // 218, which puts its middle at 184.
    expect(bar).toMatchObject({ rect: { x: 178.5, y: 150, w: 3, h: 68 }, style: { fill: '#e3a64b' } })
  })

  test('the toolbar gives nine actions equal slots, with separators between them', () => {
    const toolbar = createVisualUISubTemplateContainer('toolbar', 'toolbar-content')
    const skip = childWithRole(toolbar, 'toolbar-action-skip')
    // The count covers all the toolbar's parts, not just the nine actions, so adding or removing a
    // decoration changes it too.
    expect(toolbar.children).toHaveLength(36)
    // The right edge is a sum of computed fractions, so it is compared to two decimals and not
    // exactly.
    expect(skip.rect.x + skip.rect.w).toBeCloseTo(189.56)
    // The action is stored both as an explicit marker and in the role. The text is empty, so the
    // button shows no words of its own.
    expect(skip.props).toEqual({ text: '', __smartTemplateAction: 'skip', __smartTemplateRole: 'toolbar-action-skip' })
    // Separators stand between slots, so the last rect has to be the one before the settings
    // action; a further one behind it would be found here instead.
    expect(toolbar.children?.findLast(({ type }) => type === 'rect')?.name).toBe('设置分隔线')
  })

  // Each row gives the look, the mode, the canvas, the cancel button's hidden flag and the x of
  // the confirm button. In the spring-book look an alert hides cancel and moves confirm from 870
  // to 635. The dark look ignores the mode: cancel stays visible and confirm keeps the 1110 of the
  // stored table above.
  test.each([
    ['spring-book', 'alert', { w: 1672, h: 941 }, true, 635],
    ['spring-book', 'confirm', { w: 1672, h: 941 }, undefined, 870],
    ['dark', 'alert', { w: 1464, h: 657 }, undefined, 1110],
  ] as const)('a %s %s', (appearance, messageMode, size, cancelHidden, confirmX) => {
    const message = createVisualUISubTemplateContainer('message-box', 'message-content', appearance, { messageMode })
    expect(message.rect).toMatchObject(size)
    // A visible button has no hidden key at all, so undefined is expected here and false would
    // fail.
    expect(childWithRole(message, 'message-cancel').hidden).toBe(cancelHidden)
    expect(childWithRole(message, 'message-confirm').rect.x).toBe(confirmX)
  })
})

// The text on an active tab follows the accent: dark on the palette's light #d4a574 and white on
// the dark #202040. A CSS variable has no colour that can be measured, so the look's preferred
// text is kept. An accent of blanks counts as none.
test.each([
  ['a blank accent is the palette’s', 'dark', '  ', { style: { color: '#101014' }, props: { activeFill: '#d4a574' } }],
  [
    'text turns light on a dark accent',
    'dark',
    '#202040',
    { style: { color: '#ffffff' }, props: { activeFill: '#202040' } },
  ],
  ['muted text that is too pale turns black', 'spring-book', undefined, { props: { inactiveColor: '#000000' } }],
  ['an accent that can’t be measured keeps the preferred text', 'light', 'var(--x)', { style: { color: '#ffffff' } }],
] as const)('character tabs: %s', (_, appearance, accentColor, expected) => {
  const tabs = cgCharacterTabsAppearance(appearance, { accentColor })
  expect(tabs).toMatchObject(expected)
  // The props also keep a record of the generated look. What it holds must agree with the tabs'
  // actual style and props, so a colour that is adjusted in one place has to be adjusted in the
  // other as well.
  expect(tabs).toMatchObject(tabs.props.__cgCharacterTabsThemeBase)
})
