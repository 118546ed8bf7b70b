import { createGameDataNamespace, DEFAULT_GAME_DATA_DIR } from '@engine/application/datastore/game-data-location'
import { externalUrlAdapter } from '@engine/application/host/external-url'
import { createPlayerAdapters } from '@engine/application/host/player-adapters'
import { hasConfiguredAesKey } from '@engine/base/build-settings'
import { readRecord, readText } from '@engine/content/read'
import type { EngineAdapters } from '@engine/types/engine'
import type { EngineConfig } from '@engine/types/engine-config'
import type { SteamConfig } from '@engine/types/project'
import { createSteamCloudFileSystem } from '../steam/cloud-file-system'

/** Where a game keeps its data, and what the present host offers it. */
interface HostServices {
  storage: Pick<EngineConfig, 'game_data_dir' | 'game_data_namespace'>
  adapters: EngineAdapters
  /** Present while saves go to the Steam cloud. */
  flushCloud?: () => void
}

export async function openHostServices(
  gameId: string,
  steamConfig: SteamConfig | undefined,
  { screenshot, fileSystem, steam } = createPlayerAdapters({ steamEnabled: steamConfig?.enabled }),
): Promise<HostServices> {
  // Files written with a key that lasts as long as the page would count as damaged at the next launch.
  if (fileSystem && !hasConfiguredAesKey()) {
    throw new Error('此版本构建时未设置 VITE_AES_KEY_START，无法在桌面端保存存档。请设置后重新构建。')
  }
  const storage = { game_data_dir: DEFAULT_GAME_DATA_DIR, game_data_namespace: await createGameDataNamespace(gameId) }
  const adapters = { FileSystem: fileSystem, ExternalUrl: externalUrlAdapter, Screenshot: screenshot, Steam: steam }
  if (!steamConfig?.cloud || !steam || !fileSystem) return { storage, adapters }

  const { status, data } = await steam.request({ type: 'storage.prepare' })
  const cloudFolder = readText(readRecord(data).gameDataDir)
  if (status !== 'ok' || !cloudFolder) throw new Error('steam-storage-prepare-failed')
  const cloud = createSteamCloudFileSystem(fileSystem, steam)
  return {
    storage: { ...storage, game_data_dir: cloudFolder },
    adapters: { ...adapters, FileSystem: cloud.fileSystem },
    flushCloud: cloud.flush,
  }
}
