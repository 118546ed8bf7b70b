/*
 * Runs the typewriter in a real browser, for what depends on layout, computed styles and
 * animations. The tests mount a host of fixed width and line height, play or complete a text in
 * it, and then measure characters or read styles. The mounted host stays in the document until its
 * test has finished, because boxes and computed styles need it there.
 */
import { PerformanceClock } from '@engine/base/performance-clock'
import { DIALOGUE_REVEAL_EFFECTS } from '@engine/types/text-reveal'
import { expect, onTestFinished, test, vi } from 'vitest'
import { DialogueTypewriter } from './typewriter'
import type { DialogueTypewriterOptions } from './typewriter-options'

/**
 * The 30px line height is the unit by which `characterPlaces` counts lines, and the paired fill
 * sizes further down build on the 200px width; change them together.
 */
function mount(options: DialogueTypewriterOptions = {}) {
  const host = document.body.appendChild(document.createElement('div'))
  host.style.cssText = 'width: 200px; font-family: sans-serif; font-size: 20px; line-height: 30px'
  const typewriter = new DialogueTypewriter(host, options)
  onTestFinished(() => {
    typewriter.destroy()
    host.remove()
  })
  // Throws on a missing element, so a wrong selector fails by name and not as a null further on.
  const find = (selector: string) => {
    const element = host.querySelector<HTMLElement>(selector)
    if (!element) throw new Error(`nothing matches ${selector}`)
    return element
  }
  return { host, typewriter, find }
}

/** The line and the left edge of every character but blanks. */
function characterPlaces(host: HTMLElement) {
  const places: { line: number; left: number }[] = []
  const walker = document.createTreeWalker(host, NodeFilter.SHOW_TEXT)
  const range = document.createRange()
  for (let run = walker.nextNode(); run instanceof Text; run = walker.nextNode()) {
    // With the `u` flag a match is a whole code point: an emoji of two UTF-16 units is measured
    // once, over both.
    for (const match of run.data.matchAll(/\S/gu)) {
      range.setStart(run, match.index)
      range.setEnd(run, match.index + match[0].length)
      const { left, top, height } = range.getBoundingClientRect()
      places.push({ line: Math.floor((top + height / 2 - host.getBoundingClientRect().top) / 30), left })
    }
  }
  return places
}

test.each([
  'AVATAR office, "waffle" To. Supercalifragilisticexpialidocious indeed!',
  '一二三四五六七八九十，「『好』」。ちょっと待って……ください！',
  '混合 mixed 😀 text，[b]bold 粗体[/b] and more of it',
  '一二[rt=a long annotation]三四[/rt]五六[rt=わたくし]七[/rt]八九十一二三四五六',
  '一二三[i]四五六七八九十，[wait]一二三四五六七八九十[/i]一二三',
  '一二三[bgcolor=navy]四五六七八九十，[wait]一二三四五六七八九十[/bgcolor]一二三',
  'قال مرحبا بالعالم 123, [b]hello[/b] big world، [shake]شكرا 45[/shake]',
])('no character moves when a finished text is compacted: %s', async (text) => {
  const { host, typewriter } = mount()
  // No speed is set, so the text shows at once; `continue` then takes the samples with a `[wait]`
  // past it to their end.
  await typewriter.start(text)
  await typewriter.continue()
  const revealed = characterPlaces(host)
  typewriter.compactFinished()
  // Lines must agree exactly, left edges to within half a pixel.
  expect(characterPlaces(host)).toEqual(revealed.map(({ line, left }) => ({ line, left: expect.closeTo(left, 0) })))
})

test('no row begins within a word that is styled in part, or with the mark after it', async () => {
  const { host, typewriter } = mount()
  const text =
    'She [i]never ever[/i]? [c=red]W[/c]ould ([b]surely[/b]), un[b]believ[/b]able! "[link=a]Here[/link]," he said.'
  // Both ways to a full text are tried, since each builds the host's content anew.
  for (const show of [() => typewriter.start(text, 0), () => typewriter.renderCompleted(text)]) {
    await show()
    const words = host.textContent.split(' ')
    // Twenty widths, from 180 to 313 pixels, move the row ends across different words.
    for (let width = 180; width < 320; width += 7) {
      host.style.width = `${width}px`
      const places = characterPlaces(host)
      // Takes the word's characters off the front of `places`, so the words have to be visited in
      // order and once each. More than one line in the set means that the word was broken.
      const rowsOf = (word: string) => new Set(places.splice(0, word.length).map(({ line }) => line)).size
      expect(words.filter((word) => rowsOf(word) > 1)).toEqual([])
    }
  }
})

test('a very long text with many marks does not freeze the page', () => {
  const { host, typewriter } = mount()
  // 19 characters repeated 900 times make 17,100, below the 30,000 at which the next test sees a
  // text cut, so the whole of it is expected.
  typewriter.renderCompleted('灯塔的光，扫过[b]海面[/b]。「你也睡不着吗？」'.repeat(900))
  expect(host.textContent).toBe('灯塔的光，扫过海面。「你也睡不着吗？」'.repeat(900))
})

