import { listPerformancePreviewAnimations } from '@engine/application/render/preview-animations'
import { OPHideFloatingText } from '@engine/scripting/operations/effect/hide-floating-text'
import {
  OPShowFloatingText,
  type OPShowFloatingText_NodeData,
} from '@engine/scripting/operations/effect/show-floating-text'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { mountTestGameView } from '@engine/testing/rigs/test-game-view'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { UIBase } from '@engine/ui/ui-base'
import { expect, onTestFinished, test, vi } from 'vitest'
import { FloatingTexts } from './floating-texts'

/** Two frames pass before a text enters. */
const START_MS = 32

class Menu extends UIBase {
  render() {
    return { component: () => null, props: {} }
  }
}

async function setUp() {
  const read: string[] = []
  const history: unknown[] = []
  const view = await mountTestGameView({
    parts: {
      floatingTexts: (engine) => new FloatingTexts(engine),
      HistorySystem: () => fake({ addHistoryDataBatch: (entries) => void history.push(...entries) }),
      ContentReadSystem: () =>
        fake({ isContentReadBefore: (id) => read.includes(id), setContentRead: (id) => void read.push(id) }),
    },
  })
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const texts = () => [...view.root.querySelectorAll<HTMLElement>('.floating-text')]
  return {
    ...view,
    read,
    history,
    texts,
    async show(data: Partial<OPShowFloatingText_NodeData> = {}) {
      const node = new OPShowFloatingText({ text: 'Harbour', ...data })
      const shown = { node, isWaiting: true }
      void node.run(view.engine).then(() => Object.assign(shown, { isWaiting: false }))
      await vi.advanceTimersByTimeAsync(0)
      return shown
    },
    /** Lets that much time pass and returns the phases of the texts on screen. */
    async after(ms: number) {
      await vi.advanceTimersByTimeAsync(ms)
      return texts().map(({ dataset }) => dataset.floatingTextPhase)
    },
  }
}

test('a text enters, stays and exits while the story waits, and is read once it stands', async () => {
  const { show, after, read, texts, ui } = await setUp()
  const shown = await show({ text: '[b]Harbour[/b][wait=500]' })
  expect([texts()[0]?.style.opacity, texts()[0]?.querySelector('[data-studio-user-content]')?.textContent]).toEqual([
    '0',
    'Harbour',
  ])
  expect([await after(START_MS + 280), read]).toEqual([['entering'], []])
  expect([await after(40), read]).toEqual([['staying'], [shown.node.getContentUUID()]])
  expect([await after(2000), shown.isWaiting]).toEqual([['exiting'], true])
  expect([await after(300), shown.isWaiting, ui.getAllNormalUI()]).toEqual([[], false, []])
})

test.each([{ position: '50%,40%' }, { position: '(1.2.3, 0)' }, { size: '(-5, 10)' }])(
  'a text with %j stands in the default place, with a warning',
  async (data) => {
    const warn = muteConsole('warn')
    const { show, after, texts } = await setUp()
    await show()
    await show(data)
    expect(await after(START_MS + 320)).toEqual(['staying', 'staying'])
    const [plain, mistyped] = texts().map((text) => text.getBoundingClientRect().toJSON())
    expect(mistyped).toEqual(plain)
    expect(warn).toHaveBeenCalledOnce()
  },
)

test('under a menu a text stands still, and goes on with the time that was left', async () => {
  const { show, after, read, texts, ui } = await setUp()
  await show({ animation: { inDuration: 60_000 } })
  // The frames are fake, so the page must be made to lay out the state that the transition starts from.
  texts()[0]?.getBoundingClientRect()
  await after(START_MS + 1000)
  const menu = new Menu(undefined)
  void ui.openModal(menu)
  const playStates = () =>
    texts()[0]
      ?.getAnimations()
      .map(({ playState }) => playState)
  expect([await after(600_000), playStates(), read]).toEqual([['entering'], ['paused'], []])
  menu.close()
  expect([await after(58_900), playStates()]).toEqual([['entering'], ['running']])
  expect(await after(200)).toEqual(['staying'])
})

