/*
 * Gives one extension its view of the shared settings store, with registered defaults filled in on
 * reading. Each method first turns its key into a full key, and reads, writes, subscriptions and
 * hooks then all work on that one form. The hooks subscribe to the stored values and add defaults
 * afterwards.
 */
import { useCallback, useMemo, useSyncExternalStore } from 'react'
import type { SettingsAPI } from '../../../sdk/api/settings'
import { readExtensionSetting, readExtensionSettingsSnapshot } from './defaults'
import { useExtensionSettingsStore as store } from './store'

/** Without a `uiId`, as for a module's own hook or a block class, a key without "." stays bare. */
export function createScopedSettings(extensionId: string, uiId?: string): SettingsAPI {
  // With the `uiId` 'hud', 'volume' becomes 'hud.volume', while 'map.size' already has a dot and
  // is left alone.
  const fullKeyOf = (key: string) => (uiId && !key.includes('.') ? `${uiId}.${key}` : key)
  const read = (fullKey: string) => readExtensionSetting(extensionId, fullKey, store.get(extensionId, fullKey))
  const write = (fullKey: string, value: unknown) => store.set(extensionId, fullKey, value)
  const watch = (fullKey: string, listener: (value: unknown) => void) =>
    store.onChange((changedId, changedKey, value) => {
      // The store reports every change of every extension, so both parts must match. A value of
      // null or `undefined` reaches the listener as the default, if there is one.
      if (changedId === extensionId && changedKey === fullKey)
        listener(readExtensionSetting(extensionId, fullKey, value))
    })

  return {
    get: (key) => read(fullKeyOf(key)),
    set: (key, value) => write(fullKeyOf(key), value),
    snapshot: () => readExtensionSettingsSnapshot(extensionId, store.recordOf(extensionId)),
    useValue: (key) => useSetting(extensionId, fullKeyOf(key)),
    // Covers the whole extension, not just the keys under `uiId`.
    useSnapshot: () => useSettingsSnapshot(extensionId),
    subscribe: (key, listener) => watch(fullKeyOf(key), listener),
    cross: {
      // The other id is always put in front, even if the key has a dot, and the extension stays
      // the same.
      get: (otherId, key) => read(`${otherId}.${key}`),
      set: (otherId, key, value) => write(`${otherId}.${key}`, value),
      subscribe: (otherId, key, listener) => watch(`${otherId}.${key}`, listener),
    },
  }
}

function useSetting(extensionId: string, fullKey: string): ReturnType<SettingsAPI['useValue']> {
  // React compares snapshots by identity, so this returns the stored value. Reading an object
  // default here would give a fresh copy each time and look like an endless change.
  const stored = useSyncExternalStore(store.subscribe, () => store.get(extensionId, fullKey))
  return [
    useMemo(() => readExtensionSetting(extensionId, fullKey, stored), [extensionId, fullKey, stored]),
    useCallback((value) => store.set(extensionId, fullKey, value), [extensionId, fullKey]),
  ]
}

function useSettingsSnapshot(extensionId: string) {
  // The store keeps this record until one of the extension's own settings changes, so the
  // completed copy below is rebuilt only then.
  const stored = useSyncExternalStore(store.subscribe, () => store.recordOf(extensionId))
  return useMemo(() => readExtensionSettingsSnapshot(extensionId, stored), [extensionId, stored])
}
