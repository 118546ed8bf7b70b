/*
 * Shows the state of the Steam cloud saves and turns the player's clicks into requests to the
 * host. The requests go out through run, and what is displayed comes from the cloud prop, so the
 * tab holds no state of its own. Imports pass through a confirmation first; synchronising and
 * resolving a conflict do not.
 */
import type { SteamRequest } from '@engine/types/steam'
import type { ShownDiagnostics } from './diagnostics'
import styles from './panel.module.css'
import { statusLabel } from './status-label'
import type { SteamActions } from './use-steam-actions'

interface CloudTabProps {
  cloud: ShownDiagnostics['cloud']
  actions: Pick<SteamActions, 'run'>
  language: string
  /**
   * Takes the Chinese source text as its key, so rewording a label here also changes what is
   * looked up.
   */
  translate(source: string): string
}

/**
 * run is taken out of actions and called on its own, so it must not depend on "this".
 */
export function CloudTab({ cloud, actions: { run }, language, translate }: CloudTabProps) {
  // window.confirm blocks until the player answers, and cancelling sends nothing.
  const runIfConfirmed = (question: string, request: SteamRequest) => {
    if (window.confirm(translate(question))) void run(request)
  }
  const importLocal = () =>
    runIfConfirmed('将原有本地存档复制到当前 Steam 账号？原文件会保留，已有槽位不会覆盖。', {
      type: 'cloud.import-local',
    })
  // Same request type as importLocal; the source "offline" alone tells the host which saves are
  // meant.
  const importOffline = () =>
    runIfConfirmed('将未连接 Steam 时的存档复制到当前账号？原文件会保留，已有槽位不会覆盖。', {
      type: 'cloud.import-local',
      source: 'offline',
    })
  // The conflict block appears from the first conflict on. The file name is both the React key and
  // what cloud.resolve sends back, so names in the list must be unique.
  return (
    <>
      <h3 className={styles.status}>{translate(statusLabel(cloud.status))}</h3>
      <p>
        {translate('上次同步')}: {cloud.lastSync?.toLocaleString(language) ?? '—'}
      </p>
      <div className={styles.buttons}>
        <button type="button" onClick={() => run({ type: 'cloud.sync' })}>
          {translate('立即同步')}
        </button>
        <button type="button" onClick={importLocal}>
          {translate('导入原有本地存档')}
        </button>
        <button type="button" onClick={importOffline}>
          {translate('导入离线游玩存档')}
        </button>
      </div>
      {cloud.conflicts.length > 0 && (
        <>
          <p className={styles.note}>{translate('云端和本地冲突副本均已保留。')}</p>
          <ul className={styles.conflicts}>
            {cloud.conflicts.map((file) => (
              <li key={file}>
                <code>{file}</code>
                <div className={styles.buttons}>
                  <button type="button" onClick={() => run({ type: 'cloud.resolve', file, choice: 'local' })}>
                    {translate('使用本地存档')}
                  </button>
                  <button type="button" onClick={() => run({ type: 'cloud.resolve', file, choice: 'remote' })}>
                    {translate('下次启动使用云存档')}
                  </button>
                </div>
              </li>
            ))}
          </ul>
        </>
      )}
      {cloud.message && <code className={styles.code}>{cloud.message}</code>}
    </>
  )
}
