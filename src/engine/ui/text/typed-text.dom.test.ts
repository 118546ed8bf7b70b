/*
 * Tests where markup ends and plain text begins. One test parses awkward mixtures of HTML and
 * broken tags and looks at the elements that come out; the others fill variables into a line and
 * check which tags take effect and which appear as typed.
 */
import { expect, test } from 'vitest'
import { compileCompletedDialogueFragment } from './completed-fragment'
import { dialogueContentParser } from './markup'
import { readMarkup } from './text-nodes'
import { resolveDialogueVariableText } from './variable-references'

const PIECES = [
  '<img src=x onerror=a>',
  '" onclick="a',
  "' onclick='a",
  ';position:fixed',
  '&lt;',
  '$`',
  ']',
  '[',
  '[c=red',
  '[link=a',
  '[size=9',
  '[rt=',
  '[rt=a]',
  '[/rt]',
  '[c=red]',
  '[wait=1]',
  '[voice=]',
  '[expression=',
]
/**
 * The `>` must follow directly after the listed attributes, so one attribute more makes the match
 * fail.
 */
const KNOWN_MARKUP =
  /^<(ruby|rt|span style="(color:\w+;-webkit-text-fill-color:\w+|font-size: \d+px;)"|button type="button" class="dialogue-hyperlink" data-dialogue-hyperlink="\w+")>/

test('no mixture of HTML and broken tags gives an element or an attribute that the tags do not have', () => {
  // Every ordered triple of the 18 pieces, 5,832 texts; the added `]` can close a tag that the
  // last piece left open.
  const texts = PIECES.flatMap((a) => PIECES.flatMap((b) => PIECES.map((c) => `${a}${b}${c}]x[/rt]`)))
  const escaping = texts.filter((text) =>
    [...readMarkup(dialogueContentParser.parse(text)).querySelectorAll('*')].some(
      ({ outerHTML }) => !KNOWN_MARKUP.test(outerHTML),
    ),
  )
  expect(escaping).toEqual([])
})

test.each([
  ['a link', '[link=%7B%7D]go', ''],
  ['a voice', '[voice=../other.ogg]', ''],
  ['a link in two halves', '[li', 'nk=a]go'],
  ['a link around a tag that is removed', '[li[voice=]nk=a]go', ''],
  ['a link around a tag in halves', '[li[voice=', ']nk=a]go'],
  ['a tag that ends in the line', '[voice=a', ''],
])('%s in a variable is shown as typed', (_, first, last) => {
  const values: Record<string, string> = { first, last }
  // The last `]` belongs to the line, so `[voice=a` from a variable would be completed by it.
  const line = resolveDialogueVariableText('{{first}}{{last}}]', (name) => values[name])
  const shown = compileCompletedDialogueFragment(line)
  expect(shown.querySelector('button')).toBeNull()
  // Word joiners have no visible form and are taken out before the texts are compared.
  expect(shown.textContent?.replaceAll('\u2060', '')).toBe(`${first}${last}]`)
})

test("a variable still formats its text, and fills in the author's own tags", () => {
  const values: Record<string, string> = { title: '[c=red]Sir[/c]', take: 'b' }
  expect(resolveDialogueVariableText('[voice={{take}}.ogg]{{title}}', (name) => values[name])).toBe(
    '[voice=b.ogg][c=red]Sir[/c]',
  )
})
