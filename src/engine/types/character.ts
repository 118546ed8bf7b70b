import type { DialogueSpeakerPortrait } from './dialogue'
import type { SubSystem } from './engine'
import type {
  CharacterAssemblyState,
  DifferentialPortraitConfig,
  Live2DPortraitConfig,
  PortraitPoint,
  PortraitSequenceConfig,
  PortraitSources,
  SpinePortraitConfig,
} from './portrait'
import type { CharacterPlacementTransition, PortraitMotion } from './portrait-motion'
import type { CharacterSeekParticipant } from './seek'

/** The character that a request without an id addresses. */
export const QEV_DEFAULT_CHARACTER_ID = 'qev_main_character'

export interface CharacterPosePatch {
  /** Percent of the stage. */
  x?: number
  y?: number
  /** Camera distance. */
  depth?: number
  /** Draw order among the characters. */
  layer?: number
  scale?: number
  /** Degrees. */
  rotation?: number
  alpha?: number
  flipX?: boolean
}

export interface CharacterSizeSpec {
  size?: string
  /** Fraction of the screen height; wins over `size`, which wins over `displayType`. */
  heightRatio?: number
  displayType?: string
}

export interface CharacterStyle {
  alpha?: number
  scale?: number
  brightness?: number
  saturation?: number
  contrast?: number
  blur?: number
  /** Empty means the sprite's base tint. */
  tint?: string
}

export interface CharacterTransition {
  enabled?: boolean
  /** Milliseconds. */
  duration?: number
  easing?: string
  blocking?: boolean
}

export interface ExpressionCrossfade {
  durationMs: number
}

/** Chooses a skin at run time: the locked one, else the variable's value if listed, else the default. */
export interface RuntimeSkinSelection {
  skins: string[]
  defaultSkin: string
  variableKey: string
  lockedSkin?: string
}

/** What an expression shows, by skin name. */
export interface ExpressionSkinCandidates {
  uris: Record<string, string>
  sequences?: Record<string, PortraitSequenceConfig>
  spines?: Record<string, SpinePortraitConfig>
  live2ds?: Record<string, Live2DPortraitConfig>
  differentials?: Record<string, DifferentialPortraitConfig>
}

interface CharacterRuntimeSkin extends ExpressionSkinCandidates {
  selection: RuntimeSkinSelection
  synchronizedSpeakerPortraits?: Record<string, DialogueSpeakerPortrait | null>
}

export interface CharacterShowData extends PortraitSources, CharacterSizeSpec {
  id?: string
  expression?: string
  /** A coordinate string such as "(center,center)". */
  position?: string
  /** A keyword ("center", "left_top") or a point. */
  anchor?: string | PortraitPoint
  flipX?: boolean
  /** Placed by the stage camera and listed in the stage snapshot. */
  cameraBound?: boolean
  cameraDistance?: number
  realCameraDepth?: number
  pose?: CharacterPosePatch
  /** Where a preset position came from. */
  placementOrigin?: 'default' | 'carried'
  /** Absent counts as true. */
  animated?: boolean
  entryMotion?: PortraitMotion
  replayEntryMotion?: boolean
  placementTransition?: CharacterPlacementTransition
  expressionTransition?: ExpressionCrossfade
  initialStyle?: CharacterStyle
  runtimeSkin?: CharacterRuntimeSkin
  /** The speaker portrait that must appear on the same frame as the character. */
  synchronizedSpeakerPortrait?: DialogueSpeakerPortrait | null
  /** That portrait's crossfade. The line has the same one, but finds its portrait on show already. */
  speakerPortraitTransition?: { durationMs: number }
}

export interface CharacterExpressionData extends PortraitSources {
  id: string
  expression?: string
  expressionTransition?: ExpressionCrossfade
  size?: string
  heightRatio?: number
  flipX?: boolean
}

export interface CharacterDestroyTarget {
  id?: string
  animated?: boolean
  exitMotion?: PortraitMotion
}

/** The id "all" removes every character. A target takes from the request what it leaves out. */
export interface CharacterDestroyData extends CharacterDestroyTarget {
  targets?: CharacterDestroyTarget[]
}

export interface CharacterVisibilityData {
  id?: string
  visible: boolean
}

