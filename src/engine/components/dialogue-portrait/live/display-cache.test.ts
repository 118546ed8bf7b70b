import { createDeferred } from '@engine/base/deferred'
import { yieldToEventLoop } from '@engine/base/signals'
import { fakeDisplay } from '@engine/testing/fakes/fake-display'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import { expect, test } from 'vitest'
import { PortraitDisplayCache } from './display-cache'
import { fitPortraitDisplay } from './fit-display'

const model = (name: string): DialogueSpeakerPortrait => ({
  uri: '',
  expression: name,
  live2d: { coreAssetPath: '', modelAssetPath: name, fileAssetPaths: {}, loop: true },
})
const skeleton = (animationName: string): DialogueSpeakerPortrait => ({
  uri: '',
  expression: animationName,
  spine: {
    runtimeVersion: '4.3',
    skeletonAssetPath: 's',
    atlasAssetPath: 'a',
    textureAssetPaths: {},
    animationName,
    loop: true,
  },
})

/** Each load lasts until `finish` names it. "broken" fails, and a skeleton has no animation "unknown". */
function createCache() {
  const events: string[] = []
  const loads = new Map<string, () => void>()
  const cache = new PortraitDisplayCache({
    async load({ expression }): Promise<PortraitDisplay> {
      events.push(`load ${expression}`)
      const { promise, resolve } = createDeferred()
      loads.set(expression, resolve)
      await promise
      if (expression === 'broken') throw new Error('no file')
      return fakeDisplay({
        destroy: () => events.push(`destroy ${expression}`),
        updateSpinePresentation: ({ animationName }) =>
          animationName !== 'unknown' && events.push(`play ${animationName}`) > 0,
      })
    },
    present: (_display, { expression }) => events.push(`show ${expression}`),
    onError: (error) => events.push(String(error)),
  })
  async function finish(...names: string[]) {
    for (const name of names) loads.get(name)?.()
    await yieldToEventLoop()
  }
  return { cache, events, finish }
}

test('two speakers who take turns are built once, and a third replaces the one unused longest', async () => {
  const { cache, events, finish } = createCache()
  for (const name of 'abac') {
    cache.request(model(name))
    await finish(name)
  }
  expect(events.join()).toBe('load a,show a,load b,show b,show a,load c,show c,destroy b')
})

test('the portrait asked for last wins, and only its failure is reported', async () => {
  const { cache, events, finish } = createCache()
  for (const name of ['a', 'broken', 'b']) cache.request(model(name))
  await finish('b', 'broken', 'a')
  cache.request(model('broken'))
  await finish('broken')
  expect(events.slice(3).join()).toBe('show b,load broken,Error: no file')
})

test('a skeleton shows the expression asked for during its load, and keeps it when it lacks the next', async () => {
  const { cache, events, finish } = createCache()
  cache.request(skeleton('calm'))
  cache.request(skeleton('smile'))
  await finish('calm')
  cache.request(skeleton('unknown'))
  expect(events.join()).toBe('load calm,play smile,show smile,Error: 无法更新对白头像的模型表情')
})

test('a display that arrives after the view has gone is destroyed unseen', async () => {
  const { cache, events, finish } = createCache()
  cache.request(model('a'))
  cache.destroy()
  await finish('a')
  expect(events.join()).toBe('load a,destroy a')
})

test.each([
  ['cover', undefined, [0.5, 0.5, 25, 75]],
  ['contain', undefined, [0.25, 0.25, 25, 50]],
  ['contain', { x: 0.25, y: 0.5, w: 0.5, h: 0.5 }, [1, 0.5, 25, 50]],
] as const)('fitting by %s with the crop %j', (objectFit, crop, expected) => {
  const display = fakeDisplay()
  fitPortraitDisplay(display, { width: 50, height: 50 }, { objectFit, crop })
  const { scale, x, y } = display.displayObject
  expect([scale.x, scale.y, x, y]).toEqual(expected)
})
