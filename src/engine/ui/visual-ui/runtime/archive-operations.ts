import { getOrCreate } from '@engine/base/maps'
import { SingleFlight } from '@engine/base/single-flight'
import { INTERNAL_SYSTEM_SLOT } from '@engine/types/system-slots'
import type { VisualUIConfirmRequest, VisualUIHost } from '@engine/types/visual-ui-runtime'
import { showToast } from '@engine/ui/components/toast'
import { confirmVisualUIAction } from './confirmation'
import { log } from './log'

export const LOAD_FAILED = '读取失败'

/** Where the load screen was opened from. */
export type LoadSource = 'title' | 'game'

const CLEAR_CONFIRMATION: VisualUIConfirmRequest = {
  copyKey: 'archive.clear',
  title: '清空全部存档',
  message: '将删除全部存档（包括快速存档），且无法恢复。是否继续？',
  confirmText: '清空全部',
  cancelText: '取消',
  tone: 'danger',
}

const LOAD_CONFIRMATION: VisualUIConfirmRequest = {
  copyKey: 'archive.load',
  title: '提示',
  message: '是否要读取当前存档？',
  description: '读档后，正在进行的进度可能会丢失。',
  confirmText: '是',
  cancelText: '否',
}

type OperationKey = 'clear' | `${'save' | 'load'}:${number}`

const runningByHost = new WeakMap<VisualUIHost, SingleFlight<OperationKey, void>>()

/**
 * A double click on an author's button, which stays enabled, joins the operation that its first click started, so the
 * player is asked once. A host need not see to that itself: the engine's joins saves, but neither loads nor clears.
 */
function joinOrStart(host: VisualUIHost, key: OperationKey, run: () => Promise<void>): Promise<void> {
  const running = getOrCreate(runningByHost, host, () => new SingleFlight())
  // `run` starts in a microtask, when the operation is registered: even a call from inside it joins.
  return running.run(key, () => Promise.resolve().then(run))
}

export function clearArchiveWithConfirmation(host: VisualUIHost): Promise<void> {
  return joinOrStart(host, 'clear', async () => {
    if (!host.archive.clear) return log.warn('当前宿主不支持清空存档，动作已忽略')
    if (await confirmVisualUIAction(host, CLEAR_CONFIRMATION)) await host.archive.clear()
  })
}

/** Over the title there is no game to save, and the save would replace a real one. */
function refuseToSaveTitle(host: VisualUIHost): void {
  if (host.isSystemSlotOpened(INTERNAL_SYSTEM_SLOT.Title)) throw new Error('标题画面上没有可以保存的进度')
}

/** The host asks before it overwrites, because only it knows whether the save slot is taken. */
export function saveToSlotWithConfirmation(host: VisualUIHost, slot: number, confirmOverwrite = true): Promise<void> {
  return joinOrStart(host, `save:${slot}`, async () => {
    refuseToSaveTitle(host)
    await host.archive.save(slot, { confirmOverwrite })
  })
}

/** From the title there is no progress to lose, so the player is asked only during play. */
export function loadFromSlotWithConfirmation(host: VisualUIHost, slot: number, source: LoadSource): Promise<void> {
  return joinOrStart(host, `load:${slot}`, async () => {
    if (source === 'title' || (await confirmVisualUIAction(host, LOAD_CONFIRMATION))) await host.archive.load(slot)
  })
}

/** For work that no screen shows. The failure also reaches the caller, who logs it. */
export async function noticingFailure<Result>(notice: string, work: () => Promise<Result>): Promise<Result> {
  try {
    return await work()
  } catch (error) {
    showToast(notice, { type: 'error' })
    throw error
  }
}

export async function quickSaveWithNotice(host: VisualUIHost): Promise<void> {
  await noticingFailure('快速存档失败', async () => {
    refuseToSaveTitle(host)
    await host.archive.quickSave()
  })
  showToast('已快速存档', { type: 'success' })
}

/** Returns false when there is no quick save. */
export function quickLoadWithNotice({ archive }: VisualUIHost): Promise<boolean> {
  return noticingFailure('快速读档失败', () => archive.quickLoad())
}
