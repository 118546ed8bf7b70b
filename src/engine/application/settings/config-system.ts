import { QEVEventEmitter, type Subscription } from '@engine/base/event-emitter'
import { createLogger } from '@engine/base/log'
import { clamp01 } from '@engine/base/numbers'
import { deepEqual, emptyRecord, isRecord } from '@engine/base/records'
import { readNumeric } from '@engine/content/read'
import { GAME_SETTINGS_TABLE } from '@engine/types/datastore'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSoundType } from '@engine/types/kinds'
import {
  type ConfigEvents,
  type ConfigSystemApi,
  DEFAULT_PLAYER_SETTINGS,
  type PlayerSettings,
} from '@engine/types/settings'
import { QEVEngineSystem } from '../engine-system'
import { readOptions, readSettingsRow, toSettingsRow } from './settings-row'

const log = createLogger('[ConfigSystem]')

const VOLUME_OF_SOUND_TYPE = [
  [QEVSoundType.BGM, 'bgmVolume'],
  [QEVSoundType.SE, 'seVolume'],
  [QEVSoundType.BGS, 'seVolume'],
  [QEVSoundType.VOCAL, 'voiceVolume'],
] as const

/** Key of the one row of the settings table. */
export const NORMAL_SETTINGS = 'QUORSA_ENGINE_GAME_SETTINGS_NORMAL_SETTINGS'

const percentToGain = (percent: unknown) => clamp01((readNumeric(percent) ?? 100) / 100)

/** The player's own preferences: one record in memory, one row in the data store. */
export class QEVConfigSystem extends QEVEngineSystem implements ConfigSystemApi {
  private readonly events = new QEVEventEmitter<ConfigEvents>()
  private readonly settings: PlayerSettings = Object.assign(emptyRecord(), DEFAULT_PLAYER_SETTINGS)
  /** Not in the store yet. All other settings are taken from there, where another tab may have changed them. */
  private unstored = emptyRecord<unknown>()
  private writesSoFar: Promise<unknown> = Promise.resolve()
  private waitingWrite?: Promise<void>

  override async initialize(): Promise<void> {
    let isOutdated = false
    try {
      isOutdated = (await this.loadSettings()).isOutdated
    } catch (error) {
      log.error('设置读取失败，暂用默认设置', error)
    }
    this.syncSettings()
    // A full disk must not keep the game from starting. The next change writes the row again.
    if (isOutdated) await this.persistSettings().catch((error) => log.error('设置写入失败', error))
  }

  getAllSettings(): PlayerSettings {
    return this.settings
  }

  getOption<K extends string>(key: K): PlayerSettings[K] {
    return this.settings[key]
  }

  updateOption<K extends string>(key: K, value: PlayerSettings[K]): Promise<void> {
    return this.updateOptions({ [key]: value })
  }

  /** The change takes effect at once, whether or not it can be stored. */
  async updateOptions(patch: Partial<PlayerSettings>): Promise<void> {
    const options = readOptions(patch)
    Object.assign(this.settings, options)
    Object.assign(this.unstored, options)
    this.applyChange()
    await this.persistSettings()
  }

  persistUserKeyBindings(): Promise<void> {
    const input = this.application.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
    return this.updateOption('userKeyBindings', input.serializeUserBindings())
  }

  syncSettings(): void {
    this.syncVolumes()
    const bindings = this.settings.userKeyBindings
    if (bindings) this.application.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).loadUserBindings(bindings)
  }

  syncVolumes(): void {
    const sound = this.application.getSubSystem(QEVEngineSubSystem.SoundSystem)
    const { settings } = this
    if (settings.masterVolume !== undefined) sound.setMasterVolume(percentToGain(settings.masterVolume))
    for (const [type, key] of VOLUME_OF_SOUND_TYPE) {
      if (settings[key] !== undefined) sound.adjustAllVolumnByType(type, percentToGain(settings[key]))
    }
  }

  on<Name extends keyof ConfigEvents>(event: Name, subscription: Subscription<ConfigEvents[Name]>): this {
    this.events.on(event, subscription)
    return this
  }

  off<Name extends keyof ConfigEvents>(event: Name, key?: unknown, callback?: (payload: ConfigEvents[Name]) => void) {
    this.events.off(event, key, callback)
    return this
  }

  private get dataStore() {
    return this.application.getSubSystem(QEVEngineSubSystem.DataStoreSystem)
  }

  private applyChange(): void {
    this.syncSettings()
    this.events.emit('update', this.settings)
  }

  /** `isOutdated`: the row should be written again. `hasNews`: it holds what this page did not know. */
  private async loadSettings(): Promise<{ isOutdated: boolean; hasNews: boolean }> {
    const row = await this.dataStore.get(GAME_SETTINGS_TABLE, NORMAL_SETTINGS)
    const { options, isOutdated } = readSettingsRow(isRecord(row) ? row : undefined)
    const known = { ...this.settings }
    const latest = { ...known, ...options, ...this.unstored }
    const hasNews = !deepEqual(known, latest)
    if (hasNews) Object.assign(this.settings, latest)
    log.debug(row ? '📦 Game settings loaded.' : '💡 Game settings not found. Use default settings.')
    return { isOutdated, hasNews }
  }

  /** A dragged slider changes its setting many times a second: all changes made during a write share the next one. */
  private persistSettings(): Promise<void> {
    if (this.waitingWrite) return this.waitingWrite
    const write = this.writesSoFar.then(() => {
      this.waitingWrite = undefined
      return this.writeRow()
    })
    this.waitingWrite = write
    // Its failure goes to the callers who wait for it, and must not stop later writes.
    this.writesSoFar = write.catch(() => {})
    return write
  }

  private async writeRow(): Promise<void> {
    const { hasNews } = await this.loadSettings()
    if (hasNews) this.applyChange()
    const changes = this.unstored
    this.unstored = emptyRecord()
    try {
      await this.dataStore.put(GAME_SETTINGS_TABLE, toSettingsRow(this.settings), NORMAL_SETTINGS)
    } catch (error) {
      this.unstored = Object.assign(changes, this.unstored)
      throw error
    }
  }
}
