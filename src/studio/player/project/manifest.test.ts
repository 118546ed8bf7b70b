/*
 * Runs the manifest validator, the texture variant loader and the Android shell settings loader
 * over tables of small changes. The manifest and texture rows each spread a change over one valid
 * base, so an outcome can be traced to the member that differs. The loaders get their files from a
 * fake server, where a number such as 404 stands for an HTTP status.
 */
import { ANDROID_ASSET_ORIGIN } from '@engine/base/build-settings'
import { expect, test } from 'vitest'
import { fakeServer } from '../testing/fake-server'
import { loadAndroidShellRuntimeConfig } from './android-shell-config'
import { validateManifest } from './manifest'
import { loadTextureVariantManifest } from './texture-variants'

/**
 * Just enough to pass: the one chapter is empty, because validation asks for a non-empty list and
 * doesn't look inside it.
 */
const MANIFEST = { version: 1, gameId: 'game', entryChapter: 'a', chapters: [{}], assets: {}, meta: {} }

test.each([
  [{ version: 2 }, 'manifest version 不兼容：2'],
  [{ gameId: 7 }, 'manifest 缺少 gameId'],
  [{ gameId: '../x' }, 'manifest.gameId 不是安全标识符：'],
  [{ gameId: 'Game' }, '不一致：game !== Game'],
  [{ entryChapter: null }, 'manifest 缺少 entryChapter'],
  [{ chapters: [] }, 'manifest 至少需要一个 chapter'],
  [{ schedule: null }, 'manifest.schedule 格式无效'],
  [{ assets: null }, 'manifest.assets 必须是对象'],
  [{ meta: 'meta.json' }, 'manifest.meta 必须是对象'],
])('a manifest with %j is refused', (change, message) => {
  // A string given to toThrow matches as a substring, so rows may hold just part of a message.
  expect(() => validateManifest({ ...MANIFEST, ...change }, 'game')).toThrow(message)
})

/**
 * The physical height sits exactly on the limit of 4096 used below, which makes 4097 the first
 * refused value.
 */
const VARIANT = {
  variantUrl: 'small/a.webp',
  originalWidth: 10,
  originalHeight: 8000,
  physicalWidth: 5,
  physicalHeight: 4096,
  sourceBytes: 9,
  variantBytes: 0,
}

test.each([
  ['images//a.png', {}, true],
  ['/a.png', {}, false],
  ['x/../a.png', {}, false],
  ['a.png', { variantUrl: 'https://elsewhere.test/a' }, false],
  ['a.png', { physicalHeight: 4097 }, false],
])('a texture variant of %s with %j', async (sourceUrl, change, isKept) => {
  const file = { version: 1, maxTextureSize: 4096, variants: { [sourceUrl]: { ...VARIANT, ...change } } }
  const loaded = await loadTextureVariantManifest({ textureVariantsUrl: 'v' }, fakeServer({ v: file }).fetchImpl)
  // A kept entry also carries its own key as sourceUrl, which the file doesn't hold.
  expect(loaded).toEqual(isKept ? { ...file, variants: { [sourceUrl]: { ...VARIANT, sourceUrl } } } : null)
})

const ANDROID_PAGE = `${ANDROID_ASSET_ORIGIN}/assets/www/index.html`

test.each([
  [ANDROID_PAGE, { pauseInBackground: false }, { pauseInBackground: false }],
  [ANDROID_PAGE, { pauseInBackground: 'false' }, { pauseInBackground: true }],
  [ANDROID_PAGE, 404, { pauseInBackground: true }],
  [`${ANDROID_ASSET_ORIGIN}/index.html`, {}, null],
  ['https://elsewhere.test/assets/www/', {}, null],
])('the Android settings on %s from %j', async (page, file, expected) => {
  const { fetchImpl } = fakeServer({ [`${ANDROID_ASSET_ORIGIN}/assets/shell-config.json`]: file })
  expect(await loadAndroidShellRuntimeConfig(page, fetchImpl)).toEqual(expected)
})
