/*
 * Puts stored spring-book pages through the document parser and checks which warnings come back
 * and what the elements look like afterwards. Each page is turned into JSON first, so undefined
 * fields vanish as they would in a saved file. The fixtures rebuild older title menus and save
 * cards, and near misses that differ in one trait must stay as they were. In the menu and card
 * upgrades the result is parsed a second time, which must give no warnings and the same document.
 */
import { templateElement } from '@engine/testing/fixtures/templates'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { parseVisualUIDocument } from '../../../document/parse-document'
import { applyElementPatches } from '../elements'
import { springBookEmptySaveSlotTemplate, springBookSaveSlotTemplate } from '../save-slots'
import { titleMenuPatches } from '../title-menu'
import { createInterimCombinedSpringBookSaveSlotTemplate, createLegacySpringBookSaveSlotTemplate } from './save-slots'

const FOLDER = 'ui/presets/spring-book'
/**
 * Compared word for word with the parser's output, so a change of wording there has to be repeated
 * here.
 */
const WARNINGS = {
  menu: '旧版春日书简标题菜单已升级为原型交互分组',
  cursor: '旧版春日书简标题菜单已移除手型光标',
  split: '旧版春日书简存档模板已拆分为已有存档与空存档模板',
  playTime: '旧版春日书简已有存档模板已补充游戏时长',
}

/**
 * The default fields mark the page as spring-book's. Passing an empty object removes that mark,
 * and with it the upgrades.
 */
const open = (elements: VisualUIElement[], fields: Partial<VisualUIDocument> = { stylePreset: 'spring-book' }) =>
  parseVisualUIDocument(JSON.stringify({ version: 2, canvas: { width: 1920, height: 1080 }, ...fields, elements }))

const find = (elements: readonly VisualUIElement[] | undefined, id: string) => elements?.find((el) => el.id === id)

/**
 * Carries just the traits by which the button menu is recognised: place, text and two pieces of
 * CSS. The red after the shadow offsets shows that the rest of that rule is not compared.
 */
const buttonEntry = (id: string, y: number) =>
  templateElement('button', {
    id,
    rect: { x: 185, y, w: 400, h: 64 },
    props: { text: '开始游戏' },
    style: { customCss: '&:hover { transform: translateX(9px); box-shadow: inset 0 -2px 0 red; }' },
    events: { onClick: { type: 'system.newGame' } },
  })
const BUTTON_MENU = [buttonEntry('menu-start', 520), buttonEntry('spring-book-menu-continue', 584)]

/**
 * The children's ids must be the entry's id plus index and label, in this order, or the group is
 * not taken for an old entry.
 */
const groupEntry = (id: string, y: number) =>
  templateElement('group', {
    id,
    rect: { x: 132, y, w: 440, h: 64 },
    style: {
      customCss:
        '&:active { filter: saturate(1.08); transform: translateX(14px) scale(.985); } &:hover > div > div:nth-child(2) > div > div { color: red; }',
    },
    events: { onClick: { type: 'system.newGame' } },
    children: ['index', 'label'].map((part) => templateElement('text', { id: `${id}-${part}` })),
  })
/**
 * The two menus treat these marks in opposite ways: old groups need both, while old buttons must
 * not have the line.
 */
const MARKS = ['spring-book-selected-line', 'spring-book-selected-petal'].map((id) => templateElement('rect', { id }))
const GROUP_MENU = [groupEntry('menu-start', 520), groupEntry('spring-book-menu-continue', 584), ...MARKS]

test.each([
  ['buttons', BUTTON_MENU, { stylePreset: 'spring-book' }],
  ['groups without a selection', GROUP_MENU, { themePreset: 'spring-book' }],
] as const)('a stored title menu of %s gets the current entries', (_, elements, fields) => {
  const { document, warnings } = open([...elements], fields)
  expect(warnings).toEqual([WARNINGS.menu])
  // Two stored buttons, or two groups and two marks, come down to one element, so the second entry
  // and the marks must be gone.
  expect(document.elements).toHaveLength(1)
  expect(document.elements[0]).toMatchObject({
    type: 'group',
    props: { pressSelectionGroup: 'spring-book-title-menu', pressSelected: true },
    events: { onClick: { type: 'system.newGame' } },
  })
  // A second parse must find nothing left to upgrade; otherwise a page would change and warn again
  // each time it is opened.
  expect(open(document.elements, fields)).toMatchObject({ warnings: [], document })
})

