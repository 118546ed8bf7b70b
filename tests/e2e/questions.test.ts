/*
 * Drives choices, inputs, confirmations and screens with real keys, clicks and taps, and checks
 * that a press does one thing only and that the story can be continued afterwards. Most tests call
 * `play`, which puts their blocks between known lines and stops at 'before'. They then wait for
 * focus to settle, press, and compare the variables that the answers have set. State is read by
 * sending expressions as text to the running engine and polling them, because views open and close
 * with motion. Many tests end with `expectKeysAlive`, which catches a leftover view or a keyboard
 * that no longer reaches the story.
 */
import type { BrowserContextOptions, Page } from 'playwright'
import { expect, test } from 'vitest'
import { IN_MOTION_ATTRIBUTE } from '../../src/engine/types/input'
import { ContentUIStatus } from '../../src/engine/types/kinds'
import { isOptionalDocumentMissing, SLOW, setUpPlayer, systemInPage } from './player'
import { say, tell } from './tell'

const openPlayer = setUpPlayer()

/**
 * A point near the top of the small window, beside the options of a choice.
 */
const SKY = { x: 400, y: 20 }
const MODAL = '.modal-ui-viewport'
const NUMBER_FIELD = '.vui-plain-dialog input'
const SLOTS = 'qev.getInternalSystemSlotHost()'
const UI = systemInPage('UISystem')
/** What has the keyboard, once it has come in: no key presses it before. */
const SETTLED_FOCUS = `[document.activeElement].find((element) => !element.closest('[${IN_MOTION_ATTRIBUTE}]'))`
const SCRIPT = systemInPage('ScriptingSystem')

/**
 * Choosing an option writes its own text to `answer`: 'north' sets `answer` to 'north'. An unset
 * `answer` therefore means that nothing was chosen.
 */
const option = (text: string) => ({ text, mode: 'vars', varOps: [{ key: 'answer', aLit: text }] })
const CHOICE = { id: 'way', type: 'branch', props: { choices: ['north', 'south', 'west'].map(option) } }
/**
 * The minimum of two characters makes an empty submission fail visibly, so a stray Enter or Space
 * can be noticed.
 */
const NAME = { id: 'name', type: 'playerInput', props: { variable: 'alias', minLength: 2 } }
const AGE = { id: 'age', type: 'playerInput', props: { variable: 'age', valueType: 'number', maxValue: 50 } }

/** Opens the game on the line "before"; the line "after" follows the blocks. */
async function play(blocks: object[], options?: BrowserContextOptions) {
  // The console listener and the story must be set before `goto`, or messages from the start would
  // be lost and the project's own story would load.
  const { page, url, errors } = await openPlayer(options)
  const logged: string[] = []
  page.on('console', (message) => {
    if (message.type() === 'error' && !isOptionalDocumentMissing(message)) logged.push(message.text())
  })
  await tell(page, [say('before'), ...blocks, say('after'), say('last'), say('end')])
  await page.goto(url)
  await restAt(page, 'before')
  const until = (expression: string) => expect.poll(() => page.evaluate(expression), SLOW)
  return {
    page,
    until,
    variable: (name: string) => page.evaluate(`${systemInPage('VariableSystem')}.getValue("${name}")`),
    // While the focused element is inside a moving view, the expression gives undefined and the
    // poll goes on. A button with an aria-label is known by that, others by their text.
    focused: () => until(`(button => button?.ariaLabel ?? button?.textContent)(${SETTLED_FOCUS}?.closest("button"))`),
    fieldHasFocus: () => until(`${SETTLED_FOCUS}?.tagName`).toBe('INPUT'),
    // A function, so that it gives what has been gathered up to the moment of the call.
    faults: () => [...errors, ...logged],
  }
}

function restAt(page: Page, line: string): Promise<void> {
  // Line and status are read in one evaluation, so they belong to the same moment. Before the
  // engine or its dialogue exists the result is no pair, and polling continues.
  const state = `(box => box && [box.getCurrentLine()?.text, box.getDialogueStatus()])(${systemInPage('DialogueSystem')})`
  return expect.poll(() => page.evaluate(state), SLOW).toEqual([line, ContentUIStatus.WaitingForInput])
}

