/*
 * Checks which extensions may load Node modules: it takes the desktop shell, and either a source
 * other than the market or the native.node permission. The shell is a stubbed global whose loader
 * returns the name it was given, so a result shows which specifier came through.
 */
import { fake } from '@engine/testing/fakes/fake'
import type { ExtensionManifest, ExtensionRecord } from '@engine/types/extension'
import { afterEach, expect, test, vi } from 'vitest'
import { createScopedNativeAPI } from './native-api'

// Without this the desktop stub would still be there for the browser case.
afterEach(() => void vi.unstubAllGlobals())

function nodeOf(host: 'desktop' | 'browser', source?: ExtensionRecord['source'], permissions: string[] = []) {
  if (host === 'desktop') vi.stubGlobal('__QEV_DESKTOP__', { loadNodeModule: (name: string) => ({ name }) })
  return createScopedNativeAPI(source && { source, manifest: fake<ExtensionManifest>({ permissions }) }).node
}

test.each<Parameters<typeof nodeOf>>([
  ['desktop', 'project', []],
  ['desktop', 'market', ['native.node']],
])('on the %s a %s extension with the permissions %j loads built-in modules only', async (...extension) => {
  const node = nodeOf(...extension)
  expect(node.require('node:os')).toEqual({ name: 'node:os' })
  expect(await node.import('node:os')).toEqual({ name: 'node:os' })
  expect(() => node.require('os')).toThrow('只允许加载显式 node: 内置模块，收到 "os"。')
  // The bare prefix names no module. The import form reports this as a rejection, where require
  // throws at once.
  await expect(node.import('node:')).rejects.toThrow('收到 "node:"。')
})

test.each<Parameters<typeof nodeOf>>([
  ['browser', 'project', ['native.node']],
  ['desktop', 'market', ['network']],
  ['desktop', undefined, []],
])('on the %s a %s extension with the permissions %j is refused', async (...extension) => {
  const node = nodeOf(...extension)
  expect(() => node.require('node:os')).toThrow('没有原生能力')
  await expect(node.import('node:os')).rejects.toThrow('没有原生能力')
})
