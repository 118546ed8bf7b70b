import { playDialogue, quickLine, slowLine } from '@engine/testing/rigs/dialogue-game'
import { compileCompletedDialogueFragment } from '@engine/ui/text/completed-fragment'
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'

const ENGLISH =
  'It was the kind of evening when the harbour lights, one after another, seemed to be "counting" the boats.'
const LINES = [
  `${ENGLISH}[wait] ${'Unbreakable'.repeat(5)} [b]indeed[/b].`,
  '灯塔的光每隔十秒扫过一次海面，邮局的窗户就跟着亮一下。[wait]「你也睡不着吗？」她问，[bgcolor=navy]声音很轻[/bgcolor]。',
  'ちょっと待って……[rt=とうだい]灯台[/rt]の光が、[wait]また窓を照らした。[size=48]本当に[/size]眠れないの？',
  '😀👨‍👩‍👧🇯🇵👍🏽 one glyph each,[wait] with or without a font for them ✉️',
]
const GRADIENT = {
  textFill: {
    type: 'linear-gradient',
    angle: 90,
    stops: ['#fff', '#f80'].map((color, index) => ({ color, position: index * 100 })),
  },
}

/** The "classic" effect only fades, so whatever moves a glyph under it is the layout. */
function styleDocument(textStyle: object) {
  const layer = (type: string, w: number, more: object) => ({
    id: type,
    type,
    rect: { x: 300, y: 600, w, h: 400 },
    ...more,
  })
  return {
    version: 2,
    name: 'test',
    canvas: { width: 1920, height: 1080 },
    dialogueBehavior: { text_reveal_effect: 'classic' },
    elements: [
      layer('dialogue-frame', 600, { props: { runtimeOverride: true } }),
      layer('dialogue-text', 600, { style: { fontSize: 32, letterSpacing: 1, ...textStyle } }),
      layer('dialogue-wait-cursor', 24, { props: { placement: 'text-end', source: 'builtin' } }),
    ],
  }
}

function glyphPlaces(holder: HTMLElement): string {
  const rects = [...holder.querySelectorAll('.dialogue-text-content .typewriter-char')].map((glyph) =>
    glyph.getBoundingClientRect(),
  )
  return rects.map(({ x, y }) => `${x.toFixed(2)},${y.toFixed(2)}`).join(' ')
}

test.each([
  ['plain text', {}],
  ['centred text with a gradient', { ...GRADIENT, textAlign: 'center' }],
])('no glyph moves while it is typed, hurried or waited behind: %s', async (_, textStyle) => {
  const typed = LINES.map((text) => quickLine(text, { speed: 5 }))
  const game = await playDialogue([...typed, ...LINES.map((text) => slowLine(text))], styleDocument(textStyle))
  const placesByText = new Map<string, Set<string>>()
  const measure = () => {
    const text = game.find('.dialogue-text-content').textContent
    if (text) placesByText.set(text, (placesByText.get(text) ?? new Set<string>()).add(glyphPlaces(game.holder)))
  }
  const measureUntil = async (status: string) => {
    do {
      await new Promise(requestAnimationFrame)
      measure()
    } while (!game.state().endsWith(status))
  }
  const enter = () => userEvent.keyboard('{Enter}')

  for (const isHurried of [false, true]) {
    for (const _line of LINES) {
      for (const stop of ['paused', 'complete']) {
        if (isHurried) await measureUntil('typing').then(enter)
        await measureUntil(stop)
        await expect.poll(() => game.holder.querySelector('.text .dialogue-wait-cursor.show')).not.toBeNull()
        measure()
        await enter()
      }
    }
  }
  expect([...placesByText.values()].map((places) => places.size)).toEqual(LINES.map(() => 1))
})

test.each([
  { text: ENGLISH, padding: [] },
  { text: `[bgcolor=navy]${ENGLISH}[/bgcolor]`, padding: [5] },
])('no row of a long English line begins with a blank, at any width: $text', async ({ text, padding }) => {
  const game = await playDialogue([quickLine(text)], styleDocument({}))
  await game.reaches(`${ENGLISH} complete`)
  const layer = game.find('.text')
  const indents = new Set<number>()
  for (let width = 300; width < 400; width += 4) {
    layer.style.width = `${width}px`
    let rowTop = Number.NEGATIVE_INFINITY
    for (const word of layer.querySelectorAll<HTMLElement>('.typewriter-word')) {
      if (word.offsetTop > rowTop) indents.add(word.offsetLeft)
      rowTop = word.offsetTop
    }
  }
  expect([...indents]).toEqual([...padding, 0])
})

/** The first and the last character of every row. */
function rowEnds(holder: HTMLElement): { first: string; last: string } {
  const rows = new Map<number, string>()
  const runs = document.createTreeWalker(holder, NodeFilter.SHOW_TEXT)
  const range = new Range()
  for (let run = runs.nextNode(); run; run = runs.nextNode()) {
    for (const [offset, character] of [...(run.textContent ?? '')].entries()) {
      range.setStart(run, offset)
      range.setEnd(run, offset + 1)
      const top = Math.round(range.getBoundingClientRect().top)
      rows.set(top, (rows.get(top) ?? '') + character)
    }
  }
  const texts = [...rows.values()]
  return { first: texts.map((row) => row[0]).join(''), last: texts.map((row) => row.at(-1)).join('') }
}

test('no Chinese row begins with a closing mark or ends with an opening one, typed or complete', async () => {
  const text = '灯塔的光，扫过海面。「你也[b]睡不着[/b]吗？」她问（声音很轻），《信》还在桌上……'
  const game = await playDialogue([slowLine(text)], styleDocument({}))
  await expect.poll(game.state).toMatch(/typing$/)
  const layer = game.find('.text')
  const content = game.find('.dialogue-text-content')
  const endsAtEveryWidth = () =>
    Array.from({ length: 12 }, (_, step) => {
      layer.style.width = `${170 + step * 33}px`
      return rowEnds(content)
    })
  const typed = endsAtEveryWidth()
  expect(typed.map(({ first }) => first).join('')).not.toMatch(/[，。？」）》…]/)
  expect(typed.map(({ last }) => last).join('')).not.toMatch(/[「（《]/)
  content.replaceChildren(compileCompletedDialogueFragment(text))
  expect(endsAtEveryWidth()).toEqual(typed)
})
