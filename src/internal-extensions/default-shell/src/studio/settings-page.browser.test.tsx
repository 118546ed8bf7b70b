/*
 * Drives the settings page in a real browser against a fake studio and checks that what the page
 * shows, what it stores and what the game reads agree. `openPage` mounts the page over a settings
 * store and returns readers of the live DOM along with `ordered`, which passes the stored settings
 * through the SDK's own `galleryOrderForSources`. The tests then move cards by drag, keyboard or
 * typed number, search, and apply or reset an order. The last table swaps the fake sources to
 * reach the status messages.
 */
import { ReactiveStore } from '@engine/base/reactive-store'
import { galleryOrderForSources } from '@engine/content/gallery/sources'
import { type FakeStudio, StudioProvider, toast } from '@engine/testing/fakes/studio-ui'
import { mount } from '@engine/testing/rigs/mount'
import { defaultGallerySources } from '@qev-studio/sdk'
import type { GalleryComponent, StoryBlock } from '@qev-studio/studio-ui'
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { settingsPage as SettingsPage } from '.'

/**
 * The two galleries take the two storage paths. The default sources of `OWN` put its order under
 * `gallery-screen.cgOrder`, while `OTHER` has a scope of its own inside the shared
 * `gallery-screen.sourceOrders` list.
 */
const OWN: GalleryComponent = { id: 'own', name: 'Own', kind: 'cg', ...defaultGallerySources('cg') }
const OTHER: GalleryComponent = { id: 'other', name: 'Other', kind: 'cg', sharedSource: 'db:cards', slotSource: '' }
/**
 * The order here is both the script order and the record order of `db:cards`, so one expectation
 * fits both galleries while nothing is saved.
 */
const SCENES = ['gate', 'pier', 'tower']
const sceneBlock = (sceneId: string): StoryBlock => ({ id: sceneId, type: 'scene', props: { sceneId } })

function openPage(
  component: GalleryComponent,
  { saved = {}, ...more }: Partial<FakeStudio> & { saved?: Record<string, unknown> } = {},
) {
  // The toast mock is shared by the whole module. Without this, the tests that compare the full
  // list of calls would also count toasts from earlier tests.
  toast.mockClear()
  // The page writes into this store, so a test can read the outcome from `settings.state`.
  const settings = new ReactiveStore<Record<string, unknown>>(saved)
  // `more` is spread last and replaces whole members: a test that passes `sources` must supply all
  // of its fields, as the last table does with `base`.
  const studio: FakeStudio = {
    settings,
    story: {
      ready: true,
      scenes: SCENES.map((id) => ({ id, name: id.toUpperCase(), layers: [{ assetPath: 'data:,' }] })),
      chapters: [{ id: 'one', name: 'One', fragments: [{ id: 'main', name: 'Main', blocks: SCENES.map(sceneBlock) }] }],
    },
    sources: {
      ready: true,
      components: [component],
      records: { 'db:cards': SCENES.map((entryId) => ({ entryId })) },
      unreadableSources: [],
    },
    ...more,
  }
  const page = mount(
    <StudioProvider value={studio}>
      <SettingsPage />
    </StudioProvider>,
  )
  // Queried anew at each call, since a move or a search changes which cards are in the DOM and in
  // what order.
  const cards = () => [...page.host.querySelectorAll<HTMLElement>('[data-gallery-entry]')]
  return {
    ...page,
    settings,
    shown: () => cards().map(({ dataset }) => dataset.galleryEntry),
    cover: (id: string) => page.find(`[data-gallery-entry="${id}"] .gallery-order-cover`),
    button(text: string) {
      const found = [...page.host.querySelectorAll('button')].find(({ textContent }) => textContent === text)
      if (!found) throw new Error(`No button says ${text}`)
      return found
    },
    // Filling the field saves nothing yet; the button beside it submits the position.
    async typePosition(id: string, text: string) {
      await userEvent.fill(page.find(`[data-gallery-entry="${id}"] input`), text)
      await userEvent.click(page.find(`[data-gallery-entry="${id}"] .gallery-order-position button`))
    },
    /** The order in which the game shows them. */
    ordered: () =>
      galleryOrderForSources({
        ...component,
        kindOrder: settings.state['gallery-screen.cgOrder'],
        sourceOrders: settings.state['gallery-screen.sourceOrders'],
      }).map(({ entryId }) => entryId),
  }
}

