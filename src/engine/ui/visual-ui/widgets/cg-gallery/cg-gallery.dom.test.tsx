/*
 * Checks the behaviour of the CG gallery in the DOM: its cells, its character tabs and the opened
 * picture. openGallery mounts a gallery over three entries held in a variable and adds helpers
 * that read cards, titles and the overlay afresh on each call. Tests act through clicks, keys and
 * variables, and React is flushed before they look at the result. One test mounts the renderer by
 * itself to supply its own escape stack.
 */
import { createFakeVisualUIServices } from '@engine/testing/fakes/fake-visual-ui-services'
import { mount } from '@engine/testing/rigs/mount'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import type { VisualUIProps } from '@engine/types/visual-ui'
import { EscapeStack, EscapeStackContext } from '@engine/ui/use-escape-handler'
import { flushSync } from 'react-dom'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { VisualUIRenderer } from '../../renderer/renderer'
import { CG_CHARACTER_FILTER_VARIABLE } from './use-character-filter'

const SHARED = 'qev.internal.default-shell.unlockedShared'
/**
 * One entry for each case: a character with a single cover, another with an album of three
 * pictures, and an entry without characters, which falls under 其他.
 */
const ENTRIES = [
  { entryId: 'station', title: '车站', coverImage: 'station.png', characters: ['小雨'] },
  { entryId: 'album', title: '图集', images: ['1.png', '2.png', '3.png'], characters: ['阿明'] },
  { entryId: 'cliff', title: '悬崖', coverImage: 'cliff.png' },
]

type PageOptions = Parameters<typeof mountTestPage>[1]

function openGallery(props: VisualUIProps = {}, options: PageOptions = {}) {
  // A test can replace the three entries by giving its own list under the same name.
  const variables = { [SHARED]: ENTRIES, ...options.variables }
  const page = mountTestPage([element('cg', 'cg-gallery', { props })], { ...options, variables })
  const card = (title: string) => {
    const found = cards().find(({ textContent }) => textContent?.includes(title))
    if (!found) throw new Error(`No card ${title}`)
    return found
  }
  const cards = () => [...page.container.querySelectorAll<HTMLButtonElement>('button.vui-cg-card')]
  const tab = (label: string) =>
    [...page.container.querySelectorAll<HTMLElement>('[role="tab"]')].find(({ textContent }) => textContent === label)
  return {
    ...page,
    cards,
    card,
    // The built-in look prints a number such as IMG-001 before the title, which is cut off here.
    // An empty place gives an empty string.
    titles: () => cards().map(({ textContent }) => textContent?.replace(/^IMG-\d+/, '')),
    choose: (label: string) => page.act(() => tab(label)?.click()),
    opened: () => page.container.querySelector<HTMLElement>('[data-visual-ui-cg-detail-overlay]'),
    shownPicture: () => page.container.querySelector<HTMLElement>('[data-cg-index]')?.dataset.cgIndex,
  }
}

/**
 * Goes to the focused element by default, as a real key would. It bubbles, so a test can tell
 * whether the gallery stopped it.
 */
function press(key: string, target: EventTarget = document.activeElement ?? document.body): KeyboardEvent {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
  // Applies the state changes of React before returning, so the caller can read the DOM at once.
  flushSync(() => target.dispatchEvent(event))
  return event
}

describe('cells', () => {
  test('without an entry there is only the empty text', () => {
    const { container, cards } = openGallery({}, { variables: { [SHARED]: [] } })
    expect(cards()).toEqual([])
    expect(container.textContent).toContain('尚未回收任何影像档案')
  })

  test('missing ones are locked or empty places, and cannot be pressed', () => {
    // Three entries leave one empty place to reach the minimum of 4, and two locked cells then
    // bring the total to 6.
    const { cards, titles, click, opened } = openGallery({ minimumItems: 4, totalItems: 6 })
    expect(titles()).toEqual(['车站', '图集', '悬崖', '', '???', '???'])
    expect(cards().map(({ disabled }) => disabled)).toEqual([false, false, false, true, true, true])
    for (const cell of cards().slice(3)) click(cell)
    expect(opened()).toBeNull()
  })

  test('a configured order makes slots of entries that are still locked', () => {
    // secret has no unlocked entry, so its slot shows as locked. Entries that the order leaves out
    // follow in their own sequence.
    const order = [{ entryId: 'cliff' }, { entryId: 'secret' }]
    const { titles } = openGallery({}, { services: { useGalleryOrder: () => order } })
    expect(titles()).toEqual(['悬崖', '???', '车站', '图集'])
  })
})

