import type { FileSystemAdapter, ScreenshotAdapter } from '@engine/types/host'
import type { SteamAdapter } from '@engine/types/steam'
import { ApplicationEnv } from './application-env'
import { createStudioFsAdapter } from './desktop-fs-adapter'
import { DesktopScreenshotAdapter } from './desktop-screenshot-adapter'
import { PlayerSteamAdapter } from './steam-adapter'
import { WebScreenshotAdapter } from './web-screenshot-adapter'

interface PlayerAdapters {
  screenshot: ScreenshotAdapter
  fileSystem?: FileSystemAdapter
  steam?: SteamAdapter
}

/** What the present host offers to the engine. */
export function createPlayerAdapters({ steamEnabled }: { steamEnabled?: boolean } = {}): PlayerAdapters {
  if (!ApplicationEnv.isDesktopShell()) return { screenshot: new WebScreenshotAdapter() }
  const adapters = { fileSystem: createStudioFsAdapter(), screenshot: new DesktopScreenshotAdapter() }
  return steamEnabled === true ? { ...adapters, steam: new PlayerSteamAdapter() } : adapters
}
