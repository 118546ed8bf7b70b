/*
 * Checks how resource paths are normalized, how a failed worker start releases its blob address,
 * and how asset references are divided between project and extension. The resolvers are plain
 * template functions, so a result shows exactly which arguments reached them.
 */
import { expect, test, vi } from 'vitest'
import { resolveVisualUIAssetReference } from './asset-reference'
import { browserRuntime } from './browser-runtime'
import { createExtensionResourceAPI, normalizeExtensionResourcePath } from './extension-resource'

test('a path is encoded exactly once and keeps its query', () => {
  // The existing %20 is decoded before encoding, so it does not become %2520. The "/../" stands
  // after the "?", where it is no folder step.
  expect(normalizeExtensionResourcePath('a b/c%20d.png?v=1/../2')).toBe('a%20b/c%20d.png?v=1/../2')
})

test.each([
  ['', '不能为空'],
  ['./a.png', '请改为 "a.png"'],
  ['/a.png', '必须是相对路径'],
  ['HTTPS://host/a', '必须是相对路径'],
  ['a\\b', '必须是相对路径'],
  ['?v=1', '缺少文件名'],
  ['a//b', '包含空目录段'],
  ['a/%E0', '编码无效'],
  ['a/%2e%2e/b', '不允许越界'],
  ['a%2Fb', '不允许越界'],
])('the resource path %j is refused', (path, message) => {
  expect(() => normalizeExtensionResourcePath(path)).toThrow(message)
})

test('a worker that cannot be made gives its bootstrap address back', () => {
  const revokeObjectURL = vi.fn()
  const createWorker = () => {
    throw new Error('refused')
  }
  const runtime = { ...browserRuntime, createObjectURL: () => 'blob:1', revokeObjectURL, createWorker }
  const resources = createExtensionResourceAPI('town', (id, path) => `/${id}/${path}`, runtime)
  expect(() => resources.createWorker('work.js')).toThrow('refused')
  expect(revokeObjectURL).toHaveBeenCalledWith('blob:1')
})

test.each([
  ['bg/sky.png', 'project bg/sky.png'],
  ['extension-asset://town/ui/a%20b.png', 'town ui/a b.png'],
  ['extension-asset://town', ''],
  ['extension-asset://town/../other/a.png', ''],
  ['extension-asset://town/a%2Fb.png', ''],
  ['extension-asset://town/%E0', ''],
])('the asset reference %j', (reference, expected) => {
  // Both resolvers put a word in front of the path, so an empty result shows that neither was
  // called.
  const resolved = resolveVisualUIAssetReference(
    reference,
    (path) => `project ${path}`,
    (id, path) => `${id} ${path}`,
  )
  expect(resolved).toBe(expected)
})
