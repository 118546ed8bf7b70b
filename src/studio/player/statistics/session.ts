/*
 * Keeps one session record per page, counts play time into it on a timer and sends its start and
 * end through the transport. The record is also stored under its sid and listed in a shared index,
 * so that another page can end the session when its own page no longer can. A record that has
 * vanished from storage therefore means that the end was already reported, which is checked before
 * an end is sent or the record is stored again. Hiding, leaving, returning and disposing all work
 * on the same current record, which is undefined between sessions.
 */
import { attempt } from '@engine/base/errors'
import { isPositive } from '@engine/base/numbers'
import { isRecord } from '@engine/base/records'
import { isFilledText, presentMembers } from '@engine/content/members'
import { isOneOf, readList, readRecord } from '@engine/content/read'
import type { GameStatsVersions } from './batch'
import {
  clampSessionSeconds,
  GAME_STATS_COUNTER_NAMES,
  type GameStatsCounters,
  type GameStatsEvent,
  MAX_COUNTER_VALUE,
} from './events'
import { isGameStatsId } from './identifiers'
import { log } from './log'
import { type GameStatsStorage, guardGameStatsStorage } from './storage'
import type { GameStatsTransport } from './transport'

/**
 * Play time grows in whole steps of 5 s, and a step counts if the page is visible when it falls
 * due: 12 s in view give 10.
 */
const TICK_MS = 5000
const PERSIST_MS = 30_000
/**
 * Reaching the limit exactly already splits the session.
 */
const IDLE_SPLIT_MS = 30 * 60_000
/** A page stores its session every 30 s, so one that has not for this long is gone. */
const STALE_SESSION_MS = 3 * 60_000
const SESSION_INDEX_KEY = 'sessions'
/**
 * The newest sids are kept. A live page whose sid has dropped out adds it again the next time it
 * stores its record.
 */
const INDEX_LENGTH = 20

const recordName = (sid: string) => `session:${sid}`

/** Where in the story the player is. */
interface StoryPosition {
  chapterId?: string
  fragmentId?: string
  blockId?: string
}

/** Times are in milliseconds since the epoch. */
interface SessionRecord {
  sid: string
  startedAt: number
  /**
   * Renewed at every store. It tells a live page from a dead one and becomes the end time of a
   * session that another page ends.
   */
  updatedAt: number
  /** Seconds of play while the page was visible. */
  activeSeconds: number
  counters: GameStatsCounters
  last: StoryPosition
  /**
   * Stored with the record, so that an end sent by another page still carries the versions the
   * session was played with.
   */
  versions?: GameStatsVersions
}

interface GameStatsSessionOptions {
  storage: GameStatsStorage
  transport: Pick<GameStatsTransport, 'enqueue' | 'flush'>
  now(): number
  randomUUID(): string
  document: Document
  window?: Pick<Window, 'addEventListener' | 'removeEventListener'>
  /** The studio gets counters and positions too. */
  operations: boolean
  versions?: GameStatsVersions
}

/** Measures how long the game is played. No operation of it ever fails. */
export class GameStatsSession {
  private readonly storage: GameStatsStorage
  /**
   * Aborting it removes the page listeners, and the aborted signal also marks the session as
   * disposed.
   */
  private readonly listening = new AbortController()
  private current?: SessionRecord
  /** False until the current record has been stored: only then can another page have removed it. */
  private isStored = false
  /**
   * Set while the page is hidden; a later split dates the end of the session to it.
   */
  private hiddenAt?: number
  /** A lost session was given up while the page was hidden; the next begins when somebody looks. */
  private isStartPending = false
  private ticks?: ReturnType<typeof setInterval>
  private persisting?: ReturnType<typeof setInterval>

  constructor(private readonly options: GameStatsSessionOptions) {
    this.storage = guardGameStatsStorage(options.storage)
    // The sweep comes before the start, so ends of dead sessions are enqueued ahead of this page's
    // start. A page opened in the background notes its hiding at once, so the idle limit applies
    // to it too.
    guard('开始本次游玩', () => {
      this.sweepStaleSessions()
      if (!this.isVisible()) this.hiddenAt = options.now()
      this.start()
    })
    // Both timers run until dispose, also after the page was left; without a current record they
    // do nothing.
    this.ticks = setInterval(() => guard('累加游玩时长', () => this.tick()), TICK_MS)
    this.persisting = setInterval(() => guard('保存会话记录', () => this.persist()), PERSIST_MS)
    guard('注册页面监听', () => this.listen())
  }