export interface CharacterStyleData {
  characterIds: string[]
  style: CharacterStyle
  transition?: CharacterTransition
  /** The speaking state the style stands for. */
  state?: string
}

export interface CharacterFocusData {
  /** The first steers the camera; an empty list moves only the camera. */
  characterIds: string[]
  centerStrength?: number
  focusDistance?: number
  focusScale?: number
  cameraZoomAffectsScale?: boolean
  cameraMotion?: 'focus' | 'clear' | 'none'
  cameraZoom?: number
  /** "sceneAndCharacters", else only the characters move. */
  cameraTargets?: string
  /** "anchor" and "visual" centre on the screen, anything else on `cameraCenterPosition`. */
  cameraCenterMode?: string
  cameraCenterPosition?: string
  depthBlur?: number
  depthBlurBackground?: boolean
  transition?: CharacterTransition
  /** "follow" animates with a spring. */
  followMode?: string
  waitForCharacterEntry?: boolean
  blockUntilCharacterEntry?: boolean
}

/** Lets a caller change something else on the frame on which a character appears. */
export interface CharacterPresentationHooks {
  /** Awaited after loading, before anything changes on screen. */
  ready: Promise<unknown>
  /** May throw to cancel the show. */
  commit(): void
}

export interface CharacterDeferOptions {
  /** While a seek transaction is open: record the end state instead of drawing it. */
  deferMaterialization?: boolean
}

export interface CharacterShowOptions extends CharacterDeferOptions {
  signal?: AbortSignal
  preserveExistingVisibility?: boolean
  preserveExistingSize?: boolean
}

/** A loaded expression change, which its holder must either commit or discard. */
export interface PreparedCharacterExpression {
  readonly id: string
  readonly data: CharacterExpressionData
}

export interface CharacterSystemApi extends SubSystem, CharacterSeekParticipant {
  showCharacter(
    data: CharacterShowData,
    hooks?: CharacterPresentationHooks,
    options?: CharacterShowOptions,
  ): Promise<void>
  /** False when the character is not on stage. */
  updateCharacter(data: CharacterShowData, options?: CharacterShowOptions): Promise<boolean>
  destroyCharacter(data: CharacterDestroyData, options?: CharacterDeferOptions): Promise<void>

  changeCharacterExpression(
    data: CharacterExpressionData,
    signal?: AbortSignal,
    differentialStateResolved?: boolean,
  ): Promise<boolean>
  prepareCharacterExpression(
    data: CharacterExpressionData,
    signal?: AbortSignal,
    differentialStateResolved?: boolean,
  ): Promise<PreparedCharacterExpression | undefined>
  commitCharacterExpression(prepared: PreparedCharacterExpression): boolean
  discardPreparedCharacterExpression(prepared: PreparedCharacterExpression): void

  setCharacterVisibility(data: CharacterVisibilityData, options?: CharacterDeferOptions): boolean
  /** Absent when the character is not on stage. */
  getCharacterVisibility(id?: string): boolean | undefined
  /** Those on stage, hidden ones too, at this point of a seek or of the story. */
  getStandingCharacterIds(): readonly string[]
  /** Unlike the stage snapshot, it counts the records of a seek and leaves out a character that is on its way out. */
  isCharacterCameraBound(id: string): boolean
  setCharacterStyle(data: CharacterStyleData, options?: CharacterDeferOptions): Promise<void>
  setCharacterFocus(data: CharacterFocusData, options?: CharacterDeferOptions): Promise<void>

  getDifferentialPortraitState(id?: string): DifferentialPortraitConfig | undefined
  getDifferentialPortraitAssemblyState(characterId: string): CharacterAssemblyState | undefined
  resetDifferentialPortraitAssemblyStates(): void

  isSeekCharacterTransactionActive(): boolean
  /**
   * Binds the characters on stage; with `depths` only those listed, each at its distance. A seek records the binding
   * in its turn among the other requests.
   */
  bindCharactersToCamera(depths?: Readonly<Record<string, number>>): void

  cancelAllPortraitMotionAnimations(): void
  /** Entries, glides, poses and styles jump to their ends. */
  settlePortraitAnimations(): void
  completePortraitFocusAnimations(options?: { keepFollow?: boolean }): void
  invalidatePendingPortraitFocusCameraRequests(): void
  releasePortraitFocusCameraOwnership(): void
}