test('of a text as long as a book, only what a screen could hold is laid out', () => {
  const { host, typewriter } = mount()
  // 400,000 characters, far beyond the 30,000 expected from both ways of showing them.
  const book = '灯塔的光扫过海面'.repeat(50_000)
  void typewriter.start(book)
  // Read before anything is awaited, so it measures what `start` lays out by itself.
  const started = host.textContent.length
  typewriter.renderCompleted(book)
  expect([started, host.textContent.length]).toEqual([30_000, 30_000])
})

test('every effect hides its glyphs in a way of its own', () => {
  const looks = DIALOGUE_REVEAL_EFFECTS.map((revealEffect) => {
    const { typewriter, find } = mount({ revealEffect, fadeInDuration: 100 })
    void typewriter.start('a', 30)
    // Read right after the start, while the glyph is still hidden and carries the look from which
    // its effect begins.
    const { opacity, transform, filter, transitionProperty } = getComputedStyle(find('.typewriter-char'))
    expect(opacity).toBe('0')
    return `${transform} ${filter} ${transitionProperty}`
  })
  // Two effects with the same combination would make the set smaller than the list.
  expect(new Set(looks).size).toBe(DIALOGUE_REVEAL_EFFECTS.length)
})

test('a fade stands still with the clock, and for good once the typewriter is stopped', async () => {
  const clock = new PerformanceClock()
  // A fade of ten minutes cannot run out during the test, so its state changes only through the
  // clock.
  const { host, typewriter } = mount({ clock, revealEffect: 'classic', fadeInDuration: 600_000 })
  const fades = () => host.getAnimations({ subtree: true }).map((fade) => fade.playState)
  void typewriter.start('a', 30)
  await vi.waitFor(() => expect(fades()).toEqual(['running']), 30_000)
  clock.pause('menu')
  expect(fades()).toEqual(['paused'])
  clock.resume('menu')
  expect(fades()).toEqual(['running'])
  clock.pause('menu')
  // Stopped while the clock holds the fade, so the resume that follows must not set it going
  // again.
  typewriter.stopPreservingContent()
  clock.resume('menu')
  expect(fades()).toEqual(['paused'])
})

test('a padded background shows once the reveal has reached the wait behind it', async () => {
  const { typewriter, find } = mount()
  const run = typewriter.start('[bgcolor=red]a[/bgcolor][wait]b', 1)
  // A computed style is live: the same object gives the new colour after the run has reached the
  // wait.
  const style = getComputedStyle(find('.typewriter-inline-background-padded'))
  expect(style.backgroundColor).toBe('rgba(0, 0, 0, 0)')
  await run
  expect(style.backgroundColor).toBe('rgb(255, 0, 0)')
})

test('an emoji keeps its own colours under a gradient, also when the text is compacted', async () => {
  const mirrorElement = document.createElement('div')
  mirrorElement.dataset.typewriterPaintEffectHost = ''
  const { host, typewriter } = mount({ mirrorElement })
  Object.assign(host.dataset, { typewriterPaintFaceHost: '', typewriterPaintPair: 'gradient' })
  host.style.setProperty('--typewriter-paint-face-fill-color', 'transparent')
  await typewriter.start('1😀✉️')
  typewriter.compactFinished()
  const faces = [...host.querySelectorAll('.typewriter-char-face')]
  const showsGradient = faces.map((face) => getComputedStyle(face).webkitTextFillColor === 'rgba(0, 0, 0, 0)')
  // Transparent text lets the gradient behind it through. The digit takes it, while both emoji
  // keep a fill of their own, including the envelope, which is two code points.
  expect(showsGradient).toEqual([true, false, false])
})

test.each([
  ['gradient', '200px 30px', '-20px 0px'],
  ['image-text', '100% 100%, 160px auto', '0px 0px, calc(30% + 34px) 70%'],
])('a paired %s fill runs on across the glyphs', (pair, size, position) => {
  const mirrorElement = document.createElement('div')
  mirrorElement.dataset.typewriterPaintEffectHost = ''
  const { host, typewriter, find } = mount({ mirrorElement })
  Object.assign(host.dataset, { typewriterPaintFaceHost: '', typewriterPaintPair: pair })
  host.style.setProperty('--typewriter-paint-face-background-image', 'linear-gradient(red, red), url("data:,")')
  host.style.setProperty('--typewriter-paint-face-background-position', '30% 70%')
  host.style.setProperty('--typewriter-paint-face-background-size', '80% auto')
  void typewriter.start('一二', 30)

  // Pinned, so that the numbers do not depend on the fonts installed.
  for (const glyph of host.querySelectorAll<HTMLElement>('.typewriter-char')) {
    glyph.style.cssText = 'width: 20px; height: 30px; vertical-align: top'
  }
  // Setting the same host again makes the typewriter measure the glyphs at their pinned sizes.
  typewriter.setElement(host)
  const { style } = find('[data-typewriter-glyph="1"]')
  // The gradient spans the 200px host at the glyph's height; the image layer is 80% of 200px,
  // which is 160px.
  expect(style.getPropertyValue('--typewriter-paint-glyph-background-size')).toBe(size)
  // The second glyph begins at 20px, so the gradient moves by -20px. The image sits at 30% of 200
  // - 160, 12px into the host and thus -8px from the glyph; within the glyph 30% of 20 - 160 is
  // -42px, and the added 34px makes that -8px.
  expect(style.getPropertyValue('--typewriter-paint-glyph-background-position')).toBe(position)
})
