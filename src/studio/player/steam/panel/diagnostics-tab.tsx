/*
 * Shows how the connection to Steam stands and offers actions for repairing or using it. The shown
 * prop supplies the live state, while config decides which features appear at all. Buttons send
 * their requests through run, except for copying the diagnostics and taking a screenshot, which
 * have their own callbacks.
 */
import type { SteamConfig } from '@engine/types/project'
import type { ShownDiagnostics } from './diagnostics'
import styles from './panel.module.css'
import { statusLabel } from './status-label'
import type { SteamActions } from './use-steam-actions'

/**
 * Pairs of label and request target. "as const" keeps the targets as literal types instead of
 * widening them to string.
 */
const OVERLAY_PAGES = [
  ['Steam 商店', 'store'],
  ['Steam 社区', 'community'],
  ['Steam 成就', 'achievements'],
] as const

interface DiagnosticsTabProps {
  config: SteamConfig
  shown: ShownDiagnostics
  actions: SteamActions
  translate(source: string): string
  onScreenshot(): void
}

export function DiagnosticsTab({ config, shown, actions, translate, onScreenshot }: DiagnosticsTabProps) {
  const { run, copyDiagnostics } = actions
  // React writes data-lit as "true" or "false", so the attribute is present in both states and a
  // style has to match its value.
  const isReady = shown.status === 'ready'
  const availability = (isAvailable: boolean) => (isAvailable ? '已连接' : '不可用')
  // The first member is also the React key, so labels must stay distinct after translation. Empty
  // texts fall back through ||, while a pendingCount of 0 is shown as 0. With the overlay off in
  // config, its row says so whatever overlayEnabled holds.
  const rows = [
    ['Steam App ID', shown.appId || config.appId],
    ['SteamID', shown.steamId || '—'],
    ['Steam', shown.playerName || '—'],
    [translate('待同步成就'), shown.pendingCount],
    [translate('原生接口'), translate(availability(shown.nativeExtras))],
    [translate('Steam 浮层'), translate(config.overlay ? availability(shown.overlayEnabled) : '未启用')],
  ]
  // The hint about the overlay needs three things: the project wants it, Steam is ready, and the
  // overlay is not up. While Steam is still disconnected the hint stays away, since the status
  // line already tells the cause. The buttons for overlay pages depend on config alone.
  return (
    <>
      <p className={styles.status}>
        <span className={styles.dot} data-lit={isReady} />
        {translate(statusLabel(shown.status))}
      </p>
      <table className={styles.table}>
        <tbody>
          {rows.map(([label, value]) => (
            <tr key={label}>
              <th scope="row">{label}</th>
              <td>{value}</td>
            </tr>
          ))}
        </tbody>
      </table>
      {config.overlay && isReady && !shown.overlayEnabled && (
        <p className={styles.note}>
          {translate(
            'Steam 已连接，但覆盖层尚未就绪。请确认 Steam 覆盖层已开启，稍等几秒后刷新状态。仍不可用时，可尝试从 Steam 库启动以排查加载问题。',
          )}
        </p>
      )}
      {shown.message && <code className={styles.code}>{shown.message}</code>}
      <div className={styles.buttons}>
        <button type="button" onClick={() => run({ type: 'reconnect' })}>
          {translate('重新连接')}
        </button>
        <button type="button" onClick={() => run({ type: 'diagnostics' })}>
          {translate('刷新状态')}
        </button>
        <button type="button" onClick={copyDiagnostics}>
          {translate('复制诊断')}
        </button>
        {config.overlay &&
          OVERLAY_PAGES.map(([label, target]) => (
            <button key={target} type="button" onClick={() => run({ type: 'overlay.open', target })}>
              {translate(label)}
            </button>
          ))}
        {config.screenshots && (
          <button type="button" onClick={onScreenshot}>
            {translate('保存到 Steam 截图库')} · F12
          </button>
        )}
      </div>
    </>
  )
}
