import { finiteOr } from '@engine/base/numbers'
import { isRecord, ownValue, type UnknownRecord } from '@engine/base/records'
import { optionalText } from '@engine/content/optional-fields'
import { readNumeric, readText, readTrimmed } from '@engine/content/read'
import { INTERNAL_SYSTEM_SLOT, type InternalSystemSlot } from '@engine/types/system-slots'
import type { VisualUIAction } from '@engine/types/visual-ui'
import type { VisualUIConfirmRequest, VisualUIHost } from '@engine/types/visual-ui-runtime'
import { isVisualUIValueAction, nextVisualUIActionValue } from '../document/value-actions'
import {
  clearArchiveWithConfirmation,
  LOAD_FAILED,
  type LoadSource,
  loadFromSlotWithConfirmation,
  noticingFailure,
  quickLoadWithNotice,
  quickSaveWithNotice,
  saveToSlotWithConfirmation,
} from './archive-operations'
import { confirmVisualUIAction } from './confirmation'
import { log } from './log'

/** The short names by which documents open system slots. */
const VISUAL_UI_SLOT_ID_MAP: Readonly<Record<string, InternalSystemSlot>> = {
  title: INTERNAL_SYSTEM_SLOT.Title,
  save: INTERNAL_SYSTEM_SLOT.Save,
  load: INTERNAL_SYSTEM_SLOT.Load,
  gallery: INTERNAL_SYSTEM_SLOT.Gallery,
  settings: INTERNAL_SYSTEM_SLOT.Settings,
  history: INTERNAL_SYSTEM_SLOT.History,
}

const EXIT_GAME_CONFIRMATION: VisualUIConfirmRequest = {
  copyKey: 'system.exit',
  title: '退出游戏',
  message: '确定要退出游戏吗？',
  description: '尚未保存的进度将会丢失。',
  confirmText: '退出',
  tone: 'danger',
}

const RETURN_TO_TITLE_CONFIRMATION: VisualUIConfirmRequest = {
  copyKey: 'system.returnToTitle',
  title: '返回标题',
  message: '确定要返回标题画面吗？',
  description: '尚未保存的进度将会丢失。',
  confirmText: '返回标题',
  tone: 'danger',
}

const WELL_FORMED_LOCALE = /^[a-z]{2,3}(?:-[A-Za-z0-9]{2,8})*$/

/**
 * Runs one authored action, and resolves when its work is over, including any question or modal screen.
 * A malformed action only warns. A failure of the host rejects, for the caller to report.
 */
export async function runVisualUIAction(action: VisualUIAction, host: VisualUIHost): Promise<void> {
  if (isVisualUIValueAction(action)) return changeGameVariable(action, host)
  switch (action.type) {
    case 'ui.close':
    // The story waits behind the title screen, so closing that screen starts a new game.
    case 'system.newGame':
      return host.closeSelf()
    case 'ui.open': {
      const name = optionalText(action.target)
      return name ? host.openVisualUI(name) : undefined
    }
    case 'system.continue':
      return continueLatestSave(host)
    case 'system.openExternalUrl':
      return host.openExternalUrl(readText(action.url))
    case 'system.setLanguage':
    case 'system.setVoiceLanguage':
      return setLanguage(action, host)
    case 'system.exit':
      if (await confirmVisualUIAction(host, EXIT_GAME_CONFIRMATION)) host.exit()
      return
    case 'system.openSlot':
      return openSystemSlot(action, host)
    case 'dialogue.enterSkip':
      return host.dialogue.setSkipMode(true)
    case 'dialogue.enterAuto':
      return host.dialogue.setAutoMode(true)
    case 'dialogue.hide':
      return host.dialogue.hideBox()
    case 'config.reset':
      return host.resetConfig()
    case 'archive.quickSave':
      return quickSaveWithNotice(host)
    case 'archive.quickLoad':
      await quickLoadWithNotice(host)
      return
    case 'archive.clear':
      return noticingFailure('删除失败', () => clearArchiveWithConfirmation(host))
    case 'archive.delete':
      return log.warn('archive.delete 仅能在已有存档模板内调用，动作已忽略')
    case 'archive.load':
    case 'archive.save':
      return saveOrLoad(action, host)
    case 'ext.call':
      return callExtension(action, host)
    default:
      return log.warn(`未知动作类型 "${String(action.type)}",忽略`)
  }
}

