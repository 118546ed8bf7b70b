/*
 * Mounts the game view rig and puts a real `UIExtensionHost` on top of it, so that a test can open
 * extension screens in a page. The host asks `resolveRecord` for an extension's record and the
 * module resolver for its classes, and both answer from lists built here instead of from files.
 * One SDK context is made per rig, and the host's context provider hands out that same object each
 * time.
 */
import { SaveThumbnails } from '@engine/application/thumbnail/save-thumbnails'
import { QEVVariableSystem } from '@engine/application/variable/variable-system'
import { createEngineSDKContext } from '@engine/extension-host/context/create-context'
import { isExtensionModuleSubclass } from '@engine/extension-host/declarations/module-classes'
import { ExtensionModuleResolver } from '@engine/extension-host/loader/module-resolver'
import { validateExtensionManifest } from '@engine/extension-host/manifest/validate-manifest'
import type { UIExtensionHostOptions } from '@engine/extension-host/screens/host-options'
import { UIExtensionHost } from '@engine/extension-host/screens/ui-extension-host'
import { createExtensionResourceAPI } from '@engine/extension-host/services/extension-resource'
import { QEVEngineAdapters, QEVEngineSubSystem } from '@engine/types/engine'
import type { ExtensionRecord } from '@engine/types/extension'
import type { SystemSlotHostApi } from '@engine/types/system-slots'
import { vi } from 'vitest'
import { fake } from '../fakes/fake'
import { mountTestGameView } from './test-game-view'

interface ScreenHostOptions extends Partial<UIExtensionHostOptions> {
  /** The screen classes of the extension "town". The extension "off" is disabled. */
  classes?: unknown[]
}

function recordOf(id: string, enabled: boolean): ExtensionRecord {
  // The manifest goes through the real validator, so these fields must satisfy its rules or
  // building the rig fails.
  const manifest = validateExtensionManifest({ id, name: id, version: '1', sdkVersion: '*', entry: 'index.mjs' })
  return { source: 'project', enabled, manifest, dir: '', hasSource: false }
}

/** The real screen host over the real game view, variables and save thumbnails. System slots are only recorded. */
export async function createScreenHost({ classes = [], ...options }: ScreenHostOptions = {}) {
  // The same three spies back the slot host and are returned to the test, which can therefore
  // assert on the calls the engine made.
  const slots = { invoke: vi.fn(async () => {}), close: vi.fn(async () => {}), notifyBindingClosed: vi.fn() }
  const view = await mountTestGameView({
    parts: {
      VariableSystem: (engine) => new QEVVariableSystem(engine),
      systemSlotHost: () => fake<SystemSlotHostApi>(slots),
      ArchiveSystem(engine) {
        // One `SaveThumbnails` serves the four methods below, so a snapshot cached by one call is
        // the one that the others check, keep or clear.
        const thumbnails = new SaveThumbnails(engine)
        return fake({
          cacheGameSnapshot: () => thumbnails.cacheGameSnapshot(),
          ensureGameSnapshot: () => thumbnails.ensureGameSnapshot(),
          hasGameSnapshot: () => thumbnails.hasGameSnapshot(),
          clearGameSnapshot: () => thumbnails.clearGameSnapshot(),
        })
      },
    },
  })
  const { engine } = view
  engine.setAdapter(QEVEngineAdapters.Screenshot, { captureGameView: async () => 'data:picture' })
  // Values that are not extension module classes are dropped here without an error.
  const modules = classes.filter(isExtensionModuleSubclass)
  const records = [recordOf('town', true), recordOf('off', false)]
  const context = createEngineSDKContext(engine, fake(), {
    // The owner becomes part of the path: "town" asking for "a.png" gets "/extensions/town/a.png".
    extensionResourceFactory: (id) => createExtensionResourceAPI(id, (owner, path) => `/extensions/${owner}/${path}`),
  })
  const host = new UIExtensionHost({
    engine,
    resolver: new ExtensionModuleResolver({
      // The answer ignores which module is asked for, so each load yields the same class list.
      loadExtensionModule: async () => ({ ui: modules, modules, blocks: [] }),
    }),
    contextProvider: () => context,
    // An id other than "town" or "off" finds nothing and gives undefined.
    resolveRecord: (id) => records.find(({ manifest }) => manifest.id === id),
    saveProxyFactory: () => fake(),
    ...options,
  })
  return {
    ...view,
    host,
    context,
    slots,
    archive: engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem),
    variables: engine.getSubSystem(QEVEngineSubSystem.VariableSystem),
  }
}
