import { muteConsole } from '@engine/testing/probes/console'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '@engine/themes/data/theme-recipes'
import type { VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { use } from 'react'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { useEscapeHandler } from '../../use-escape-handler'
import { type VisualUITabsState, VisualUITabsStateContext } from '../contexts'

const when = (source: string, target: string) => ({ conditions: [{ source, target, operator: 'truthy' }] })
const onClick = (action: object) => ({ events: { onClick: action } })
const countUp = (target: string) => onClick({ type: 'value.increment', source: 'game', target, amount: 1 })

/** Services under which every text runs `hook`, as a widget would. */
const textsRun = (hook: (text: string) => void) => ({
  useResolvedText(text: string) {
    hook(text)
    return text
  },
})

function fire(target: Element, type: string, fields: object = {}): Event {
  const event = Object.assign(new Event(type, { bubbles: true, cancelable: true }), fields)
  target.dispatchEvent(event)
  return event
}

describe('what is shown', () => {
  test('conditions follow game variables and the state of the page, inside groups too', () => {
    const inner = element('inner', 'text', { props: { text: 'secret' }, visibleIf: when('game', 'key') })
    const page = mountTestPage(
      [
        element('toggle', 'button', onClick({ type: 'value.toggle', source: 'ui', target: 'open' })),
        element('panel', 'group', { visibleIf: when('ui', 'open'), children: [inner] }),
        element('hidden', 'rect', { hidden: true }),
      ],
      { document: { state: [{ id: 'open', type: 'bool', initialValue: false }] } },
    )
    expect(page.mountedIds()).toEqual(['toggle'])
    page.click(page.frame('toggle'))
    expect(page.frame('panel').textContent).toBe('')
    page.setVariable('key', 1)
    expect(page.frame('panel').textContent).toBe('secret')
    page.setVariable('key', 0)
    expect(page.frame('panel').textContent).toBe('')
  })

  test('an element shows in its tab, and always when its tab names no tabs element', () => {
    muteConsole('warn')
    let tabs: VisualUITabsState | undefined
    const page = mountTestPage(
      [
        element('tabs', 'tabs', { props: { activeIndex: 1 } }),
        element('first', 'rect', { tab: { of: 'tabs', index: 0 } }),
        element('second', 'rect', { tab: { of: 'tabs', index: 1 } }),
        element('stray', 'text', { tab: { of: 'first', index: 5 } }),
      ],
      { services: textsRun(() => (tabs = use(VisualUITabsStateContext))) },
    )
    expect(page.mountedIds()).toEqual(['tabs', 'second', 'stray'])
    page.act(() => tabs?.set('tabs', 0))
    expect(page.mountedIds()).toEqual(['tabs', 'first', 'stray'])
    void page.playExit()
    page.act(() => tabs?.set('tabs', 1))
    expect(page.mountedIds()).toEqual(['tabs', 'first', 'stray'])
  })

  test('only the first shown mask without a condition is drawn, beneath everything', () => {
    const mask = (id: string, opacity: unknown, fields = {}) =>
      element(id, 'background-mask', { style: { opacity }, ...fields })
    const { root, frame } = mountTestPage(
      [
        element('front', 'rect'),
        mask('conditional', 10, { visibleIf: when('game', 'on') }),
        mask('hidden', 20, { hidden: true }),
        mask('drawn', '40'),
        mask('second', 50),
      ],
      { variables: { on: true } },
    )
    const masks = [...root.querySelectorAll<HTMLElement>('[data-visual-ui-background-mask]')]
    expect(masks.map(({ style }) => style.opacity)).toEqual(['0.4'])
    expect(masks[0]?.compareDocumentPosition(frame('front'))).toBe(Node.DOCUMENT_POSITION_FOLLOWING)
  })

  test('a patch may hold a value that contains itself', () => {
    const page = mountTestPage([element('label', 'text', { props: { text: 'before' } })])
    const owner: Record<string, unknown> = {}
    owner.self = owner
    page.act(() => page.controller.patchElement('label', { props: { text: 'after', owner } }))
    expect(page.frame('label').textContent).toBe('after')
  })

  test('an unknown type draws nothing and is reported once', () => {
    const warn = muteConsole('warn')
    const page = mountTestPage([element('a', 'constructor'), element('b', 'constructor')])
    expect(page.frame('a', '.vui-css').childElementCount).toBe(0)
    expect(warn).toHaveBeenCalledExactlyOnceWith('[visual-ui] 未知元素类型 "constructor",已跳过渲染')
  })

  test('a text follows its variables and the grid mode, and is never markup', () => {
    const props = { text: 'other', textByGridMode: { load: '<b>{{coins}}</b> {{unset}}' } }
    const page = mountTestPage([element('text', 'text', { props }), element('add', 'button', countUp('coins'))], {
      variables: { coins: 1 },
    })
    page.click(page.frame('add'))
    expect(page.frame('text').textContent).toBe('<b>2</b> {{unset}}')
  })

  describe('the tabs of a save page', () => {
    const tab = (slot: string, props: VisualUIProps, color: string) =>
      element(slot, 'button', {
        props: { text: slot, ...props },
        style: { color },
        events: { onClick: { type: 'system.openSlot', slot } },
      })
    const savePage = (markedTab: 'save' | 'load' | undefined) => [
      element('save-grid', 'save-grid'),
      tab('save', { pressSelectionGroup: 'mode', pressSelected: markedTab === 'save' }, '#010101'),
      tab('load', { pressSelectionGroup: 'mode', pressSelected: markedTab === 'load' }, '#020202'),
      element('hint', 'text', { props: { text: '★ 点击存档位读取' } }),
    ]

    test.each([
      ['save', 'save', ['#010101', '#020202'], { themePreset: 'campus-notes' }],
      ['save', 'load', ['#020202', '#010101'], { themePreset: 'campus-notes' }],
      [undefined, 'load', ['#010101', '#020202'], { themePreset: 'campus-notes' }],
      [undefined, 'save', ['#020202', '#010101'], { themePreset: 'campus-notes' }],
      [undefined, 'save', ['#020202', '#010101'], { stylePreset: 'spring-book' }],
    ] as const)(
      'stored with the mark on %s and open to %s, the open one is marked',
      (marked, gridMode, colors, document) => {
        const page = mountTestPage(savePage(marked), { services: { gridMode }, document })
        const isMarked = (id: string) => page.frame(id, '.vui-css').dataset.visualUiSelected === 'true'
        expect([isMarked('save'), isMarked('load')]).toEqual([gridMode === 'save', gridMode === 'load'])
        const colorOf = (id: string) => page.frame(id, '.vui-css').style.getPropertyValue('--vui-box-color')
        expect([colorOf('save'), colorOf('load')]).toEqual(colors)
        expect(page.frame('hint').textContent).toBe(gridMode === 'save' ? '★ 点击存档位保存' : '★ 点击存档位读取')
      },
    )

    test('over the title, where there is no game to save, leave out the one for saving', () => {
      const page = mountTestPage(savePage('save'), { services: { invocationProps: { source: 'title' } } })
      expect(page.mountedIds()).toEqual(['save-grid', 'load', 'hint'])
    })
  })

  test.each([
    [{ themePreset: 'sharp', stylePreset: 'dark' }, 'light', true],
    [{ themePreset: 'sharp', elements: [element('menu-start', 'button')] }, 'light', false],
    [{ themePreset: 'classic', stylePreset: 'light' }, undefined, false],
    [{ stylePreset: 'spring-book', stylePresetEffects: { suppressShadows: false } }, 'spring-book', false],
  ])('%j has the preset %s', (document, preset, suppressesShadows) => {
    const { root } = mountTestPage([], { document })
    expect(root.dataset.visualUiStylePreset).toBe(preset)
    expect(root.querySelector('[data-visual-ui-light-shadow-suppression]') !== null).toBe(suppressesShadows)
  })

  const { textMuted } = PERSONALIZATION_SHELL_THEME_RECIPES['scene-vivid'].palette
  const { text: ink } = PERSONALIZATION_SHELL_THEME_RECIPES.sharp.palette
  test.each<[string, VisualUIStyle, boolean]>([
    ['as the theme has it', { color: textMuted }, true],
    ['recoloured by its author', { color: '#010203' }, false],
    ['given a shadow by its author', { color: textMuted, textShadows: [{ blur: 9, color: '#010203' }] }, false],
  ])('the way back over the scene, %s', (_, style, hasHalo) => {
    const page = mountTestPage([element('close-btn', 'button', { props: { text: '返回' }, style })], {
      document: { themePreset: 'scene-vivid' },
    })
    const text = page.frame('close-btn', '[data-visual-ui-text-paint]')
    expect(getComputedStyle(text).textShadow.includes('16px')).toBe(hasHalo)
  })

  test.each<[string, VisualUIStyle, boolean]>([
    ["in the theme's ink", { color: ink }, true],
    ['in translucent ink', { color: `${ink}80`, textShadows: [] }, true],
    ['in another colour', { color: '#010203' }, false],
    ['with a shadow', { color: ink, textShadows: [{ blur: 9, color: '#010203' }] }, false],
    ['with a gradient', { color: ink, textFill: { type: 'linear-gradient', stops: [{}, {}] } }, false],
  ])('a text %s on the title of a light theme', (_, style, hasHalo) => {
    const text = element('credits', 'text', { props: { text: '海边工作室' }, style })
    for (const title of [element('menu-start', 'button'), element('other', 'button')]) {
      const page = mountTestPage([title, element('group', 'group', { children: [text] })], {
        document: { themePreset: 'sharp' },
      })
      const shadow = getComputedStyle(page.frame('group', '[data-visual-ui-text-paint]')).textShadow
      expect(shadow.includes('16px')).toBe(hasHalo && title.id === 'menu-start')
    }
  })
})

test('a change renders only the elements that it concerns', () => {
  const rendered: string[] = []
  const text = (id: string, fields = {}) => element(id, 'text', { props: { text: id }, ...fields })
  const page = mountTestPage([text('plain'), text('patched'), text('conditional', { visibleIf: when('game', 'on') })], {
    services: textsRun((id) => rendered.push(id)),
  })
  const rendersOf = (change: () => void) => {
    rendered.length = 0
    page.act(change)
    return rendered
  }
  expect(rendersOf(() => page.host.setVariable('playTime', 1))).toEqual([])
  expect(rendersOf(() => page.host.setVariable('on', 1))).toEqual(['conditional'])
  expect(rendersOf(() => page.host.setVariable('on', 2))).toEqual([])
  expect(rendersOf(() => page.controller.patchElement('patched', { style: { color: 'red' } }))).toEqual(['patched'])
})

describe('clicks and sounds', () => {
  test('a click sounds, runs its action and then tells the subscribers', () => {
    const page = mountTestPage([element('go', 'button', { props: { clickSound: ' a.ogg ' }, ...countUp('n') })])
    const seen: unknown[] = []
    page.act(() => page.controller.onClick('go', () => seen.push(page.host.getVariable('n'))))
    page.click(page.frame('go'))
    expect(page.host.playSound).toHaveBeenCalledExactlyOnceWith('a.ogg', 'visual-ui-button-click:go:a.ogg')
    expect(seen).toEqual([1])
  })

  test('a click that closes the page still reaches its subscribers', () => {
    const page = mountTestPage([element('ok', 'button', onClick({ type: 'ui.close' }))])
    page.host.closeSelf.mockImplementation(async () => page.controller.beginClosing())
    const heard = vi.fn()
    page.act(() => page.controller.onClick('ok', heard))
    page.click(page.frame('ok'))
    expect(heard).toHaveBeenCalledOnce()
  })

  test("a group's child takes a click for itself, also when a script subscribes later", () => {
    const children = [element('child', 'text', { props: { text: 'child' } })]
    const page = mountTestPage([element('group', 'group', { children, ...countUp('group') })])
    const heard = vi.fn()
    page.click(page.frame('group', 'span'))
    page.act(() => page.controller.onClick('child', heard))
    page.click(page.frame('group', 'span'))
    expect([page.host.getVariable('group'), heard.mock.calls.length]).toEqual([1, 1])
  })

  test.each([
    ['a mouse', { pointerType: 'mouse', buttons: 0 }, 1],
    ['a finger', { pointerType: 'touch', buttons: 0 }, 0],
    ['a drag', { pointerType: 'mouse', buttons: 1 }, 0],
  ])('%s over a button plays its hover sound only when it hovers', (_, pointer, times) => {
    const page = mountTestPage([element('go', 'button', { props: { hoverSound: 'h.ogg' } })])
    fire(page.frame('go'), 'pointerover', pointer)
    expect(page.host.playSound).toHaveBeenCalledTimes(times)
  })

  test('a widget sounds only on its marked parts, once for each visit, and a failing sound is only a warning', async () => {
    const warn = muteConsole('warn')
    const page = mountTestPage([element('s', 'slider', { props: { hoverSound: 'h.ogg', clickSound: 'c.ogg' } })])
    page.host.playSound.mockRejectedValue(new Error('no such file'))
    const [value, track, thumb] = ['span', '[data-visual-ui-slider-track]', '[data-visual-ui-slider-thumb]'].map(
      page.find,
    )
    if (!value || !track || !thumb) throw new Error('The slider lacks a part')
    fire(value, 'pointerover')
    value.click()
    fire(track, 'pointerover', { relatedTarget: value })
    fire(thumb, 'pointerover', { relatedTarget: track })
    thumb.click()
    await expect
      .poll(() => warn.mock.calls.map(([message]) => message))
      .toEqual(['[visual-ui] slider 悬停音效 "h.ogg" 播放失败', '[visual-ui] slider 点击音效 "c.ogg" 播放失败'])
  })

  test('a press selects its member and acts after its delay; a second press replaces it; closing ends all that', () => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const member = (id: string, props = {}) =>
      element(id, 'button', {
        props: { pressSelectionGroup: 'menu', pressFeedbackMs: 100, activationDelayMs: 200, ...props },
        ...countUp(id),
      })
    const page = mountTestPage([
      member('a', { pressSelectionOnPointerEnter: true }),
      member('b', { pressSelected: true }),
    ])
    const marked = (mark: string) =>
      ['a', 'b'].filter((id) => page.frame(id, '.vui-css').hasAttribute(`data-visual-ui-${mark}`))
    const wait = (ms: number) => page.act(() => vi.advanceTimersByTime(ms))
    expect(marked('selected')).toEqual(['b'])

    page.click(page.frame('a'))
    expect([marked('selected'), marked('pressed')]).toEqual([['a'], ['a']])
    wait(150)
    expect(marked('pressed')).toEqual([])
    page.click(page.frame('b'))
    wait(200)
    page.click(page.frame('a'))
    void page.playExit()
    page.click(page.frame('b'))
    wait(200)
    expect([page.host.getVariable('a'), page.host.getVariable('b'), marked('selected')]).toEqual([undefined, 1, ['a']])
  })
})

