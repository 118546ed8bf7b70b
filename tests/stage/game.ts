/*
 * Mounts an engine over the sample's files in an element of fixed size and returns helpers that
 * take a story from line to line. They wait by polling for a state, not for a fixed time. Pictures
 * can be compared only at rest: the line is written out, no scene operation is pending and no
 * frames are requested any more.
 */
import { createGameDataNamespace } from '@engine/application/datastore/game-data-location'
import { uuid } from '@engine/base/uuid'
import { createEngine } from '@engine/create-engine'
import { paint } from '@engine/testing/probes/pictures'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { EngineConfig } from '@engine/types/engine-config'
import { ContentUIStatus } from '@engine/types/kinds'
import type { OPNode } from '@engine/types/operation'
import { expect, onTestFinished } from 'vitest'
import { createManifestDataSource } from '../../src/studio/player/project/data-source'
import { applyActiveDialogueStyle } from '../../src/studio/player/start/setup/styles'
import { countFrameRequests } from './frames'
import { ASSETS_SERVER, sampleMeta } from './sample'
import { fitViewport, photograph, STAGE_SIZE } from './screen'

export const PATIENCE = { timeout: 30_000, interval: 10 }
const REST_MS = 40

/** As on a phone: a texture is destroyed as soon as nobody holds it, so a missing hold shows. */
export const SCARCE_MEMORY: Partial<EngineConfig> = {
  androidTextureVariants: { version: 1, maxTextureSize: 4096, variants: {} },
}

interface GameOptions {
  /** Games of one id share their saves. */
  gameId?: string
  preview?: boolean
  config?: Partial<EngineConfig>
}

export type Game = Awaited<ReturnType<typeof openGame>>

/** The whole engine over the sample's files, mounted in the page and ready to run. */
export async function openGame({ gameId = uuid(), preview, config }: GameOptions = {}) {
  await fitViewport()
  // The engine is told only a selector, so the holder must be in the document to be found, and a
  // random id keeps games that are open side by side apart.
  const holder = Object.assign(document.createElement('div'), { id: `stage-${uuid()}` })
  Object.assign(holder.style, {
    position: 'relative',
    width: `${STAGE_SIZE.width}px`,
    height: `${STAGE_SIZE.height}px`,
  })
  document.body.append(holder)
  const engine = createEngine({
    holderSelector: `#${holder.id}`,
    preview,
    config: {
      ...STAGE_SIZE,
      gameId,
      game_data_namespace: await createGameDataNamespace(gameId),
      assets_server: ASSETS_SERVER,
      autoShowSeekLoadingMask: false,
      ...config,
    },
    // Drawing a thumbnail from the page would take longer than all the rest.
    adapters: { Screenshot: { captureGameView: async () => paint(1, 1, () => {}).toDataURL() } },
  })
  const close = () => {
    engine.destroy()
    holder.remove()
  }
  // Registered before the wait below, so that an engine that never gets ready is cleared away too.
  // When a test has closed its game itself, this runs once more at its end.
  onTestFinished(close)
  await engine.whenReady()
  if (!preview) {
    engine.restoreDialogueStyleBaseline = () => applyActiveDialogueStyle(engine, createManifestDataSource(sampleMeta()))
    engine.restoreDialogueStyleBaseline()
  }

  const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const archive = engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem)
  const canvases = () => engine.getRenderLayers().flatMap((layer) => layer.view() ?? [])
  const picture = () => photograph(holder, canvases())

  async function rest(): Promise<void> {
    // Frames alone are not enough: an operation that waits without requesting any, as for a
    // download, would pass for stillness.
    await expect.poll(() => scenes.hasPendingSceneOperations(), PATIENCE).toBe(false)
    await expect.poll(() => countFrameRequests(REST_MS), PATIENCE).toBe(0)
  }

  /** Waits until the line is written out and nothing moves any more. */
  async function restAt(line: string): Promise<void> {
    // Text and status are polled as a pair, since the line before may still be waiting for input
    // when the new one is asked for.
    await expect
      .poll(() => [dialogue.getCurrentLine()?.text, dialogue.getDialogueStatus()], PATIENCE)
      .toEqual([line, ContentUIStatus.WaitingForInput])
    await rest()
  }

  async function advanceTo(line: string): Promise<void> {
    void engine.continue()
    await restAt(line)
  }

  async function advanceIntoTransition(): Promise<void> {
    // The listener is added before the story goes on, so a tween that begins at once is not
    // missed.
    const hasBegun = new Promise((resolve) => engine.sceneTweenGroup.onAdd(resolve))
    void engine.continue()
    await hasBegun
  }

  /** As a page does that is opened on a save. */
  async function resume(nodes: OPNode[], slot: number): Promise<void> {
    const saved = await archive.restoreArchiveData(slot)
    if (!saved) throw new Error(`Slot ${slot} is empty.`)
    // The saved cursor is an index into the node list, so `nodes` must be compiled from the same
    // story that was saved.
    void engine.run(nodes, saved.cursorIndex, { seekPurpose: 'archive-restore' })
  }

  return {
    engine,
    holder,
    archive,
    scenes,
    scripting,
    canvases,
    picture,
    rest,
    restAt,
    advanceTo,
    advanceIntoTransition,
    resume,
    close,
  }
}