test.each([OWN, OTHER])('an order made for the gallery "$name" is the one that the game shows', async (component) => {
  // An entry of another gallery's scope in the shared list. It must survive both the saving and
  // the clearing of this gallery's order.
  const foreign = { scope: 'cg:["x",""]', entryId: 'gate' }
  const { shown, ordered, cover, button, typePosition, settings } = openPage(component, {
    saved: { 'gallery-screen.sourceOrders': [foreign] },
  })
  // With nothing saved, the page falls back to source order, but the game gets an empty order and
  // goes by unlocking.
  expect([shown(), ordered()]).toEqual([SCENES, []])

  await userEvent.dragAndDrop(cover('gate'), cover('tower'))
  expect(shown()).toEqual(['pier', 'tower', 'gate'])
  // Positions count from 0, so 1 puts `gate` between `pier` and `tower`.
  await typePosition('gate', '1')
  expect(shown()).toEqual(['pier', 'gate', 'tower'])
  expect(ordered()).toEqual(shown())

  await userEvent.click(button('Use unlock order'))
  // The button is disabled once there is no saved order left to clear.
  expect([shown(), ordered(), button('Use unlock order').disabled]).toEqual([SCENES, [], true])
  expect(settings.state['gallery-screen.sourceOrders']).toEqual([foreign])
})

test('Alt and an arrow move the card by one, keep the focus, and are kept from the browser', async () => {
  const { shown, cover, host, ordered } = openPage(OWN)
  const prevented: boolean[] = []
  // Listens on the host, above the cards, to see whether the page has already cancelled the
  // browser's default for the key.
  host.addEventListener('keydown', ({ key, defaultPrevented }) => {
    if (key.startsWith('Arrow')) prevented.push(defaultPrevented)
  })
  cover('gate').focus()
  // `gate` is already first, so this press has nowhere to go and must not save an order.
  await userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}')
  expect(ordered()).toEqual([])
  // Right and down each move `gate` one further, to 1 and then 2, and left brings it back to 1.
  // The final arrow comes without Alt and must do nothing.
  await userEvent.keyboard('{Alt>}{ArrowRight}{ArrowDown}{ArrowLeft}{/Alt}{ArrowLeft}')
  expect(shown()).toEqual(['pier', 'gate', 'tower'])
  expect(document.activeElement).toBe(cover('gate'))
  // Four presses with Alt, including the one that could not move the card, and then the plain
  // arrow, which stays with the browser.
  expect(prevented).toEqual([true, true, true, true, false])
})

test('a position outside the list, or none, is refused', async () => {
  const { ordered, typePosition } = openPage(OWN)
  // Three entries allow 0 to 2, so 3 is the first number too high. The blank matters because
  // `Number(' ')` is 0, which would pass for a valid position.
  for (const text of ['2.5', ' ', '-1', '3']) await typePosition('gate', text)
  expect(toast.mock.calls.map(([{ type }]) => type)).toEqual(['warning', 'warning', 'warning', 'warning'])
  expect(ordered()).toEqual([])
})

test('a search hides cards without renumbering them, and clearing it returns to the field', async () => {
  // `gone` has no scene in the story. It keeps its place at 0, and entries missing from the saved
  // order follow in script order.
  const saved = { 'gallery-screen.cgOrder': [{ entryId: 'gone' }, { entryId: 'tower' }] }
  const { find, shown, button, host } = openPage(OWN, { saved })
  const search = find('[placeholder^="Search"]')
  await userEvent.fill(search, 'toWer')
  // The search ignores case, and `tower` still shows position 1 although it is the sole card left.
  expect(find('[data-gallery-position]').dataset).toMatchObject({ galleryEntry: 'tower', galleryPosition: '1' })
  await userEvent.fill(search, 'nothing')
  expect(shown()).toEqual([])
  await userEvent.click(button('Clear search'))
  expect(shown()).toEqual(['gone', 'tower', 'gate', 'pier'])
  expect(document.activeElement).toBe(search)
  expect(host.textContent).toContain('No source found in enabled scripts')
})

test('a refused write is reported, and the list shows what is stored', async () => {
  const { shown, button } = openPage(OWN, { refusesSettings: true })
  await userEvent.click(button('Apply script order'))
  expect(toast.mock.calls).toEqual([[{ title: 'Could not save the order', type: 'error' }]])
  // The page must not keep an order of its own after the store has refused it.
  expect(shown()).toEqual(SCENES)
})

test.each<[string, Partial<FakeStudio['sources']>, string]>([
  ['nothing while the sources are read', { ready: false }, 'Waiting for project data…'],
  ['that the sources failed', { error: new Error('lost') }, 'Gallery sources could not be read.'],
  ['that one source is unreadable', { unreadableSources: ['db:cards'] }, 'Gallery sources could not be read.'],
  ['that there is no gallery', { components: [] }, 'No gallery component'],
  ['that the gallery reads nothing', { components: [{ ...OTHER, sharedSource: '' }] }, 'No gallery source selected'],
  ['that the source is empty', { records: {} }, 'This source has no entries'],
])('the page says %s', (_, sources, text) => {
  // A readable gallery whose source has no records. Each case changes one field of it, except the
  // last, which states the empty records outright.
  const base = { ready: true, components: [OTHER], records: {}, unreadableSources: [] }
  const { find } = openPage(OTHER, { sources: { ...base, ...sources } })
  expect(find('section').textContent).toContain(text)
})
