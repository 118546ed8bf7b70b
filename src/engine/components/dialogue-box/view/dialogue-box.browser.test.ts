/*
 * Plays short dialogues in a real browser and checks what the page then shows: visibility, text
 * and computed styles. A test starts its game with playDialogue, waits for a state such as "one
 * complete", which joins the line's text and its status, then presses a key, clicks or changes the
 * style and looks again. Waiting comes before looking, because typing and fading take time. Style
 * documents built by the helpers below share one canvas size, so their numbers can be compared
 * with CSS pixels.
 */
import { OPDestroyDialogue } from '@engine/scripting/operations/stage/destroy-dialogue'
import { fake } from '@engine/testing/fakes/fake'
import { paint } from '@engine/testing/probes/pictures'
import { playDialogue, quickLine, slowLine } from '@engine/testing/rigs/dialogue-game'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { UI_EXTENSION_HOST_KEY, type UIExtensionHostApi } from '@engine/types/extension'
import { QEVSlotType } from '@engine/types/slots'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'

/**
 * Sends a real key press, so focus matters. On a line still being typed it completes the line, and
 * on a complete one it moves to the next.
 */
const enter = () => userEvent.keyboard('{Enter}')
/**
 * With both options, an element that is laid out but faded to opacity 0 or set to visibility
 * hidden counts as unseen, also when an ancestor causes it.
 */
const isSeen = (element: Element) => element.checkVisibility({ opacityProperty: true, visibilityProperty: true })

/**
 * The type doubles as the id, so a document made with this helper should hold one layer of each
 * type. A caller who needs another height spreads the result and replaces rect.
 */
const layer = (type: string, x: number, w: number, style = {}) => ({
  id: type,
  type,
  rect: { x, y: 800, w, h: 200 },
  style,
  props: { runtimeOverride: true },
})
/**
 * The frame is put in front of whatever the caller adds.
 */
const styleDocument = (...elements: object[]) => ({
  version: 2,
  name: 'test',
  canvas: { width: 1920, height: 1080 },
  elements: [layer('dialogue-frame', 300, 1500), ...elements],
})

test('narration has no name card, a speaker has one, and a closed box leaves the page', async () => {
  const game = await playDialogue([
    quickLine('one'),
    quickLine('two', { name: 'Mio' }),
    new OPDestroyDialogue({ animated: true }),
  ])
  await expect.poll(() => isSeen(game.find('.dialog-bg'))).toBe(true)
  expect(game.find('.dialogue-text-content').textContent).toBe('one')
  expect(isSeen(game.find('.name-card-bg'))).toBe(false)
  await enter()
  await expect.poll(() => isSeen(game.find('.name-card-bg'))).toBe(true)
  expect(game.find('.dialogue-name-content').textContent).toBe('Mio')
  await enter()
  // Called without the opacity option, so a box that has merely faded out would fail here: the
  // text has to stop being rendered.
  await expect.poll(() => game.find('.text').checkVisibility()).toBe(false)
})

test('a style document places the text, and shows the portrait only with a speaker who has one', async () => {
  const speakerPortrait = { uri: paint(4, 4, (pen) => pen.fillRect(0, 0, 4, 4)).toDataURL(), expression: 'smile' }
  const game = await playDialogue(
    [quickLine('one', { name: 'Mio', speakerPortrait }), quickLine('two')],
    styleDocument(layer('dialogue-text', 340, 1400), layer('dialogue-portrait', 40, 200)),
  )
  await game.reaches('one complete')
  const { offsetLeft, offsetWidth } = game.find('.text')
  // The layer's x of 340 and width of 1400 arrive as they are, and zero padding makes the text
  // start right at the edge of its rectangle.
  expect([offsetLeft, offsetWidth, getComputedStyle(game.find('.text')).padding]).toEqual([340, 1400, '0px'])
  await expect.poll(() => isSeen(game.find('[data-expression="smile"] > [data-portrait-buffer="current"]'))).toBe(true)
  await enter()
  await expect.poll(() => game.holder.querySelector('[data-portrait-buffer]')).toBeNull()
})

