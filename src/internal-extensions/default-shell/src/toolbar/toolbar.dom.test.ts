/*
 * Tests the toolbar in two halves. `slotCallsOf` registers it with a fake engine, plays a list of
 * steps and returns the slot calls that `ToolbarKeeper` made, with each call left pending until a
 * step ends it. `openToolbar` mounts the view alone and checks its buttons, toasts and mouse
 * handling.
 */
import { isKeptByControl } from '@engine/application/input/page-input'
import { createDeferred } from '@engine/base/deferred'
import { yieldToEventLoop } from '@engine/base/signals'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { shownToasts } from '@engine/testing/probes/toasts'
import { type EngineSDKContext, INTERNAL_SYSTEM_SLOT, type SDKDialogueLine } from '@qev-studio/sdk'
import { expect, test, vi } from 'vitest'
import { drawView, fakeContext } from '../testing/shell-context'
import { Toolbar } from './toolbar'

/**
 * The `ui:` prefix is what the keeper goes by: a binding with it is a document, one without it an
 * extension's screen.
 */
const DOCUMENT = 'ui:@qev.internal.default-shell/toolbar'
const SCREEN = 'town/toolbar'

type Step = 'done' | 'fail' | 'on' | 'off' | 'run' | 'line' | 'no line' | 'register'

/** Plays the steps after a first registration. "done" and "fail" end the slot call that is under way. */
async function slotCallsOf(binding: string, steps: Step[]): Promise<string[]> {
  const calls: string[] = []
  const listeners: [event: string, listener: () => void][] = []
  const raise = (event: string) => listeners.filter(([name]) => name === event).map(([, listener]) => listener())
  let pending = createDeferred<Step>()
  let showToolbar: boolean | undefined
  let line: SDKDialogueLine | null = null
  // The call hangs until `done` or `fail` resolves its deferred. One `pending` variable is enough
  // because the keeper never has two calls under way.
  const call = (name: string) => async () => {
    calls.push(name)
    pending = createDeferred<Step>()
    if ((await pending.promise) === 'fail') throw new Error('broken')
  }
  // Serves the context and the settings alike, so event names and the `showToolbar` key share one
  // list of listeners.
  function subscribe(event: string, listener: (value?: unknown) => void) {
    listeners.push([event, listener])
    return () => {}
  }
  // Made once per run. `onRegister` remembers the application, so a repeated `register` step is
  // ignored within a run, while the next run starts afresh.
  const host: ReturnType<EngineSDKContext['getHost']> = { application: fake(), mode: 'engine' }
  const context = fakeContext({
    subscribe,
    getHost: () => host,
    settings: fake({ get: () => showToolbar, subscribe }),
    dialogue: fake({ line: () => line }),
    system: fake({ getBinding: () => binding, invoke: call('open'), close: call('close') }),
  })
  for (const step of ['register', ...steps]) {
    if (step === 'register') Toolbar.onRegister(context)
    else if (step === 'done' || step === 'fail') pending.resolve(step)
    else if (step === 'run') raise('runtime:started')
    else if (step === 'on' || step === 'off') {
      // Until the first `on` or `off` the setting is undefined, which the keeper takes as on.
      showToolbar = step === 'on'
      raise('showToolbar')
    } else {
      line = step === 'line' ? fake<SDKDialogueLine>() : null
      raise('dialogue:changed')
    }
    // Lets the keeper get past its awaits, so that its next slot call is out before the following
    // step is played.
    await yieldToEventLoop()
  }
  return calls
}

// In the second case registration finds no line and closes. The first `line` opens, the repeated
// one changes nothing, and `no line` closes. Where a load overtakes an opening, `run` makes the
// slot's state unknown, so the first `done` does not count and the toolbar is opened again.
test.each<[string, string, Step[], string[], warnings?: number]>([
  ['a document stays open whatever the dialogue does', DOCUMENT, ['done', 'line', 'no line'], ['open']],
  ['a screen follows the line', SCREEN, ['done', 'line', 'done', 'line', 'no line'], ['close', 'open', 'close']],
  ['the switch closes and opens', DOCUMENT, ['done', 'off', 'done', 'on'], ['open', 'close', 'open']],
  ['only the last wish counts', DOCUMENT, ['off', 'on', 'done'], ['open']],
  ['a wish during a call is met after it', DOCUMENT, ['off', 'done'], ['open', 'close']],
  ['a load brings the toolbar back', DOCUMENT, ['done', 'run', 'done'], ['open', 'open']],
  ['an opening that a load overtook is done again', DOCUMENT, ['run', 'done', 'done'], ['open', 'open']],
  ['a failure is logged and not retried', DOCUMENT, ['fail', 'line'], ['open'], 1],
  ['the next trigger retries a failure', DOCUMENT, ['fail', 'on'], ['open', 'open'], 1],
  ['an overtaken failure is not logged', DOCUMENT, ['off', 'fail'], ['open', 'close']],
  ['a second registration adds nothing', DOCUMENT, ['done', 'register', 'off'], ['open', 'close']],
])('%s', async (_, binding, steps, calls, warnings = 0) => {
  const warn = muteConsole('warn')
  expect(await slotCallsOf(binding, steps)).toEqual(calls)
  expect(warn).toHaveBeenCalledTimes(warnings)
})

function openToolbar(stored?: Record<string, unknown>) {
  const invoke = vi.fn(async () => {})
  const context = fakeContext(
    {
      system: fake({ invoke }),
      archive: fake({ quickSave: async () => {}, quickLoad: async () => false }),
      dialogue: fake({ useSkipMode: () => false, useAutoMode: () => true }),
    },
    stored,
  )
  return { ...drawView(new Toolbar({}).render(), context), invoke }
}

// Quick load is missing from the row, and the auto button carries `AUTO` because the fake reports
// that mode as on.
test('the view leaves out what is switched off, and marks the mode that is on', () => {
  expect(openToolbar({ showQuickLoad: false }).texts('button').join(' ')).toBe(
    '跳过 自动AUTO 存档 读档 快存 历史 设置 隐藏',
  )
  expect(openToolbar({ showToolbar: false }).host.innerHTML).toBe('')
})

test('its buttons open modal screens and report quick saves', async () => {
  const { button, invoke } = openToolbar()
  for (const label of ['存档', '读档', '快存', '快读']) button(label).click()
  // Quick save and quick load were clicked too, but open no screen. The fake `quickLoad` resolves
  // to false, hence the toast about a missing save.
  expect(invoke.mock.calls).toEqual([
    [INTERNAL_SYSTEM_SLOT.Save, { mode: 'save' }, { modal: true }],
    [INTERNAL_SYSTEM_SLOT.Load, { mode: 'load', source: 'game' }, { modal: true }],
  ])
  await expect.poll(shownToasts).toEqual(['✓已快速存档', '!没有可读取的快速存档'])
})

test('a press on a button neither advances the story nor takes the focus', () => {
  const { button, host } = openToolbar()
  const kept: boolean[] = []
  host.addEventListener('mousedown', (event) => kept.push(isKeptByControl(event)))
  // It must bubble to reach the listener on the host, and be cancelable for `preventDefault` to
  // take effect. Cancelling a mousedown is what keeps the focus where it was.
  const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true })
  button('跳过').dispatchEvent(press)
  expect([kept, press.defaultPrevented]).toEqual([[true], true])
})
