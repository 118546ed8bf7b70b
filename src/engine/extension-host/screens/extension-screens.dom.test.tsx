/*
 * Opens and closes extension screens through a test host, and checks what reaches the variables,
 * the UI system, the slots and the console. The small classes at the top each behave or fail in
 * one way, and are opened as `town/` plus the class name in kebab case. `TownMap` records its
 * lifecycle in variables, which the tests read back. Drawing may finish after `open` has resolved,
 * so the tests poll for what should appear.
 */
import { yieldToEventLoop } from '@engine/base/signals'
import { muteConsole } from '@engine/testing/probes/console'
import { createScreenHost } from '@engine/testing/rigs/screen-host'
import { useEffect } from 'react'
import { expect, test, vi } from 'vitest'
import { Extension } from '../../../sdk/declarations/extension'
import { useExtensionContext } from '../../../sdk/screen-contexts'

/**
 * Reads `init` while drawing, so a text such as `harbour begun` proves that `onInit` ran first.
 */
function Place({ name }: { name: unknown }) {
  return <p className="place">{`${name} ${useExtensionContext().variables.get('init')}`}</p>
}

class TownMap extends Extension {
  override onInit() {
    this.context.variables.set('init', 'begun')
  }
  override onShow() {
    // Taken from the page, so the value is there only if the screen was drawn before `onShow`.
    this.context.variables.set('show', document.querySelector('.place')?.textContent)
    this.context.variables.set('shows', Number(this.context.variables.get('shows') ?? 0) + 1)
  }
  override onClose() {
    this.context.variables.set('close', true)
  }
  override render() {
    return {
      component: () => (
        <button type="button" onClick={() => this.close()}>
          <Place name={this.data?.name} />
        </button>
      ),
      props: {},
    }
  }
}

function fail(): never {
  throw new Error('broken')
}

function FailsOnLeaving() {
  // `fail` is returned as the cleanup and not called here: the component draws normally and throws
  // when it is unmounted.
  useEffect(() => fail, [])
  return <p className="untidy" />
}

/**
 * `render()` itself succeeds; the error comes when React draws the component.
 */
class BrokenView extends Extension {
  override render = () => ({ component: fail, props: {} })
}

class ForgotToReturn extends Extension {
  // @ts-expect-error A program is not checked against the declarations.
  override render() {}
}

/**
 * Everything but `onInit` is inherited from a working screen, so a failure can only come from
 * there.
 */
class BrokenInit extends TownMap {
  override onInit = fail
}

const classes = [TownMap, BrokenView, ForgotToReturn, BrokenInit]

test('a screen is shown once after its first drawing, and tells the slots when it closes itself', async () => {
  const { host, root, variables, slots, ui } = await createScreenHost({ classes })
  // Not awaited yet, because a modal opening lasts until the screen closes. Passthrough is
  // requested to show that a modal does not get it.
  const closed = host.open('town/town-map', { name: 'harbour' }, { pointerEventsPassthrough: true }, true)
  await expect.poll(() => variables.getValue('show')).toBe('harbour begun')
  // Opening a screen that is already up must not run `onShow` again; the count of 1 below relies
  // on it.
  await host.open('town/town-map', {})
  expect(ui.getTopModalUI()?.ui.allowsPointerEventsPassthrough()).toBe(false)
  root.querySelector<HTMLElement>('[data-ui-extension-root] button')?.click()
  await closed
  expect([variables.getValue('shows'), variables.getValue('close')]).toEqual([1, true])
  expect(slots.notifyBindingClosed.mock.calls).toEqual([['town/town-map']])
})

test('a screen leaves its answer in the record that it was opened with', async () => {
  class Question extends Extension<{ answer?: string }> {
    override onInit() {
      this.data.answer = 'yes'
    }
    override render() {
      return { component: () => null, props: {} }
    }
  }
  const { host } = await createScreenHost({ classes: [Question] })
  // The test keeps this very object and reads it afterwards, so it would fail if the screen were
  // given a copy.
  const asked = {}
  await host.open('town/question', asked)
  expect(asked).toEqual({ answer: 'yes' })
})

test('a modal request that meets the opening of another caller ends with the screen', async () => {
  const { host, variables } = await createScreenHost({ classes })
  const first = host.open('town/town-map', {})
  // Joins the plain opening above, yet has to last until the close. `close` is read only when this
  // request ends.
  const closed = host.open('town/town-map', {}, {}, true).then(() => variables.getValue('close'))
  await first
  // Gives the second request time to end too early. Had it ended with the opening, it would have
  // read `close` while still undefined.
  await yieldToEventLoop()
  await host.close('town/town-map')
  expect(await closed).toBe(true)
})

