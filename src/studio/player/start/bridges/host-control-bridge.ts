/*
 * Connects the window that embeds the page to a debug bridge through postMessage. A hello from the
 * parent fixes the origin for replies and is answered with the chapters, the operation count and
 * the current index; before it, nothing is sent and no command is obeyed. Afterwards seek events
 * are forwarded as they happen and cursor moves are throttled, while jump commands become seeks or
 * reloads.
 */
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { isRecord, type UnknownRecord } from '@engine/base/records'
import type { HostChapter } from '../story/start-list'
import type { DebugBridge } from './debug-bridge'

const log = createLogger('[host-control]')

const CHANNEL = 'qev-host-control'
const CURSOR_INTERVAL_MS = 150

type PlayerMessage =
  | { type: 'ready'; chapters: HostChapter[]; totalOps: number; opIndex: number }
  | { type: 'cursor' | 'seek-end'; opIndex: number }
  | { type: 'seek-start'; target: number }

interface HostControlOptions {
  bridge: Pick<DebugBridge, 'on' | 'seek' | 'reload' | 'getCurrentOpIndex'>
  chapters: readonly HostChapter[]
  totalOps: number
  page?: Window
  throttleMs?: number
}

/** Lets the window that embeds the page, and no other, follow the cursor and move it. */
export function createHostControlBridge(options: HostControlOptions): { dispose(): void } {
  const { bridge, chapters, totalOps, page = window, throttleMs = CURSOR_INTERVAL_MS } = options
  /** Known once the embedding window has said hello. */
  let hostOrigin: string | null = null

  function send(message: PlayerMessage): void {
    const origin = hostOrigin
    if (origin === null) return
    attempt(
      () => page.parent.postMessage({ channel: CHANNEL, ...message }, origin),
      (error) => log.warn('postMessage 失败:', error),
    )
  }

  function onMessage({ data, source, origin }: MessageEvent<unknown>): void {
    // A page that is not embedded is its own parent.
    if (source === page || source !== page.parent || !isRecord(data) || data.channel !== CHANNEL) return
    // A later hello is accepted as well, and replaces the origin.
    if (data.type === 'hello') greet(origin)
    else if (hostOrigin !== null) obey(data)
  }

  function greet(origin: string): void {
    hostOrigin = origin
    send({ type: 'ready', chapters: [...chapters], totalOps, opIndex: bridge.getCurrentOpIndex() })
  }

  function obey({ type, target, chapterId }: UnknownRecord): void {
    if (type === 'jump') jump(target)
    // An unknown chapter yields undefined, which jump rejects as not a number.
    if (type === 'jump-to-chapter') jump(chapters.find(({ id }) => id === chapterId)?.startOpIndex)
  }

  // With 10 operations the valid targets are 0 to 9. A seek is tried only forwards; a target
  // behind the cursor, or one the script refuses to seek to, needs a reload.
  function jump(target: unknown): void {
    if (typeof target !== 'number' || !Number.isInteger(target) || target < 0 || target >= totalOps) return
    const current = bridge.getCurrentOpIndex()
    if (target === current || (target > current && bridge.seek(target))) return
    // The debug bridge has logged the failure.
    bridge.reload(target).catch(() => {})
  }

  const cursor = throttle((opIndex) => send({ type: 'cursor', opIndex }), throttleMs)
  const removers = [
    bridge.on('cursorChange', ({ opIndex }) => cursor.report(opIndex)),
    bridge.on('seekStart', ({ targetOpIndex }) => send({ type: 'seek-start', target: targetOpIndex })),
    bridge.on('seekEnd', ({ opIndex }) => send({ type: 'seek-end', opIndex })),
  ]
  page.addEventListener('message', onMessage)

  return {
    dispose() {
      page.removeEventListener('message', onMessage)
      // Splicing empties the list, so a second disposal has nothing left to remove.
      for (const remove of removers.splice(0)) remove()
      cursor.cancel()
      hostOrigin = null
    },
  }
}

/** Passes on the first value at once, then at most one each interval, and always the last. */
function throttle(pass: (value: number) => void, intervalMs: number) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let waiting: number | undefined

  // Sends the waiting value and opens a new interval, or goes idle when nothing waits, so that the
  // next report passes at once. The timer is set before passing, so a report made from within the
  // callback waits its turn.
  function passWaiting(): void {
    const value = waiting
    waiting = undefined
    timer = value === undefined ? undefined : setTimeout(passWaiting, intervalMs)
    if (value !== undefined) pass(value)
  }

  return {
    report(value: number): void {
      // Overwrites an unsent value: with 150 ms, reports at 0, 50 and 100 ms send the first at
      // once and the third at 150.
      waiting = value
      if (timer === undefined) passWaiting()
    },
    cancel: () => clearTimeout(timer),
  }
}