  bumpCounter(name: string): void {
    guard('累加计数', () => {
      if (!this.current || !isOneOf(name, GAME_STATS_COUNTER_NAMES)) return
      const { counters } = this.current
      counters[name] = Math.min(MAX_COUNTER_VALUE, counters[name] + 1)
    })
  }

  setLastPosition(position: StoryPosition): void {
    guard('记录最后位置', () => {
      if (this.current) this.current.last = readPosition(position)
    })
  }

  /**
   * A second call returns at once, because the signal is already aborted. The end is enqueued
   * before the flush, so that the flush can include it.
   */
  dispose(): void {
    if (this.listening.signal.aborted) return
    clearInterval(this.ticks)
    clearInterval(this.persisting)
    guard('移除页面监听', () => this.listening.abort())
    guard('结束本次游玩', () => {
      this.end(this.options.now())
      void this.options.transport.flush()
    })
  }

  private listen(): void {
    const { document, window } = this.options
    const { signal } = this.listening
    document.addEventListener('visibilitychange', () => guard('处理页面可见性变化', () => this.followVisibility()), {
      signal,
    })
    window?.addEventListener('pagehide', () => guard('结束本次游玩', () => this.leave()), { signal })
    window?.addEventListener('pageshow', (event) => guard('恢复页面', () => this.comeBack(event)), { signal })
  }

  /**
   * Falls back to the hidden flag where the document gives no visibilityState.
   */
  private isVisible(): boolean {
    const { visibilityState, hidden } = this.options.document
    return visibilityState ? visibilityState === 'visible' : !hidden
  }

  /**
   * Replaces the current record without ending it, so callers must have ended or given up the
   * previous one.
   */
  private start(): void {
    const { now, randomUUID, transport, versions } = this.options
    const startedAt = now()
    const sid = randomUUID()
    const counters = { skips: 0, autos: 0, saves: 0, loads: 0 }
    this.current = { sid, startedAt, updatedAt: startedAt, activeSeconds: 0, counters, last: {}, versions }
    this.isStored = false
    transport.enqueue({ type: 'session_start', t: startedAt, sid }, versions)
    this.store(this.current)
  }

  private store(record: SessionRecord): void {
    // The time is set before the write, so the stored copy carries it for the sweeps of other
    // pages.
    record.updatedAt = this.options.now()
    this.isStored = this.storage.write(recordName(record.sid), record)
    const index = this.readIndex()
    if (!index.includes(record.sid)) this.writeIndex([...index, record.sid])
  }

  private end(time: number): void {
    const record = this.current
    if (!record) return
    // Must be asked before the record is removed below, since a missing record is what counts as
    // lost.
    const wasLost = this.isLost(record)
    this.current = undefined
    if (!wasLost) this.enqueueEnd(record, time)
    this.storage.remove(recordName(record.sid))
    this.writeIndex(this.readIndex().filter((sid) => sid !== record.sid))
  }

  /** Another page took this one for dead and has reported the end already. */
  private isLost({ sid }: SessionRecord): boolean {
    // Where writes fail, a missing record proves nothing; without isStored such a session would
    // never report its end.
    return this.isStored && !this.readRecord(sid)
  }

  private enqueueEnd(record: SessionRecord, time: number): void {
    this.options.transport.enqueue(this.endEventOf(record, time), record.versions)
  }

  /**
   * Without operations the event holds just time, sid and duration. With it, counters are added
   * and the place ids that pass isGameStatsId; others become undefined.
   */
  private endEventOf({ sid, activeSeconds, counters, last }: SessionRecord, t: number): GameStatsEvent {
    const end = { type: 'session_end', t, sid, duration: clampSessionSeconds(activeSeconds) } as const
    if (!this.options.operations) return end
    const idOrNothing = (id: unknown) => (isGameStatsId(id) ? id : undefined)
    return presentMembers({
      ...end,
      ...counters,
      lastChapterId: idOrNothing(last.chapterId),
      lastFragmentId: idOrNothing(last.fragmentId),
      lastBlockId: idOrNothing(last.blockId),
    })
  }

  private tick(): void {
    if (this.current && this.isVisible()) this.current.activeSeconds += TICK_MS / 1000
  }

  /**
   * Renews the stored record, or gives the session up when another page has ended it. Storing it
   * then would bring the record back and let its end be reported twice.
   */
  private persist(): void {
    const { current } = this
    if (!current) return
    if (!this.isLost(current)) {
      this.store(current)
      this.sweepStaleSessions()
      return
    }
    this.current = undefined
    // A visible page goes straight on with a new session; a hidden one waits until it is shown.
    if (this.isVisible()) this.start()
    else this.isStartPending = true
  }

