export interface PortraitPoint {
  x: number
  y: number
}

export interface PortraitRect extends PortraitPoint {
  width: number
  height: number
}

/** A part of a picture in fractions of it; the whole picture is 0, 0, 1, 1. */
export interface PortraitCrop {
  x: number
  y: number
  w: number
  h: number
}

export const LIP_SYNC_VOWELS = ['a', 'i', 'u', 'e', 'o'] as const
export type LipSyncVowel = (typeof LIP_SYNC_VOWELS)[number]

export const LIP_SYNC_CONFIG_SHAPES = ['closed', 'open', ...LIP_SYNC_VOWELS] as const
export type LipSyncShape = (typeof LIP_SYNC_CONFIG_SHAPES)[number]

/** The attachment, animation or option that shows each mouth shape. */
export type LipSyncShapeNames = Partial<Record<LipSyncShape, string>>

export interface PortraitSequenceConfig {
  frames: string[]
  frameDurationsMs?: number[]
  fps: number
  loop: boolean
}

export const SPINE_PORTRAIT_RUNTIME_VERSIONS = ['3.8', '4.3'] as const
export type SpinePortraitRuntimeVersion = (typeof SPINE_PORTRAIT_RUNTIME_VERSIONS)[number]

export interface SpinePortraitTrack {
  animationName: string
  loop: boolean
  trackIndex: number
  /** Seconds to wait after each pass. */
  loopDelay: number
}

export type SpineMouthConfig =
  | { mode: 'slot'; slotName: string; attachments: LipSyncShapeNames }
  | { mode: 'animation'; animations: LipSyncShapeNames; openAnimationName?: string }

export type SpineLipSyncConfig = { enabled: false; mode?: undefined } | (SpineMouthConfig & { enabled?: undefined })

/** The names in a skeleton among which a mouth may be found. */
export interface SpineLipSyncCandidates {
  slots: { name: string; attachments: string[] }[]
  animations: string[]
}

export interface SpinePortraitConfig {
  runtimeVersion: SpinePortraitRuntimeVersion
  skeletonAssetPath: string
  atlasAssetPath: string
  /** Atlas page name to asset path. */
  textureAssetPaths: Record<string, string>
  /** Played on track 0; empty for none. */
  animationName: string
  skinName?: string
  loop: boolean
  /** Seconds. */
  defaultMixDuration?: number
  additionalTracks?: SpinePortraitTrack[]
  /** Absent lets the runtime look for the mouth itself. */
  lipSync?: SpineLipSyncConfig
}

export interface Live2DControls {
  /** Expression name to group name; the expressions of a group exclude each other. */
  expressionGroups: Record<string, string>
  expressionNames: string[]
  parameterValues: Record<string, number>
}

export interface Live2DMouthShape {
  /** 0..1 */
  open: number
  /** -1..1, where 0 is the parameter's default. */
  form?: number
}

export interface Live2DLipSyncConfig {
  enabled?: false
  openParameterIds?: string[]
  /** Empty means none; absent lets the runtime choose. */
  formParameterId?: string
  shapes?: Partial<Record<LipSyncVowel, Live2DMouthShape>>
}

export interface Live2DPortraitConfig {
  coreAssetPath: string
  modelAssetPath: string
  /** File name in the model settings to asset path. */
  fileAssetPaths: Record<string, string>
  motionName?: string
  expressionName?: string
  controls?: Live2DControls
  loop: boolean
  lipSync?: Live2DLipSyncConfig
}

export type PortraitMeshShape =
  | { type: 'circle' | 'ellipse'; detail: number }
  | { type: 'polygon'; sides: number; detail: number }
  | { type: 'custom'; points: PortraitPoint[]; detail: number }

export interface PortraitMeshFalloffDirection {
  /** Degrees, 0..360. */
  angle: number
  range: number
  /** Degrees to either side of `angle`. */
  spread: number
}

export interface PortraitMeshKeyframe {
  timeMs: number
  /** Of the way from this keyframe to the next. */
  easing: 'linear' | 'smooth'
  /** One offset for each point of the mesh's topology, in fractions of the picture. */
  points: PortraitPoint[]
}

export interface PortraitMeshLayer {
  version: 1
  enabled: boolean
  id?: string
  name?: string
  /** Pixel size of the warped picture. */
  width: number
  height: number
  columns: number
  rows: number
  /** In fractions of the picture. */
  rect: PortraitRect
  /** Absent means a grid of `columns` by `rows`. */
  shape?: PortraitMeshShape
  /** Radians. */
  rotation?: number
  /** Reach of the pull outside the mesh, as a fraction of the picture's short side. */
  falloff: number
  falloffDirections?: PortraitMeshFalloffDirection[]
  softness: number
  strength: number
  pinned: number[]
  durationMs: number
  loop: boolean
  keyframes: PortraitMeshKeyframe[]
  presetBaseline?: string
}

export interface PortraitMeshAnimation extends PortraitMeshLayer {
  additionalMeshes?: PortraitMeshLayer[]
}

