import type { Point, Size } from '../base/coordinates'
import type { EventSource } from '../base/event-emitter'
import type { DialogueCameraCue } from './camera'
import type {
  CharacterExpressionData,
  CharacterStyleData,
  CharacterVisibilityData,
  ExpressionCrossfade,
  RuntimeSkinSelection,
} from './character'
import type { DialogueStyleSwitch } from './dialogue-style'
import type { SubSystem } from './engine'
import type { ContentUIStatus } from './kinds'
import type { LocalizationRef, VoiceLocalizationRef } from './localization'
import type { DifferentialPortraitConfig, Live2DPortraitConfig, SpinePortraitConfig } from './portrait'
import type { LipSyncBeat, LipSyncSample } from './portrait-display'
import type { ManifestDataSource } from './project'
import type { DialogueBoxV2Config } from './slot-styles'
import type { DialogueVoiceBlipConfig } from './sound'
import type { DialogueTextMotion, ExpressionChangeHandler, TypewriterCamera, TypewriterMode } from './text-reveal'

/** The line as the box presents it. */
export interface DialogueLine {
  characterId: string | null
  /** "" for none. */
  speakerName: string
  /** Authored markup. */
  text: string
}

export interface DialogueSpeakerPortrait {
  /** Whose face it is. While the next one loads, the box keeps only a face of the same character. */
  characterId?: string
  /** The still image, or a layered portrait's cover; may be blank for a model. */
  uri: string
  expression: string
  /** Fractions of the image's natural size. */
  crop?: { x: number; y: number; w: number; h: number }
  differential?: DifferentialPortraitConfig
  /** The layer selections have been resolved against the previous portrait. */
  differentialStateResolved?: boolean
  spine?: SpinePortraitConfig
  live2d?: Live2DPortraitConfig
  /** Crossfade from the previous portrait. */
  transitionMs?: number
}

export interface SpeakerPortraitSurface {
  key: string
  url: string
  source: HTMLCanvasElement
  /** The crop is already applied, so the canvas simply fills the portrait frame. */
  cropBaked: boolean
}

export interface PreparedSpeakerPortrait {
  generation: number
  portrait: DialogueSpeakerPortrait | null
  key: string | null
  uri: string | null
  url: string | null
  image: HTMLImageElement | null
  surface: SpeakerPortraitSurface | null
  /** The portrait can be committed as ready. */
  decoded: boolean
}

/** Keeps its identity until one of its members changes. */
export interface SpeakerPortraitRenderSnapshot {
  portrait: DialogueSpeakerPortrait | null
  preparedSurface: SpeakerPortraitSurface | null
}

export interface DialogueBoxState {
  /** Markup, after localisation and variable substitution. */
  text: string
  /** "" for narration. */
  characterId: string
  name: string
  speakerPortrait: DialogueSpeakerPortrait | null
  /** Milliseconds between glyphs, after the player's text speed; 0 reveals at once. */
  speed: number
  status: ContentUIStatus
  hidden: boolean
  /** UI-layer pixels. */
  pos: Point
  size: Size
  /** "" while no voice plays. */
  playingVoiceId: string
  slotConfigV2: DialogueBoxV2Config | null
}

/** Keyed by expression name; null removes the portrait. */
type InlineSpeakerPortraits = Record<string, DialogueSpeakerPortrait | null>

/** Keyed by expression name. */
type InlineExpressionChanges = Record<string, CharacterExpressionData>

/** Alternatives keyed by skin name; the skin is chosen when the line runs. */
interface DialogueRuntimeSkin {
  selection: RuntimeSkinSelection
  speakerPortraits?: Record<string, DialogueSpeakerPortrait | null>
  inlineExpressionChanges?: Record<string, InlineExpressionChanges>
  inlineSpeakerPortraits?: Record<string, InlineSpeakerPortraits>
}

export interface OPDialogue_NodeData {
  text: string
  /** Absent for narration. */
  characterId?: string
  name?: string
  /** A variable whose non-blank value replaces the name. */
  nameVariable?: string
  nameLocalization?: LocalizationRef
  localization?: LocalizationRef
  voice?: string
  voiceLocalization?: VoiceLocalizationRef
  voiceBlip?: DialogueVoiceBlipConfig
  /** Milliseconds between glyphs, in place of the box style's interval. */
  speed?: number
  textMotion?: DialogueTextMotion
  /** Values, or functions giving them, read before the variable system. */
  variables?: Record<string, unknown>
  speakerPortrait?: DialogueSpeakerPortrait
  /** Keep the portrait that is already in the box. */
  preserveSpeakerPortrait?: boolean
  speakerPortraitTransition?: { durationMs: number }
  stageCharacterVisibility?: CharacterVisibilityData
  /** Lights and dims those on stage whom other lists than the line's own have brought there. */
  standingStyles?: (onStageIds: readonly string[]) => CharacterStyleData[]
  inlineExpressionChanges?: InlineExpressionChanges
  stageExpressionTransition?: ExpressionCrossfade
  inlineSpeakerPortraits?: InlineSpeakerPortraits
  /** Keyed by the cue key of the line's camera tags. */
  inlineCameraCues?: Record<string, DialogueCameraCue>
  runtimeSkin?: DialogueRuntimeSkin
}

