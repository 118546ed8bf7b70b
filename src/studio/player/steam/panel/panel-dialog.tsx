/*
 * Draws the open panel: its header, tabs, notice and the content of the chosen tab. The tab, the
 * language and the requests belong to the caller, and the dialog changes them through its props.
 * The raw diagnostics pass through readDiagnostics at each rendering before a tab gets them. The
 * keyboard is heard on the dialog element, so the focus has to stay on it or inside it.
 */
import type { StudioLocale } from '@engine/i18n/languages'
import type { SteamConfig } from '@engine/types/project'
import { type KeyboardEvent, type MouseEvent, useEffect, useRef } from 'react'
import { CloudTab } from './cloud-tab'
import { readDiagnostics } from './diagnostics'
import { DiagnosticsTab } from './diagnostics-tab'
import styles from './panel.module.css'
import { keepTabInside } from './use-modal-panel'
import type { SteamActions } from './use-steam-actions'

/**
 * Each language is named in itself, so a player finds their own whatever the panel speaks now.
 */
const LANGUAGES: [StudioLocale, string][] = [
  ['zh-CN', '简体中文'],
  ['zh-TW', '繁體中文'],
  ['ja-JP', '日本語'],
  ['en-US', 'English'],
]

export type PanelTab = 'diagnostics' | 'cloud'

interface PanelDialogProps {
  config: SteamConfig
  actions: SteamActions
  tab: PanelTab
  language: StudioLocale
  translate(source: string): string
  onTab(tab: PanelTab): void
  onLanguage(language: StudioLocale): void
  onScreenshot(): void
  onClose(): void
}

export function PanelDialog(props: PanelDialogProps) {
  const { config, actions, tab, language, translate, onTab, onLanguage, onScreenshot, onClose } = props
  const { notice, isBusy, refresh } = actions
  const dialogRef = useRef<HTMLDivElement>(null)
  // Also runs before the first answer, when the diagnostics are still undefined. The raw value
  // stays in actions, from where it is copied.
  const shown = readDiagnostics(actions.diagnostics)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each tab opens on fresh diagnostics
  useEffect(() => {
    // A change of tab also takes the focus from the pressed tab button back to the dialog. Its
    // tabIndex of -1 allows that.
    dialogRef.current?.focus({ preventScroll: true })
    // refresh keeps its identity between renderings. If it were made anew each time, every answer
    // would render the panel again and so send the next request.
    void refresh()
  }, [refresh, tab])

  // The pressed button is disabled now and has lost the focus, without which Escape would not be heard.
  useEffect(() => {
    if (isBusy) dialogRef.current?.focus({ preventScroll: true })
  }, [isBusy])

  function onKeyDown(event: KeyboardEvent<HTMLElement>): void {
    // keepTabInside searches event.currentTarget for controls, which is the dialog because this
    // handler sits on it.
    if (event.key === 'Tab') keepTabInside(event)
    // The game saves with F5; here the key would reload the page.
    if (event.key === 'F5') event.preventDefault()
    if (event.key !== 'Escape') return
    event.preventDefault()
    onClose()
  }

  const title = translate('游戏内 Steam 面板')
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the backdrop does nothing; it only declines the focus
    <div className={styles.backdrop} onMouseDown={keepFocus}>
      <div
        ref={dialogRef}
        className={styles.dialog}
        role="dialog"
        aria-modal="true"
        aria-label={title}
        tabIndex={-1}
        onKeyDown={onKeyDown}
      >
        <header className={styles.header}>
          <div>
            <small>STEAM</small>
            <h2>{title}</h2>
          </div>
          <select
            data-studio-i18n="off"
            aria-label={translate('Steam 面板语言')}
            value={language}
            onChange={({ target }) => {
              // The select gives a plain string. Looking it up yields a StudioLocale without a
              // cast, and a value outside the list changes nothing.
              const chosen = LANGUAGES.find(([locale]) => locale === target.value)
              if (chosen) onLanguage(chosen[0])
            }}
          >
            {LANGUAGES.map(([locale, name]) => (
              <option key={locale} value={locale}>
                {name}
              </option>
            ))}
          </select>
          <button type="button" aria-label={translate('关闭 Steam 面板')} onClick={onClose}>
            ×
          </button>
        </header>
        <nav className={styles.tabs}>
          <button type="button" aria-pressed={tab === 'diagnostics'} onClick={() => onTab('diagnostics')}>
            {translate('连接诊断')}
          </button>
          {config.cloud && (
            <button type="button" aria-pressed={tab === 'cloud'} onClick={() => onTab('cloud')}>
              {translate('Steam 云存档')}
            </button>
          )}
        </nav>
        {notice && (
          <div className={styles.notice} role="status">
            {translate(notice.text)}
            {notice.detail && (
              <details>
                <summary tabIndex={0}>{translate('连接诊断')}</summary>
                <code>{notice.detail}</code>
              </details>
            )}
          </div>
        )}
        <fieldset className={styles.content} disabled={isBusy}>
          {tab === 'cloud' ? (
            <CloudTab cloud={shown.cloud} {...{ actions, language, translate }} />
          ) : (
            <DiagnosticsTab {...{ config, shown, actions, translate, onScreenshot }} />
          )}
        </fieldset>
      </div>
    </div>
  )
}

/**
 * Pressing the mouse on the bare backdrop would move the focus out of the dialog. A press on
 * something inside bubbles up here too, but with another target, and keeps its default.
 */
function keepFocus(event: MouseEvent): void {
  if (event.target === event.currentTarget) event.preventDefault()
}