/** No view is left, and one press of a key reaches the next line. */
async function expectKeysAlive(page: Page, line: string, next: string): Promise<void> {
  await restAt(page, line)
  // A screen over a resting line is still there while it plays its exit.
  await expect.poll(() => page.locator(MODAL).count(), SLOW).toBe(0)
  await page.keyboard.press('Space')
  await restAt(page, next)
}

async function hold(page: Page, key: string): Promise<void> {
  // Playwright marks a `down` of a key that is already down as a repeat. If the caller has pressed
  // the key before, all three are repeats; otherwise the first is a fresh press and two repeats
  // follow.
  for (let repeat = 0; repeat < 3; repeat++) await page.keyboard.down(key)
  await page.keyboard.up(key)
}

test.each(['Space', 'Enter'])(
  'the keyboard alone answers, and a held %s does nothing in what it opens',
  async (key) => {
    const { page, variable, focused, fieldHasFocus, faults } = await play([CHOICE, say('between'), NAME, AGE])
    const { keyboard } = page
    // The key goes down once to leave 'before' and open the choice. It stays down, so the repeats
    // and the release in `hold` arrive at the focused option and must not choose it.
    await keyboard.down(key)
    await focused().toBe('north')
    await hold(page, key)
    // Focus wraps at both ends: up from 'north' gives 'west', and down from there gives 'north'
    // again. Escape must not move it or close the choice, and the last step leaves 'south' to be
    // chosen.
    for (const [press, reached] of [
      ['ArrowUp', 'west'],
      ['ArrowDown', 'north'],
      ['Escape', 'north'],
      ['ArrowDown', 'south'],
    ] as const) {
      await keyboard.press(press)
      await focused().toBe(reached)
    }
    await keyboard.press(key)
    await restAt(page, 'between')

    await keyboard.down(key)
    await fieldHasFocus()
    await hold(page, key)
    // A held Space that got through would leave blanks in the field, and a held Enter would submit
    // it empty and mark it invalid.
    expect([await page.locator('input').inputValue(), await page.locator('[aria-invalid="true"]').count()]).toEqual([
      '',
      0,
    ])
    // The blank in the middle shows that Space is still text inside a field, though it advances
    // the story elsewhere.
    await keyboard.type('a r')
    await keyboard.down('Enter')
    // `fieldHasFocus` would accept any input, also the name field that is just closing, so this
    // waits for the number field itself to have focus and be out of motion.
    await page.locator(`${NUMBER_FIELD}:focus:not([${IN_MOTION_ATTRIBUTE}] *)`).waitFor()
    await hold(page, 'Enter')
    // The line break is typed as Enter. 51 is above the maximum of 50, so the dialog must stay
    // open and say why.
    await keyboard.type('51\n')
    expect(await page.getByRole('alert').textContent()).toBe('数值不能大于 50')
    // A step down, which gives the keyboard back to the field, and then past both step buttons to confirm.
    for (const press of ['Tab', key, 'Tab', 'Tab', 'Tab', key]) await keyboard.press(press)

    await expectKeysAlive(page, 'after', 'last')
    // The age is 50 because the refused 51 was lowered by one step before it was confirmed.
    expect(await Promise.all(['answer', 'alias', 'age'].map(variable))).toEqual(['south', 'a r', 50])
    expect(faults()).toEqual([])
  },
)

