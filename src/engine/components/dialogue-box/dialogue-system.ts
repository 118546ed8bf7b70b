/*
 * Takes requests for lines, works out how fast each is typed and passes it to the controller,
 * which does the showing. A request number tells the newest request from older ones that are still
 * being worked on, and those end quietly. The last request is kept, so that keepLine can bring a
 * line back after others were shown, and so that lip sync can tell whether the line has a voice of
 * its own or only its typing.
 */
import { QEVEngineSystem } from '@engine/application/engine-system'
import { scaleTextIntervalByPlayerSetting } from '@engine/application/settings/text-speed'
import type { Point, Size } from '@engine/base/coordinates'
import type { Subscription } from '@engine/base/event-emitter'
import { createLogger } from '@engine/base/log'
import { isFiniteNumber } from '@engine/base/numbers'
import { LipSyncVoiceEnvelopes } from '@engine/portraits/lip-sync/voice-envelopes'
import type {
  DialogueEvents,
  DialogueSystemApi,
  OPDialogue_NodeData,
  VariableLineContentResolver,
} from '@engine/types/dialogue'
import type { DialogueStyleSwitch } from '@engine/types/dialogue-style'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus, QEVSoundType } from '@engine/types/kinds'
import type { LipSyncBeat, LipSyncSample } from '@engine/types/portrait-display'
import type { ManifestDataSource } from '@engine/types/project'
import type { DialogueBoxV2Config } from '@engine/types/slot-styles'
import type { ExpressionChangeHandler, TypewriterCamera } from '@engine/types/text-reveal'
import { QEVDialogueBoxController } from './dialogue-box-controller'
import { DialogueBoxStore } from './dialogue-box-store'
import { resolveLineStyle } from './line-style'
import { getCharacterStyleRevision } from './style/binding'
import { applyCharacterDialogueStyle } from './style/character-style'
import { applyDialogueStyleSwitch, preloadDialogueStyleSwitch } from './style/style-switch'

const log = createLogger('[Dialogue]')

/**
 * What it takes to ask for the same line again in keepLine. The signal goes along, so the line of
 * an aborted run is not shown again.
 */
interface ShownLine {
  contentId: string
  data: OPDialogue_NodeData
  resolveContent: VariableLineContentResolver | undefined
  signal: AbortSignal | undefined
}

/** The way of every line into the dialogue box. Also tells portraits who is speaking, and how their mouth stands. */
export class QEVDialogueSystem extends QEVEngineSystem implements DialogueSystemApi {
  readonly store = new DialogueBoxStore()
  /**
   * Field order matters: this initializer reads store, which must exist by then.
   */
  readonly controller = new QEVDialogueBoxController(this.application, this.store)