test('a screen that is closed while it opens does not come, unless it is asked for again', async () => {
  const { host, ui } = await createScreenHost({ classes })
  const opening = host.open('town/town-map', {}, {}, true)
  // Called before the opening has been awaited, so the close meets a screen that is still on its
  // way.
  await host.close('town/town-map')
  await opening
  expect(ui.hasModalInScreen()).toBe(false)
  const first = host.open('town/town-map', {})
  await host.close('town/town-map')
  // Open, close and open again leave one screen, and the first, overtaken request still resolves.
  await Promise.all([first, host.open('town/town-map', {})])
  expect(ui.getAllNormalUI().length).toBe(1)
})

// Only writes made under a restore reach the setter. In the first row those are the three from
// `onInit` and `onShow`, and the ordinary close adds nothing; the second row is the reverse.
test.each([
  [true, false, ['init', 'show', 'shows']],
  [false, true, ['close']],
])('opened by a restore: %s, closed by one: %s', async (atOpen, atClose, expected) => {
  const restored: string[] = []
  const { host, root } = await createScreenHost({ classes, restoreReplayVariableSetter: (name) => restored.push(name) })
  await host.open('town/town-map', {}, {}, false, { restoreReplay: atOpen })
  await expect.poll(() => root.querySelector('.place')).not.toBeNull()
  await host.close('town/town-map', { restoreReplay: atClose })
  expect(restored).toEqual(expected)
})

// Each reference is tried twice: the plain call resolves with a warning, and `requireOpened` turns
// the same message into a rejection.
test.each([
  ['slot:', '非法槽位引用'],
  ['town', '拒绝裸 extensionId'],
  ['gone/map', '扩展未安装: gone'],
  ['off/map', '扩展已禁用,跳过 show: off'],
  ['town/map', '扩展 town 中未找到 uiId=map'],
])('%s is a warning, or an error for a caller that needs the screen', async (reference, message) => {
  const warn = muteConsole('warn')
  const { host } = await createScreenHost({ classes })
  await host.open(reference, {})
  expect(warn).toHaveBeenLastCalledWith(expect.stringContaining(message))
  await expect(host.open(reference, {}, {}, false, { requireOpened: true })).rejects.toThrow(message)
})

test('a modal whose onInit throws never counts as opened', async () => {
  const { host, ui } = await createScreenHost({ classes })
  const onOpened = vi.fn()
  await expect(host.open('town/broken-init', {}, {}, true, { onOpened })).rejects.toThrow('broken')
  expect([onOpened.mock.calls, ui.hasModalInScreen()]).toEqual([[], false])
})

test('a screen that cannot be drawn is closed, unless somebody asked to be told instead', async () => {
  muteConsole('error')
  const player = await createScreenHost({ classes })
  // These modal openings can be awaited only because the failed screens get closed. One left open
  // would hang the test here.
  await player.host.open('town/broken-view', {}, {}, true)
  await player.host.open('town/forgot-to-return', {}, {}, true)
  player.engine.destroy()

  const onRuntimeError = vi.fn()
  const { host, ui } = await createScreenHost({ classes, onRuntimeError })
  await host.open('town/broken-view', {})
  await expect.poll(() => onRuntimeError.mock.lastCall).toMatchObject([{ extensionId: 'town', uiId: 'broken-view' }])
  // With `onRuntimeError` given, the same broken component is reported and its container stays
  // open.
  expect(ui.isUIOpened('town/broken-view')).toBe(true)
})

test('a component that fails on leaving is logged, and the other screens stay', async () => {
  const error = muteConsole('error')
  class Untidy extends Extension {
    override render = () => ({ component: FailsOnLeaving, props: {} })
  }
  const { host, root } = await createScreenHost({ classes: [TownMap, Untidy] })
  await host.open('town/town-map', {})
  await host.open('town/untidy', {})
  await expect.poll(() => root.querySelector('.untidy')).not.toBeNull()
  await host.close('town/untidy')
  // The failure is logged under the name of the screen that left; `TownMap` must still be in the
  // page afterwards.
  await expect.poll(() => error.mock.lastCall).toEqual([expect.stringContaining('town/untidy'), new Error('broken')])
  expect(root.querySelector('.place')).not.toBeNull()
})

test('an async hook that rejects is logged, and the screen stays', async () => {
  const error = muteConsole('error')
  class LateFailure extends TownMap {
    /**
     * Returns a rejected promise instead of throwing, so a plain `try` around the hook would miss
     * it.
     */
    override onShow = async () => fail()
  }
  const { host, ui } = await createScreenHost({ classes: [LateFailure] })
  await host.open('town/late-failure', {})
  await expect.poll(() => error.mock.lastCall).toEqual([expect.stringContaining('show 回调抛错'), new Error('broken')])
  expect(ui.isUIOpened('town/late-failure')).toBe(true)
})
