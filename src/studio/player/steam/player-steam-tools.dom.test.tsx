/*
 * Mounts the launcher beside a small game and works it as a player would, by buttons and keys,
 * under a faked desktop host. The host records each request, answers those for diagnostics itself
 * and leaves the others to the test. Presses and keys are flushed at once, so focus and sent
 * requests can be checked on the next line, while whatever depends on an answer is polled for.
 */
import type { DesktopShell } from '@engine/application/host/desktop-shell'
import { setEngineRootElement } from '@engine/application/input/root-element'
import { fake } from '@engine/testing/fakes/fake'
import { mount } from '@engine/testing/rigs/mount'
import { PAGE_CAPTURE_OVERLAY_ATTRIBUTE } from '@engine/types/host'
import type { SteamConfig } from '@engine/types/project'
import type { SteamRequest } from '@engine/types/steam'
import { flushSync } from 'react-dom'
import { expect, onTestFinished, test, vi } from 'vitest'
import { STEAM_TOOLS_ACTIVE_EVENT } from './overlay-suspension'
import { PlayerSteamTools } from './player-steam-tools'

const EVERYTHING: SteamConfig = {
  enabled: true,
  appId: '7',
  cloud: true,
  overlay: true,
  screenshots: true,
  tools: true,
}
/**
 * The number differs from the '7' in the config, so a table with 480 in it has that from the host.
 */
const READY = {
  status: 'ready',
  appId: 480,
  playerName: '澪',
  overlayEnabled: true,
  cloud: { status: 'idle', conflicts: [] },
}

interface PanelOptions {
  config?: SteamConfig
  answer?: () => unknown
  diagnostics?: unknown
}

const done = () => ({ status: 'ok' })

/** The panel beside a game with a modal screen, under a host that gives these answers. */
function showPanel({ config = EVERYTHING, answer = done, diagnostics = READY }: PanelOptions = {}) {
  const requests: SteamRequest[] = []
  const invoke = async (_channel: string, payload: unknown) => {
    const request = payload as SteamRequest
    requests.push(request)
    // Diagnostics are answered apart, so a test whose action fails or hangs still gets the refresh
    // that follows each action.
    return request.type === 'diagnostics' ? { status: 'ok', data: diagnostics } : answer()
  }
  vi.stubGlobal('__QEV_DESKTOP__', fake<DesktopShell>({ ipc: fake<NonNullable<DesktopShell['ipc']>>({ invoke }) }))
  // The panel reads the browser's language once, when it is mounted, so this has to come first.
  // The tests find buttons by their Chinese source texts.
  vi.spyOn(navigator, 'language', 'get').mockReturnValue('zh-Hans-CN')

  // The game has to be a sibling of the panel, because the siblings are what an open panel makes
  // inert.
  const { host, find } = mount(
    <>
      <PlayerSteamTools config={config} />
      <section id="game" tabIndex={-1}>
        <div id="screen" tabIndex={-1} />
      </section>
    </>,
  )
  // Closing the panel hands the focus to the engine's root element. That is kept outside the
  // component, so it is reset after the test.
  setEngineRootElement(find('#game'))
  onTestFinished(() => setEngineRootElement(null))

  const buttons = () => [...host.querySelectorAll('button')]
  const press = (text: string) => {
    // The launcher reads only "Steam" and is found by its label, the others by how their text
    // begins.
    const button = buttons().find((one) => one.textContent?.startsWith(text) || one.ariaLabel === text)
    if (!button) throw new Error(`There is no button ${text}`)
    // click() alone does not move the focus as a real press does, and some tests depend on where
    // it was. A disabled button takes neither the focus nor the click.
    button.focus()
    flushSync(() => button.click())
  }
  const dialog = () => find('[role="dialog"]')
  const pressKey = (key: string, shiftKey = false) => {
    // The key goes to whatever has the focus, so the dialog hears it only while it holds the
    // focus. A made-up event does not move the focus by itself: if Tab does, keepTabInside did it.
    const event = new KeyboardEvent('keydown', { key, shiftKey, bubbles: true, cancelable: true })
    flushSync(() => document.activeElement?.dispatchEvent(event))
  }
  const typesSent = () => requests.map(({ type }) => type)
  return { host, find, press, pressKey, dialog, buttons, requests, typesSent }
}

const LAUNCHER = '游戏内 Steam 面板'

test('each opening and each change of tab asks for diagnostics once', async () => {
  const { press, typesSent, find } = showPanel()
  expect(typesSent()).toEqual([])
  press(LAUNCHER)
  await expect.poll(() => find('table').textContent).toContain('480')
  press('Steam 云存档')
  // One for opening and one for the tab. The rendering caused by the first answer has not added a
  // third.
  expect(typesSent()).toEqual(['diagnostics', 'diagnostics'])
})

