/*
 * Turns a request for a page of paragraphs into page content and hands it to the controller, then
 * either pauses the script or leaves the page to be moved on by group id. The steps wait on each
 * other asynchronously, so two fields guard them: a request counter that makes outdated calls
 * stop, and the current timed group, which is compared by identity after a wait. Playback values
 * come from three layers: the request, the script's override and a baseline that must exist before
 * a page starts. Display, typing and events are left to the controller, which shares the store
 * with this class.
 */
import { QEVEngineSystem } from '@engine/application/engine-system'
import { scaleTextIntervalByPlayerSetting } from '@engine/application/settings/text-speed'
import type { Subscription } from '@engine/base/event-emitter'
import { createLogger } from '@engine/base/log'
import { clamp, isFiniteNumber, isNonNegative } from '@engine/base/numbers'
import { withinTime } from '@engine/base/signals'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type {
  ParagraphEvents,
  ParagraphShowData,
  ParagraphStyleSwitch,
  ParagraphSystemApi,
} from '@engine/types/paragraph'
import type { TypewriterMode } from '@engine/types/text-reveal'
import { normalizeDialogueRevealParameters } from '@engine/ui/text/reveal-options'
import { applyDialogueBoxVisualUIStyleOverride } from '../dialogue-box/style/binding'
import type { PageContent } from './page-run'
import { QEVParagraphController } from './paragraph-controller'
import { ParagraphStore } from './paragraph-store'
import {
  clearParagraphPlaybackOverride,
  getParagraphPlaybackBaseline,
  getParagraphPlaybackOverride,
  type ParagraphPlaybackBaseline,
  patchParagraphPlaybackOverride,
  setParagraphPlaybackBaseline,
  setParagraphPlaybackOverride,
} from './playback'
import { clearParagraphScriptVisualUIOverride, setParagraphScriptVisualUIOverride } from './visual-ui-overrides'

const log = createLogger('[ParagraphSystem]')

/**
 * Past this limit a timed page counts as not started, so the waiting script goes on instead of
 * hanging.
 */
const TIMED_PARAGRAPH_START_TIMEOUT_MS = 3000

/** A page that a performance segment moves on. It ends with its run. */
interface TimedParagraphGroup {
  /**
   * Chosen by the caller of the page and matched by later advance calls. An id can be used again,
   * so the run is compared as well.
   */
  groupId: string
  runId: number
}

/** Pages of paragraphs, which are read like a book: one paragraph is typed below the other. */
export class QEVParagraphSystem extends QEVEngineSystem implements ParagraphSystemApi {
  // Of its own: a preview engine's pages must not touch those of the game.
  readonly store = new ParagraphStore()
  /**
   * Field initialisers run from top to bottom, so the store has to stay above this line.
   */
  readonly controller = new QEVParagraphController(this.application, this.store)

  /**
   * Null while the page is untimed, closed or still being prepared.
   */
  private timedGroup: TimedParagraphGroup | null = null
  /** Rises when a page is asked for or closed. */
  private requestGeneration = 0

  override destroy(): void {
    // A request that still waits for its baseline then sees a newer number and does not start a
    // page on the disposed controller.
    this.requestGeneration++
    this.controller.dispose()
  }

  /**
   * For an untimed page this resolves when the pause does; for a timed one, once typing has begun
   * or the wait has run out.
   */
  async paragraph(data: ParagraphShowData, contentId = ''): Promise<void> {
    // There would be nothing to read, and so nothing to leave it by.
    if (data.texts.length === 0) return this.destroyParagraph()
    // Taken before the wait. If a second call raises the counter from 1 to 2 meanwhile, the first
    // resumes with 1, returns, and neither starts a page nor pauses.
    const generation = ++this.requestGeneration
    // Dropped before the wait, so that an advance call cannot reach the old group while the new
    // page is prepared.
    this.timedGroup = null
    const baseline = getParagraphPlaybackBaseline(this.application) ?? (await this.captureBaseline())
    if (generation !== this.requestGeneration) return
    // Not awaited, because the pause or the timed group has to be set up while the page runs.
    void this.controller.startParagraph(this.pageContent(data, contentId, baseline))
    if (data.timed) await this.beginTimedParagraphGroup(data.groupId)
    else await this.application.pause()
  }

