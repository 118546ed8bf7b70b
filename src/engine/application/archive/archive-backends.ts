import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { assertValidPlayerGameId } from '../datastore/game-data-location'
import { type ArchiveStorageStrategy, DBStorageStrategy } from './archive-storage'
import { log } from './log'
import { DBSharedProfileStorage, type SharedProfileStorage } from './shared-profile-storage'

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

export function usableGameId(engine: QEVEngine): string | undefined {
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
