/*
 * Checks that upgrading a stored sub-template replaces generated values and keeps the author's.
 * Most tests generate a current container, put older or edited values into it by hand, upgrade it
 * in place and compare it with a freshly generated one. The shared `upgrade` helper runs the
 * upgrade twice, so these tests also cover that it settles after one run. Two groups test the
 * recognisers on their own: the inference of an unmarked container's appearance, and the detection
 * of the older music player.
 */
import { presentMembers } from '@engine/content/members'
import { childWithRole, templateElement, withoutIds } from '@engine/testing/fixtures/templates'
import type { VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'
import { describe, expect, test } from 'vitest'
import {
  VISUAL_UI_SUB_TEMPLATE_APPEARANCES,
  VISUAL_UI_SUB_TEMPLATE_DEFINITIONS,
  type VisualUISubTemplateKind,
} from '../catalogue'
import { createTemplateElement } from '../container'
import { createVisualUISubTemplateContainer, type VisualUISubTemplateOptions } from '../sub-templates'
import { LEGACY_MUSIC_PLAYER_TREE } from '../trees/music'
import { rectOf, type TemplatePart } from '../trees/part'
import { OLDER_SPRING_BOOK_CSS, SPRING_BOOK_CANCEL_CSS } from '../trees/spring-book-css'
import { inferVisualUISubTemplateAppearance } from './infer-appearance'
import { isLegacyDefaultVisualUIMusicPlayerTemplate } from './legacy-music-player'
import { legacyMessageContentTemplateV5 } from './message-generations'
import { upgradeDefaultVisualUISubTemplateAppearance } from './upgrade'

const componentOf = (kind: string) =>
  VISUAL_UI_SUB_TEMPLATE_DEFINITIONS.find((entry) => entry.kind === kind)?.component ?? ''
/**
 * Turns a tree of parts into stored children that carry their role marker, so that matchRoles and
 * childWithRole can find them.
 */
const build = (parts: readonly TemplatePart[]) =>
  parts.map((part) => createTemplateElement(part, '__smartTemplateRole'))

function generate(
  kind: VisualUISubTemplateKind,
  appearance: VisualUIStylePreset,
  options?: VisualUISubTemplateOptions,
) {
  return createVisualUISubTemplateContainer(componentOf(kind), kind, appearance, options)
}

/** Merges into `style` and `props`, where `undefined` removes a key. */
function edit(element: VisualUIElement, { style, props, ...fields }: Partial<VisualUIElement>): VisualUIElement {
  // Changes the element itself and returns it, so a call can stand inside another expression.
  // Fields other than `style` and `props` are overwritten whole.
  return Object.assign(element, fields, {
    style: presentMembers({ ...element.style, ...style }),
    props: presentMembers({ ...element.props, ...props }),
  })
}

function stored(kind: VisualUISubTemplateKind, appearance: VisualUIStylePreset, schema: number) {
  // Only the schema number is set back. The children are still those of the current generator, so
  // a test has to write the older values itself.
  return edit(generate(kind, appearance), { props: { __smartTemplateSchema: schema } })
}

const unmarked = (container: VisualUIElement) => edit(container, { props: { __smartTemplateAppearance: undefined } })

/** Also checks that a second run finds nothing left to do. */
function upgrade(container: VisualUIElement, to: VisualUIStylePreset, options?: VisualUISubTemplateOptions): boolean {
  const kind = String(container.props?.__smartTemplateKind)
  const run = () => upgradeDefaultVisualUISubTemplateAppearance(container, componentOf(kind), kind, to, options)
  // The first result must be taken before the expectation, because the second run works on the
  // same container and has to return false.
  const changed = run()
  expect(run()).toBe(false)
  return changed
}

test('a current container is left as it is', () => {
  for (const { kind } of VISUAL_UI_SUB_TEMPLATE_DEFINITIONS) {
    for (const appearance of VISUAL_UI_SUB_TEMPLATE_APPEARANCES) {
      const container = generate(kind, appearance)
      // The copy is needed because the upgrade works in place. toStrictEqual also reports a key
      // that was added with the value undefined, which toEqual would let pass.
      const before = structuredClone(container)
      expect(upgrade(container, appearance)).toBe(false)
      expect(container).toStrictEqual(before)
    }
  }
})

test.each(['toolbar-content', 'input-content', 'message-content'] as const)(
  'an unmarked %s is known by its colours',
  (kind) => {
    const infer = (container: VisualUIElement) =>
      inferVisualUISubTemplateAppearance(unmarked(container), componentOf(kind), kind)
    for (const appearance of VISUAL_UI_SUB_TEMPLATE_APPEARANCES)
      expect(infer(generate(kind, appearance))).toBe(appearance)
    // A single red rect fits no appearance, so the answer is null. For the upgrade, that means
    // returning false before any step runs.
    expect(
      infer({ ...generate(kind, 'dark'), children: [templateElement('rect', { style: { fill: 'red' } })] }),
    ).toBeNull()

    // Without its marker, the container can only be upgraded if 'dark' is inferred from it. The
    // result must equal a generated light one in everything except the ids.
    const container = unmarked(generate(kind, 'dark'))
    expect(upgrade(container, 'light')).toBe(true)
    expect(withoutIds(container)).toStrictEqual(withoutIds(generate(kind, 'light')))
  },
)

describe('toolbar', () => {
  test('a change of appearance takes colours, names and icons along, except the author’s', () => {
    const toolbar = unmarked(generate('toolbar-content', 'spring-book'))
    // Name, colour and text are all edited on the save icon, while the load icon stays untouched
    // as the counterpart that must change.
    edit(childWithRole(toolbar, 'toolbar-icon-save'), { name: 'mine', style: { color: 'red' }, props: { text: '★' } })
    upgrade(toolbar, 'dark')
    expect(childWithRole(toolbar, 'toolbar-icon-load')).toMatchObject({
      name: '读档图标',
      style: { color: '#e8edf2' },
      props: { text: 'L' },
    })
    expect(childWithRole(toolbar, 'toolbar-icon-save')).toMatchObject({
      name: 'mine',
      style: { color: 'red' },
      props: { text: '★' },
    })
  })

  test('the first schema loses its spring-book wording and gains action markers', () => {
    // Schema 0 is below both limits in upgradeToolbarContent, 2 for the wording and 3 for the
    // markers. Source and target are both dark, so the names and icons can only change through the
    // spring-book comparison.
    const toolbar = stored('toolbar-content', 'dark', 0)
    edit(childWithRole(toolbar, 'toolbar-icon-save'), { name: '保存图标', props: { text: '▣' } })
    edit(childWithRole(toolbar, 'toolbar-action-save'), {
      name: '保存按钮',
      props: { __smartTemplateAction: undefined },
    })
    // An empty action differs from a missing one: the save button above has no marker and gains
    // it, while this button must keep its empty one.
    const unbound = edit(childWithRole(toolbar, 'toolbar-action-hide'), { props: { __smartTemplateAction: '' } })
    upgrade(toolbar, 'dark')
    expect(unbound.props?.__smartTemplateAction).toBe('')
    // The action is filled in by hand after the check, so that the rest of the toolbar can be
    // compared as a whole.
    edit(unbound, { props: { __smartTemplateAction: 'hide' } })
    expect(withoutIds(toolbar)).toEqual(withoutIds(generate('toolbar-content', 'dark')))
  })
})

describe('input', () => {
  test('an old content gains only its background, and keeps a moved title', () => {
    const input = stored('input-content', 'dark', 8)
    // Neither this rect nor the font size may be taken for generated at schema 8, so both must
    // come through unchanged.
    const title = edit(childWithRole(input, 'input-title'), {
      rect: rectOf([0, 49, 1424, 74]),
      style: { fontSize: 60 },
    })
    // Only two children are left, and there is no background among them. The upgrade must put one
    // in front without bringing back the other parts that are absent here.
    input.children = [childWithRole(input, 'input-title-icon'), title]
    expect(upgrade(input, 'dark')).toBe(true)
    expect(input.props).toMatchObject({ __smartTemplateAppearance: 'dark', __smartTemplateSchema: 10 })
    expect(input.children).toMatchObject([
      { name: '输入框背景' },
      { hidden: true },
      { rect: { x: 0 }, style: { fontSize: 60 } },
    ])
  })

  // The two undefined entries make `edit` remove those keys, so the older style lacks them
  // altogether.
  const outlined = {
    borderColor: 'rgba(189,159,137,.55)',
    borderWidth: 1,
    radius: 30,
    fontWeight: undefined,
    customCss: undefined,
  }
  // `replace` returns the string unaltered when it finds no match, so this depends on the exact
  // spacing in SPRING_BOOK_CANCEL_CSS.
  const borderless = SPRING_BOOK_CANCEL_CSS.replace('overflow: hidden; ', 'overflow: hidden; border: 0 !important; ')
  const withCss = (customCss: string) => ({ style: { customCss }, props: { hoverBorderColor: undefined } })

  // The number is the first schema at which the value no longer counts as generated. In the first
  // row, a title at 390, 34 is brought up to date when the container is stored as schema 3, but
  // kept when it is stored as schema 4.
  test.each<[VisualUIStylePreset, number, string, Partial<VisualUIElement>]>([
    ['dark', 4, 'input-title', { rect: rectOf([390, 34, 716, 74]) }],
    ['dark', 4, 'input-title-icon', { rect: rectOf([318, 49, 66, 48]), hidden: false }],
    ['dark', 5, 'input-title', { rect: rectOf([488, 34, 520, 74]) }],
    ['dark', 5, 'input-title-icon', { hidden: false }],
    ['spring-book', 6, 'input-cancel', { style: outlined }],
    ['spring-book', 7, 'input-title-icon', { rect: rectOf([400, 49, 66, 48]) }],
    ['spring-book', 8, 'input-title-icon', { rect: rectOf([549, 71, 66, 48]) }],
    ['spring-book', 9, 'input-confirm', withCss(OLDER_SPRING_BOOK_CSS.input8.confirm)],
    ['spring-book', 9, 'input-cancel', withCss(borderless)],
    ['spring-book', 10, 'input-close', withCss(OLDER_SPRING_BOOK_CSS.input9.close)],
  ])(
    '%s: a value of the generators before schema %i on %s is the author’s from then on',
    (appearance, schema, role, old) => {
      // Each call builds its own container, because the upgrade would otherwise leave the first
      // run's result for the second.
      const upgraded = (storedSchema: number) => {
        const input = stored('input-content', appearance, storedSchema)
        edit(childWithRole(input, role), old)
        upgrade(input, appearance)
        return withoutIds(input)
      }
      const current = withoutIds(generate('input-content', appearance))
      // Both sides of the limit are checked: one schema earlier the old value has to vanish, at
      // the schema itself it has to survive.
      expect(upgraded(schema - 1)).toEqual(current)
      expect(upgraded(schema)).not.toEqual(current)
    },
  )

  test('going spring-book shows the title icon and gives the buttons their shape', () => {
    const input = generate('input-content', 'dark')
    upgrade(input, 'spring-book')
    // A visible part has no `hidden` key at all, so the key must be gone and not merely false.
    expect(childWithRole(input, 'input-title-icon')).not.toHaveProperty('hidden')
    expect(childWithRole(input, 'input-title-icon').rect).toEqual(rectOf([516, 47, 66, 48]))
    expect(childWithRole(input, 'input-cancel').style).toEqual(
      childWithRole(generate('input-content', 'spring-book'), 'input-cancel').style,
    )
  })
})

describe('message', () => {
  test('going spring-book grows the canvas and moves every part but the author’s', () => {
    const message = generate('message-content', 'dark')
    // Rect and colour are both edited, because they are adopted separately and each must be kept.
    edit(childWithRole(message, 'message-message'), { rect: rectOf([300, 100, 10, 10]), style: { color: 'red' } })
    upgrade(message, 'spring-book', { messageMode: 'alert' })
    expect(message.rect).toEqual(rectOf([0, 0, 1672, 941]))
    expect(childWithRole(message, 'message-title')).toMatchObject({
      rect: { x: 486, y: 150 },
      style: { color: '#394149' },
    })
    expect(childWithRole(message, 'message-message')).toMatchObject({
      rect: { x: 300, y: 100 },
      style: { color: 'red' },
    })
    // The container was generated without a mode, and its visible cancel button still counts as
    // generated. Alert mode therefore hides it.
    expect(childWithRole(message, 'message-cancel').hidden).toBe(true)
  })

  test('an old spring-book generation becomes the current one', () => {
    // Schema 5, the smaller canvas and the children of the legacy generator together make up the
    // older container. The edits below add values from other generations, which works because each
    // value is compared with the parts of all generations.
    const message = edit(stored('message-content', 'spring-book', 5), {
      rect: rectOf([0, 0, 1464, 657]),
      children: build(legacyMessageContentTemplateV5({ width: 1464, height: 657 }, 'spring-book')),
    })
    // This is the rect that upgradeGeneratedMessageContentDefaults checks for by its numbers in
    // containers of an older schema.
    edit(childWithRole(message, 'message-description'), { rect: rectOf([180, 292, 1104, 78]) })
    edit(childWithRole(message, 'message-title-icon'), {
      rect: rectOf([438, 54, 46, 50]),
      hidden: false,
      style: { fontSize: 34 },
    })
    edit(childWithRole(message, 'message-cancel'), {
      style: { borderWidth: 2, customCss: OLDER_SPRING_BOOK_CSS.message3.cancel },
    })
    upgrade(message, 'spring-book')
    expect(withoutIds(message)).toEqual(withoutIds(generate('message-content', 'spring-book')))
  })

  test('a change of mode alone is followed', () => {
    const message = generate('message-content', 'spring-book', { messageMode: 'alert' })
    // Appearance and schema are already current here, so true can only come from comparing the
    // rect and children before and after the steps.
    expect(upgrade(message, 'spring-book', { messageMode: 'confirm' })).toBe(true)
    expect(withoutIds(message)).toStrictEqual(withoutIds(generate('message-content', 'spring-book')))
  })
})

test('a save slot’s delete button trades its role for the action, unless the container has no appearance', () => {
  // A function, because the upgrade changes the slot in place and the second case needs an
  // unchanged one.
  const oldSlot = () =>
    edit(stored('save-slot', 'dark', 2), {
      children: [
        templateElement('button', { props: { text: '×', __smartTemplateRole: 'slot-delete' }, events: { onHover: 1 } }),
      ],
    })
  const slot = oldSlot()
  expect(upgrade(slot, 'dark')).toBe(true)
  // The role marker is gone and the click action is new, while the author's hover event must
  // survive the merge.
  expect(slot.children).toEqual([
    templateElement('button', { props: { text: '×' }, events: { onHover: 1, onClick: { type: 'archive.delete' } } }),
  ])
  expect(upgrade(unmarked(oldSlot()), 'dark')).toBe(false)
})

// Recognition is all or nothing: one changed text, a hidden part, an extra child or one pixel of
// height (341 for 340) is enough to refuse. Only the earlier toggle rect is accepted as a variant.
test.each<[string, (player: VisualUIElement) => unknown, boolean]>([
  ['untouched', () => {}, true],
  [
    'with the earlier toggle',
    (player) => edit(childWithRole(player, 'player-toggle'), { rect: rectOf([249, 250, 62, 62]) }),
    true,
  ],
  ['with another text', (player) => edit(childWithRole(player, 'player-title'), { props: { text: 'mine' } }), false],
  ['with a hidden part', (player) => edit(childWithRole(player, 'player-next'), { hidden: true }), false],
  ['with an eighth child', (player) => player.children?.push(templateElement('rect')), false],
  ['resized', (player) => edit(player, { rect: rectOf([0, 0, 560, 341]) }), false],
])('the older music player, %s', (_, change, recognised) => {
  // Only rect and children are replaced, so the player keeps the markers of the current generator.
  const player = edit(generate('music-player', 'dark'), {
    rect: rectOf([0, 0, 560, 340]),
    children: build(LEGACY_MUSIC_PLAYER_TREE),
  })
  change(player)
  expect(isLegacyDefaultVisualUIMusicPlayerTemplate(player)).toBe(recognised)
})