describe('character tabs', () => {
  test('narrow the gallery, go back to its first page and close the picture', () => {
    // One card to a page makes three pages, and 图集 is on the second. Had the page been kept, 全部
    // would show it again instead of 车站.
    const { titles, choose, click, card, find, opened } = openGallery({ cols: 1, rows: 1 })
    click(find('button[aria-label="下一页"]'))
    click(card('图集'))
    expect(opened()).not.toBeNull()
    choose('其他')
    expect([titles(), opened()]).toEqual([['悬崖'], null])
    choose('全部')
    expect(titles()).toEqual(['车站'])
  })

  test('are shared by all galleries through a variable, and keep the focus where nothing is left', () => {
    const { titles, host, setVariable, choose, find } = openGallery({ characters: ['小雨', '无人'] })
    choose('小雨')
    expect(host.getVariable(CG_CHARACTER_FILTER_VARIABLE)).toBe('小雨')
    // The arrow key must land on 无人, which no entry has. The tab keeps the focus although the grid
    // is now empty.
    find('[role="tab"][aria-selected="true"]').focus()
    press('ArrowRight')
    expect([titles(), document.activeElement?.textContent]).toEqual([[], '无人'])
    // An empty choice filters nothing, so all three entries return.
    setVariable(CG_CHARACTER_FILTER_VARIABLE, '')
    expect(titles()).toHaveLength(3)
  })

  test.each([
    ['hides its tabs', { showCharacterTabs: false }],
    ['has tabs for others', { characters: ['阿明'], showOtherCharacters: false }],
  ])('are not needed for the shared choice to narrow a gallery that %s', (_, props) => {
    // The shared variable names 小雨, for whom neither gallery offers a tab. It narrows them all the
    // same, and no tab counts as selected.
    const { titles, container } = openGallery(props, { variables: { [CG_CHARACTER_FILTER_VARIABLE]: '小雨' } })
    expect(titles()).toEqual(['车站'])
    expect(container.querySelector('[role="tab"][aria-selected="true"]')).toBeNull()
  })

  test('change only their own gallery in the editor', () => {
    const { titles, host, choose } = openGallery({}, { services: { mode: 'editor' } })
    choose('小雨')
    // The variable stays unset, so a choice made while editing does not reach the other galleries.
    expect(host.getVariable(CG_CHARACTER_FILTER_VARIABLE)).toBeUndefined()
    expect(titles()).toHaveLength(3)
  })
})

