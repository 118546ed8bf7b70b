import { type QEVEngine, QEVEngineAdapters, QEVEngineSubSystem } from '@engine/types/engine'
import {
  assertValidPlayerGameId,
  DEFAULT_GAME_DATA_DIR,
  pathJoin,
  resolveNamespacedGameDataDir,
} from '../datastore/game-data-location'
import { type ArchiveStorageStrategy, type ArchiveValidator, DBStorageStrategy } from './archive-storage'
import { FileStorageStrategy } from './file-archive-storage'
import { log } from './log'
import { DBSharedProfileStorage, FileSharedProfileStorage, type SharedProfileStorage } from './shared-profile-storage'

export interface ArchiveBackends {
  slots: ArchiveStorageStrategy
  /** Absent for a preview, and for a game without a usable id. */
  profile: SharedProfileStorage | undefined
}

export function openDatabaseBackends(engine: QEVEngine): ArchiveBackends {
  log.debug('🌐 [存档系统] 检测到浏览器环境，使用数据库存储策略')
  const datastore = engine.getSubSystem(QEVEngineSubSystem.DataStoreSystem)
  return {
    slots: new DBStorageStrategy(datastore),
    profile: !engine.isPreviewEngine && usableGameId(engine) ? new DBSharedProfileStorage(datastore) : undefined,
  }
}

export async function openFileBackends(engine: QEVEngine, validate: ArchiveValidator): Promise<ArchiveBackends> {
  log.debug('🖥️ [存档系统] 检测到桌面环境，使用文件存储策略')
  const fileSystem = engine.getAdapter(QEVEngineAdapters.FileSystem)
  if (!fileSystem) {
    const message = '桌面环境缺少文件系统适配器'
    log.error('❌ [存档系统]', message)
    throw new Error(message)
  }
  const { game_data_dir: dataDir = DEFAULT_GAME_DATA_DIR, game_data_namespace: namespace } = engine.getConfig()
  const savesDir = pathJoin(resolveNamespacedGameDataDir(dataDir, namespace), 'saves')
  await fileSystem.mkdir(savesDir, { recursive: true })
  log.debug('📂 [存档系统] 存档目录已创建:', savesDir)

  // Unlike the saves, the profile lies outside the game's namespaced folder, under the game id itself.
  const gameId = usableGameId(engine)
  return {
    slots: new FileStorageStrategy(fileSystem, savesDir, validate),
    profile: gameId ? new FileSharedProfileStorage(fileSystem, pathJoin(dataDir, 'profile', gameId)) : undefined,
  }
}

function usableGameId(engine: QEVEngine): string | undefined {
  const { gameId } = engine.getConfig()
  if (!gameId) {
    log.warn(
      '[存档系统] config.gameId 缺失,persistence=shared 变量将降级当 slot 处理。' +
        '如果你是从 Studio Preview 启动,确保 gameId 已经透传(检查 PreviewPanel)。' +
        '如果你是从 Player 端启动,确保 PlayerConfig.gameId 已经写入 config.json。',
    )
    return undefined
  }
  try {
    assertValidPlayerGameId(gameId)
    return gameId
  } catch (error) {
    log.warn('[存档系统] config.gameId 非法，persistence=shared 变量将降级当 slot 处理。', error)
    return undefined
  }
}
