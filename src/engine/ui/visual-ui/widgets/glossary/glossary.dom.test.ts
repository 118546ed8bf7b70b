/*
 * Mounts a glossary on a test page and checks what its entry list, detail pane, tabs, action
 * button and theme dots show and send. The mount helper puts entries and read ids into page
 * variables, which the glossary reads through its source props, and returns readers and click
 * helpers. Expectations compare displayed text with recorded extension calls, so a test sees both
 * what the player sees and what the host is told. Several tests run once per look, since templates
 * and built-in drawing must behave alike.
 */
import type { UnknownRecord } from '@engine/base/records'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'

/**
 * A template group without children stands for no template of its kind, which makes the glossary
 * fall back to its built-in drawing.
 */
const NO_TEMPLATES = ['category', 'item', 'detail', 'pagination', 'scrollbar'].map((kind) =>
  element(kind, 'group', { props: { __glossaryTemplateKind: kind }, children: [] }),
)
/**
 * Leaving the children undefined gives the template look.
 */
const LOOKS = [
  ['template', undefined],
  ['built-in', NO_TEMPLATES],
] as const

/**
 * One locked entry comes first, so the entry shown at the start has to be the second. Title and
 * body of the locked one both hold 甲, which lets a test search the markup for a leak.
 */
const ENTRIES = [
  { id: 'a', title: '甲', category: '物', body: 'body of 甲', unlocked: false },
  { id: 'b', title: '乙', category: '物', subtitle: 'sub of 乙', body: 'body of 乙', stock: 2 },
  { id: 'c', title: '丙', category: '人', body: 'body of 丙' },
]
const PROPS = { sharedSource: 'ext:entries', readSource: 'ext:read', markReadTarget: 'x/read' }

/**
 * The options go to the element as well as to the page: children matter to the first, variables to
 * the second. Passing variables replaces the default ones whole, so the read ids are gone too
 * unless given again.
 */
function mountGlossary(props: UnknownRecord = {}, options: UnknownRecord = {}) {
  const glossary = element('glossary', 'glossary', { props: { ...PROPS, ...props }, ...options })
  const page = mountTestPage([glossary], { variables: { entries: ENTRIES, read: ['c'] }, ...options })
  const all = (selector: string) => [...page.container.querySelectorAll<HTMLElement>(selector)]
  // Matches part of the text and takes the first hit, so 乙 finds the entry that reads "乙sub of 乙".
  // It throws when nothing fits, which names the missing text instead of failing later in the
  // click.
  const withText = (selector: string, text: string) => {
    const found = all(selector).find(({ textContent }) => textContent?.includes(text))
    if (!found) throw new Error(`Nothing says ${text}`)
    return found
  }
  return {
    ...page,
    entries: () => all('.vui-glossary-entry').map(({ textContent }) => textContent),
    detail: () => page.find('.vui-glossary-detail').textContent,
    open: (title: string) => page.click(withText('.vui-glossary-entry', title)),
    choose: (category: string) => page.click(withText('.vui-glossary-tab', category)),
    // The template look marks an unread entry by role and the built-in look by class, so either
    // counts.
    unread: () =>
      all('.vui-glossary-entry').map(
        (entry) => entry.querySelector('[data-visual-ui-template-role="unread"], .vui-glossary-unread') !== null,
      ),
    calls: page.host.callExtensionMethod.mock.calls,
  }
}

test.each(LOOKS)('%s entries hide what is locked, and the first readable one is open', (_, children) => {
  const page = mountGlossary({}, { children })
  expect(page.entries()).toEqual(['???🔒', '乙sub of 乙', '丙'])
  expect(page.detail()).toBe('物乙sub of 乙body of 乙')
  // A locked entry can still be opened. It shows its category and the locked texts, and neither
  // this nor the entry chosen at the start is reported as read.
  page.open('???')
  expect(page.detail()).toBe('物???尚未解锁。')
  expect(page.container.innerHTML).not.toContain('甲')
  expect(page.calls).toEqual([])
})

test.each(LOOKS)('opening an unread %s entry reports it once', (_, children) => {
  const page = mountGlossary({}, { children })
  // The first is locked and the third is in the read list, so neither has a mark. The second has
  // one although the detail pane already shows it: being shown at the start does not count as
  // opening.
  expect(page.unread()).toEqual([false, true, false])
  page.open('乙')
  page.open('丙')
  page.open('乙')
  expect(page.unread()).toEqual([false, false, false])
  expect(page.calls).toEqual([['x/read', { entryId: 'b', __visualUIDataSource: 'ext:entries' }]])
})