describe('the pointer and closing', () => {
  const HUD = { document: { container: { pointerEventsPassthrough: true } } }
  const CHOICE = { services: { invocationProps: { choices: [] } } }
  const LAYER = { renderer: { rootPointerEventsPassthrough: true } }

  test.each([
    ['a screen', {}, ['auto', '', '', 'none']],
    ['a heads-up display', HUD, ['none', 'auto', 'auto', 'none']],
    ['a choice', CHOICE, ['none', 'auto', 'auto', 'none']],
    ['a layer over the dialogue', LAYER, ['none', 'none', 'auto', 'none']],
  ])('on %s, the root, a picture, a group with a button and tabs take the pointer or not', (_, options, expected) => {
    muteConsole('warn')
    const { root, frame } = mountTestPage(
      [
        element('art', 'rect'),
        element('menu', 'group', { children: [element('go', 'button')] }),
        element('tabs', 'tabs'),
      ],
      options,
    )
    expect([root, frame('art'), frame('menu'), frame('tabs')].map(({ style }) => style.pointerEvents)).toEqual(expected)
  })

  test('an invisible panel on the page of a tab leaves the pointer to the tabs, unless it answers to it', () => {
    const panel = (id: string, style: VisualUIStyle, more = {}) =>
      element(id, 'rect', { tab: { of: 'tabs', index: 0 }, style, ...more })
    const { frame } = mountTestPage([
      element('tabs', 'tabs'),
      panel('empty', { fill: 'transparent' }),
      panel('painted', { fill: '#102030' }),
      panel('framed', { fill: 'transparent', borderWidth: 1 }),
      panel('lit', { fill: 'transparent', customCss: '&:hover { background: red; }' }),
      panel('pressed', { fill: 'transparent' }, { events: { onClick: { type: 'ui.close' } } }),
    ])
    const ids = ['empty', 'painted', 'framed', 'lit', 'pressed']
    expect(ids.filter((id) => frame(id).style.pointerEvents === 'none')).toEqual(['empty'])
  })

  test.each([
    ['a screen', {}, 2, true],
    ['a screen that must stay', { renderer: { closeOnContextMenu: false } }, 0, true],
    ['a choice', CHOICE, 0, true],
    ['a heads-up display', HUD, 0, false],
    ['a layer over the dialogue', LAYER, 0, false],
  ])('Escape and the context menu on %s', (_, options, closings, suppressesMenu) => {
    const { frame, host } = mountTestPage([element('art', 'rect')], options)
    fire(frame('art'), 'keydown', { key: 'Escape', repeat: true })
    fire(frame('art'), 'keydown', { key: 'Escape' })
    expect(fire(frame('art'), 'contextmenu').defaultPrevented).toBe(suppressesMenu)
    expect(host.closeSelf).toHaveBeenCalledTimes(closings)
  })

  test('a finger that rests, which raises the context menu on a phone, does not close a screen', () => {
    const { frame, host } = mountTestPage([element('art', 'rect')])
    const longPress = { bubbles: true, cancelable: true, pointerType: 'touch' }
    const menu = new PointerEvent('contextmenu', longPress)
    frame('art').dispatchEvent(menu)
    expect(menu.defaultPrevented).toBe(true)
    expect(host.closeSelf).not.toHaveBeenCalled()
  })

  test('an open list gets Escape before the page does', async () => {
    const closeList = vi.fn().mockReturnValueOnce(true).mockReturnValue(false)
    const { frame, host } = mountTestPage([element('list', 'text')], {
      services: textsRun(() => useEscapeHandler(closeList)),
    })
    fire(frame('list'), 'keydown', { key: 'Escape' })
    expect(host.closeSelf).not.toHaveBeenCalled()
    fire(frame('list'), 'keydown', { key: 'Escape' })
    expect(host.closeSelf).toHaveBeenCalledOnce()
  })
})
