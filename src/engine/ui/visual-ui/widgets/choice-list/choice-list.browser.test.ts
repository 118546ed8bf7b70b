/*
 * Checks in a real browser what depends on layout and computed styles: scrolling to the focused
 * option, margins for rings and shadows, the CSS of a template layer and the fitting of long
 * texts. Each test mounts a small page, waits until the focus or the assets are ready where it
 * needs them, and then measures boxes. Measuring earlier could catch a page that is not settled.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { VISUAL_UI_CHOICE_TEMPLATE_SCHEMA } from '../../document/template-markers'

/**
 * Spreading the string gives seven options of one character each, from index 0 to 6.
 */
const choices = [...'一二三四五六七'].map((text, originalIndex) => ({ originalIndex, text, enabled: true }))
const services = { invocationProps: { choices } }
/**
 * The place is kept small so that seven options do not fit and the list has to scroll.
 */
const rect = { x: 0, y: 0, w: 300, h: 200 }

test.each([
  ['vertical', undefined],
  ['vertical', 'travel'],
  ['horizontal', 'travel'],
])(
  'the keys bring each of many options of a %s list into view, and a page of the theme %s shows where there are more',
  async (direction, themePreset) => {
    // As the pages of two themes have it.
    const style = { customCss: '& [role="menu"] { overflow: visible !important; }' }
    // The custom CSS forces the overflow of the menu to visible, and the keys must bring the
    // options into view in spite of it.
    const list = element('list', 'choice-list', { rect, style, props: { direction } })
    const { root, find } = mountTestPage([list], { services, document: { themePreset } })
    // The list takes the focus by itself some time after mounting, and keys sent before that would
    // miss it.
    await expect.poll(() => document.activeElement).toBe(find('[data-choice-index="0"]'))
    // One measurement is enough, because scrolling moves the options and not the box of the menu.
    const menu = find('[role="menu"]').getBoundingClientRect()
    // Gives the label of the focused option if its whole box lies within the menu, and false if an
    // edge sticks out, so one comparison checks both the focus and the position.
    function visibleFocus() {
      const option = find('[role="menuitem"]:focus')
      const { top, bottom, left, right } = option.getBoundingClientRect()
      const isInside = top >= menu.top && bottom <= menu.bottom && left >= menu.left && right <= menu.right
      return isInside && option.ariaLabel
    }

    const signs = () => [...root.querySelectorAll<HTMLElement>('.vui-choice-more')].map((el) => el.dataset.choiceMore)
    // At the start there is more only towards the end, so a themed vertical list shows just
    // "vertical-end". Without a theme no sign is expected.
    expect([visibleFocus(), signs()]).toEqual(['一', themePreset ? [`${direction}-end`] : []])
    await userEvent.keyboard('{End}')
    expect(visibleFocus()).toBe('七')
    // The signs follow the scrolling with a delay, so they are polled, while the focused option
    // must be in view at once.
    await expect.poll(signs).toEqual(themePreset ? [`${direction}-start`] : [])
    await userEvent.keyboard('{Home}')
    expect(visibleFocus()).toBe('一')
  },
)

test('the arrow keys still move through the options after a press beside them', async () => {
  const { root, find } = mountTestPage([element('list', 'choice-list', { rect })], { services })
  await expect.poll(() => document.activeElement).toBe(find('[data-choice-index="0"]'))
  // The tab index lets a script focus the root, which takes the focus away from the options as a
  // press beside them does.
  root.tabIndex = -1
  root.focus()
  // The list still remembers option 0, so two presses lead over 1 to 2.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}')
  expect(document.activeElement).toBe(find('[data-choice-index="2"]'))
})

test('a layer takes the CSS of its template and the look of its state, and fades with the list', async () => {
  const customCss = 'border-left: 3px solid;'
  const style = { fill: 'rgb(0, 0, 255)', opacity: 50, backdropBlur: 4, borderWidth: 1, customCss }
  const { root, find, frame } = mountTestPage(
    [
      element('list', 'choice-list', { rect, props: { choiceTemplateSchema: VISUAL_UI_CHOICE_TEMPLATE_SCHEMA } }),
      element('item', 'choice-item', { style, props: { choiceListId: 'list', hoverFill: 'rgb(255, 0, 0)' } }),
    ],
    { services },
  )
  await expect.poll(() => root.dataset.visualUiAssets).toBe('ready')
  // A computed style is live, so the same object shows the later hover colour and opacity without
  // being read again.
  const surface = getComputedStyle(find('[data-choice-index="1"] .vui-choice-item-surface'))
  await userEvent.hover(find('[data-choice-index="1"]'))
  await expect.poll(() => surface.backgroundColor).toBe('rgb(255, 0, 0)')

  frame('list').style.setProperty('--vui-choice-presence', '0.5')
  root.style.setProperty('--vui-choice-page-presence', '0.5')
  // The opacities multiply: 0.5 of the style, 0.5 of the list and 0.5 of the page give 0.125. The
  // custom CSS changes the left border alone, so the top one keeps the 1 px of the style.
  expect([surface.opacity, surface.borderLeftWidth, surface.borderTopWidth]).toEqual(['0.125', '3px', '1px'])
})

