import { PlayerSteamAdapter } from '@engine/application/host/steam-adapter'
import { readRecord, readText } from '@engine/content/read'
import type { SteamRequest, SteamResponse } from '@engine/types/steam'
import { useCallback, useRef, useState } from 'react'

/** The text is a source text of the panel's table; the detail comes from the host as it is. */
interface Notice {
  text: string
  detail?: string
}

export interface SteamActions {
  /** As the host sent them. */
  diagnostics: unknown
  isBusy: boolean
  notice: Notice | undefined
  /** Replaces the shown diagnostics unless the host fails. */
  refresh(): Promise<void>
  /** Does nothing while another request is under way. */
  run(request: SteamRequest): Promise<void>
  copyDiagnostics(): Promise<void>
}

const FAILED: Notice = { text: '操作失败' }

/** The panel has an adapter of its own, so it works whether or not the engine has one. */
export function useSteamActions(): SteamActions {
  const [adapter] = useState(() => new PlayerSteamAdapter())
  const [diagnostics, setDiagnostics] = useState<unknown>()
  const [notice, setNotice] = useState<Notice>()
  const [isBusy, setIsBusy] = useState(false)
  // The screenshot's request comes from an older rendering, whose `isBusy` may be out of date.
  const isRunning = useRef(false)

  const refresh = useCallback(async () => {
    const { status, data } = await adapter.request({ type: 'diagnostics' })
    if (status === 'ok' && data) setDiagnostics(data)
  }, [adapter])

  async function run(request: SteamRequest): Promise<void> {
    if (isRunning.current) return
    isRunning.current = true
    setIsBusy(true)
    setNotice(undefined)
    setNotice(noticeOf(await adapter.request(request)))
    await refresh()
    isRunning.current = false
    setIsBusy(false)
  }

  async function copyDiagnostics(): Promise<void> {
    try {
      await navigator.clipboard.writeText(JSON.stringify(diagnostics ?? {}, null, 2))
      setNotice({ text: '诊断已复制' })
    } catch {
      setNotice(FAILED)
    }
  }

  return { diagnostics, isBusy, notice, refresh, run, copyDiagnostics }
}

function noticeOf({ status, data, message }: SteamResponse): Notice {
  const result = readRecord(data)
  const detail = readText(message) || readText(result.message) || undefined
  const hasFailed = status !== 'ok' || result.status === 'failed' || result.status === 'unavailable'
  if (hasFailed) return { ...FAILED, detail }
  if (result.restartRequired === true) return { text: '更改将在下次启动游戏时生效。', detail }
  return { text: result.status === 'conflict' ? '存在存档冲突' : '操作完成', detail }
}
