import type { SpriteAnimationData, SpriteAnimationOptions } from './animation'
import type { StageBreathConfig } from './camera'
import type { CurtainOptions, MixVideoOptions, ParticleEffectOptions } from './effects'
import type { QEVSoundType } from './kinds'
import type { LocalizationRefs } from './localization'
import type { ParagraphReadMode } from './paragraph'
import type { EffectScenePlacement } from './render'
import type { SoundTrack, StoryVolumeChange } from './sound'
import type { StageMaskDefinition } from './stage-mask'
import type { MessageMode, MessageTone } from './system-slots'
import type { DialogueRevealEffect } from './text-reveal'

/** A method of an extension, named by the extension's id and the method's type joined by "/". */
export interface ExtensionMethodCall {
  extensionBlockType: string
  params: Record<string, unknown>
}

export interface ReturnToEntryData {
  /** The node ends a called fragment, so play returns to the caller. */
  returnFromCall?: boolean
}

export interface EndChapterData extends ReturnToEntryData {
  /** Where the running list goes on; without it the script stops. */
  targetNodeIndex?: number
}

export interface WaitData {
  /** Milliseconds, like every duration in this file. */
  time: number
  waitForInput?: boolean
}

export interface EnterAutoPlayData {
  allowInterrupt: boolean
}

export interface PerformanceEndWaitData {
  /** The segment that the wait follows. */
  segmentId: string
}

export interface StopBackgroundPerformanceData {
  /** Absent stops them all. */
  segmentId?: string
}

export type AssignOp = '=' | '+=' | '-=' | '*=' | '/='
export type BinaryOp = '+' | '-' | '*' | '/'
export type OperandKind = 'lit' | 'var'

/** `key op a binOp b`, each operand a literal value or the name of a variable. */
export interface SetverData {
  key: string
  op: AssignOp
  aKind: OperandKind
  a: unknown
  bKind: OperandKind | 'none'
  b?: unknown
  binOp?: BinaryOp
}

type PlayerInputValueType = 'string' | 'number' | 'bool'

/** With `variable` the answer is asked through the input slot and written there; without, the callbacks get it. */
export interface InputBoxData {
  id: string
  variable?: string
  valueType?: PlayerInputValueType
  title?: string
  description?: string
  label?: string
  showLabel?: boolean
  placeholder?: string
  confirmText?: string
  /** The older name of `confirmText`. */
  buttonText?: string
  requiredText?: string
  required?: boolean
  minLength?: number
  /** 0 means no limit. */
  maxLength?: number
  minValue?: number
  maxValue?: number
  step?: number
  trueText?: string
  falseText?: string
  defaultValue?: string | number | boolean
  /** The older name of `defaultValue`. */
  default_value?: string
  localizations?: LocalizationRefs
  onInputChanged?(value: string, previous: string): void
  onInputValidated?(value: string): boolean
  onInputSubmitted?(value: string): InputSubmitResult | Promise<InputSubmitResult>
}

interface InputSubmitResult {
  status: boolean
  message?: string
}

export interface SystemMessageData {
  id: string
  mode: MessageMode
  title?: string
  message?: string
  confirmText?: string
  cancelText?: string
  tone?: MessageTone
  localizations?: LocalizationRefs
  /** Receives the confirmation as a boolean. */
  resultVariable?: string
}

export interface DestroySceneData {
  /** "all" destroys every scene. */
  sceneId?: string
  animated?: boolean
  wait_for_complete?: boolean
}

export interface StageBreathData {
  config?: Partial<StageBreathConfig>
  speaking?: boolean
}

export type AnimateSpriteData = SpriteAnimationData & SpriteAnimationOptions

export interface ResetCameraData {
  /** Anything but "animated" resets at once. */
  resetMode?: string
  duration?: number
  easing?: 'easeInOut' | 'linear'
  waitForComplete?: boolean
}

export interface DestroyDialogueData {
  animated: boolean
}

export interface HideParagraphData {
  completeTyping?: boolean
}

export interface AdvanceParagraphData {
  groupId: string
  index: number
}

/** Without a source, only the overrides apply, on top of the style in force. */
export interface SwitchDialogueStyleData {
  source: 'system' | 'extension' | 'preset' | 'user' | ''
  targetId: string
  extensionId?: string
  textSpeed?: number
  charFadeIn?: number
  waitForIconDelay?: number
  showWaitForIcon?: boolean
}

export interface SwitchParagraphStyleData {
  source: 'preset' | 'user' | 'extension' | ''
  targetId: string
  extensionId?: string
  textSpeed?: number
  charFadeIn?: number
  revealEffect?: DialogueRevealEffect
  revealDistance?: number
  revealScale?: number
  revealRotation?: number
  revealBlur?: number
  readMode?: ParagraphReadMode
  historyLimit?: number
}

export interface PlaySoundData extends SoundTrack {
  skipIfSame?: boolean
  /** Runs after the sound has started. */
  on_play_method?: ExtensionMethodCall
}

export type AdjustVolumeData = StoryVolumeChange

export interface StopSoundData {
  /** Absent stops the sound. */
  action?: 'pause' | 'resume'
  type: QEVSoundType
  id: string
  fadeDuration?: number
}

export interface AddVideoData extends Omit<MixVideoOptions, 'signal' | 'waitForPresentedFrame'> {
  id: string
  uri: string
}

export interface RemoveVideoData {
  /** "all" removes every video. */
  id: string
  fadeOutDuration?: number
}

/** "close" draws the curtain over the stage; "open" lifts it. */
export type CurtainOperation = 'close' | 'open'

export type CurtainData = CurtainOptions

export type ShowStageMaskData = StageMaskDefinition & { enterDuration: number }

export interface HideStageMaskData {
  /** Absent hides every mask. */
  id?: string
  exitDuration: number
}

export interface ShowParticlesData {
  id: string
  texture_uri: string
  options: ParticleEffectOptions
  /** The fade-in. */
  duration?: number
  scene_placement?: EffectScenePlacement
}

export interface DestroyParticlesData {
  /** Empty destroys every particle effect. */
  id?: string
  duration?: number
}

export interface HideFloatingTextData {
  id: string
}

export interface ShowUIData {
  /** An extension's screen, a visual-UI binding or a reference to a system slot. */
  extensionId: string
  props?: Record<string, unknown>
  size?: string
  position?: string
  interactable?: boolean
  layer?: string
  modal?: boolean
  /** Anything but the default "skip-if-seeking" makes a seek put the screen up at its target. */
  seekBehavior?: string
}

export interface HideUIData {
  extensionId: string
}

export interface OpenExternalUrlData {
  url: string
}

export interface UnlockSteamAchievementData {
  apiName: string
}

/** `name`, `value` and `maximum` may hold variable placeholders. */
export interface SteamActionData {
  action?: string
  name?: string
  value?: string
  maximum?: string
  resultVariable?: string
}
