/*
 * Checks in a real browser how painted text is split into a face and an effects layer, as the
 * assertions need computed styles, layout boxes and focus. The tests mount the layer with a paint
 * source and may draw it again with another. Some let a typewriter write into the content element,
 * with the effects host as its mirror, and compare what ends up in both.
 */
import { mount } from '@engine/testing/rigs/mount'
import { expect, onTestFinished, test } from 'vitest'
import { DialogueTypewriter } from '../typewriter'
import { USER_CONTENT } from '../user-content'
import { type VisualUITextPaintSource, visualUITextPaintStyle } from './paint-style'
import { VisualUITextPaintLayer, type VisualUITextPaintLayerProps } from './text-paint-layer'

const STACK = '[data-visual-ui-text-paint-stack]'
/**
 * Present only when there are layers: a lone face does not carry this attribute.
 */
const FACE = '[data-visual-ui-text-paint-face]'
const EFFECTS = '[data-visual-ui-text-paint-outline-host]'
const GLYPH = '[data-visual-ui-text-texture-glyph]'

const gradient = { type: 'linear-gradient', stops: [{ color: 'red' }, { color: 'blue' }] }
const glyphImage = { type: 'image', asset: 'data:,', scope: 'glyph' }
/**
 * The face strokes the first outline at 2px, and the second needs 2 + 2 * 3 = 8px beneath it.
 */
const twoOutlines = { width: 2, color: 'black', outer: { width: 3, color: 'lime' } }

/**
 * A component's text is unknown until React renders it, which is what the glyph splitting test
 * relies on.
 */
const Name = () => 'Mio'

const painted = (source: VisualUITextPaintSource, props: Partial<VisualUITextPaintLayerProps> = {}) => (
  <VisualUITextPaintLayer paintStyle={visualUITextPaintStyle(source)} {...props} />
)

test('typed glyphs get the full address of a texture, which a style sheet in another folder cannot misread', () => {
  const { find } = mount(
    painted({ textFill: { type: 'image', asset: './assets/paper.png' } }, { commandContentHost: true }),
  )
  // The expected address is resolved against the page, so the variable has to hold an absolute
  // URL.
  const address = new URL('./assets/paper.png', document.baseURI)
  expect(find(FACE).style.getPropertyValue('--typewriter-paint-face-background-image')).toBe(`url("${address}")`)
})

// The last two columns say whether a stack is drawn and which pair kind the face names. Pairing
// needs a typewriter host, hence the gradient with a shadow is stacked but has no kind.
test.each([
  ['a stroke and a shadow', { textStroke: { width: 2 }, textShadows: [{ blur: 2 }] }, {}, false, undefined],
  ['a bare gradient', { textFill: gradient }, {}, false, undefined],
  ['a gradient with a shadow', { textFill: gradient, textShadows: [{ blur: 2 }] }, {}, true, undefined],
  ['a forced layer', {}, { forceLayer: true }, true, undefined],
  ['a typed colour', {}, { commandContentHost: true }, false, undefined],
  ['a typed gradient', { textFill: gradient }, { commandContentHost: true }, true, 'gradient'],
  ['typed outlines', { textStroke: twoOutlines }, { commandContentHost: true }, true, 'solid'],
  ['a typed glyph texture', { textFill: glyphImage }, { commandContentHost: true }, true, 'image-glyph'],
])('the layers of %s', (_, source, props, isStacked, pair) => {
  const { host } = mount(painted(source, props))
  expect(host.querySelector(STACK) !== null).toBe(isStacked)
  expect(host.querySelector<HTMLElement>(FACE)?.dataset.typewriterPaintPair).toBe(pair)
})

test.each([
  ['wrapped', { display: 'block', width: 120 }],
  ['centred', { display: 'flex', width: 400, height: 90, padding: 7, alignItems: 'center', justifyContent: 'center' }],
  ['inline', {}],
])('both layers of a %s text lie where the plain text does', (_, style) => {
  const children = <b>The lamps of the harbour</b>
  const { host, draw, find } = mount(painted({}, { style, children }))
  const boxOf = (element: HTMLElement) => element.getBoundingClientRect().toJSON()
  // Measured while the text is still a lone element, as the reference for both layers drawn next.
  const plain = boxOf(find('b'))

  draw(painted({ textStroke: twoOutlines }, { style, children }))
  // The query finds the copy in the effects layer and the one in the face. Comparing whole lists
  // also fixes their number at two.
  expect([...host.querySelectorAll('b')].map(boxOf)).toEqual([plain, plain])
  expect(getComputedStyle(find(EFFECTS))).toMatchObject({ webkitTextStrokeWidth: '8px', pointerEvents: 'none' })
  expect(getComputedStyle(find(FACE)).webkitTextStrokeWidth).toBe('2px')
})

