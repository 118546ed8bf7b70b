/*
 * Wraps the host's window controller for extensions. Failures in reading or setting fullscreen are
 * logged instead of thrown, and a missing controller counts as one that cannot do it.
 */
import type { GameWindowController } from '@engine/types/host'
import { useCallback, useEffect, useState } from 'react'
import type { GameWindowAPI } from '../../../sdk/api/player'
import { log } from './log'

export function createGameWindowAPI(controller: GameWindowController | undefined): GameWindowAPI {
  async function getFullscreen(): Promise<boolean> {
    try {
      return controller?.canFullscreen() ? await controller.getFullscreen() : false
    } catch (error) {
      log.warn('getFullscreen failed:', error)
      return false
    }
  }

  async function setFullscreen(fullscreen: boolean): Promise<void> {
    try {
      if (controller?.canFullscreen()) await controller.setFullscreen(fullscreen)
    } catch (error) {
      log.warn('setFullscreen failed:', error)
      // The hook already shows the wanted state. The controller reports the real one to it whenever that is read.
      await getFullscreen()
    }
  }

  const api: GameWindowAPI = {
    canFullscreen: () => controller?.canFullscreen() ?? false,
    getFullscreen,
    setFullscreen,
    // A failed read counts as false, so the toggle then asks for fullscreen.
    toggleFullscreen: async () => setFullscreen(!(await getFullscreen())),
    useFullscreen: () => useFullscreen(api, controller),
  }
  // One object for the life of the context: the hook's effect depends on it, and a new one at each
  // render would subscribe again each time.
  return api
}

function useFullscreen(
  api: GameWindowAPI,
  controller: GameWindowController | undefined,
): ReturnType<GameWindowAPI['useFullscreen']> {
  const [fullscreen, show] = useState(false)
  useEffect(() => {
    // The first answer comes later, so the hook starts with false.
    void api.getFullscreen().then(show)
    // What the subscription returns serves as the effect's cleanup.
    return controller?.subscribeFullscreen(show)
  }, [api, controller])
  const set = useCallback(
    (wanted: boolean) => {
      show(wanted)
      void api.setFullscreen(wanted)
    },
    [api],
  )
  return [fullscreen, set]
}
