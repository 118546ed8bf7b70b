import { ParseMode } from '@engine/types/text-reveal'
import { describe, expect, test } from 'vitest'
import { decodeDialogueCameraConfig, scanDialogueCameraTags, scanDialogueExpressionTags } from './inline-tags'
import { dialogueContentParser as parser } from './markup'
import { resolveDialogueVariableText } from './variable-references'

test.each([
  ['nothing', undefined, '', ''],
  ['HTML', '<img src=x> &amp;', '&lt;img src=x&gt; &amp;amp;', '<img src=x> &amp;'],
  ['line ends', 'a\r\nb\rc[br]d', 'a<br>b<br>c<br>d', 'abc\nd'],
  ['unpaired tags', '[c=#f00]a[/bg]', '<span style="color:#f00;-webkit-text-fill-color:#f00">a</span>', 'a'],
  ['ruby around a tag', '[rt=かん][b]漢[/b][/rt]', '<ruby><b>漢</b><rt>かん</rt></ruby>', '漢'],
  ['ruby left open', '[rt=かん]漢', '[rt=かん]漢', '[rt=かん]漢'],
  [
    'ruby between what is none',
    '[/rt][rt=][rt=a][b[/rt][rt=c][/rt]',
    '[/rt][rt=]<ruby>[b<rt>a</rt></ruby>[rt=c][/rt]',
    '[/rt][rt=][b[rt=c][/rt]',
  ],
  ['waits', 'a[wait]b[wait=0]', 'a[wait]b[wait time="0"]', 'ab'],
  ['cues', '[expression=%E7%AC%91]a[camera=k,%7B]', '[expression=%E7%AC%91]a[camera=k,%7B]', 'a'],
  ['a voice, up to the first bracket', '[voice=a.ogg]say [this]', 'say [this]', 'say [this]'],
  [
    'a link',
    '[link=%7B%7D]go[/link]',
    '<button type="button" class="dialogue-hyperlink" data-dialogue-hyperlink="%7B%7D">go</button>',
    'go',
  ],
])('parses %s', (_, text, display, plain) => {
  expect(parser.parse(text)).toBe(display)
  expect(parser.parse(text, ParseMode.Erase)).toBe(plain)
})

test.each(['[B]', '[size=]', '[color=rgb(0,0,0)]', '[c=red;top:0]', '[link=a"onclick="x]', '[expression=]'])(
  '%s is no tag',
  (text) => {
    expect(parser.parse(text)).toBe(text)
    expect(parser.parse(text, ParseMode.Erase)).toBe(text)
  },
)

// Followed to the end of the text from each of its starts, such a tag would hold the page for minutes.
test.each(['[rt=', '[rt=a]', '[voice='])('a million characters of "%s" stay as written', (tag) => {
  const text = tag.repeat(1_000_000 / tag.length)
  expect(parser.parse(text) === text).toBe(true)
})

test('the parts of a tag are decoded, or read as written when they do not decode', () => {
  expect(scanDialogueExpressionTags('a[expression=%E7%AC%91][expression=100%]')).toEqual([
    { start: 1, end: 23, name: '笑' },
    { start: 23, end: 40, name: '100%' },
  ])
})

describe('camera configurations', () => {
  const valid = { version: 1, label: 'near', props: { zoomLevel: '2' }, labelMode: 'auto' }
  const encode = (value: unknown) => encodeURIComponent(JSON.stringify(value))

  test('travel inside the tag', () => {
    const tags = `[camera=a%2Cb,${encode(valid)}][camera=c][camera=d,%][camera=${encode(valid)}]`
    expect(scanDialogueCameraTags(tags)).toMatchObject([
      { key: 'a,b', config: valid },
      { key: 'c', config: null },
      { key: 'd', config: null },
      { key: JSON.stringify(valid), config: valid },
    ])
  })

  test.each([
    ['a version as text', { version: '1' }],
    ['a long label', { label: 'x'.repeat(81) }],
    ['a list of props', { props: [] }],
    ['too many props', { props: Object.fromEntries(Array.from({ length: 257 }, (_, i) => [`p${i}`, ''])) }],
    ['a capitalised name', { props: { Zoom: '1' } }],
    ['"constructor"', { props: { constructor: '1' } }],
    ['a number', { props: { zoom: 1 } }],
    ['an unknown label mode', { labelMode: 'other' }],
    ['an oversized whole', { padding: 'x'.repeat(65536) }],
  ])('are refused for %s', (_, change) => {
    expect(decodeDialogueCameraConfig(encode({ ...valid, ...change }))).toBeNull()
  })
})

test('variable references are replaced once, and stay as written without a value', () => {
  const text = `{{ hero.name }} {{金币}} {{missing}} \${ 金币 }`
  const values: Record<string, unknown> = { 'hero.name': '$&{{金币}}', 金币: 0 }
  expect(parser.parseDynamicContent(text)).toEqual(['hero.name', '金币', 'missing'])
  expect(resolveDialogueVariableText(text, (name) => values[name])).toBe('$&{{金币}} 0 {{missing}} 0')
})
