import { placeholder } from '@engine/base/placeholder'
import type { FileSystemAdapter, ScreenshotAdapter } from '@engine/types/host'
import type { SteamAdapter } from '@engine/types/steam'
import { ApplicationEnv } from './application-env'
import { createStudioFsAdapter } from './desktop-fs-adapter'
import { DesktopScreenshotAdapter } from './desktop-screenshot-adapter'
import { WebScreenshotAdapter } from './web-screenshot-adapter'

export interface PlayerAdapters {
  screenshot: ScreenshotAdapter
  fileSystem?: FileSystemAdapter
  steam?: SteamAdapter
}

/** What the present host offers to the engine. */
export function createPlayerAdapters({ steamEnabled }: { steamEnabled?: boolean } = {}): PlayerAdapters {
  if (!ApplicationEnv.isDesktopShell()) return { screenshot: new WebScreenshotAdapter() }
  const adapters = { fileSystem: createStudioFsAdapter(), screenshot: new DesktopScreenshotAdapter() }
  if (steamEnabled !== true) return adapters
  const unavailable = async () => ({ status: 'unavailable' }) as const
  const steam = placeholder<SteamAdapter>('SteamAdapter', { request: unavailable, unlockAchievement: unavailable })
  return { ...adapters, steam }
}
