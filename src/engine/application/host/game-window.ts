import { Listeners } from '@engine/base/listeners'
import { createLogger } from '@engine/base/log'
import { isRecord } from '@engine/base/records'
import type { GameWindowController } from '@engine/types/host'
import { type DesktopIpc, tryGetDesktopIpc } from './desktop-shell'

const log = createLogger('[Player]')

/** A host's full-screen state. Null stands for an answer that cannot be read. */
interface FullscreenHost {
  get(): Promise<boolean | null>
  set(fullscreen: boolean): Promise<boolean | null>
  /** Reports the present state and every change. Returns the remover. */
  watch(report: (fullscreen: boolean | null) => void): () => void
}

function parseFullscreenState(answer: unknown): boolean | null {
  const flag = isRecord(answer) ? answer.fullscreen : answer
  return typeof flag === 'boolean' ? flag : null
}

function browserFullscreen(): boolean {
  return Boolean(document.fullscreenElement)
}

export function createPlayerGameWindowController(
  config: { window: { allowFullscreen: boolean } },
  ipc: DesktopIpc | null = tryGetDesktopIpc(),
): GameWindowController {
  const isAllowed = config.window.allowFullscreen
  const host = ipc ? desktopWindow(ipc) : PAGE_WINDOW
  const listeners = new Listeners<boolean>('[Player] 全屏状态监听器执行失败:')
  let lastKnown = false

  function learn(fullscreen: boolean | null): boolean {
    if (fullscreen === null) return lastKnown
    lastKnown = fullscreen
    listeners.notify(fullscreen)
    return fullscreen
  }

  return {
    canFullscreen: () => isAllowed,
    getFullscreen: async () => isAllowed && learn(await host.get()),
    async setFullscreen(fullscreen) {
      if (isAllowed) learn((await host.set(fullscreen)) ?? fullscreen)
    },
    subscribeFullscreen(listener) {
      const removeListener = listeners.add(listener)
      const stopWatching = isAllowed ? host.watch(learn) : undefined
      return () => {
        removeListener()
        stopWatching?.()
      }
    },
  }
}

function desktopWindow(ipc: DesktopIpc): FullscreenHost {
  const get = () => ipc.invoke('player-window:get-state').then(parseFullscreenState)
  return {
    get,
    set: (fullscreen) => ipc.invoke('player-window:set-fullscreen', fullscreen).then(parseFullscreenState),
    watch(report) {
      const remove = ipc.on('player-window:fullscreen-changed', (payload) => report(parseFullscreenState(payload)))
      get()
        .then(report)
        .catch((error) => log.warn('读取窗口全屏状态失败:', error))
      return remove
    },
  }
}

const PAGE_WINDOW: FullscreenHost = {
  get: async () => browserFullscreen(),
  async set(fullscreen) {
    if (fullscreen && !browserFullscreen()) await document.documentElement.requestFullscreen()
    if (!fullscreen && browserFullscreen()) await document.exitFullscreen()
    return browserFullscreen()
  },
  watch(report) {
    const onChange = () => report(browserFullscreen())
    document.addEventListener('fullscreenchange', onChange)
    onChange()
    return () => document.removeEventListener('fullscreenchange', onChange)
  },
}