test('under a gradient both outlines lie beneath the face, which a stroke of its own would cover', () => {
  const { find } = mount(painted({ textFill: gradient, textStroke: twoOutlines }))
  const effects = getComputedStyle(find(EFFECTS))
  expect(getComputedStyle(find(FACE)).webkitTextStrokeWidth).toBe('0px')
  expect(effects.webkitTextStrokeWidth).toBe('2px')
  // Lime is the outer outline, here drawn as shadows. It reaches 4px from the glyph's edge: 1px
  // for the outer half of the first stroke, plus its own 3px.
  expect(effects.textShadow).toContain('rgb(0, 255, 0) 4px 0px 0px')
})

test('a glyph texture splits graphemes inside markup, unless a component hides some of the text', () => {
  const { host, draw } = mount(
    painted(
      { textFill: glyphImage },
      {
        children: (
          <>
            👩‍🚀
            <br />
            {false}
            <b>{12}</b>
          </>
        ),
      },
    ),
  )
  // The joined emoji stays one glyph although it is several code points, the number 12 is split
  // like text, and the line break and `false` give none.
  expect([...host.querySelectorAll(GLYPH)].map((glyph) => glyph.textContent)).toEqual(['👩‍🚀', '1', '2'])

  draw(
    painted(
      { textFill: glyphImage },
      {
        children: (
          <>
            Hi <Name />
          </>
        ),
      },
    ),
  )
  // `Name` is still an unrendered element when the children are split, so the split is incomplete
  // and even "Hi" stays whole.
  expect(host.querySelector(GLYPH)).toBeNull()
})

test('a typed line follows a change of paint, and its slanted words keep the fill when shown whole', () => {
  const props = { commandContentHost: true, contentProps: { id: 'content' } }
  const { host, draw, find } = mount(painted({}, props))
  const typewriter = new DialogueTypewriter(find('#content'))
  // Runs even when an expectation fails, so no typewriter outlives its test.
  onTestFinished(() => typewriter.destroy())
  void typewriter.start('a[i]b[/i]', 0)

  draw(painted({ textFill: gradient, textShadows: [{ blur: 2 }] }, props))
  // The new paint adds layers, which replaces the content element. The typewriter still holds the
  // old one and has to be handed the new one and its mirror.
  typewriter.setElement(find('#content'))
  typewriter.setMirrorElement(find(EFFECTS))
  // The two are a and b. The query covers the whole host, so the mirror must not hold glyphs of
  // its own while they are paired.
  expect(host.querySelectorAll('.typewriter-char')).toHaveLength(2)
  expect(getComputedStyle(find('.typewriter-char-face')).backgroundImage).toContain('rgb(255, 0, 0)')
  expect(getComputedStyle(find('.typewriter-char-effect')).textShadow).toContain('2px')

  typewriter.renderCompleted()
  // Shown whole, the slanted word is an `i` element inside the face and has to carry the gradient
  // itself.
  expect(getComputedStyle(find(`${FACE} i`)).backgroundImage).toContain('rgb(255, 0, 0)')
})

test('the words of a Hebrew line run from right to left in both layers, while it is typed and then', async () => {
  const props = { commandContentHost: true, contentProps: { id: 'content', ...USER_CONTENT } }
  const { host, find } = mount(painted({ textStroke: twoOutlines }, props))
  const typewriter = new DialogueTypewriter(find('#content'))
  onTestFinished(() => typewriter.destroy())
  typewriter.setMirrorElement(find(EFFECTS))
  const isSecondWordLeft = (layer: string) => {
    const [first, second] = [...host.querySelectorAll(`${layer} .typewriter-word`)].map((word) =>
      word.getBoundingClientRect(),
    )
    // Yields undefined when a layer has fewer than two words, which fails the comparison with true
    // as well.
    return first && second && second.right <= first.left
  }
  await typewriter.start('שלום עולם', 0)
  // The effects host takes its `dir` from `contentProps`; without it the two layers could run in
  // different directions.
  expect(['#content', EFFECTS].map(isSecondWordLeft)).toEqual([true, true])
  typewriter.renderCompleted()
  expect(['#content', EFFECTS].map(isSecondWordLeft)).toEqual([true, true])
})

test('of a link in layered text only the face takes the focus', () => {
  const { find } = mount(painted({}, { forceLayer: true, children: <button type="button">map</button> }))
  // `focus()` does nothing on an element inside an inert layer, so the active element tells the
  // two copies apart.
  const takesFocus = (layer: string) => {
    find(`${layer} button`).focus()
    return document.activeElement === find(`${layer} button`)
  }
  expect([takesFocus(EFFECTS), takesFocus(FACE)]).toEqual([false, true])
})
