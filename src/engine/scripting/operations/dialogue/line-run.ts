import type { DialogueSpeakerPortrait, VariableLineContentResolver } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ExpressionChangeHandler, TypewriterCamera } from '@engine/types/text-reveal'
import type { HistoryRecorder } from './history-recorder'
import { DialogueInlineCameraRuntime } from './inline-cameras'
import { applyInlineExpressionChange, changeExpressions, resolveFinalInlineExpressionState } from './inline-expressions'
import {
  applyStageCharacterVisibility,
  hasEntries,
  hasInlineChanges,
  hidesSpeaker,
  restoreStageCharacterVisibility,
  withSpeakerPortraitTransition,
} from './line-portraits'
import { dropSeekVoice, startLineVoice, startLineVoiceAtSeekEnd, stopPreviousVoice } from './line-voice'
import { type PortraitChange, PreparedChange } from './prepared-change'
import { markRead, wasReadBefore } from './read-marks'
import type { ResolvedLine } from './resolve-line'

/** How a line comes on screen. */
export interface LineManner {
  animated: boolean
  /** Loads the portrait before the line shows, and hides or brings back its speaker accordingly. */
  synchronized: boolean
  /** Inline tags change box and stage on one frame. */
  preparesInlineChanges: boolean
  /** The line ends a seek: it appears in the state after its last tag. */
  asLastLine: boolean
  /** Answers to the line's camera tags in place of the line. */
  camera?: TypewriterCamera
}

const NO_CHANGE: PortraitChange = { expressions: [] }

/** One run of one line. Both `replay` and `show` return false when the run signal has cut them short. */
export class LineRun {
  private readonly contentId: string
  private readonly history: HistoryRecorder
  private readonly signal: AbortSignal
  private readonly cameras: DialogueInlineCameraRuntime | undefined

  constructor(
    private readonly engine: QEVEngine,
    private line: ResolvedLine,
    { contentId, history, signal }: { contentId: string; history: HistoryRecorder; signal: AbortSignal },
  ) {
    this.contentId = contentId
    this.history = history
    this.signal = signal
    const cues = line.inlineCameraCues
    if (cues && hasEntries(cues)) this.cameras = new DialogueInlineCameraRuntime(engine, cues, signal)
  }

  /** Leaves behind what the line would, and shows, loads and plays nothing. */
  async replay(): Promise<boolean> {
    const { engine, line, signal } = this
    const final = hasInlineChanges(line) ? resolveFinalInlineExpressionState(engine, line) : NO_CHANGE
    if (!line.preserveSpeakerPortrait) this.dialogue.controller.deferSpeakerPortraitForSeek(this.portraitAfter(final))

    await this.closeParagraph(false)
    if (signal.aborted) return false
    this.enterHistory()
    if (this.cameras) await this.cameras.restore(line.text)
    if (final.expressions.length > 0) await changeExpressions(engine, final.expressions, signal)
    if (signal.aborted) return false
    // A speaker is hidden only together with the portrait that stands in, and a replay shows none.
    if (!hidesSpeaker(line)) applyStageCharacterVisibility(engine, line)
    return true
  }

  /** Ends when the line is revealed or has reached its first inline wait. */
  async show(manner: LineManner, resolveContent?: VariableLineContentResolver): Promise<boolean> {
    const { engine, signal } = this
    // Before the faces, whose preparation puts the characters of a replay on stage.
    if (manner.asLastLine) await this.cameras?.restore(this.line.text)
    if (signal.aborted) return false
    const opening = new PreparedChange(engine, this.settleOpening(manner), signal)
    try {
      engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).switchToDialogueChannel()
      await this.closeParagraph(manner.animated)
      if (signal.aborted) return false
      this.enterHistory()
      markRead(engine, this.contentId)

      await opening.ready
      if (signal.aborted) return false
      this.placeSpeaker(opening.commit(), manner)
    } finally {
      opening.discard()
    }
    await this.reveal(manner, resolveContent)
    // The player had read the line to its end, and under a choice no press could bring the rest.
    if (manner.asLastLine) await this.dialogue.passInlineWaits(signal)
    return !signal.aborted
  }

  /** Gives the line the portraits it opens with, and tells what has to be loaded before it does. */
  private settleOpening({ asLastLine, synchronized }: LineManner): PortraitChange {
    const final = asLastLine ? resolveFinalInlineExpressionState(this.engine, this.line) : NO_CHANGE
    this.line = asLastLine
      ? { ...this.line, speakerPortrait: this.portraitAfter(final) ?? undefined }
      : withSpeakerPortraitTransition(this.line)
    const { expressions } = final
    if (this.line.preserveSpeakerPortrait) {
      // The portrait to keep has never reached the box if the lines before were only replayed, as after a load.
      return { expressions, portrait: this.dialogue.controller.getDeferredSpeakerPortrait() }
    }
    return { expressions, portrait: synchronized ? (this.line.speakerPortrait ?? null) : undefined }
  }

  private portraitAfter({ portrait }: PortraitChange): DialogueSpeakerPortrait | null {
    return portrait === undefined ? (this.line.speakerPortrait ?? null) : portrait
  }

  private closeParagraph(animated: boolean): Promise<void> {
    return this.engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem).destroyParagraph(animated)
  }

  private enterHistory(): void {
    const { engine, line, contentId } = this
    dropSeekVoice(engine)
    if (engine.getSubSystem(QEVEngineSubSystem.ConfigSystem).getOption('stopVoiceOnNextDialogue')) {
      stopPreviousVoice(engine)
    }
    const { text, characterId, name, voice: voiceURI } = line
    const isReadBefore = wasReadBefore(engine, contentId)
    this.history.enter(engine, [{ uuid: contentId, text, characterId, name, voiceURI, isReadBefore, isChoice: false }])
  }

  private placeSpeaker(portraitShown: boolean, { synchronized }: LineManner): void {
    if (portraitShown || !hidesSpeaker(this.line)) applyStageCharacterVisibility(this.engine, this.line)
    else if (synchronized) restoreStageCharacterVisibility(this.engine, this.line)
  }

  private reveal(manner: LineManner, resolveContent?: VariableLineContentResolver): Promise<void> {
    const { engine, line, signal, dialogue } = this
    let voiceStarted = false
    const startVoice = () => {
      if (voiceStarted || signal.aborted) return
      voiceStarted = true
      if (manner.asLastLine) startLineVoiceAtSeekEnd(engine, line.voice)
      else startLineVoice(engine, line.voice)
    }
    // A box with a motion of its own is still entering: the voice waits for the text.
    const entersWithMotion = dialogue.controller.isCustomDialogueMotionEnabled()
    if (!entersWithMotion) startVoice()

    const applyTag: ExpressionChangeHandler = (name, tagSignal) =>
      applyInlineExpressionChange(engine, line, name, tagSignal, manner.preparesInlineChanges)
    return dialogue.dialogue(
      this.contentId,
      line,
      manner.animated,
      !manner.asLastLine && hasInlineChanges(line) ? applyTag : undefined,
      resolveContent,
      signal,
      entersWithMotion ? startVoice : undefined,
      manner.asLastLine ? undefined : (manner.camera ?? this.cameras),
    )
  }

  private get dialogue() {
    return this.engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  }
}
