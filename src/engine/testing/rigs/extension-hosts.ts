/*
 * Wires the extension hosts to a given engine with a module loader that rejects. The first wiring
 * happens at once, so that both hosts can be fetched from the engine and returned. `register`
 * wires again with the preloaded extensions and then starts the autonomous run. Both wirings share
 * one resolver and one `loadProgram` spy.
 */
import { ExtensionModuleResolver } from '@engine/extension-host/loader/module-resolver'
import { createUIExtensionHost, type ExtensionHostsOptions } from '@engine/extension-host/wiring/create-hosts'
import { preloadExtensionSaveSchemas } from '@engine/extension-host/wiring/registration'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import {
  EXTENSION_BLOCK_HOST_KEY,
  type ExtensionLoaderApi,
  type ExtensionRecord,
  UI_EXTENSION_HOST_KEY,
} from '@engine/types/extension'
import { vi } from 'vitest'
import { fake } from '../fakes/fake'

/** The real hosts in the engine. The loader fails for every program, as it does for one with a syntax error. */
export function wireExtensions(
  engine: QEVEngine,
  records: ExtensionRecord[],
  options: Partial<ExtensionHostsOptions> = {},
) {
  // A test can give this spy another implementation to let a program load; the error's message is
  // the id that was asked for.
  const loadProgram = vi.fn<ExtensionLoaderApi['loadExtensionModule']>((id) => Promise.reject(new SyntaxError(id)))
  const resolver = new ExtensionModuleResolver({ loadExtensionModule: loadProgram })
  const wire = (more?: Partial<ExtensionHostsOptions>) =>
    createUIExtensionHost(engine, {
      resolver,
      // Hands out the caller's own array, so records added to it later are in the next listing.
      listRecords: () => records,
      characters: fake(),
      logLabel: 'Test',
      ...options,
      ...more,
    })
  wire()
  const methods = engine.getExtension(EXTENSION_BLOCK_HOST_KEY)
  const screens = engine.getExtension(UI_EXTENSION_HOST_KEY)
  if (!methods || !screens) throw new Error('The hosts are not registered.')
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  return {
    methods,
    screens,
    loadProgram,
    /** Preloads and registers, as the player's start does. */
    register: async () =>
      wire({ preloadedExtensions: await preloadExtensionSaveSchemas(records, resolver, variables) }).runAutonomous(),
  }
}