// Each row breaks one condition: the design, the absence of a selected line beside buttons, or the
// presence of both marks beside groups.
test.each([
  ['another design', BUTTON_MENU, { themePreset: 'literary' }],
  ['a selection mark of its own', [...BUTTON_MENU, ...MARKS.slice(0, 1)], { stylePreset: 'spring-book' }],
  ['groups without their marks', GROUP_MENU.slice(0, 2), { stylePreset: 'spring-book' }],
] as const)('a title menu with %s stays as stored', (_, elements, fields) => {
  const { document, warnings } = open([...elements], fields)
  expect(warnings).toEqual([])
  expect(document.elements).toMatchObject(elements)
})

// In the first row the undefined schema is lost in JSON, so the parser falls back to 1. The second
// has an old schema but a feedback time that is not the generated one. The third keeps the current
// schema, which alone is enough to protect its cursor.
test.each([
  ['the first pointer of a generated entry', { __springBookTitleMenuSchema: undefined }, true],
  ['no pointer of an entry with other feedback', { __springBookTitleMenuSchema: 1, pressFeedbackMs: 300 }, false],
  ['no pointer of a current entry', {}, false],
])('the parser replaces %s', (_, props, isReplaced) => {
  const [current] = applyElementPatches([templateElement('group', { id: 'menu-load' })], titleMenuPatches(FOLDER))
  // Puts two pointer declarations where one default stood. The odd capitals and spaces test the
  // loose matching, and the second must survive, since a single replacement is expected.
  const css = String(current?.style?.customCss).replace('cursor: default;', 'Cursor : pointer ; cursor: pointer;')
  const { document, warnings } = open([
    { ...templateElement('group'), ...current, style: { customCss: css }, props: { ...current?.props, ...props } },
  ])
  expect(warnings).toEqual(isReplaced ? [WARNINGS.cursor] : [])
  expect(document.elements[0]?.style?.customCss).toBe(
    isReplaced ? css.replace('Cursor : pointer ;', 'cursor: default;') : css,
  )
})

const filled = springBookSaveSlotTemplate()
/**
 * Rebuilds the third form by hand, apart from the upgrade's own helper, so the two have to agree.
 */
const withoutPlayTime = { ...filled, children: filled.children?.filter(({ id }) => id !== 'spring-save-duration') }

// The last column is the number of cards expected afterwards: 2 when a combined card is split, 1
// when the play time is merely added.
test.each([
  ['serves all slots', createLegacySpringBookSaveSlotTemplate(), [WARNINGS.split], 2],
  ['joins both cards', createInterimCombinedSpringBookSaveSlotTemplate(FOLDER), [WARNINGS.split], 2],
  ['has no play time', withoutPlayTime, [WARNINGS.playTime], 1],
])('a stored save card that %s makes way for the current ones', (_, card, expectedWarnings, count) => {
  const own = templateElement('text', { id: 'own' })
  // An element on either side of the card shows that the replacement keeps its position and leaves
  // its neighbours.
  const page = (template: VisualUIElement) => [templateElement('save-grid', { children: [own, template, own] })]
  const { document, warnings } = open(page(card))
  expect(warnings).toEqual(expectedWarnings)
  const children = document.elements[0]?.children ?? []
  const current = [filled, springBookEmptySaveSlotTemplate(FOLDER)].slice(0, count)
  expect(children.map(({ id }) => id)).toEqual(['own', ...current.map(({ id }) => id), 'own'])
  expect(find(children, filled.id)?.children?.map(({ id }) => id)).toEqual(filled.children?.map(({ id }) => id))
  expect(open(document.elements)).toMatchObject({ warnings: [], document })

  // Hiding the parts counts as an edit, so the old card is then the author's and must not be
  // replaced.
  const edited = { ...card, children: card.children?.map((part) => ({ ...part, hidden: true as const })) }
  expect(open(page(edited)).warnings).toEqual([])
  expect(open(page(card), {}).warnings).toEqual([])
})
