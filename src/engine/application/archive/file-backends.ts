// Fetched only by hosts that have files. Import it only with `import()`.
import { type QEVEngine, QEVEngineAdapters } from '@engine/types/engine'
import { DEFAULT_GAME_DATA_DIR, pathJoin, resolveNamespacedGameDataDir } from '../datastore/game-data-location'
import { type ArchiveBackends, usableGameId } from './archive-backends'
import type { ArchiveValidator } from './archive-storage'
import { FileStorageStrategy } from './file-archive-storage'
import { FileSharedProfileStorage } from './file-shared-profile-storage'
import { log } from './log'

export async function openFileBackends(engine: QEVEngine, validate: ArchiveValidator): Promise<ArchiveBackends> {
  log.debug('🖥️ [存档系统] 检测到桌面环境，使用文件存储策略')
  const fileSystem = engine.getAdapter(QEVEngineAdapters.FileSystem)
  if (!fileSystem) {
    const message = '桌面环境缺少文件系统适配器'
    log.error('❌ [存档系统]', message)
    throw new Error(message)
  }
  // The defaults stand in only for undefined settings.
  const { game_data_dir: dataDir = DEFAULT_GAME_DATA_DIR, game_data_namespace: namespace } = engine.getConfig()
  const savesDir = pathJoin(resolveNamespacedGameDataDir(dataDir, namespace), 'saves')
  await fileSystem.mkdir(savesDir, { recursive: true })
  log.debug('📂 [存档系统] 存档目录已创建:', savesDir)

  const slots = new FileStorageStrategy(fileSystem, savesDir, validate)
  // Has to finish before the slots are handed out. It completes a swap only while both slots still
  // hold the first save's uuid, which a new save to either would change. Its failures are logged,
  // so they do not stop the start.
  await slots.finishSwap()

  // Unlike the saves, the profile lies outside the game's namespaced folder, under the game id itself.
  const gameId = usableGameId(engine)
  // With the data folder `data` and the game id `demo`, the profile lies in `data/profile/demo`.
  // Without a usable id, `initialize` lets shared variables fall back to the slots.
  return {
    slots,
    profile: gameId ? new FileSharedProfileStorage(fileSystem, pathJoin(dataDir, 'profile', gameId)) : undefined,
  }
}