test.each(['click', 'tap'] as const)('a %s opens a question without answering it; the next answers', async (how) => {
  const { page, variable, focused, fieldHasFocus, faults } = await play([CHOICE, say('between'), NAME, AGE], {
    hasTouch: how === 'tap',
  })
  // This is the centre of the 480 by 270 window. The mouse button stays down for 300 ms, so the
  // question can open under the pointer before the release, which must not count as an answer.
  const pressMiddle = () =>
    how === 'tap' ? page.touchscreen.tap(240, 135) : page.mouse.click(240, 135, { delay: 300 })
  const press = (name: string) => page.getByRole('button', { name }).or(page.getByRole('menuitem', { name }))[how]()
  await pressMiddle()
  await focused().toBe('north')
  // The option has focus after a tap too, but its outline must be transparent then.
  const ring = await page.locator(':focus').evaluate((option) => getComputedStyle(option).outlineColor)
  if (how === 'tap') expect(ring).toBe('rgba(0, 0, 0, 0)')
  await press('west')
  await restAt(page, 'between')

  await pressMiddle()
  await fieldHasFocus()
  await page.keyboard.type('Lin')
  await press('确认')
  await page.locator(`${NUMBER_FIELD}:focus`).fill('7')
  await press('增加')
  await press('确认')

  await expectKeysAlive(page, 'after', 'last')
  // 7 was filled in and raised once by the step button, which gives 8.
  expect(await Promise.all(['answer', 'alias', 'age'].map(variable))).toEqual(['west', 'Lin', 8])
  expect(faults()).toEqual([])
})

test('the Enter that confirms a candidate of an input method submits nothing', async () => {
  const { page, variable, fieldHasFocus } = await play([NAME])
  await page.keyboard.press('Enter')
  await fieldHasFocus()
  // An open composition is set through the Chromium DevTools protocol, since `page.keyboard` can
  // only press keys or insert finished text.
  const inputMethod = await page.context().newCDPSession(page)
  await inputMethod.send('Input.imeSetComposition', { text: 'deng', selectionStart: 4, selectionEnd: 4 })
  // This Enter comes while 'deng' is still being composed. If it submitted the field, the name
  // would be 'deng' and not the text inserted next.
  await inputMethod.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Enter', code: 'Enter' })
  await page.keyboard.insertText('灯塔')
  await page.keyboard.press('Enter')
  await restAt(page, 'after')
  expect(await variable('alias')).toBe('灯塔')
})

test('a confirmation is answered by keys: Enter takes the focused button, and Escape declines', async () => {
  // Each row holds the name, the keys to press and the expected result. The name is at once the
  // block's id, the label of its confirm button and its result variable, so waiting for focus on
  // it proves that the right confirmation is open.
  const answers = [
    ['agreed', ['Enter'], true],
    ['refused', ['Shift+Tab', 'Enter'], false],
    ['dismissed', ['Escape'], false],
  ] as const
  const confirm = (name: string) => ({
    id: name,
    type: 'systemMessage',
    props: { mode: 'confirm', confirmText: name, resultVariable: name },
  })
  const { page, variable, focused, faults } = await play(answers.map(([name]) => confirm(name)))
  await page.keyboard.press('Space')
  for (const [name, keys] of answers) {
    await focused().toBe(name)
    for (const key of keys) await page.keyboard.press(key)
  }
  await expectKeysAlive(page, 'after', 'last')
  for (const [name, , answer] of answers) expect(await variable(name), name).toBe(answer)
  expect(faults()).toEqual([])
})

test('stacked screens hold the story, and each Escape closes one', async () => {
  const { page, until, focused, fieldHasFocus, faults } = await play([])
  // `void` drops the promise of the call, so `evaluate` returns at once and the test can go on
  // while the screen is open.
  const open = (slot: string, props: string) =>
    page.evaluate(`void ${SLOTS}.invoke('internal.system.${slot}', { ${props}, dismissible: true }, { modal: true })`)
  await open('input', 'variable: "alias"')
  await fieldHasFocus()
  await open('message', 'confirmText: "upper"')
  await focused().toBe('upper')
  await page.mouse.click(SKY.x, SKY.y)
  await page.mouse.wheel(0, 100)
  for (const key of ['Space', 'Enter', 'a', 'Control', 'Delete']) await page.keyboard.press(key, { delay: 80 })
  // After clicks, wheel and keys the story must still be at its first block, index 0, and Control
  // must not have left auto mode on or anything else moved it.
  await until(`[${SCRIPT}.isInAutoMode(), ${SCRIPT}.getCurrentCursorIndex()]`).toEqual([false, 0])

  // Only the first of these presses is fresh. The repeats must not close the input below the
  // message as well; that takes the separate Escape that follows.
  await hold(page, 'Escape')
  await fieldHasFocus()
  await page.keyboard.press('Escape')
  await expectKeysAlive(page, 'before', 'after')
  expect(faults()).toEqual([])
})