async function changeGameVariable(action: VisualUIAction, host: VisualUIHost): Promise<void> {
  if (action.source === 'ui') return log.warn('界面状态动作缺少运行实例，已忽略')
  const name = optionalText(action.target)
  if (!name || !host.setVariable) return log.warn('游戏变量动作缺少目标或宿主读写能力，已忽略')
  const value = nextVisualUIActionValue(action, host.getVariable(name))
  if (value === undefined) return
  host.setVariable(name, value)
  if (action.closeAfter === true) await host.closeSelf()
}

async function continueLatestSave(host: VisualUIHost): Promise<void> {
  const saves = await host.archive.list()
  if (saves.length === 0) return host.closeSelf()
  const latest = saves.reduce((best, save) =>
    finiteOr(save.modifiedTime, 0) > finiteOr(best.modifiedTime, 0) ? save : best,
  )
  await noticingFailure(LOAD_FAILED, () => host.archive.load(latest.id))
}

function setLanguage(action: VisualUIAction, host: VisualUIHost): void {
  const locale = readTrimmed(action.locale)
  const isWellFormed = WELL_FORMED_LOCALE.test(locale)
  if (action.type === 'system.setLanguage') {
    if (isWellFormed) host.setGameLanguage(locale)
  } else if (isWellFormed || locale === '') {
    // Without a voice language, voices follow the game's language.
    host.setVoiceLanguage(locale)
  }
}

async function openSystemSlot(action: VisualUIAction, host: VisualUIHost): Promise<void> {
  const slot = ownValue(VISUAL_UI_SLOT_ID_MAP, readText(action.slot))
  switch (slot) {
    case undefined:
      return log.warn(`未知系统插槽短名 "${String(action.slot)}",忽略`)
    case INTERNAL_SYSTEM_SLOT.Title:
      if (host.isSystemSlotOpened(slot)) return host.closeSelf()
      if (await confirmVisualUIAction(host, RETURN_TO_TITLE_CONFIRMATION)) await host.returnToTitle()
      return
    case INTERNAL_SYSTEM_SLOT.Save:
      // Over the title there is no game to save, and the save would replace a real one.
      if (host.isSystemSlotOpened(INTERNAL_SYSTEM_SLOT.Title)) return
      return openSaveScreen(slot, { mode: 'save' }, host)
    case INTERNAL_SYSTEM_SLOT.Load:
      return openSaveScreen(slot, { mode: 'load', source: currentLoadSource(host) }, host)
    default:
      return host.invokeSlot(slot, undefined, { modal: true })
  }
}

/** The tabs of a save screen switch between the two slots, which share one document that cannot be open twice. */
async function openSaveScreen(slot: string, payload: UnknownRecord, host: VisualUIHost): Promise<void> {
  const own = host.ownSystemSlot()
  if (own === slot) return
  if (own === INTERNAL_SYSTEM_SLOT.Save || own === INTERNAL_SYSTEM_SLOT.Load) await host.closeSelf()
  await host.invokeSlot(slot, payload, { modal: true })
}

function currentLoadSource(host: VisualUIHost): LoadSource {
  return host.isSystemSlotOpened(INTERNAL_SYSTEM_SLOT.Title) ? 'title' : 'game'
}

async function saveOrLoad(action: VisualUIAction, host: VisualUIHost): Promise<void> {
  const slot = readNumeric(action.slotId)
  if (slot === undefined || !Number.isInteger(slot)) return log.warn(`${String(action.type)} 缺有效 slotId,忽略`)
  if (action.type === 'archive.load') {
    return noticingFailure(LOAD_FAILED, () => loadFromSlotWithConfirmation(host, slot, currentLoadSource(host)))
  }
  return noticingFailure('保存失败', () => saveToSlotWithConfirmation(host, slot, action.confirmOverwrite !== false))
}

async function callExtension(action: VisualUIAction, host: VisualUIHost): Promise<void> {
  const target = readText(action.target)
  if (!target.includes('/')) return log.warn('ext.call 缺有效 target("extId/method"),忽略')
  await host.callExtensionMethod(target, parseParameters(readTrimmed(action.paramsJson)))
}

function parseParameters(json: string): UnknownRecord {
  if (!json) return {}
  try {
    const parsed: unknown = JSON.parse(json)
    return isRecord(parsed) ? parsed : {}
  } catch (error) {
    log.warn('ext.call 参数 JSON 解析失败,按空参数调用', error)
    return {}
  }
}