test('a long name stays on its card, in smaller letters, and a short one after it has its full size', async () => {
  // rect comes after the spread and so replaces the helper's, giving a card 200 wide. Nine
  // full-width characters at 30px need about 270px, so the first name cannot fit unless it
  // shrinks.
  const name = { ...layer('dialogue-name', 340, 200, { fontSize: 30 }), rect: { x: 340, y: 760, w: 200, h: 40 } }
  const game = await playDialogue(
    [
      quickLine('one', { name: '灯塔的守灯人老爷爷' }),
      quickLine('two', { name: 'Mio' }),
      quickLine('three', { name: 'Leuchtturmwärterswitwenverein' }),
    ],
    styleDocument(layer('dialogue-text', 340, 1400), name),
  )
  await game.reaches('one complete')
  const card = game.find('.name-card')
  const fontSize = () => Number.parseFloat(getComputedStyle(card).fontSize)
  const isOnCard = () => game.find('.dialogue-name-content').offsetWidth <= card.clientWidth
  expect(isOnCard()).toBe(true)
  expect(fontSize()).toBeLessThan(30)
  await enter()
  await game.reaches('two complete')
  // The reduction for the first name must not carry over to the second.
  expect(fontSize()).toBe(30)
  await enter()
  await game.reaches('three complete')
  expect(isOnCard()).toBe(true)
})

test('a line whose paint needs other elements than the last one is typed into those', async () => {
  const game = await playDialogue([quickLine('one'), slowLine('two'), quickLine('three')])
  const slots = game.engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
  await game.reaches('one complete')
  // Gives stops at 0 and 100.
  const stops = ['#fff', '#f80'].map((color, index) => ({ color, position: index * 100 }))
  const textFill = { type: 'linear-gradient', angle: 90, stops }
  game.setStyle(styleDocument(layer('dialogue-text', 340, 1400, { textFill })))
  await enter()
  // Needs the slow line: a quick one could be complete before the gradient is looked at.
  await game.reaches('two typing')
  expect(game.find('[data-typewriter-paint-pair="gradient"]').textContent).toBe('two')
  game.setStyle(null)
  // The leading brace would end the rule this text is put into and open one for body. The opacity
  // check at the end shows that the page is unaffected.
  slots.updateSlotData(QEVSlotType.DialogueBox, {
    styles: { dialogue: { background: { css: '} body { opacity: 0' } } },
  })
  // The first press completes "two", the second goes on to "three", which has to be typed into
  // plain content after the gradient is gone.
  await userEvent.keyboard('{Enter}{Enter}')
  await game.reaches('three complete')
  expect(game.find('.dialogue-text-content:not([data-typewriter-paint-pair])').textContent).toBe('three')
  expect(getComputedStyle(document.body).opacity).toBe('1')
})

test('a link acts without advancing, not during a performance, and gives the keys back', async () => {
  // URI encoding keeps the JSON's own brackets and quotes out of the link tag's markup.
  const payload = encodeURIComponent(JSON.stringify({ type: 'ui', target: 'ui:map' }))
  const game = await playDialogue([quickLine(`[link=${payload}]one[/link]`), quickLine('two')])
  const open = vi.fn(async () => {})
  game.engine.registerExtension(UI_EXTENSION_HOST_KEY, fake<UIExtensionHostApi>({ open }))
  await game.reaches('one complete')
  await userEvent.click(game.find('.dialogue-hyperlink'))
  const release = game.scripting.acquirePerformanceInputLock()
  await userEvent.click(game.find('.dialogue-hyperlink'))
  release()
  // Two clicks, one call: the click made under the lock did nothing.
  expect(open.mock.calls).toEqual([['ui:map', {}, {}, true]])
  expect(game.state()).toBe('one complete')
  // The link was clicked last and could hold the focus, in which case Enter would press it again
  // instead of moving the story on.
  await enter()
  await game.reaches('two complete')
})