describe('the opened picture', () => {
  test('takes the focus, keeps the keys from the card behind, and gives the focus back', () => {
    const { card, click, opened, frame } = openGallery()
    const opener = card('图集')
    // Focused by hand, because click() does not move the focus, and the card must have it to get
    // it back later.
    opener.focus()
    click(opener)
    expect(document.activeElement).toBe(opened())
    // The page behind is inert while the picture is open. An inert element cannot take the focus,
    // so this has to be lifted before the card gets it back.
    expect(frame('cg').closest('[inert]')).not.toBeNull()
    press('Escape')
    expect(opened()).toBeNull()
    expect(document.activeElement).toBe(opener)
    expect(frame('cg').closest('[inert]')).toBeNull()
  })

  test('turns by arrow keys, which reach nobody else', () => {
    const { card, click, container } = openGallery()
    click(card('图集'))
    const heard = vi.fn()
    // Sits at the top of the document, where a key arrives unless the overlay stops it.
    document.addEventListener('keydown', heard)
    onTestFinished(() => document.removeEventListener('keydown', heard))
    const index = () => container.querySelector<HTMLElement>('.vui-cg-detail [data-cg-index]')?.dataset.cgIndex
    // The album has pictures 0 to 2 and opens at 0. Left wraps round to 2, right wraps back to 0,
    // and another right gives 1. press returns its event, which is truthy, so each item yields the
    // index after that key.
    expect([press('ArrowLeft') && index(), press('ArrowRight') && index(), press('ArrowRight') && index()]).toEqual([
      '2',
      '0',
      '1',
    ])
    expect(heard).not.toHaveBeenCalled()
  })

  test('is closed by the Escape that its modal hears first, and the next one is the modal’s', () => {
    const stack = new EscapeStack()
    const { services } = createFakeVisualUIServices({ variables: { [SHARED]: ENTRIES } })
    const rect = { x: 0, y: 0, w: 400, h: 200 }
    const document = {
      version: 2,
      canvas: { width: 400, height: 200 },
      elements: [{ id: 'cg', type: 'cg-gallery', rect }],
    }
    const { find, host } = mount(
      <EscapeStackContext value={stack}>
        <VisualUIRenderer document={document} services={services} fixedScale={1} />
      </EscapeStackContext>,
    )
    flushSync(() => find('button.vui-cg-card').click())
    expect(host.querySelector('[role="dialog"]')).not.toBeNull()
    // The first call closes the picture and reports the Escape as handled. The second finds no
    // handler and returns false, which leaves the key to the modal.
    expect(flushSync(() => stack.handle())).toBe(true)
    expect(host.querySelector('[role="dialog"]')).toBeNull()
    expect(stack.handle()).toBe(false)
  })

  test('is closed by the pointer with its sound, and a right click leaves the screen open', () => {
    const { card, click, opened, find, host } = openGallery({ clickSound: ' tick.ogg ' })
    click(card('车站'))
    // Drops the sound of the opening click, so that only the one from closing is counted.
    host.playSound.mockClear()
    click(find('[aria-label="关闭大图"]'))
    expect(opened()).toBeNull()
    // The spaces around the configured name are trimmed, and the second argument carries the id of
    // the element and the sound.
    expect(host.playSound.mock.calls).toEqual([['tick.ogg', 'visual-ui-cg-gallery-click:cg:tick.ogg']])

    click(card('车站'))
    const raiseMenu = (pointerType: string) => {
      const menu = new PointerEvent('contextmenu', { bubbles: true, cancelable: true, pointerType })
      flushSync(() => opened()?.dispatchEvent(menu))
      return [opened() !== null, menu.defaultPrevented]
    }
    // A long press on a touch screen also raises contextmenu and must not close the picture; a
    // right click must. The browser's menu is prevented in both cases. Touch comes first, as the
    // mouse closes the overlay.
    expect([raiseMenu('touch'), raiseMenu('mouse')]).toEqual([
      [true, true],
      [false, true],
    ])
    expect(host.closeSelf).not.toHaveBeenCalled()
  })

  test('stays usable when its card leaves the page of the gallery', () => {
    const { card, cards, click, opened, setVariable } = openGallery({ cols: 1, rows: 1 })
    click(card('车站'))
    // The new entry takes the single place on the first page and pushes 车站 off it. The second
    // change arrives when the card that opened the picture is already gone.
    for (const title of ['新', '更新']) setVariable(SHARED, [{ entryId: 'new', title }, ...ENTRIES])
    expect(cards().map(({ textContent }) => textContent)).not.toContain('车站')
    expect(opened()?.closest('[inert]')).toBeNull()
    press('Escape')
    // Closing must also lift inert when there is no card left to give the focus back to.
    expect([opened(), document.querySelector('[inert]')]).toEqual([null, null])
  })

  test('leaves over its own time, in which nothing more happens', () => {
    // Set before the gallery mounts, so that its timers run on the fake clock from the start.
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const { card, click, opened, act } = openGallery({ detailTransitionMs: 300 })
    click(card('图集'))
    press('Escape')
    act(() => vi.advanceTimersByTime(200))
    // Pressed 200 ms into the exit. It must not start the 300 ms anew, so the picture is gone
    // after another 100 ms rather than 300.
    press('Escape')
    expect(opened()?.dataset.motion).toBe('exit')
    act(() => vi.advanceTimersByTime(100))
    expect(opened()).toBeNull()
  })

  test.each([
    ['a frame', { detailImageWidth: 70 }, '[data-visual-ui-cg-detail-frame]'],
    ['the template', {}, '[data-visual-ui-template-action]'],
  ])('in %s, a click on an album shows its next picture', (_, props, selector) => {
    // Setting detailImageWidth brings up the frame, and without it the template is used. Either
    // way the click leads from picture 0 to 1.
    const { card, click, container, find } = openGallery(props)
    click(card('图集'))
    click(find(`.vui-cg-detail ${selector}[aria-label="下一张 CG"]`))
    expect(container.querySelector<HTMLElement>('.vui-cg-detail [data-cg-index]')?.dataset.cgIndex).toBe('1')
  })
})

test('a gallery in a tab that is not shown loads the small pictures of its first page', async () => {
  const resolveGalleryThumbnailUrl = vi.fn((path: string) => `small/${path}`)
  const entries = ['a', 'b', 'c'].map((entryId) => ({ entryId, coverImage: `${entryId}.png` }))
  mountTestPage(
    [
      element('tabs', 'tabs', { props: { tabs: ['一', '二'] } }),
      element('cg', 'cg-gallery', { tab: { of: 'tabs', index: 1 }, props: { cols: 2, rows: 1 } }),
    ],
    { variables: { [SHARED]: entries }, services: { resolveGalleryThumbnailUrl } },
  )
  // One page holds 2 × 1 cards, so c.png must not be asked for. The exact list of calls also shows
  // that a and b are resolved just once.
  await expect.poll(() => resolveGalleryThumbnailUrl.mock.calls).toEqual([['a.png'], ['b.png']])
})
