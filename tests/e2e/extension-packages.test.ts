/*
 * Adds extension packages to a small game and plays, saves and loads with them. `PACKAGES`
 * describes the packages, `PROGRAM` is the module that they share unless they bring their own, and
 * `STORY` calls into it by targets such as `test.town/map`. `shipPackages` turns these into served
 * files and has to run before the page is opened. Console messages are gathered from the start,
 * because the test tells from them which packages were left out and why.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { sampleListing } from '../../scripts/extensions/listing.mjs'
import { changeFile, readOnTo, setUpPlayer, systemsOf, waitForLine } from './player'
import { SMALL_GAME } from './small-game'
import { say } from './tell'

const openPlayer = setUpPlayer(SMALL_GAME)

const BUILT_IN = 'qev.internal.test-tools'
/**
 * Served as text and imported by the page. `Town` sets its id to `map`, while `Ruin` sets none and
 * is still reached as `test.town/ruin`. The method `shop` leaves its trace in the variable
 * `bought`, which the test reads back.
 */
const PROGRAM = `
import { Extension, method } from "@qev-studio/sdk";
import { jsx } from "react/jsx-runtime";
export class Town extends Extension {
  static meta = { id: "map" };
  static shop = method({ title: "Shop", run(context) { context.variables.set("bought", "tea") } });
  render() { return { component: () => jsx("p", { children: "The map." }), props: {} } }
}
export class Ruin extends Extension {
  render() { return { component() { throw new Error("The ruin fell in.") }, props: {} } }
}`

/**
 * Each entry tries one case. `test.broken` has a program that doesn't parse, `test.town` asks for
 * a range that starts at a beta, and the last two must be left out: one for its `sdkVersion`
 * range, the other for its `riskTier`.
 */
const PACKAGES = [
  { id: 'test.broken', sdkVersion: '*', program: 'const;' },
  {
    id: BUILT_IN,
    builtin: true,
    sdkVersion: '>=1.0.0',
    studioEntry: 'dist/studio.mjs',
    contributes: { inputActions: [{ id: `${BUILT_IN}.quick-save`, label: 'Save', defaultKeys: ['F5'] }] },
  },
  {
    id: 'test.town',
    sdkVersion: '>=2.9.0-beta.1',
    overrides: ['DialogueBox'],
    contributes: { dialogueBoxStyles: [{ id: 'wood', name: 'Wood', visualUI: 'dialogue-box' }] },
    dataDependencies: { items: { contract: 'test.town-items', version: '^1.0.0' } },
  },
  { id: 'test.newer', sdkVersion: '^3.0.0' },
  { id: 'test.faulty', sdkVersion: '*', riskTier: 'none' },
]

/**
 * `extensionId` and `styleId` have to agree with the package `test.town` and the style `wood` that
 * it contributes.
 */
const WOODEN_BOX = {
  ref: { source: 'extension', extensionId: 'test.town', styleId: 'wood' },
  dialogueBoxVisualUI: {
    version: 2,
    canvas: { width: 960, height: 540 },
    elements: [
      {
        id: 'frame',
        type: 'dialogue-frame',
        rect: { x: 80, y: 380, w: 800, h: 140 },
        props: { runtimeOverride: true, backgroundImage: 'extension-asset://test.town/assets/wood.png' },
      },
      { id: 'text', type: 'dialogue-text', rect: { x: 100, y: 400, w: 760, h: 100 } },
    ],
  },
}

/**
 * The order carries the test. The map is open at `After the shop.`, where the save is made, and
 * `seekBehavior: 'restore'` lets a load bring it back. The ruin throws while it is shown as modal,
 * so the map is hidden and the name asked for only if the story gets past it.
 */