  private requestGeneration = 0
  /** What the box was last asked to show, until it is closed. */
  private shown: ShownLine | undefined
  /** Outlasts the typing, because the voice may. */
  private activeCharacterId: string | undefined
  private readonly voiceEnvelopes = new LipSyncVoiceEnvelopes((uri) =>
    this.application.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).toArrayBuffer(uri),
  )

  override destroy(): void {
    // Goes first, so that a line still waiting for its interval finds itself outdated and does not
    // reach the destroyed controller.
    this.dropRequest()
    this.controller.destroy()
  }

  async dialogue(
    contentId: string,
    data: OPDialogue_NodeData,
    animated = true,
    onExpressionChange?: ExpressionChangeHandler,
    resolveContent?: VariableLineContentResolver,
    signal?: AbortSignal,
    onContentStart?: () => void,
    camera?: TypewriterCamera,
  ): Promise<void> {
    const generation = ++this.requestGeneration
    const isCurrent = () => generation === this.requestGeneration && !signal?.aborted
    // Recorded before the first wait, so a keepLine called in the meantime already keeps this
    // line.
    this.shown = { contentId, data, resolveContent, signal }
    const { text, characterId, name, speakerPortrait, preserveSpeakerPortrait, voiceBlip, textMotion } = data
    // The controller gets these fields and not the whole data: the finished interval takes the
    // place of speed, and voice is read from shown.
    const content = { text, characterId, name, speakerPortrait, preserveSpeakerPortrait, voiceBlip, textMotion }
    const hooks = { onExpressionChange, resolveContent, onContentStart, camera }
    try {
      const interval = await this.properTextSpeedWithData(data)
      if (!isCurrent()) return
      // Set only now: until the interval is known the box still shows the line before, whose
      // speaker keeps the word.
      this.activeCharacterId = characterId
      await this.controller.startDialogue({ ...content, ...hooks, contentId, interval, animated, isCurrent, signal })
    } catch (error) {
      // An overtaken or aborted request ends without an error, even if its style failed.
      if (isCurrent()) throw error
    }
  }

  async passInlineWaits(signal?: AbortSignal): Promise<void> {
    // A line may hold several waits, and continuing can stop at the next one, hence the loop.
    while (!signal?.aborted && this.getDialogueStatus() === ContentUIStatus.Wait) {
      await this.controller.continueDialogue('instant')
    }
  }

  keepLine(): () => Promise<void> {
    const { requestGeneration, shown } = this
    // The portrait on screen, not the one in the data: the line may have preserved an earlier one,
    // and then its own data does not tell which.
    const speakerPortrait = this.controller.getSpeakerPortrait() ?? undefined
    const isHidden = this.isDialogueHidden()
    const bringBackVoice = this.sound.keepRecentVoice()
    return async () => {
      // No line was requested and the box was not closed since, so line and voice stand as they
      // were.
      if (requestGeneration === this.requestGeneration) return
      bringBackVoice()
      if (!shown) return this.destroyDialogue()
      const { contentId, data, resolveContent, signal } = shown
      const line = { ...data, speakerPortrait, preserveSpeakerPortrait: false }
      await this.dialogue(contentId, line, false, undefined, resolveContent, signal)
      // The call above also returns at the first inline wait; going past the waits brings the full
      // text back.
      await this.passInlineWaits(signal)
      if (signal?.aborted) return
      const variables = this.application.getSubSystem(QEVEngineSubSystem.VariableSystem)
      // Variables may have changed in the meantime, so the names of all of them are offered to the
      // line.
      this.controller.refreshVisibleVariableProjection(Object.keys(variables.getSnapshot()))
      // Comes last, because showing a line also unhides the box.
      if (isHidden) await this.hideDialogueIfNeeded(false)
    }
  }

  applyCharacterDialogueStyle(
    dataSource: ManifestDataSource,
    characterId: string | undefined,
    isCurrent: () => boolean,
  ): Promise<void> {
    return applyCharacterDialogueStyle(this.application, dataSource, characterId, isCurrent)
  }

  preloadStyleSwitch(change: DialogueStyleSwitch): Promise<void> {
    return preloadDialogueStyleSwitch(this.application, change)
  }

  applyStyleSwitch(change: DialogueStyleSwitch, passedAt?: number): void {
    applyDialogueStyleSwitch(this.application, change, passedAt)
    // Not awaited: a failing style leaves the line in its former look and is only logged.
    this.controller.restyleLine().catch((error: unknown) => log.warn('当前对白未能换上新样式:', error))
  }

  getCharacterStyleRevision(): number {
    return getCharacterStyleRevision(this.application)
  }

  destroyDialogue(animated = true): Promise<void> {
    // A line still waiting for its interval would otherwise open the box again after the close.
    this.dropRequest()
    return this.controller.destroyDialogue(animated)
  }

  showDialogueIfNeeded(animated = true, signal?: AbortSignal): Promise<void> {
    return this.controller.showDialogue(animated, this.motionSignal(signal))
  }

  async hideDialogueIfNeeded(animated = true, signal?: AbortSignal): Promise<void> {
    // A closed box also counts as hidden, but under a style with its own motion the controller
    // would still play a hide.
    if (this.getDialogueStatus() === ContentUIStatus.Destroyed) return
    await this.controller.hideDialogue(animated, this.motionSignal(signal))
  }

  isDialogueHidden(): boolean {
    return this.controller.isDialogueHidden()
  }

  getDialogueStatus(): ContentUIStatus {
    return this.controller.getDialogueStatus()
  }

  getCurrentLine(): { speaker: string; text: string } | null {
    // Judged by the status, so a box that is closing has no line any more, while a merely hidden
    // one still has.
    if (this.getDialogueStatus() === ContentUIStatus.Destroyed) return null
    return { speaker: this.store.state.name, text: this.store.getText() }
  }

  getPlayingVoiceId(): string {
    return this.store.state.playingVoiceId
  }

  setPlayingVoiceId(id: string): void {
    this.store.setPlayingVoiceId(id)
  }

  setBoxStyle(style: DialogueBoxV2Config): void {
    this.store.setSlotConfigV2(style)
  }

  setBoxSize({ width, height }: Size): void {
    this.store.setSize(width, height)
  }

  setBoxPos({ x, y }: Point): void {
    this.store.setPos(x, y)
  }

  on<Name extends keyof DialogueEvents>(event: Name, subscription: Subscription<DialogueEvents[Name]>): this {
    this.controller.on(event, subscription)
    return this
  }

  off<Name extends keyof DialogueEvents>(event: Name, key?: unknown, callback?: (value: DialogueEvents[Name]) => void) {
    this.controller.off(event, key, callback)
    return this
  }

  /** Without an id: whether anybody is. */
  isCharacterSpeaking(characterId?: string): boolean {
    return this.hasTheWord(characterId) && (this.isTyping || this.isLineVoicePlaying)
  }

  sampleCharacterLipSync(characterId: string | undefined, beat: LipSyncBeat): LipSyncSample {
    if (!this.hasTheWord(characterId)) return null
    // When both run, the voice wins over the rhythm of the typing; null is the answer when neither
    // does.
    if (this.isLineVoicePlaying) return this.sampleVoiceLipSync()
    return this.isTyping ? this.controller.lipSync.sample(beat) : null
  }

  isDialogueVoicePlaying(): boolean {
    const id = this.getPlayingVoiceId()
    return id !== '' && this.sound.isSoundPlaying(QEVSoundType.VOCAL, id)
  }

  /** Milliseconds between the line's glyphs. */
  async properTextSpeedWithData(data: OPDialogue_NodeData): Promise<number> {
    const { application } = this
    const settings = application.getSubSystem(QEVEngineSubSystem.ConfigSystem).getAllSettings()
    const isAuto = application.getSubSystem(QEVEngineSubSystem.ScriptingSystem).isInAutoMode()
    // 0 is a valid speed and shows the line at once; missing, negative or non-finite values fall
    // back to the style. With 70 ms from the style and a setting of 75, the result is 35.
    const authored =
      isFiniteNumber(data.speed) && data.speed >= 0
        ? data.speed
        : (await resolveLineStyle(application, data)).behavior.text.char_interval
    return scaleTextIntervalByPlayerSetting(authored, isAuto ? settings.autoModeTextSpeed : settings.textSpeed)
  }

  private get sound() {
    return this.application.getSubSystem(QEVEngineSubSystem.SoundSystem)
  }

  /** A line without a voice lets the one before it play on, which is not its speaker's. */
  private get isLineVoicePlaying(): boolean {
    return Boolean(this.shown?.data.voice) && this.isDialogueVoicePlaying()
  }

  private get isTyping(): boolean {
    return this.getDialogueStatus() === ContentUIStatus.Typing
  }

  private hasTheWord(characterId: string | undefined): boolean {
    // Without an id any speaker will do, but a hidden box silences everyone, even while the voice
    // plays on.
    return !this.isDialogueHidden() && (!characterId || characterId === this.activeCharacterId)
  }

  private sampleVoiceLipSync(): LipSyncSample {
    const playback = this.sound.getSoundPlayback(QEVSoundType.VOCAL, this.getPlayingVoiceId())
    const envelope = playback && this.voiceEnvelopes.get(playback.uri)
    // As long as no envelope can be had, the character counts as speaking, without a measured
    // opening.
    return envelope ? this.controller.lipSync.sampleVoice(playback.uri, envelope, playback.positionMs) : 'speaking'
  }

  /** Only a style's own motion can be aborted; a slot fade is played whatever became of the run. */
  private motionSignal(signal: AbortSignal | undefined): AbortSignal | undefined {
    return this.controller.isCustomDialogueMotionEnabled() ? signal : undefined
  }

  private dropRequest(): void {
    // Raising the number outdates any request under way, because its isCurrent compares with it.
    this.requestGeneration++
    this.shown = undefined
    this.activeCharacterId = undefined
  }
}
