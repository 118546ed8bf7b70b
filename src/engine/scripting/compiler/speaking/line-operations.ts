/*
 * Turns what four trackers report for a line into operation nodes that are played ahead of it. The
 * trackers share one `SpeakingStage`, which holds the rule in force, and each answers with what
 * has to change for the given speaker. Callers ask once per line in playing order, and use the
 * forget and invalidate methods when figures or earlier lines no longer match what the trackers
 * assume.
 */
import { LineBreath } from '@engine/content/performance/line/line-breath'
import { LineFocus } from '@engine/content/performance/line/line-focus'
import { LineRealCamera } from '@engine/content/performance/line/line-real-camera'
import { LineStyles } from '@engine/content/performance/line/line-styles'
import type { SpeakingStage } from '@engine/content/performance/line/speaking-stage'
import { isSpatialFocusEnabled } from '@engine/content/performance/speaking-rule'
import type { CharacterFocusData, CharacterStyle, CharacterStyleData } from '@engine/types/character'
import type { OPNode } from '@engine/types/operation'
import { OPRealCamera } from '../../operations/camera/real-camera'
import { OPSetCharacterFocus, OPSetCharacterStyle } from '../../operations/character/character-presentation'
import { OPSetStageBreath } from '../../operations/stage/set-stage-breath'

const styleNode = (data: CharacterStyleData) => new OPSetCharacterStyle(data)
const focusNode = (data: CharacterFocusData) => new OPSetCharacterFocus(data)

/** The operations that go before a line: breath, real camera, styles and focus, each only where it changes. */
export class LineOperations {
  private readonly styles: LineStyles
  private readonly focus: LineFocus
  private readonly breath: LineBreath
  private readonly realCamera: LineRealCamera

  constructor(private readonly stage: SpeakingStage) {
    this.styles = new LineStyles(stage)
    this.focus = new LineFocus(stage)
    this.breath = new LineBreath(stage)
    this.realCamera = new LineRealCamera(stage)
  }

  /** Narration has no speaker. */
  forLine(speakerId: string): OPNode[] {
    // Returns before any tracker is asked, so lines without a rule leave no trace in them.
    if (!this.stage.hasInstalledRule) return []
    const breath = this.breath.forLine(speakerId)
    const camera = this.realCamera.forLine(speakerId)
    const nodes = this.orderStateAndFocusOps(speakerId, this.styles.forLine(speakerId), this.focus.forLine(speakerId))
    // Both go to the front, the breath last, so the final order is breath, camera, then styles and
    // focus.
    if (camera) nodes.unshift(new OPRealCamera(camera))
    if (breath) nodes.unshift(new OPSetStageBreath(breath))
    return nodes
  }

  /** The style that a character enters with, which its first line then need not set. */
  takeInitialStyle(characterId: string, speakerId: string): CharacterStyle | undefined {
    return this.styles.takeInitialStyle(characterId, speakerId)
  }

  /**
   * Breath and camera are not kept per character, so they stay as they are.
   */
  forget(characterId: string): void {
    this.styles.forget(characterId)
    this.focus.forget(characterId)
  }

  /**
   * Drops what is known of every figure but, unlike `invalidate`, leaves breath and camera alone.
   */
  forgetAll(): void {
    this.styles.forgetAll()
    this.focus.forgetAll()
  }

  /** Lines of another list may have changed anything: the next line sets everything again. */
  invalidate(): void {
    this.styles.forgetAll()
    // Focus has its own reset here; `forgetAll` is not a substitute for it.
    this.focus.invalidate()
    this.breath.invalidate()
    this.realCamera.invalidate()
  }

  /** With `waitPreviousExit` the others settle before the speaker steps forward. */
  private orderStateAndFocusOps(
    speakerId: string,
    styles: CharacterStyleData[],
    focuses: CharacterFocusData[],
  ): OPNode[] {
    const { rule } = this.stage
    // Narration has nobody to step forward, and without spatial focus or the waiting option the
    // order does not matter, so styles simply precede focus.
    if (!speakerId || !isSpatialFocusEnabled(rule) || !rule.focusMotion.waitPreviousExit) {
      return [...styles.map(styleNode), ...focuses.map(focusNode)]
    }
    const isSpeakingStyle = ({ state, characterIds }: CharacterStyleData) =>
      state === 'speaking' && characterIds.includes(speakerId)
    const isActiveFocus = ({ cameraMotion }: CharacterFocusData) => cameraMotion === 'focus'
    // When bo speaks after ann, this gives: ann inactive and blocking, ann's focus released, bo
    // speaking, bo focused. Only the styles of the first group are made to block; the other groups
    // keep their own transitions.
    return [
      ...styles.filter((style) => !isSpeakingStyle(style)).map((style) => styleNode(withBlockingTransition(style))),
      ...focuses.filter((focus) => !isActiveFocus(focus)).map(focusNode),
      ...styles.filter(isSpeakingStyle).map(styleNode),
      ...focuses.filter(isActiveFocus).map(focusNode),
    ]
  }
}

/**
 * Copies both levels, so the style data that the tracker returned is not altered. A style without
 * a transition gets one that holds just `blocking`.
 */
function withBlockingTransition(style: CharacterStyleData): CharacterStyleData {
  return { ...style, transition: { ...style.transition, blocking: true } }
}