/** One mesh with its offsets at a moment. */
export interface PortraitMeshSample {
  config: PortraitMeshLayer
  points: PortraitPoint[]
}

/** Layer id to option id; null hides the layer. */
export type DifferentialSelections = Record<string, string | null>

/** Slot key to variant key; null shows nothing, "__default__" asks for the pose's default. */
export type DifferentialAssemblySelections = Record<string, string | null>

/** Layer id to its rectangle on the canvas. */
export type DifferentialRectOverrides = Record<string, PortraitRect>

export interface DifferentialPortraitOption {
  id: string
  name?: string
  /** Matches options across poses; `name` stands in when it is empty. */
  variantKey?: string
  assetPath: string
  /** Absent means the whole canvas. */
  rect?: PortraitRect
  /** In texture pixels. */
  sourceRect?: PortraitRect
  opacity: number
  frames?: string[]
  frameDurationsMs?: number[]
  fps: number
  loop?: boolean
  meshAnimation?: PortraitMeshAnimation
}

export interface DifferentialVariableRule {
  variable: string
  /** "eq", "ne", "gt", "gte", "lt"; anything else is "less or equal". */
  operator?: string
  value?: unknown
  optionId: string | null
  scope?: string
}

interface DifferentialBlink {
  optionId: string
  intervalMs: number
  durationMs: number
}

export interface DifferentialMouth {
  optionId: string
  intervalMs: number
  /** Mouth shape to option id. */
  shapes?: LipSyncShapeNames
}

interface DifferentialLayerMotion {
  /** "sway" and "shake" move sideways, "breathe" up and down. */
  type?: string
  amplitude: number
  durationMs: number
}

export interface DifferentialPortraitLayer {
  id: string
  name?: string
  rect?: PortraitRect
  options: DifferentialPortraitOption[]
  defaultOptionId: string | null
  opacity: number
  variableRules?: DifferentialVariableRule[]
  blink?: DifferentialBlink
  mouth?: DifferentialMouth
  motion?: DifferentialLayerMotion
  /** Keeps its choice when the same portrait is shown again. */
  persistent?: boolean
  slotKey?: string
  slotKind?: string
  slotName?: string
  visible?: boolean
}

/** Portraits share their layers and poses with each other: copy before changing one. */
export interface DifferentialPortraitConfig {
  id: string
  name?: string
  width: number
  height: number
  /** Bottom first. */
  layers: DifferentialPortraitLayer[]
  selections: DifferentialSelections
  /** The choice before variable rules. */
  baseSelections?: DifferentialSelections
  /** Layers that neither carried-over choices nor variable rules may touch. */
  explicitLayerIds: string[]
  assembly?: DifferentialAssemblyPacket
  meshAnimation?: PortraitMeshAnimation
  partMeshAnimations?: Record<string, PortraitMeshAnimation>
  /** Null asks for the whole portrait, absent for the speaker portrait's ordinary crop. */
  dialoguePortraitCrop?: PortraitCrop | null
  dialoguePortraitCropSourcePoseId?: string
  feather?: number
}

export interface DifferentialAssemblyPatch {
  /** Null means no skin pose; absent keeps the prior one. */
  skinPoseId?: string | null
  poseId?: string
  selections: DifferentialAssemblySelections
}

/** What a chapter block asks of a character's assembly. */
export interface DifferentialCompilationPatch extends DifferentialAssemblyPatch {
  /** Keep the expression the character shows. */
  inheritExpression?: boolean
}

export interface DifferentialAssemblyState {
  poseId: string
  skinPoseId?: string
  selections: DifferentialAssemblySelections
  explicitSlots?: string[]
}

export interface CharacterAssemblyState {
  characterId: string
  state: DifferentialAssemblyState
}

/** Moves layers while its pose is shown and all its selections hold. */
export interface DifferentialAssemblyCorrection {
  id: string
  poseId: string
  selections: DifferentialAssemblySelections
  rectOverrides: DifferentialRectOverrides
}

/** All poses of a character, with the change that one block asks for. */
export interface DifferentialAssemblyPacket {
  version: 1
  characterId: string
  defaultPoseId: string
  poses: Record<string, DifferentialPortraitConfig>
  defaultSelections: DifferentialAssemblySelections
  poseDefaultSelections: Record<string, DifferentialAssemblySelections>
  patch: DifferentialAssemblyPatch
  /** When present, only these slots of the patch become explicit. */
  patchExplicitSlots?: string[]
  corrections: DifferentialAssemblyCorrection[]
  expressionRectOverrides: Record<string, DifferentialRectOverrides>
  state?: DifferentialAssemblyState
  /** Slots whose requested variant the pose does not offer. */
  missingSlots?: string[]
}

/** What a character or speaker shows: of the live kinds, differential wins over Spine, Spine over Live2D. */
export interface PortraitSources {
  /** The still image, or the cover of another kind. */
  uri?: string
  sequence?: PortraitSequenceConfig
  differential?: DifferentialPortraitConfig
  spine?: SpinePortraitConfig
  live2d?: Live2DPortraitConfig
}