  /** Reports the sessions of pages that died without saying so. */
  private sweepStaleSessions(): void {
    const now = this.options.now()
    const index = this.readIndex()
    const alive = index.filter((sid) => {
      // The page's own session stays listed whatever its record says, since this page ends it
      // itself.
      if (sid === this.current?.sid) return true
      const record = this.readRecord(sid)
      if (!record) return false
      // The absolute difference also catches records dated ahead, as after the clock was set back:
      // one 10 minutes in the future counts as stale.
      if (Math.abs(now - record.updatedAt) < STALE_SESSION_MS) return true
      this.enqueueEnd(record, record.updatedAt)
      this.storage.remove(recordName(sid))
      return false
    })
    if (alive.length !== index.length) this.writeIndex(alive)
  }

  private followVisibility(): void {
    const { now, transport } = this.options
    if (!this.isVisible()) {
      this.hiddenAt = now()
      // Stores at once on hiding, since timers of a hidden page may be slowed or stopped and the
      // record would age.
      this.persist()
      void transport.flush()
      return
    }
    const { hiddenAt } = this
    this.hiddenAt = undefined
    // No session here means either one lost while hidden, which starts anew now, or a page that
    // was left, which waits for pageshow.
    if (!this.current) {
      if (this.isStartPending) this.start()
      this.isStartPending = false
      return
    }
    if (hiddenAt === undefined || now() - hiddenAt < IDLE_SPLIT_MS) return
    // Dated to the hiding and not to now, so the idle time lies outside the session.
    this.end(hiddenAt)
    this.start()
    void transport.flush()
  }

  private leave(): void {
    this.isStartPending = false
    this.end(this.options.now())
    // The page is going away, so the transport is asked for a beacon.
    void this.options.transport.flush({ beacon: true })
  }

  /** The browser may keep a page that was left, and show it again as it was. */
  private comeBack({ persisted }: PageTransitionEvent): void {
    // pageshow also fires on a first load, with persisted false, when the constructor has already
    // started a session.
    if (!persisted || this.current) return
    this.hiddenAt = undefined
    this.isStartPending = false
    this.start()
  }

  private readRecord(sid: string): SessionRecord | undefined {
    return readSessionRecord(this.storage.read(recordName(sid), null))
  }

  private readIndex(): string[] {
    return readList(this.storage.read(SESSION_INDEX_KEY, [])).filter(isFilledText)
  }

  private writeIndex(sids: string[]): void {
    this.storage.write(SESSION_INDEX_KEY, sids.slice(-INDEX_LENGTH))
  }
}

function guard(step: string, run: () => void): void {
  attempt(run, (error) => log.debug(`${step}失败`, error))
}

/**
 * Rebuilds a record from whatever is stored. A valid sid and one positive time are required;
 * without updatedAt, startedAt stands in. Other bad numbers become 0 and counts are floored and
 * capped, so saves of 2.7 give 2.
 */
function readSessionRecord(value: unknown): SessionRecord | undefined {
  if (!isRecord(value) || !isGameStatsId(value.sid)) return undefined
  const positive = (number: unknown) => (isPositive(number) ? number : 0)
  const startedAt = positive(value.startedAt)
  const updatedAt = positive(value.updatedAt) || startedAt
  if (updatedAt === 0) return undefined
  const counters = readRecord(value.counters)
  const count = (name: keyof GameStatsCounters) => Math.min(MAX_COUNTER_VALUE, Math.floor(positive(counters[name])))
  return presentMembers({
    sid: value.sid,
    startedAt,
    updatedAt,
    activeSeconds: positive(value.activeSeconds),
    counters: { skips: count('skips'), autos: count('autos'), saves: count('saves'), loads: count('loads') },
    last: readPosition(value.last),
    versions: readSessionVersions(value.versions),
  })
}

function readPosition(value: unknown): StoryPosition {
  const { chapterId, fragmentId, blockId } = readRecord(value)
  const text = (id: unknown) => (typeof id === 'string' ? id : undefined)
  return presentMembers({ chapterId: text(chapterId), fragmentId: text(fragmentId), blockId: text(blockId) })
}

/**
 * Both versions must be strings; one alone gives undefined.
 */
function readSessionVersions(value: unknown): GameStatsVersions | undefined {
  const { gameVersion, engineVersion } = readRecord(value)
  if (typeof gameVersion !== 'string' || typeof engineVersion !== 'string') return undefined
  return { gameVersion, engineVersion }
}