const STORY = [
  { id: 'title', type: 'showExtensionUI', props: { target: 'slot:internal.system.title', modal: 'true' } },
  say('In town.'),
  { id: 'map', type: 'showExtensionUI', props: { target: 'test.town/map', seekBehavior: 'restore' } },
  { id: 'shop', type: 'callExtensionFunction', props: { target: 'test.town/shop' } },
  say('After the shop.'),
  { id: 'ruin', type: 'showExtensionUI', props: { target: 'test.town/ruin', modal: 'true' } },
  { id: 'no-map', type: 'hideExtensionUI', props: { target: 'test.town/map' } },
  { id: 'ask', type: 'playerInput', props: { variable: 'name', title: 'Your name', confirmText: 'Done' } },
]

async function shipPackages(page: Page): Promise<void> {
  const extensions = PACKAGES.map(({ id }) => ({
    id,
    manifestPath: `${id}/extension.json`,
    entryPath: `${id}/dist/index.mjs`,
  }))
  const builtIn = await sampleListing([])
  // The built-in extensions stay in the listing and ours follow, since this member replaces the
  // file's whole list.
  await changeFile(page, 'extensions/manifest.json', { extensions: [...builtIn.extensions, ...extensions] })
  // `program` is taken out here so that it doesn't end up in the manifest. `members` is spread
  // last, so a package could override the default name, version or entry.
  for (const { program = PROGRAM, ...members } of PACKAGES) {
    const manifest = { name: members.id, version: '1.0.0', entry: 'dist/index.mjs', ...members }
    await changeFile(page, `extensions/${members.id}/extension.json`, JSON.stringify(manifest))
    await changeFile(page, `extensions/${members.id}/dist/index.mjs`, program)
  }
  await changeFile(page, 'assets/manifest.json', {
    actionBindings: { [`${BUILT_IN}.quick-save`]: ['F5'] },
  })
  await changeFile(page, 'assets/meta.json', {
    extensionSettings: { 'test.town': { 'test.town.gold': 5 } },
    personalization: {
      active: { shellTheme: { source: 'preset', id: 'literary' } },
      activeParagraphStyle: { source: 'preset', id: 'literary' },
      activeDialogueStyle: WOODEN_BOX,
    },
  })
  await changeFile(page, 'assets/story.json', { fragments: [{ id: 'main', blocks: STORY }] })
}

test('a game plays, saves and loads with its extensions, past one that does not parse and a screen that throws', async () => {
  const { page, url, errors } = await openPlayer()
  const warnings: string[] = []
  page.on('console', (message) => warnings.push(message.text()))
  await shipPackages(page)
  await page.goto(url)
  await page.getByRole('button', { name: '开始游戏' }).click()
  await waitForLine(page, 'In town.')
  await readOnTo(page, 'After the shop.')
  const systems = await systemsOf(page)
  await page.getByText('The map.').waitFor()
  expect(await systems.evaluate(({ variables }) => variables.getValue('bought'))).toBe('tea')
  await systems.evaluate(({ archive }) => archive.quickSave())
  await readOnTo(page, 'Your name')
  // The map was still there at the save. That it is gone now shows that the block after the
  // throwing screen has run.
  expect(await page.getByText('The map.').count()).toBe(0)
  expect(warnings.join()).toContain('The ruin fell in.')

  // Loading the page again discards the running game, so the map can only come back from what the
  // save holds.
  await page.reload()
  await page.getByRole('button', { name: '开始游戏' }).click()
  await waitForLine(page, 'In town.')
  await page.keyboard.press('F9')
  await waitForLine(page, 'After the shop.')
  await page.getByText('The map.').waitFor()

  expect(errors).toEqual([])
  // The package that doesn't parse fails when its module is loaded, and not by the check of its
  // manifest, so it isn't among those left out below.
  expect(warnings.filter((line) => line.includes('test.broken')).join()).toContain('冷启动预加载模块失败')
  const leftOut = warnings.filter((line) => line.startsWith('[player-extensions]')).join()
  // Filtering `PACKAGES` keeps its order, so the result doesn't depend on the order of the
  // warnings.
  expect(PACKAGES.map(({ id }) => id).filter((id) => leftOut.includes(id))).toEqual(['test.newer', 'test.faulty'])
})