test('without cloud, overlay and screenshots the panel has none of their controls', () => {
  const { press, buttons } = showPanel({ config: { enabled: true, appId: '7' } })
  press(LAUNCHER)
  // The whole list is compared, so one button too many fails as well. The first two belong to the
  // dialog, the other three to the diagnostics tab.
  expect(buttons().map(({ textContent }) => textContent)).toEqual(['×', '连接诊断', '重新连接', '刷新状态', '复制诊断'])
})

// A reply can fail in two places: in its own status, or in the status inside its data although the
// reply is 'ok'. The text of the fourth case is three pieces run together: the notice, the summary
// of its details, and the host's message.
test.each([
  ['a plain success', { status: 'ok' }, '操作完成'],
  ['a change for the next start', { status: 'ok', data: { restartRequired: true } }, '更改将在下次启动游戏时生效。'],
  ['a conflict', { status: 'ok', data: { status: 'conflict' } }, '存在存档冲突'],
  ['a failure inside a success', { status: 'ok', data: { status: 'failed', message: 'full' } }, '操作失败连接诊断full'],
  ['a refusal', { status: 'invalid' }, '操作失败'],
])('%s is told', async (_, reply, notice) => {
  const { press, find } = showPanel({ answer: () => reply })
  press(LAUNCHER)
  press('重新连接')
  await expect.poll(() => find('[role="status"]').textContent).toBe(notice)
})

test('a host that never answers fails the action, and the panel can be used again', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { press, find, typesSent, dialog } = showPanel({ answer: () => new Promise(() => {}) })
  press(LAUNCHER)
  press('重新连接')
  // The fieldset is disabled by now, so this press sends nothing. The list of requests below has
  // no trace of it.
  press('刷新状态')
  expect(document.activeElement).toBe(dialog())
  // By then the adapter has given the request up, which counts as a failure.
  await vi.advanceTimersByTimeAsync(15_000)
  await expect.poll(() => find('[role="status"]').textContent).toContain('操作失败')
  await expect.poll(() => find('fieldset').matches(':disabled')).toBe(false)
  // The second 'diagnostics' is the refresh that run makes after a failure too.
  expect(typesSent()).toEqual(['diagnostics', 'reconnect', 'diagnostics'])
  press('重新连接')
  expect(typesSent().at(-1)).toBe('reconnect')
})

test.each([
  ['no cloud record', { status: 'ready', appId: 480 }],
  ['a damaged one', { status: 'ready', appId: 480, cloud: { status: 3, lastSync: {}, conflicts: 'all' } }],
])('diagnostics with %s still show', async (_, diagnostics) => {
  const { press, dialog } = showPanel({ diagnostics })
  press(LAUNCHER)
  await expect.poll(() => dialog().textContent).toContain('已连接')
  press('Steam 云存档')
  // Both cases end in the same text. A status of 3 is not a text and gets the label for an unknown
  // state, and a lastSync of {} is no time and shows as a dash.
  expect(dialog().textContent).toContain('等待同步上次同步: —')
})

test('saves are imported only once the player agrees, and a conflict is settled by its file', async () => {
  // The player refuses the first question and agrees to the second.
  const confirm = vi.spyOn(window, 'confirm').mockReturnValueOnce(false).mockReturnValueOnce(true)
  const { press, requests, dialog } = showPanel({
    diagnostics: { ...READY, cloud: { status: 'conflict', conflicts: ['1.save'] } },
  })
  press(LAUNCHER)
  press('Steam 云存档')
  await expect.poll(() => dialog().textContent).toContain('1.save')
  // Leaves out the refreshes, which come with the opening, the tab and each action.
  const actions = () => requests.filter(({ type }) => type !== 'diagnostics')
  press('导入原有本地存档')
  expect([confirm.mock.calls.length, actions()]).toEqual([1, []])
  press('导入离线游玩存档')
  await expect.poll(() => dialog().textContent).toContain('操作完成')
  // The notice appears before the refresh after the action has ended. Until the fieldset is
  // enabled again, the next press would be lost.
  await expect.poll(() => dialog().querySelector('fieldset')?.disabled).toBe(false)
  press('下次启动使用云存档')
  expect(actions()).toEqual([
    { type: 'cloud.import-local', source: 'offline' },
    { type: 'cloud.resolve', file: '1.save', choice: 'remote' },
  ])
})

