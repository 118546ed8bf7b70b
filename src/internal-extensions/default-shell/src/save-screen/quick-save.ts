/*
 * Runs quick saves and quick loads and reports how they end, as a toast and, on failure, also in
 * the console. `registerQuickActions` ties both to their default keys with `KEY_WORDING`, while
 * other callers can pass a wording of their own. Neither function returns its promise, so a caller
 * cannot wait for the outcome.
 */
import { type ArchiveAPI, type EngineSDKContext, showToast } from '@qev-studio/sdk'
import { manifest } from '../manifest'

/** What differs between the keys and the toolbar's buttons. */
export interface QuickSaveWording {
  logPrefix: string
  saved: string
  nothingToLoad: string
}

const KEY_WORDING: QuickSaveWording = {
  logPrefix: '[save-screen]',
  saved: '已快速存档 (F5)',
  nothingToLoad: '没有可读取的快速存档 (F5 创建)',
}

export function quickSave(archive: ArchiveAPI, wording: QuickSaveWording): void {
  archive.quickSave().then(
    () => showToast(wording.saved, { type: 'success' }),
    (error: unknown) => {
      console.error(`${wording.logPrefix} quickSave failed`, error)
      showToast('快速存档失败', { type: 'error' })
    },
  )
}

export function quickLoad(archive: ArchiveAPI, wording: QuickSaveWording): void {
  // Finding no quick save is a normal result, `false`, and only warns; a rejection is a real
  // failure. A successful load shows no toast.
  archive.quickLoad().then(
    (wasLoaded) => {
      if (!wasLoaded) showToast(wording.nothingToLoad, { type: 'warn' })
    },
    (error: unknown) => {
      console.error(`${wording.logPrefix} quickLoad failed`, error)
      showToast('快速读档失败', { type: 'error' })
    },
  )
}

const QUICK_ACTIONS = [
  { name: 'quick-save', label: '快速存档', key: 'F5', run: quickSave },
  { name: 'quick-load', label: '快速读档', key: 'F9', run: quickLoad },
]

export function registerQuickActions({ input, archive }: EngineSDKContext): void {
  for (const { name, label, key, run } of QUICK_ACTIONS) {
    const id = `${manifest.id}.${name}`
    input.registerAction({ id, label, defaultKeys: [key] })
    input.onAction(id, (event) => {
      // A held key would otherwise save or load again and again.
      if (!('repeat' in event && event.repeat)) run(archive, KEY_WORDING)
    })
  }
}
