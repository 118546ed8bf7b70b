import type { CharacterLayoutSettings } from './performance'
import type {
  DifferentialAssemblyPatch,
  DifferentialPortraitLayer,
  DifferentialPortraitOption,
  DifferentialRectOverrides,
  DifferentialSelections,
  Live2DControls,
  Live2DLipSyncConfig,
  PortraitCrop,
  PortraitRect,
  SpineLipSyncConfig,
  SpinePortraitRuntimeVersion,
  SpinePortraitTrack,
} from './portrait'

// These records are as the studio wrote them. A field typed `unknown` has a normaliser that reads it.

export interface DifferentialPoseOption extends Partial<Omit<DifferentialPortraitOption, 'meshAnimation'>> {
  id: string
  meshAnimation?: unknown
}

export interface DifferentialPoseLayer
  extends Partial<Omit<DifferentialPortraitLayer, 'options' | 'blink' | 'mouth' | 'motion'>> {
  id: string
  options: DifferentialPoseOption[]
  blink?: unknown
  mouth?: unknown
  motion?: unknown
}

export interface PortraitCanvas extends PortraitRect {
  /** A dynamic canvas grows to hold every part of every pose. */
  mode: 'fixed' | 'dynamic'
}

export interface DifferentialPose {
  id: string
  name?: string
  width?: number
  height?: number
  canvas?: Partial<PortraitCanvas>
  layers: DifferentialPoseLayer[]
  layerTree?: unknown
  folderVisibility?: Record<string, boolean>
  meshAnimation?: unknown
  partMeshAnimations?: Record<string, unknown>
  dialoguePortraitCrop?: PortraitCrop | null
  dialoguePortraitCropSourcePoseId?: string
}

interface DifferentialPortraitAssembly {
  version: number
  defaultPoseId?: string
  corrections?: unknown
  skinPresets?: unknown
  primarySlotKey?: string
}

export interface SequencePresentation {
  type: 'sequence'
  frames?: string[]
  frameExpressionNames?: string[]
  timeline?: unknown
  fps?: number
  loop?: boolean
}

interface SpineAsset {
  type: 'spine'
  dynamicAssetId?: string
  runtimeVersion?: SpinePortraitRuntimeVersion
  skeletonAssetPath?: string
  atlasAssetPath?: string
  textureAssetPaths?: Record<string, string>
  animationName?: string
  skinName?: string
  defaultMixDuration?: number
  availableAnimationNames?: string[]
  availableSkinNames?: string[]
}

export interface SpinePresentation extends SpineAsset {
  loop?: boolean
  additionalTracks?: Partial<SpinePortraitTrack>[]
  lipSync?: SpineLipSyncConfig
}

interface Live2DAsset {
  type: 'live2d'
  dynamicAssetId?: string
  coreRuntimeVersion?: string
  coreRuntimeSha256?: string
  modelAssetPath?: string
  fileAssetPaths?: Record<string, string>
  motionName?: string
  expressionName?: string
  controls?: Partial<Live2DControls>
  availableMotionNames?: string[]
  availableExpressionNames?: string[]
}

export interface Live2DPresentation extends Live2DAsset {
  coreAssetPath?: string
  loop?: boolean
  lipSync?: Live2DLipSyncConfig
}

export interface DifferentialPresentation {
  type: 'differential'
  /** The pose. */
  groupId: string
  selections?: DifferentialSelections
  folderVisibility?: Record<string, boolean>
  /** By pose id. */
  rectOverrides?: Record<string, DifferentialRectOverrides>
  assembly?: Partial<DifferentialAssemblyPatch>
  skinGroupIds?: Record<string, string>
  skinSelections?: Record<string, DifferentialSelections>
  skinFolderVisibility?: Record<string, Record<string, boolean>>
}

export type ExpressionPresentation =
  SequencePresentation | SpinePresentation | Live2DPresentation | DifferentialPresentation

export interface SpineVisualBinding extends SpineAsset {
  coverAssetPath?: string
}

export interface Live2DVisualBinding extends Live2DAsset {
  coverAssetPath?: string
}

/** The model that takes the place of an expression's own under a skin. */
export type DynamicVisualBinding = SpineVisualBinding | Live2DVisualBinding

interface CharacterDialoguePortrait {
  source?: 'dynamic' | 'static'
  assetPath?: string
  crop?: PortraitCrop
}

interface DialoguePortraitOptimization {
  assetPath?: string
  /** The image it was made from. */
  sourceAssetPath?: string
  crop?: PortraitCrop
}

export interface CharacterGraphics {
  size?: string
  heightRatio?: number
}

export interface CharacterExpression {
  name: string
  /** The still image; also the cover and the fallback of every other kind. */
  assetPath: string
  /** Skin name to image. Read only through `resolveExpressionAssetForSkin`. */
  skinAssetPaths?: Record<string, string>
  /** Absent for a plain image. */
  presentation?: ExpressionPresentation
  dynamicSkinOverrides?: Record<string, DynamicVisualBinding>
  meshAnimation?: unknown
  partMeshAnimations?: Record<string, unknown>
  graphicsOverride?: CharacterGraphics
  portraitFlipX?: boolean
  dialoguePortrait?: CharacterDialoguePortrait
  avatarCrop?: PortraitCrop
  dialoguePortraitOptimization?: DialoguePortraitOptimization
  portraitProfileId?: string
  /** What it showed on each profile it used before; null is a plain image. */
  portraitProfileStates?: Record<string, ExpressionPresentation | null>
  portraitProfileFollowsDefault?: boolean
}

export type PortraitResourceKind = 'image' | 'spine' | 'live2d' | 'differential'

export interface CharacterPortraitProfile {
  id: string
  name: string
  type: PortraitResourceKind
  presentation?: ExpressionPresentation
}

export interface CharacterSkinConfig {
  skins?: string[]
  defaultSkin?: string
  /** The character attribute whose value names the skin. Read only through `skinVariableKey`. */
  attributeName?: string
  /** Skin name, then source id. */
  dynamicVisualBindings?: Record<string, Record<string, DynamicVisualBinding>>
}

interface CharacterNameVariant {
  id: string
  source?: 'literal' | 'variable'
  value?: string
  fallback?: string
  variableKey?: string
}

/** The colour preset that the character editor gave a character. */
export interface CharacterThemeColor {
  /** The colour of text. */
  fg?: string
  [member: string]: unknown
}

/** One character of the project metadata. Never changed in place: derived portraits are remembered per record. */
export interface CharacterRecord {
  id: string
  name?: string
  nameVariants?: CharacterNameVariant[]
  expressions: CharacterExpression[]
  attributeValues?: Record<string, unknown>
  themeColor?: CharacterThemeColor
  /** Replaces the project's layout whole. */
  portraitLayout?: CharacterLayoutSettings
  portraitMotion?: { enter?: unknown; exit?: unknown }
  portraitPerformance?: unknown
  portraitSkinConfig?: CharacterSkinConfig
  portraitProfiles?: CharacterPortraitProfile[]
  defaultPortraitProfileId?: string
  differentialPortraitGroups?: DifferentialPose[]
  differentialPortraitAssembly?: DifferentialPortraitAssembly
  differentialPortraitFeather?: number
  dialoguePortraitEnabled?: boolean
  differentialDialoguePortrait?: CharacterDialoguePortrait
  /** Names the box that this character's lines are shown in; as authored. */
  dialogueStyle?: unknown
}

/** A character as a block names it; at least one of the two is not empty. */
export interface CharacterTarget {
  id: string
  name: string
}