/** Returns the members that changed with these variables, or null when the line shows none of them. */
export type VariableLineContentResolver = (
  changedNames: readonly string[],
) => { text?: string; speakerName?: string } | null

export type VariableRefreshResult = 'unavailable' | 'queued' | 'unchanged' | 'updated'

export interface DialogueEvents {
  line: DialogueLine | null
  status: ContentUIStatus
  hidden: boolean
  /** The text segment that an untimed wait stopped after. */
  inlineWait: HTMLElement | null
  speakerPortrait: DialogueSpeakerPortrait | null
  presentation: undefined
}

export interface DialogueControllerApi {
  isCustomDialogueMotionEnabled(): boolean
  /** True when ending the motion used up the player's advance. */
  finishDialogueMotion(): boolean
  finishedDialogue(mode?: TypewriterMode): Promise<void>
  continueDialogue(mode?: TypewriterMode): Promise<void>
  /** Null while the box is hidden. */
  getDialogueLine(): DialogueLine | null
  /** The line on screen, which outlasts the current one while the box plays its exit. */
  getPresentedDialogueLine(): DialogueLine | null
  hasDialogueLine(): boolean
  refreshVisibleVariableProjection(names: readonly string[]): VariableRefreshResult

  prepareSpeakerPortrait(
    portrait: DialogueSpeakerPortrait | null,
    signal?: AbortSignal,
  ): Promise<PreparedSpeakerPortrait>
  /** False when a newer preparation has overtaken this one. */
  commitPreparedSpeakerPortrait(prepared: PreparedSpeakerPortrait): boolean
  setSpeakerPortrait(portrait: DialogueSpeakerPortrait | null): void
  getSpeakerPortrait(): DialogueSpeakerPortrait | null
  getSpeakerPortraitRenderSnapshot(): SpeakerPortraitRenderSnapshot
  deferSpeakerPortraitForSeek(portrait: DialogueSpeakerPortrait | null): void
  /** Undefined when nothing is deferred, null when the replay wants no portrait. */
  getDeferredSpeakerPortrait(): DialogueSpeakerPortrait | null | undefined
}

export interface DialogueSystemApi extends SubSystem, EventSource<DialogueEvents> {
  readonly controller: DialogueControllerApi

  /** Settles when the line is revealed, has reached its first inline wait, or was replaced. */
  dialogue(
    contentId: string,
    data: OPDialogue_NodeData,
    animated?: boolean,
    onExpressionChange?: ExpressionChangeHandler,
    variableLineContentResolver?: VariableLineContentResolver,
    signal?: AbortSignal,
    onContentStart?: () => void,
    camera?: TypewriterCamera,
  ): Promise<void>
  /** Reveals what stands behind the line's inline waits. */
  passInlineWaits(signal?: AbortSignal): Promise<void>
  /**
   * Returns a function that shows the present line again, whole and without its voice, or closes the box if it is closed
   * now. For whoever covers it for a while.
   */
  keepLine(): () => Promise<void>
  /** Applies the box style that the speaker names, or removes the last speaker's. Stops once `isCurrent` returns false. */
  applyCharacterDialogueStyle(
    dataSource: ManifestDataSource,
    characterId: string | undefined,
    isCurrent: () => boolean,
  ): Promise<void>
  /** Loads the pictures without which the box would stay hidden after the switch. Never rejects. */
  preloadStyleSwitch(change: DialogueStyleSwitch): Promise<void>
  /**
   * Removes the speaker's own style, unless that was applied after `passedAt`. A replay applies its last switch only at
   * its end, and `passedAt` is the style revision at which it reached that switch.
   */
  applyStyleSwitch(change: DialogueStyleSwitch, passedAt?: number): void
  /** Rises whenever a speaker's own style is applied. */
  getCharacterStyleRevision(): number
  destroyDialogue(animated?: boolean): Promise<void>
  showDialogueIfNeeded(animated?: boolean, signal?: AbortSignal): Promise<void>
  hideDialogueIfNeeded(animated?: boolean, signal?: AbortSignal): Promise<void>
  isDialogueHidden(): boolean
  getDialogueStatus(): ContentUIStatus

  /** The speaker's name and the line as plain text, hidden or not; null while the box is destroyed. */
  getCurrentLine(): { speaker: string; text: string } | null
  /** Auto mode waits until this is "" again. */
  getPlayingVoiceId(): string
  setPlayingVoiceId(id: string): void
  /** Write `slotConfigV2`, `size` and `pos` of the box store. The style's injection calls them between lines. */
  setBoxStyle(style: DialogueBoxV2Config): void
  setBoxSize(size: DialogueBoxState['size']): void
  setBoxPos(pos: DialogueBoxState['pos']): void

  isCharacterSpeaking(characterId?: string): boolean
  sampleCharacterLipSync(characterId: string | undefined, beat: LipSyncBeat): LipSyncSample
  isDialogueVoicePlaying(): boolean
}