  async advanceTimedParagraph(groupId: string, index: number, mode: TypewriterMode = 'normal'): Promise<boolean> {
    const refuse = (reason: string) => {
      log.warn(`忽略段落推进：段落组 ${groupId} ${reason}`)
      return false
    }
    // Kept in a local variable so that the check after the wait notices a replacement, even one
    // with the same group id.
    const group = this.timedGroup
    if (!group || !this.isTimedGroupOnScreen(group, groupId)) {
      return refuse(`不在屏上（当前定时组：${group?.groupId ?? '无'}）`)
    }
    if (!Number.isFinite(index)) return refuse(`的目标序号无效（${index}）`)
    const hasStarted = await this.waitForTimedGroupTyping(group)
    // Everything is tested again, since the page may have been closed or replaced during the wait.
    if (!hasStarted || group !== this.timedGroup || !this.isTimedGroupOnScreen(group)) {
      return refuse('尚未开始或已被替换')
    }
    return this.controller.advanceToParagraph(index, mode)
  }

  hasTimedParagraphGroup(groupId: string): boolean {
    return this.isTimedGroupOnScreen(this.timedGroup, groupId)
  }

  getTimedParagraphGroupId(): string | null {
    return this.timedGroup && this.isTimedGroupOnScreen(this.timedGroup) ? this.timedGroup.groupId : null
  }

  /**
   * Closes the page and ends its timed group. With completeTyping, the current paragraph is
   * finished first.
   */
  async destroyParagraph(animated = true, { completeTyping = false } = {}): Promise<void> {
    const generation = ++this.requestGeneration
    this.timedGroup = null
    if (completeTyping) await this.controller.completeCurrentParagraph(animated ? 'normal' : 'instant')
    // A page requested while typing was being completed has raised the counter, and this older
    // call must not close it.
    if (generation === this.requestGeneration) this.controller.destroyParagraph(animated)
  }

  async showParagraphIfNeeded(animated = true): Promise<void> {
    this.controller.showBackdrop(animated)
  }

  async hideParagraphIfNeeded(animated = true): Promise<void> {
    this.controller.hideBackdrop(animated)
  }

  isParagraphHidden(): boolean {
    return this.controller.isParagraphHidden()
  }

  getParagraphStatus(): ContentUIStatus {
    return this.controller.getParagraphStatus()
  }

  getCurrentParagraphIndex(): number {
    return this.store.state.activeParagraphIndex
  }

  getCurrentParagraphText(): string | null {
    // The status decides here, so text that remains in the store is not reported for a closed
    // page.
    const isClosed = this.getParagraphStatus() === ContentUIStatus.Destroyed
    return isClosed ? null : this.store.getCurrentDisplayingParagraphString()
  }

  on<Name extends keyof ParagraphEvents>(event: Name, subscription: Subscription<ParagraphEvents[Name]>): this {
    this.controller.on(event, subscription)
    return this
  }

  off<Name extends keyof ParagraphEvents>(
    event: Name,
    key?: unknown,
    callback?: (value: ParagraphEvents[Name]) => void,
  ): this {
    this.controller.off(event, key, callback)
    return this
  }

  async ensurePlaybackBaseline(): Promise<void> {
    // An existing baseline is kept, so repeated calls change nothing.
    if (!getParagraphPlaybackBaseline(this.application)) await this.captureBaseline()
  }

  applyStyleSwitch(change: ParagraphStyleSwitch): void {
    // A patch is merged into the current playback override and leaves the visual style alone; the
    // other kind replaces both.
    if (change.kind === 'patch') {
      patchParagraphPlaybackOverride(this.application, change.playback)
      return
    }
    setParagraphScriptVisualUIOverride(this.application, change.document, change.source)
    setParagraphPlaybackOverride(this.application, change.playback)
  }

  clearScriptOverrides(): void {
    // The baseline stays, so later pages fall back to it.
    clearParagraphPlaybackOverride(this.application)
    clearParagraphScriptVisualUIOverride(this.application)
  }