test('a screen comes back after being kept, lets Tab past it like the pointer, and cannot keep the keys', async () => {
  const { page, focused } = await play([])
  const toolbar = page.getByRole('button', { name: '跳过' })
  await toolbar.waitFor()
  // With the toolbar gone, its buttons cannot take the Tab that is pressed from the menu below.
  await page.evaluate(`${SLOTS}.close('internal.system.toolbar')`)
  await toolbar.waitFor({ state: 'detached' })
  // The views are kept on `globalThis` so that later evaluations can open the same objects again.
  // Two hooks throw on purpose, which is why this test does not ask for `faults`.
  await page.evaluate(`{
    const view = (text) => ${UI}.createChoiceView({ id: text, choices: [{ text }] })
    globalThis.screens = { bar: view('bar'), menu: view('menu'), broken: view('broken') }
    screens.menu.setPointerEventsPassthrough(true)
    screens.broken.onShow = screens.menu.onClose = () => { throw new Error('faulty hook') }
    void ${UI}.open(screens.bar, { size: '(50%, 20%)' })
  }`)
  await focused().toBe('bar')
  // The second round opens the very view that `close(false)` closed in the first, so it must take
  // focus again and still let Tab through to 'bar'.
  for (let round = 0; round < 2; round++) {
    await page.evaluate(`void ${UI}.openModal(screens.menu)`)
    await focused().toBe('menu')
    await page.keyboard.press('Tab')
    await focused().toBe('bar')
    await page.evaluate('screens.menu.close(false)')
  }
  // The failure of the hook has to reach the caller, and the view that failed must not hold the
  // keyboard once 'bar' is closed too.
  await expect(page.evaluate(`${UI}.openModal(screens.broken)`)).rejects.toThrow('faulty hook')
  await page.evaluate('screens.bar.close()')
  await expectKeysAlive(page, 'before', 'after')
})

test('the next press beside the options shows what the player has hidden under a choice, and answers nothing', async () => {
  const { page, focused, variable, faults } = await play([CHOICE])
  await page.keyboard.press('Space')
  await focused().toBe('north')
  const hide = page.getByRole('button', { name: '隐藏' })
  const isLineHidden = () => page.evaluate(`${systemInPage('DialogueSystem')}.isDialogueHidden()`)
  // A click and a turn of the wheel must each do no more than bring the hidden parts back. The
  // hide button goes and returns with them, so it serves as the sign for both states.
  for (const press of [() => page.mouse.click(SKY.x, SKY.y), () => page.mouse.wheel(0, 100)]) {
    await hide.click()
    await hide.waitFor({ state: 'detached' })
    await press()
    await hide.waitFor()
    expect(await isLineHidden()).toBe(false)
  }
  // Hidden again, but this time the click lands on an option, which answers straight away without
  // first bringing the rest back.
  await hide.click()
  await page.getByText('south').click()
  await restAt(page, 'after')
  expect(await variable('answer')).toBe('south')
  expect(faults()).toEqual([])
})

test.each([
  ['a choice', CHOICE],
  ['an input', NAME],
])('a load or a jump under %s leaves no view behind and the keys alive', async (_, question) => {
  const { page, variable, faults } = await play([say('between'), question])
  // The save is made at 'before', where the load must return. The empty `then` makes `evaluate`
  // wait for the save without passing its result out of the page.
  await page.evaluate(`${systemInPage('ArchiveSystem')}.quickSave().then(() => {})`)
  await page.keyboard.press('Space')
  await restAt(page, 'between')
  // Both ways lead back to 'before', by the save or by starting the same nodes at index 0.
  // `expectKeysAlive` then moves on to 'between', so the next round can open the question with the
  // same Space.
  for (const leave of [`${systemInPage('ArchiveSystem')}.quickLoad()`, `qev.reload([...${SCRIPT}.getNodes()], 0)`]) {
    await page.keyboard.press('Space')
    // Matches a focused button or input, so one wait serves both the choice and the name field.
    await page.locator(`${MODAL} :is(button, input):focus`).waitFor()
    await page.evaluate(`void ${leave}`)
    await expectKeysAlive(page, 'before', 'between')
  }
  expect([await variable('answer'), await variable('alias')]).toEqual([undefined, undefined])
  expect(faults()).toEqual([])
})