test('the dialog keeps the keyboard, and gives it back to the game or to its modal screen', async () => {
  const { press, pressKey, find, dialog } = showPanel()
  // Stands for the engine, which must not hear keys meant for the panel.
  const heardByPage = vi.fn()
  window.addEventListener('keydown', heardByPage)
  onTestFinished(() => window.removeEventListener('keydown', heardByPage))

  press(LAUNCHER)
  expect(document.activeElement).toBe(dialog())
  expect(find('#game').hasAttribute('inert')).toBe(true)
  // From the dialog itself, Shift+Tab goes to the last control, and Tab from there goes round to
  // the first, the language select.
  pressKey('Tab', true)
  expect(document.activeElement?.textContent).toContain('F12')
  pressKey('Tab')
  expect(document.activeElement?.tagName).toBe('SELECT')
  pressKey('Escape')
  // The launcher had the focus before, but it was removed when the dialog opened, so the focus
  // stays on the game.
  expect(document.activeElement).toBe(find('#game'))
  expect(find('#game').hasAttribute('inert')).toBe(false)

  // With this mark on the screen, the engine gives the keyboard to it and not to the root around
  // it.
  find('#screen').dataset.activeModal = 'true'
  press(LAUNCHER)
  pressKey('Escape')
  expect(document.activeElement).toBe(find('#screen'))
  expect(heardByPage).not.toHaveBeenCalled()
})

test('a name box that was being filled in has the keyboard again after the dialog', () => {
  const { find, pressKey, dialog } = showPanel()
  const screen = find('#screen')
  screen.dataset.activeModal = 'true'
  const field = screen.appendChild(document.createElement('input'))
  field.focus()
  const launcher = find(`[aria-label="${LAUNCHER}"]`)
  const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true })
  // Does what a browser does: a press moves the focus unless its default was prevented. The
  // launcher prevents it, so the field is still focused when the panel notes what to give back.
  if (launcher.dispatchEvent(press)) launcher.focus()
  // The helper press() would focus the launcher first and spoil the case.
  flushSync(() => launcher.click())
  expect(document.activeElement).toBe(dialog())
  pressKey('Escape')
  expect(document.activeElement).toBe(field)
})

test('the screenshot is taken after the dialog has gone, while the engine is told of each step', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const signals: unknown[] = []
  const onSignal = (event: Event) => signals.push(event instanceof CustomEvent && event.detail)
  // Has to listen before the mount, which already sends the first signal.
  window.addEventListener(STEAM_TOOLS_ACTIVE_EVENT, onSignal)
  onTestFinished(() => window.removeEventListener(STEAM_TOOLS_ACTIVE_EVENT, onSignal))

  const { host, press, requests } = showPanel()
  press(LAUNCHER)
  expect(host.querySelector('[data-steam-tools-open="true"]')).not.toBeNull()
  press('保存到 Steam 截图库')
  expect(host.querySelector('[role="dialog"]')).toBeNull()
  // Mounting sends false. Opening sends false from the effect's cleanup and then true. Closing
  // sends false from the cleanup and false again from the effect.
  expect(signals).toEqual([false, false, true, false, false])
  // The delay is 100 ms. After 99 the only request is the one from opening, and one more
  // millisecond sends the screenshot.
  await vi.advanceTimersByTimeAsync(99)
  expect(requests).toEqual([{ type: 'diagnostics' }])
  await vi.advanceTimersByTimeAsync(1)
  expect(requests[1]).toEqual({ type: 'screenshot' })
})

test('the diagnostics are copied as they came, and a clipboard that refuses is told', async () => {
  const writeText = vi.fn().mockResolvedValueOnce(undefined).mockRejectedValueOnce(new Error('denied'))
  // A new object over the real navigator gets the clipboard, so the real one is not changed. It is
  // in place before showPanel, which sets the language on it.
  vi.stubGlobal('navigator', Object.assign(Object.create(navigator), { clipboard: { writeText } }))
  const { press, find } = showPanel()
  press(LAUNCHER)
  await expect.poll(() => find('table').textContent).toContain('480')
  press('复制诊断')
  await expect.poll(() => find('[role="status"]').textContent).toBe('诊断已复制')
  // As they came means before readDiagnostics: appId is still the number 480 and not a text.
  expect(writeText).toHaveBeenCalledExactlyOnceWith(JSON.stringify(READY, null, 2))
  press('复制诊断')
  await expect.poll(() => find('[role="status"]').textContent).toBe('操作失败')
})

// A region without an entry of its own gets the nearest script, and a language the panel does not
// have gets English.
test.each([
  ['zh-Hant-HK', 'zh-TW', '遊戲內 Steam 面板'],
  ['fr-FR', 'en-US', 'In-game Steam panel'],
])('a browser in %s opens the panel in %s', (browser, language, title) => {
  vi.spyOn(navigator, 'language', 'get').mockReturnValue(browser)
  const { host } = mount(<PlayerSteamTools config={EVERYTHING} />)
  const panel = host.querySelector<HTMLElement>('.qev-steam-tools')
  expect([panel?.lang, panel?.dir, panel?.querySelector('button')?.ariaLabel]).toEqual([language, 'ltr', title])
  // Else the launcher would be in every save thumbnail.
  expect(panel?.hasAttribute(PAGE_CAPTURE_OVERLAY_ATTRIBUTE)).toBe(true)
})