  /** Captured once, so that paragraphs keep their pace when the script switches the dialogue style. */
  private async captureBaseline(): Promise<ParagraphPlaybackBaseline> {
    const { application } = this
    const slotStyle = await application.getSubSystem(QEVEngineSubSystem.CustomSlotSystem).useDialogueBoxSlotV2()
    const { text } = applyDialogueBoxVisualUIStyleOverride(application, slotStyle).behavior
    const captured = {
      textSpeed: text.char_interval,
      charFadeIn: text.char_fade_in,
      revealEffect: text.reveal_effect,
      revealParameters: text.reveal_parameters,
    }
    // Another call may have stored a baseline during the wait above. The first one stored wins,
    // and both callers get the same values.
    const earlier = getParagraphPlaybackBaseline(application)
    if (!earlier) setParagraphPlaybackBaseline(application, captured)
    return earlier ?? captured
  }

  private pageContent(
    { texts, speed, startAtIndex, historyPlace }: ParagraphShowData,
    contentId: string,
    baseline: ParagraphPlaybackBaseline,
  ): PageContent {
    const { textSpeed, charFadeIn, revealEffect, revealParameters } =
      getParagraphPlaybackOverride(this.application) ?? {}
    // The request comes first, then the override, then the baseline. With no speed given, an
    // override of 40 and a baseline of 60, the interval is 40.
    const interval = isNonNegative(speed) ? speed : (textSpeed ?? baseline.textSpeed)
    // With three texts the last index is 2, so a start of 2.7 or 9 becomes 2 and a start of -1
    // becomes 0.
    const lastIndex = Math.max(0, texts.length - 1)
    return {
      texts,
      contentId,
      historyPlace,
      startAtIndex: isFiniteNumber(startAtIndex) ? clamp(Math.floor(startAtIndex), 0, lastIndex) : 0,
      reveal: {
        fadeInDuration: charFadeIn ?? baseline.charFadeIn,
        revealEffect: revealEffect ?? baseline.revealEffect,
        revealParameters: normalizeDialogueRevealParameters(revealParameters, baseline.revealParameters),
      },
      // A function, so that a change of the player's speed or of auto mode counts at the next
      // call. The interval itself is fixed for the page.
      getTypingSpeed: () => this.scaledTypingSpeed(interval),
    }
  }

  private scaledTypingSpeed(interval: number): number {
    const settings = this.application.getSubSystem(QEVEngineSubSystem.ConfigSystem).getAllSettings()
    const isAuto = this.application.getSubSystem(QEVEngineSubSystem.ScriptingSystem).isInAutoMode()
    return scaleTextIntervalByPlayerSetting(interval, isAuto ? settings.autoModeTextSpeed : settings.textSpeed)
  }

  private async beginTimedParagraphGroup(groupId = ''): Promise<void> {
    if (!groupId) log.warn('定时段落组缺少 groupId，后续推进将无法匹配')
    // Must be read after startParagraph has been called, or the group would be tied to the
    // previous run.
    const group = { groupId, runId: this.controller.getParagraphRunId() }
    this.timedGroup = group
    const hasStarted = await this.waitForTimedGroupTyping(group)
    // A group that was replaced during the wait stays silent; the warning is for one that is still
    // current.
    if (!hasStarted && group === this.timedGroup) {
      log.warn(`定时段落组 ${groupId} 未能开始打字（段落 DOM 未就绪或已被替换）`)
    }
  }

  private async waitForTimedGroupTyping({ runId }: TimedParagraphGroup): Promise<boolean> {
    // Typing may have begun already, and then there is nothing to wait for.
    if (this.controller.hasTypingStarted(runId)) return true
    const started = await withinTime(this.controller.waitForTypingStarted(runId), TIMED_PARAGRAPH_START_TIMEOUT_MS)
    return started === true
  }

  /**
   * Without a groupId the group is compared with its own id, which leaves the run and the status
   * to decide.
   */
  private isTimedGroupOnScreen(group: TimedParagraphGroup | null, groupId = group?.groupId): boolean {
    if (!group || group.groupId !== groupId || group.runId !== this.controller.getParagraphRunId()) return false
    return this.getParagraphStatus() !== ContentUIStatus.Destroyed
  }
}