test('a choice that is closed unanswered comes back in the built-in view, and then fails the story', async () => {
  const { page, focused } = await play([CHOICE])
  await page.keyboard.press('Space')
  await focused().toBe('north')
  // Closing everything without an answer brings the choice back once, in another view. The second
  // closing must end in an alert, not in a story that goes on without an answer.
  await page.evaluate(`${UI}.closeAllContainers()`)
  await page.locator('.choice-item button:focus').waitFor()
  await page.evaluate(`${UI}.closeAllContainers()`)
  expect(await page.getByRole('alert').textContent()).toContain('closed without a selection')
})

test('F5 is kept from the browser wherever the player has clicked', async () => {
  // The window is taller than the default 480 by 270, which leaves room above the stage for a
  // click that misses it.
  const { page, until, focused, fieldHasFocus } = await play([CHOICE, NAME], { viewport: { width: 480, height: 400 } })
  // Listening in the capture phase stores the event before later handlers see it. Its
  // `defaultPrevented` is read only after the dispatch, when they have had their turn.
  await page.evaluate('addEventListener("keydown", (event) => { globalThis.lastKey = event }, true)')
  const expectKept = async () => {
    await page.keyboard.press('F5')
    await until('[lastKey.key, lastKey.defaultPrevented]').toEqual(['F5', true])
  }
  const clickBesideStage = () => page.mouse.click(240, 5)
  await clickBesideStage()
  await expectKept()
  await page.keyboard.press('Space')
  await focused().toBe('north')
  await clickBesideStage()
  await expectKept()
  await page.keyboard.press('Enter')
  await fieldHasFocus()
  await expectKept()
})

test('a click on the bare stage ends a wait for the player', async () => {
  const wait = { id: 'wait', type: 'wait', props: { waitForInput: true } }
  // `play` cannot be used, because it waits for the line 'before' and this story begins with a
  // wait.
  const { page, url } = await openPlayer()
  await tell(page, [wait, say('after')])
  await page.goto(url)
  // Polling repeats the click as well as the question, since a click before the game is ready has
  // no effect. It stops as soon as index 1, the line after the wait, is reached.
  const clickAndAskPlace = async () => {
    await page.mouse.click(SKY.x, SKY.y)
    return page.evaluate(`${SCRIPT}.getCurrentCursorIndex()`)
  }
  await expect.poll(clickAndAskPlace, SLOW).toBe(1)
})

test('a save page that is slow to come shows it, and the question behind it takes neither clicks nor keys', async () => {
  const { page, focused, variable, faults } = await play([CHOICE])
  // The promise runs its callback at once, so `answer` is the real resolver before the route is
  // set. Until it is called, the save page's document is held back and the sign for a coming
  // screen stays.
  let answer = () => {}
  const isAnswered = new Promise<void>((resolve) => {
    answer = resolve
  })
  await page.route('**/save-screen.json', async (route) => {
    await isAnswered
    await route.fallback()
  })
  await page.keyboard.press('Space')
  await focused().toBe('north')
  await page.locator('[data-visual-ui-toolbar-action="save"]').click()
  await page.locator('.coming-screen-sign').waitFor()
  const south = await page.getByText('south').boundingBox()
  // Raw coordinates are used because a locator's click would wait until nothing covers the option,
  // and here it is meant to be covered.
  await page.mouse.click((south?.x ?? 0) + 5, (south?.y ?? 0) + 5)
  for (const key of ['ArrowDown', 'Enter', 'Space']) await page.keyboard.press(key)

  answer()
  await page.locator('[data-visual-ui-assets="ready"] .vui-save-grid').waitFor()
  await page.locator('.coming-screen-sign').waitFor({ state: 'hidden' })
  // Closing the save page must give focus back to the option that had it, with the question still
  // unanswered.
  await page.keyboard.press('Escape')
  await focused().toBe('north')
  expect(await variable('answer')).toBeUndefined()
  expect(faults()).toEqual([])
})