test.each([{ duration: -1 }, { infinite: true }])(
  'a text with %j never blocks, and stays until hidden',
  async (animation) => {
    const { show, after, engine } = await setUp()
    const shown = await show({ id: 'date', blocking: true, animation })
    expect([await after(60_000), shown.isWaiting, shown.node.blocksIncrementalSeek()]).toEqual([
      ['staying'],
      false,
      false,
    ])
    new OPHideFloatingText({ id: 'date' }).run(engine)
    expect([await after(290), await after(20)]).toEqual([['exiting'], []])
  },
)

type Stage = Awaited<ReturnType<typeof setUp>>

test.each<[string, (stage: Stage) => unknown, string[]]>([
  ['a text with its id', ({ show }) => show({ id: 'a', text: 'Tower' }), ['Tower']],
  ['a skipped text with its id', ({ engine }) => new OPShowFloatingText({ id: 'a', text: 'Tower' }).skip(engine), []],
  ['a seek', ({ scripting }) => scripting.events.emit('seek-start', 0), []],
  ['the end of the run', ({ scripting }) => scripting.abortRun(), []],
  ['closing all screens', ({ ui }) => ui.closeAllContainers(), []],
  ['destroying the engine', ({ engine }) => engine.destroy(), []],
])('%s ends a text at once and lets the story go', async (_, end, left) => {
  const stage = await setUp()
  const shown = await stage.show({ id: 'a' })
  await stage.after(1000)
  await end(stage)
  await stage.after(0)
  expect([stage.texts().map(({ textContent }) => textContent), shown.isWaiting]).toEqual([left, false])
})

test('the seek that ends a performance leaves a text on screen', async () => {
  const { show, after, engine, scripting } = await setUp()
  await show()
  Object.assign(engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem), {
    getActiveSeekPurpose: () => 'performance-terminal',
  })
  scripting.events.emit('seek-start', 0)
  expect(await after(1000)).toEqual(['staying'])
})

test('a preview holds a text at a moment of its effects, and the text goes on from there', async () => {
  const { show, after, texts, engine } = await setUp()
  const clock = engine.getPerformanceAnimationClock()
  const seek = (ms: number) => listPerformancePreviewAnimations(clock)[0]?.seek(ms)
  clock.pause('preview')
  await show({ animation: { in: ['scale', 'slide', 'fade'], out: ['blur'], slideFrom: 'right' } })
  seek(150)
  expect(await after(60_000)).toEqual(['entering'])
  expect(texts()[0]?.style.transform).toMatch(/^translate\(-50%, -50%\) scale\(0\.9\d*\) translateX\(20(\.\d+)?px\)$/)
  expect(Number(texts()[0]?.style.opacity)).toBeCloseTo(0.5)
  seek(2450)
  await after(0)
  expect(texts()[0]?.style).toMatchObject({ opacity: '1', filter: expect.stringMatching(/^blur\(4/) })
  clock.resume('preview')
  expect([await after(140), await after(20)]).toEqual([['exiting'], []])
  await show()
  seek(2600)
  expect(await after(0)).toEqual([])
})

test.each([
  ['center', 0.5, 0.5],
  ['bottom-right', 1, 1],
  ['constructor', 0, 0],
])('the anchor "%s" lies at the position, and the text is not cut off', async (anchor, across, down) => {
  const { show, texts, root } = await setUp()
  await show({ anchor, position: '(75%,25%)', style: { fontSize: 0 } })
  const [text = root] = texts()
  const [box, stage] = [text.getBoundingClientRect(), root.getBoundingClientRect()]
  expect(box.left + box.width * across).toBeCloseTo(stage.left + stage.width * 0.75, 0)
  expect(box.top + box.height * down).toBeCloseTo(stage.top + stage.height * 0.25, 0)
  expect([text.style.fontSize, getComputedStyle(text.parentElement ?? root).overflow]).toEqual(['24px', 'visible'])
})

test('a replay only writes the history, under an id that markup does not change', async () => {
  const { engine, history, read, after } = await setUp()
  const node = (text: string, sourceContentId = 'b1') =>
    new OPShowFloatingText({ text, sourceContentId, recordHistory: true })
  node('[b]Harbour[/b]').runImmediately(engine)
  const uuid = node('Harbour').getContentUUID()
  expect([history, read, await after(0)]).toEqual([[expect.objectContaining({ uuid, isReadBefore: false })], [], []])
  expect([node('Tower').getContentUUID(), node('Harbour', 'b2').getContentUUID()]).not.toContain(uuid)
})
