import { SingleFlight } from '@engine/base/single-flight'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { DEFAULT_PLAYER_SETTINGS, type PlayerSettings } from '@engine/types/settings'
import { useCallback } from 'react'
import type { ConfigAPI } from '../../../sdk/api/player'
import type { ContextEvents } from './events'
import { log } from './log'
import { useReading } from './use-reading'

/** The sub-system starts from the defaults, so every built-in option has a value. */
export function createConfigAPI(engine: QEVEngine, events: ContextEvents): ConfigAPI {
  const config = engine.getSubSystem(QEVEngineSubSystem.ConfigSystem)
  const resets = new SingleFlight<'reset', void>()

  function set<Key extends string>(key: Key, value: PlayerSettings[Key]): Promise<void> {
    const stored = config.updateOption(key, value)
    events.raise('config:changed')
    return stored
  }

  return {
    get: (key) => config.getOption(key),
    set,
    reset: () => resets.run('reset', () => config.updateOptions({ ...DEFAULT_PLAYER_SETTINGS })),
    snapshot() {
      const { skipMode, textSpeed, autoModeTextSpeed, stopVoiceOnNextDialogue, ...rest } = config.getAllSettings()
      const { masterVolume, bgmVolume, seVolume, voiceVolume } = rest
      return {
        skipMode,
        textSpeed,
        autoModeTextSpeed,
        stopVoiceOnNextDialogue,
        masterVolume,
        bgmVolume,
        seVolume,
        voiceVolume,
      }
    },
    useValue: (key) => [
      useReading(events.source('config:changed'), () => config.getOption(key), key),
      useCallback(
        (value) => void set(key, value).catch((error) => log.error(`config.set(${key}) failed:`, error)),
        [key],
      ),
    ],
  }
}