test.each([
  ['vertical', 'left', 'right'],
  ['horizontal', 'top', 'bottom'],
] as const)('the %s list cuts off no focus ring and no shadow', (direction, start, end) => {
  const { find } = mountTestPage([element('list', 'choice-list', { rect, props: { direction } })], { services })
  const [menu, option] = ['[role="menu"]', '[data-choice-index="0"]'].map((part) => find(part).getBoundingClientRect())
  if (!menu || !option) throw new Error('No options')
  // A ring or a shadow is drawn outside the option's box, so it needs this room inside the menu,
  // which clips what lies beyond its edge.
  expect(option[start] - menu[start]).toBeGreaterThan(60)
  expect(menu[end] - option[end]).toBeGreaterThan(60)
})

test('an option that is longer than its place can be read to its end, and the others keep their size', async () => {
  const texts = ['去海边', '留在车站，等明天早上的第一班车，再把信读一遍']
  const props = { choiceListId: 'list' }
  const { root, find } = mountTestPage(
    [
      element('list', 'choice-list', { rect, props: { choiceTemplateSchema: VISUAL_UI_CHOICE_TEMPLATE_SCHEMA } }),
      element('item', 'choice-item', { rect: { x: 0, y: 0, w: 300, h: 50 }, props }),
      element('text', 'choice-text', { rect: { x: 0, y: 0, w: 300, h: 50 }, style: { fontSize: 24 }, props }),
    ],
    { services: { invocationProps: { choices: texts.map((text, i) => ({ originalIndex: i, text, enabled: true })) } } },
  )
  await expect.poll(() => root.dataset.visualUiAssets).toBe('ready')
  const layers = [0, 1].map((index) => find(`[data-choice-index="${index}"] .vui-choice-text`))
  const letters = document.createRange()
  // A range around the contents measures the letters themselves, which may run out of the box of
  // their layer.
  letters.selectNodeContents(layers[1] ?? root)
  const place = layers[1]?.getBoundingClientRect()
  // The box of a line is higher than its letters.
  expect(letters.getBoundingClientRect().bottom).toBeLessThan((place?.bottom ?? 0) + 8)
  // The short text keeps its 24 px while the long one is set smaller, so the size is fitted for
  // each option and not for the list.
  expect(layers.map((layer) => getComputedStyle(layer).fontSize === '24px')).toEqual([true, false])
})

test.each([
  ['without templates', {}],
  ['with templates', { choiceTemplateSchema: VISUAL_UI_CHOICE_TEMPLATE_SCHEMA }],
])('an option of a list %s grows when its text fits in no smaller size, and alone', async (_, listProps) => {
  // Six repeats make 132 characters, too many for a place of 300 by 50 px even in the smallest
  // size.
  const texts = ['去海边', '留在车站，等明天早上的第一班车，再把信读一遍'.repeat(6)]
  const place = { rect: { x: 0, y: 0, w: 300, h: 50 }, props: { choiceListId: 'list' } }
  const { root, find } = mountTestPage(
    [
      element('list', 'choice-list', { rect, props: { itemHeight: 50, ...listProps } }),
      element('item', 'choice-item', place),
      element('text', 'choice-text', { ...place, style: { fontSize: 24 } }),
    ],
    { services: { invocationProps: { choices: texts.map((text, i) => ({ originalIndex: i, text, enabled: true })) } } },
  )
  await expect.poll(() => root.dataset.visualUiAssets).toBe('ready')
  const [short, long] = [0, 1].map((index) => find(`[data-choice-index="${index}"]`))
  const letters = document.createRange()
  // The text sits in a different element with and without templates, and the selector finds
  // either.
  letters.selectNodeContents(find('[data-choice-index="1"] :is(.vui-choice-text, .vui-choice-label)'))
  // The short option stays at its item height of 50 px, which shows that its neighbour grew alone.
  expect(short?.offsetHeight).toBe(50)
  // The box of a line is higher than its letters.
  expect(letters.getBoundingClientRect().bottom).toBeLessThan((long?.getBoundingClientRect().bottom ?? 0) + 8)
})