test('over a choice that lacks a picture, the keyboard reaches only the notice that covers it and the toolbar', async () => {
  const { page, focused, variable } = await play([CHOICE])
  // The route must be set before Space opens the choice. It keeps the real document and adds one
  // image whose file cannot be loaded.
  await page.route('**/choice-dialog.json', async (route) => {
    const document = await (await route.fetch()).json()
    const lost = { id: 'lost', type: 'image', rect: { x: 0, y: 0, w: 100, h: 100 }, props: { asset: 'lost.png' } }
    await route.fulfill({ json: { ...document, elements: [...document.elements, lost] } })
  })
  await page.keyboard.press('Space')
  await focused().toBe('重试')
  // Going forward twice and back once, focus must settle on the notice's retry button again and
  // not on an option beneath it.
  for (const key of ['Tab', 'Tab', 'Shift+Tab']) {
    await page.keyboard.press(key)
    await focused().toBe('重试')
  }
  await page.keyboard.press('Enter')
  await focused().toBe('north')
  expect(await variable('answer')).toBeUndefined()
})

test('a card beside the story does not wait for a late picture, whose button can be pressed once it is seen', async () => {
  const { page, until } = await play([])
  const rect = (x: number) => ({ x, y: 100, w: 400, h: 200 })
  const events = { onClick: { type: 'value.set', source: 'game', target: 'answer', value: 'pressed' } }
  const elements = [
    { id: 'text', type: 'text', rect: rect(100), props: { text: 'A card' } },
    { id: 'go', type: 'button', rect: rect(700), props: { image: 'late.svg' }, events },
  ]
  await page.route('**/ui/card.json', (route) =>
    route.fulfill({ json: { canvas: { width: 1920, height: 1080 }, elements } }),
  )
  // Holds the picture back until `arrive` is called, so the card can be examined while its button
  // has no image yet.
  let arrive = () => {}
  const hasArrived = new Promise<void>((resolve) => {
    arrive = resolve
  })
  await page.route('**/late.svg', async (route) => {
    await hasArrived
    const body = '<svg xmlns="http://www.w3.org/2000/svg" width="4" height="2"/>'
    await route.fulfill({ body, contentType: 'image/svg+xml' })
  })
  await page.evaluate("void qev.getExtension('ui-extension-host').open('ui:card', {}, {}, false)")
  // The card must count as ready and show its text while the picture is still on its way.
  await page.locator('[data-visual-ui-assets="ready"]').getByText('A card').waitFor()
  const button = page.locator('.vui-image-button')
  expect(await button.isVisible()).toBe(false)
  arrive()
  // The click waits until the button is visible, so it succeeds only if the late picture makes it
  // appear.
  await button.click()
  await until(`${systemInPage('VariableSystem')}.getValue("answer")`).toBe('pressed')
})

test('auto mode that a menu has switched on goes on when a click closes the menu', async () => {
  const { page, until } = await play([])
  // The id is also the label, by which the buttons are found later. They start at y 100 and 500
  // and are 200 high, so they do not overlap.
  const button = (id: string, y: number, type: string) => ({
    id,
    type: 'button',
    rect: { x: 100, y, w: 400, h: 200 },
    props: { text: id },
    events: { onClick: { type } },
  })
  const elements = [button('auto', 100, 'dialogue.enterAuto'), button('leave', 500, 'ui.close')]
  await page.route('**/ui/menu.json', (route) =>
    route.fulfill({ json: { canvas: { width: 1920, height: 1080 }, elements } }),
  )
  await page.evaluate("void qev.getExtension('ui-extension-host').open('ui:menu', {}, {}, true)")
  await page.getByRole('button', { name: 'auto' }).click()
  await until(`${SCRIPT}.isInAutoMode()`).toBe(true)
  await page.getByRole('button', { name: 'leave' }).click()
  // Nothing is pressed after the menu has closed, so only auto mode can carry the story past index
  // 0.
  await until(`${SCRIPT}.getCurrentCursorIndex()`).toBeGreaterThan(0)
})
