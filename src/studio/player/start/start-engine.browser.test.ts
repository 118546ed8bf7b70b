import { fake } from '@engine/testing/fakes/fake'
import type { PlayerRuntimeContext } from '@engine/types/project'
import { expect, onTestFinished, test } from 'vitest'
import { validatePlayerConfig } from '../project/player-config'
import { chapter, halt, step, storyProject } from '../testing/story-project'
import { startEngine } from './start-engine'

test('in debug mode the bridge comes while the story still runs, and destroying ends it at any time', async () => {
  const { manifest, chapters } = storyProject({ one: chapter('one', { main: [step('a'), halt('door'), step('b')] }) })
  const resolution = { width: 480, height: 270 }
  const context: PlayerRuntimeContext = {
    config: validatePlayerConfig({
      version: 1,
      title: 'Test',
      gameId: 'start-test',
      assetsUrl: './assets/',
      resolution,
    }),
    manifest,
    chapters,
    textureVariants: null,
    androidShell: null,
    resolver: fake(),
    assets: fake(),
    extensions: { records: [], sources: fake() },
  }
  const holder = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => holder.remove())
  const dataSource = { getVariableDeclarations: () => [{ name: 'trail', kind: 'project', defaultValue: '>' }] }
  const { debugBridge, ended, destroy } = await startEngine(holder, context, { mode: 'debug', dataSource })
  onTestFinished(destroy)

  await expect.poll(() => debugBridge?.getCurrentOpIndex()).toBe(1)
  expect(debugBridge?.getVariables().trail).toBe('>a')
  destroy()
  await ended
  expect([holder.childElementCount, debugBridge?.seek(2)]).toEqual([0, false])
})
