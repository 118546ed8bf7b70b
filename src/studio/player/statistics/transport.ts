import { createDeferred } from '@engine/base/deferred'
import { attempt } from '@engine/base/errors'
import { BackOff } from './back-off'
import { buildHeader, type GameStatsBatch, type GameStatsLaunch, type GameStatsVersions, serializeBatch } from './batch'
import { type GameStatsEvent, isValidIngestEvent, MAX_BATCH_BYTES, MAX_BATCH_EVENTS } from './events'
import { log } from './log'
import { Outbox } from './outbox'
import { type GameStatsStorage, guardGameStatsStorage } from './storage'

/** Events in a batch of an ordinary upload. */
const BATCH_SIZE = 50
const MAX_BATCHES_PER_FLUSH = 10
const INITIAL_FLUSH_DELAY_MS = 10_000
const FLUSH_INTERVAL_MS = 3 * 60_000
const REQUEST_TIMEOUT_MS = 30_000
/** A plain type, so that the browser sends the request without asking the service first. */
const CONTENT_TYPE = 'text/plain;charset=UTF-8'

interface GameStatsTransportOptions extends GameStatsLaunch {
  endpoint: string
  storage: GameStatsStorage
  fetchImpl?: typeof fetch
  sendBeacon?(address: string, body: Blob): boolean
  now(): number
  randomUUID(): string
}

/** What became of a batch. Only after "retry" it is no use to send the next one. */
type SendResult = 'sent' | 'dropped' | 'deferred' | 'retry'

/** Keeps the events of one game until the service has them. No operation of it ever fails. */
export class GameStatsTransport {
  readonly versions: GameStatsVersions

  private readonly outbox: Outbox
  private readonly backOff: BackOff
  private readonly firstFlush: ReturnType<typeof setTimeout>
  private readonly flushes: ReturnType<typeof setInterval>
  private upload?: Promise<void>
  private isDisposed = false

  constructor(private readonly options: GameStatsTransportOptions) {
    const { now, randomUUID: createUuid } = options
    const storage = guardGameStatsStorage(options.storage)
    const header = buildHeader(options)
    this.versions = { gameVersion: header.gameVersion, engineVersion: header.engineVersion }
    this.outbox = new Outbox({ header, storage, now, createUuid })
    this.backOff = new BackOff(storage, now)
    this.firstFlush = setTimeout(() => this.flush(), INITIAL_FLUSH_DELAY_MS)
    this.flushes = setInterval(() => this.flush(), FLUSH_INTERVAL_MS)
  }

  /** An event of an earlier session brings the versions of its time. */
  enqueue(event: GameStatsEvent, versions?: GameStatsVersions): void {
    if (this.isDisposed) return
    if (!isValidIngestEvent(event)) {
      log.debug('丢弃不合格的统计事件', event)
      return
    }
    attempt(
      () => this.outbox.enqueue(event, versions),
      (error) => log.debug('统计事件入队失败', error),
    )
  }

  /** A beacon leaves even while the page goes away, but nobody learns whether it arrived. */
  flush({ beacon = false }: { beacon?: boolean } = {}): Promise<void> {
    if (this.isDisposed) return Promise.resolve()
    if (beacon) {
      attempt(
        () => this.sendBeacon(),
        (error) => log.debug('退出时上报失败', error),
      )
      return Promise.resolve()
    }
    this.upload ??= this.uploadBatches()
      .catch((error: unknown) => log.debug('上报流程异常', error))
      .finally(() => {
        this.upload = undefined
      })
    return this.upload
  }

  /** A request that is under way may still finish. */
  dispose(): void {
    this.isDisposed = true
    clearTimeout(this.firstFlush)
    clearInterval(this.flushes)
  }

  private async uploadBatches(): Promise<void> {
    for (let sent = 0; sent < MAX_BATCHES_PER_FLUSH; sent++) {
      if (this.isDisposed || this.backOff.isActive()) return
      const batch = this.outbox.findDue() ?? this.outbox.cut('oldest', BATCH_SIZE)
      if (!batch || (await this.send(batch)) === 'retry') return
    }
  }

  private async send(batch: GameStatsBatch): Promise<SendResult> {
    const { fetchImpl } = this.options
    if (!fetchImpl) return 'retry'
    const body = this.serialize(batch)
    if (body === undefined) return 'dropped'
    try {
      return this.settle(batch, await this.post(fetchImpl, body))
    } catch (error) {
      log.debug('上报失败，稍后重试', error)
      this.backOff.afterError()
      return 'retry'
    }
  }

  private async post(request: typeof fetch, body: string): Promise<Response> {
    const controller = new AbortController()
    const timeout = createDeferred<undefined>()
    const timer = setTimeout(() => timeout.resolve(undefined), REQUEST_TIMEOUT_MS)
    const reply = request(this.options.endpoint, {
      method: 'POST',
      headers: { 'Content-Type': CONTENT_TYPE },
      body,
      keepalive: true,
      credentials: 'omit',
      signal: controller.signal,
    })
    const response = await Promise.race([reply, timeout.promise]).finally(() => clearTimeout(timer))
    if (response) return response
    controller.abort()
    throw new Error('game stats request timed out')
  }

  private settle(batch: GameStatsBatch, { status, headers }: Response): SendResult {
    if (status >= 200 && status < 300) return this.finish(batch, 'sent')
    if (status === 400 || status === 413) return this.finish(batch, 'dropped')
    if (status === 409) {
      this.outbox.defer(batch)
      this.backOff.clear()
      return 'deferred'
    }
    if (status === 429 || status === 503) this.backOff.asAsked(headers.get('Retry-After'))
    else this.backOff.afterError()
    return 'retry'
  }

  private finish(batch: GameStatsBatch, result: SendResult): SendResult {
    this.outbox.remove(batch)
    this.backOff.clear()
    return result
  }

  /** The newest events go first: they hold the session's end. The batch stays, and an ordinary upload repeats it. */
  private sendBeacon(): void {
    const { sendBeacon, endpoint } = this.options
    if (!sendBeacon || this.backOff.isActive()) return
    const batch = this.outbox.cut('newest', MAX_BATCH_EVENTS)
    const body = batch && this.serialize(batch)
    if (body !== undefined) sendBeacon(endpoint, new Blob([body], { type: CONTENT_TYPE }))
  }

  /** Returns the request's body. Removes a batch that the service would refuse for its size, and returns undefined. */
  private serialize(batch: GameStatsBatch): string | undefined {
    const body = serializeBatch(batch, this.options.now())
    if (new TextEncoder().encode(body).byteLength <= MAX_BATCH_BYTES) return body
    this.outbox.remove(batch)
    return undefined
  }
}
