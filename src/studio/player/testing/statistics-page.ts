import { fake } from '@engine/testing/fakes/fake'
import { vi } from 'vitest'
import type { GameStatsEvent } from '../statistics/events'
import { createGameStatsStorage, type GameStatsStorage } from '../statistics/storage'

/** Where the test's clock starts. */
export const LAUNCH_TIME = Date.UTC(2030, 0, 1)

/** What the pages of one game share: the clock and the local storage. */
export function createStatisticsWorld() {
  vi.useFakeTimers({ now: LAUNCH_TIME })
  const records = new Map<string, string>()
  const storage: GameStatsStorage = createGameStatsStorage('town', {
    getItem: (key) => records.get(key) ?? null,
    setItem: (key, text) => void records.set(key, text),
    removeItem: (key) => void records.delete(key),
  })
  let uuids = 0
  const randomUUID = () => `00000000-0000-4000-8000-${String(++uuids).padStart(12, '0')}`
  return { storage, randomUUID, now: Date.now }
}

/** Enough of a page to be hidden, left and shown again. */
export class FakePage {
  private readonly events = new EventTarget()
  private isVisible = true
  private readonly listening = {
    addEventListener: this.events.addEventListener.bind(this.events),
    removeEventListener: this.events.removeEventListener.bind(this.events),
  }

  readonly window = fake<Window>(this.listening)
  readonly document = fake<Document>(
    Object.defineProperties(
      { ...this.listening },
      {
        visibilityState: { get: () => (this.isVisible ? 'visible' : 'hidden') },
        hidden: { get: () => !this.isVisible },
      },
    ),
  )

  show(isVisible: boolean): void {
    this.isVisible = isVisible
    this.events.dispatchEvent(new Event('visibilitychange'))
  }

  leave(): void {
    this.events.dispatchEvent(new Event('pagehide'))
  }

  /** The browser had kept the page. */
  comeBack(): void {
    this.events.dispatchEvent(Object.assign(new Event('pageshow'), { persisted: true }))
  }
}

/** The event in a few words, with its time in seconds since the launch. */
export function describeEvent(event: GameStatsEvent): string {
  const time = `${(event.t - LAUNCH_TIME) / 1000}:`
  switch (event.type) {
    case 'session_start':
      return `${time} start`
    case 'session_end':
      return `${time} end after ${event.duration} s`
    case 'choice':
      return `${time} ${event.branchId} -> ${event.option}`
    default:
      return `${time} ${event.type.replace('chapter_', '')} ${event.chapterId}`
  }
}
