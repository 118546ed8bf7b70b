import { attempt } from '@engine/base/errors'
import { type EventSource, listenTo } from '@engine/base/event-emitter'
import type { PerformanceClock } from '@engine/base/performance-clock'
import type { ScriptingEvents, ScriptingSystemApi } from '@engine/types/scripting'
import type { UISystemApi } from '@engine/types/ui'
import { log } from '../log'

const PERFORMANCE_PAUSE_REASON = {
  Modal: 'performance-modal-ui',
  Hidden: 'performance-page-hidden',
  External: 'performance-external-playback',
} as const
type PerformancePauseReason = (typeof PERFORMANCE_PAUSE_REASON)[keyof typeof PERFORMANCE_PAUSE_REASON]

interface PerformancePauseSources {
  clock: PerformanceClock
  screens: Pick<UISystemApi, 'watchContainers' | 'hasInteractiveModal'>
  scripting: EventSource<ScriptingEvents> & Pick<ScriptingSystemApi, 'isExternalPlaybackSuspended'>
  /** Absent where there is no page. */
  page?: Pick<Document, 'hidden' | 'addEventListener' | 'removeEventListener'>
}

/** Stops the performance clock while a menu is open, the page is hidden or the host has suspended the game. */
export class PerformancePauseController {
  private readonly held = new Set<PerformancePauseReason>()
  private cleanups: (() => void)[] | undefined

  constructor(private readonly sources: PerformancePauseSources) {}

  isActive(): boolean {
    return this.cleanups !== undefined
  }

  getHeldReasons(): Set<PerformancePauseReason> {
    return new Set(this.held)
  }

  activate(): void {
    if (this.cleanups) return
    this.cleanups = []
    const { screens, page, scripting } = this.sources
    attempt(
      () =>
        this.follow(
          PERFORMANCE_PAUSE_REASON.Modal,
          () => screens.hasInteractiveModal(),
          (onChange) => screens.watchContainers(onChange),
        ),
      (error) => log.warn('读取界面 store 失败，菜单打开时不会暂停演出', error),
    )
    if (page) {
      this.follow(
        PERFORMANCE_PAUSE_REASON.Hidden,
        () => page.hidden,
        (onChange) => {
          page.addEventListener('visibilitychange', onChange)
          return () => page.removeEventListener('visibilitychange', onChange)
        },
      )
    }
    this.follow(
      PERFORMANCE_PAUSE_REASON.External,
      () => scripting.isExternalPlaybackSuspended() === true,
      (onChange) => listenTo(scripting, 'external-playback-suspended', onChange),
    )
  }

  deactivate(): void {
    const cleanups = this.cleanups ?? []
    this.cleanups = undefined
    for (const cleanup of cleanups) attempt(cleanup, (error) => log.warn('取消暂停订阅失败', error))
    for (const reason of this.held) this.sources.clock.resume(reason)
    this.held.clear()
  }

  setReason(reason: PerformancePauseReason, isSet: boolean): void {
    if (!isSet) {
      if (this.held.delete(reason)) this.sources.clock.resume(reason)
    } else if (this.isActive() && !this.held.has(reason)) {
      this.held.add(reason)
      this.sources.clock.pause(reason)
    }
  }

  private follow(
    reason: PerformancePauseReason,
    isSet: () => boolean,
    watch: (onChange: () => void) => () => void,
  ): void {
    const update = () => this.setReason(reason, isSet())
    this.cleanups?.push(watch(update))
    update()
  }
}