test.each(LOOKS)('%s: an address on a foreign server is shown and handed on, but never fetched', (_, children) => {
  const address = 'https://foreign.test/a.png'
  // The same address serves as id, title, body and image, so the detail text is the address twice,
  // from title and body, and the image must add no source or style url.
  const entries = [{ id: address, title: address, body: address, image: address }]
  const page = mountGlossary({}, { children, variables: { entries } })
  expect(page.detail()).toBe(address + address)
  expect(page.container.innerHTML).not.toMatch(/(src="|url\()[^>]*foreign/)
  page.open(address)
  expect(page.calls).toEqual([['x/read', { entryId: address, __visualUIDataSource: 'ext:entries' }]])
})

test('an older glossary draws its entries from its own children', () => {
  // A child without a template kind is taken as part of the entry itself. Its index counts from 1,
  // the locked title stays masked, and a missing stock becomes empty text.
  const children = [element('flat', 'text', { props: { text: '{{item.index}} {{item.title}} {{item.stock}}' } })]
  expect(mountGlossary({}, { children }).entries()).toEqual(['1 ??? ', '2 乙 2', '3 丙 '])
})

test('a category filters the entries, and leaving it brings back the entry that was open', () => {
  const page = mountGlossary({ lockedMode: 'hidden' })
  page.choose('人')
  expect([page.entries(), page.detail()]).toEqual([['丙'], '人丙body of 丙'])
  page.choose('全部')
  expect(page.detail()).toContain('乙')

  page.choose('物')
  // Only the locked entry is left, and it is hidden. The list is empty but the detail pane stays
  // and carries the message; with no entries at all, the message is the whole widget.
  page.setVariable('entries', ENTRIES.slice(0, 1))
  expect([page.entries(), page.detail()]).toEqual([[], '还没有任何词条'])
  page.setVariable('entries', [])
  expect(page.container.textContent).toBe('还没有任何词条')
})

test('another category begins at its first page', () => {
  // Nine entries at four a page make three pages, so two steps forward leave e8 alone on the last
  // one. Turning pages does not change the open entry, which is still e0.
  const entries = Array.from({ length: 9 }, (_, index) => ({ id: index, title: `e${index}`, category: 'c' }))
  const page = mountGlossary({ listRows: 4 }, { variables: { entries } })
  const next = () => page.click(page.find('[aria-label="下一页"]'))
  next()
  next()
  expect([page.entries(), page.detail()]).toEqual([['e8'], 'ce0'])
  page.choose('c')
  expect(page.entries()).toEqual(['e0', 'e1', 'e2', 'e3'])
})

test('the action button sends the chosen value of an entry that allows it', () => {
  const action = { actionTarget: 'x/use', actionParamName: 'count', actionValueField: 'stock' }
  // Without a read target the recorded calls hold the action alone. The value is the stock of 乙,
  // sent as the number 2 and not as text.
  const page = mountGlossary({ ...action, markReadTarget: '' })
  const button = page.find('button')
  page.click(button)
  expect(page.calls).toEqual([['x/use', { count: 2, __visualUIDataSource: 'ext:entries' }]])
  page.open('???')
  expect(page.find('button')).toHaveProperty('disabled', true)
  // No entry has a field called ready, and a missing field counts as not allowed.
  expect(mountGlossary({ ...action, actionEnabledField: 'ready' }).find('button')).toHaveProperty('disabled', true)
})

test('the theme follows its variable, and a dot sets it', () => {
  const page = mountGlossary(
    { themeVariable: 'look', accentColor: '#123456' },
    { variables: { entries: ENTRIES, look: 'SAKURA' } },
  )
  const accent = () => page.find('.vui-glossary').style.getPropertyValue('--vui-glossary-accent')
  const current = () => page.find('.vui-glossary-dot[data-selected]').title
  // Theme ids are case-sensitive, so SAKURA names no theme: the glossary keeps its own accent
  // colour while the first dot is marked. Once a known id is set, the theme's accent replaces that
  // colour.
  expect([accent(), current()]).toEqual(['#123456', '玉青'])
  page.click(page.find('[title="绯樱"]'))
  expect(page.host.getVariable('look')).toBe('sakura')
  expect([accent(), current()]).toEqual(['#f2a3b3', '绯樱'])
})

test('the editor takes no input', () => {
  // The mark-read target is still set from the shared props, so the empty call list also proves
  // that opening 丙 reported nothing.
  const page = mountGlossary({ themeVariable: 'look', actionTarget: 'x/use' }, { services: { mode: 'editor' } })
  page.open('丙')
  page.choose('人')
  page.click(page.find('.vui-glossary-dot:last-child'))
  expect(page.detail()).toContain('乙')
  expect([page.host.getVariable('look'), page.calls]).toEqual([undefined, []])
})