test('custom CSS styles the frame at the scale of its document, beneath the decoration, unless it is hidden', async () => {
  // Nested in the frame's rule, the body selector can match only inside the frame, so the page
  // keeps its opacity of 1.
  const customCss = 'border: 8px solid red; &::after { content: "x" } body { opacity: 0 }'
  const frame = {
    ...layer('dialogue-frame', 300, 1500, { borderWidth: 2, customCss }),
    props: { runtimeOverride: true, frameDecoration: { borderTop: '6px solid blue' } },
  }
  const withFrame = (hidden: boolean) => ({
    ...styleDocument(),
    canvas: { width: 3840, height: 2160 },
    elements: [{ ...frame, hidden }],
  })
  const game = await playDialogue([quickLine('one'), quickLine('two')], withFrame(false))
  const look = () => [
    getComputedStyle(game.find('.dialog-bg')).borderWidth,
    getComputedStyle(game.find('.dialog-bg'), '::after').content,
    getComputedStyle(document.body).opacity,
  ]
  await game.reaches('one complete')
  // The canvas is 3840 wide and shown at half size. The custom border of 8px becomes 4px, the
  // decoration's top border of 6px becomes 3px and wins at the top, and the layer's own
  // borderWidth of 2 shows nowhere.
  expect(look()).toEqual(['3px 4px 4px', '"x"', '1'])
  game.setStyle(withFrame(true))
  await enter()
  await game.reaches('two complete')
  expect(look()).toEqual(['0px', 'none', '1'])
})

test('custom CSS of the name layer paints the name card', async () => {
  const style = { fill: 'transparent', customCss: 'background: linear-gradient(red, blue); &::after { content: "x" }' }
  const game = await playDialogue(
    [quickLine('one', { name: 'Mio' })],
    styleDocument(layer('dialogue-name', 300, 200, style)),
  )
  await game.reaches('one complete')
  // The fill is transparent, so a gradient here can only come from the custom CSS.
  expect(getComputedStyle(game.find('.name-card-bg')).backgroundImage).toMatch(/^linear-gradient/)
  expect(getComputedStyle(game.find('.name-card-bg'), '::after').content).toBe('"x"')
})

test('every glyph is underlined, an odd font name keeps the size, and a shake waits for its glyph', async () => {
  // An apostrophe that broke the font declaration could take the size with it, hence the 40px
  // check.
  const style = { underline: true, fontFamily: "Ann's Hand", fontSize: 40 }
  const game = await playDialogue(
    [slowLine('灯塔 [shake=2]late[/shake]')],
    styleDocument(layer('dialogue-text', 340, 1400, style)),
  )
  // The state begins with the line's text, so only its end is matched.
  await expect.poll(game.state).toMatch(/typing$/)
  const shake = () => getComputedStyle(game.find('[data-dialogue-inline-motion-glyph]')).animationPlayState
  expect(game.find('.typewriter-char')).toHaveStyle({ textDecorationLine: 'underline', fontSize: '40px' })
  expect(shake()).toBe('paused')
  // Completing the line brings out the glyph, and its motion may start.
  await enter()
  await expect.poll(shake).toBe('running')
})

test("a name card that is a game's own picture has nothing of the default look", async () => {
  const game = await playDialogue([quickLine('one'), quickLine('two', { name: 'Mio' })])
  await game.reaches('one complete')
  const image = { uri: paint(4, 4, (pen) => pen.fillRect(0, 0, 4, 4)).toDataURL() }
  const slots = game.engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
  slots.updateSlotData(QEVSlotType.DialogueBox, { styles: { name_card: { card_background: { image } } } })
  await enter()
  await expect.poll(() => getComputedStyle(game.find('.name-card-bg')).backgroundImage).toContain('url(')
  // The default margin, rounding and shadow would distort a picture that brings its own shape.
  expect(game.find('.name-card-bg')).toHaveStyle({ margin: '0px', borderRadius: '0px', boxShadow: 'none' })
})

test('the backdrop goes and comes with a hidden box', async () => {
  // Half opacity still counts as seen, as isSeen refuses only zero.
  const backdrop = layer('dialogue-backdrop', 0, 1920, { fill: '#000', opacity: 50 })
  const game = await playDialogue([quickLine('one')], styleDocument(backdrop))
  const isDimmed = () => isSeen(game.find('.dialogue-box-container'))
  await game.reaches('one complete')
  await expect.poll(isDimmed).toBe(true)
  // The right button hides the box, and force skips the check that the element can be clicked.
  await userEvent.click(game.find('.text'), { button: 'right', force: true })
  await game.reaches('one complete hidden')
  await expect.poll(isDimmed).toBe(false)
  // With the box hidden, this press brings it back instead of advancing.
  await enter()
  await expect.poll(isDimmed).toBe(true)
})
