/*
 * Draws nothing and writes one warning to the log per mounting, from an effect without
 * dependencies, so later renderings stay silent.
 */
import { createLogger } from '@engine/base/log'
import type { StudioLocale } from '@engine/i18n/languages'
import type { SteamConfig } from '@engine/types/project'
import { useEffect } from 'react'

const log = createLogger('[Player]')

/** Holds the place of the in-game Steam panel. */
export function PlayerSteamTools(_: { steam: SteamConfig; initialLocale: StudioLocale }) {
  useEffect(() => log.warn('PlayerSteamTools 尚未实现'), [])
  return null
}
