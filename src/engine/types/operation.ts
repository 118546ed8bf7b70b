import type { CameraPatch } from './camera'
import type { DialogueSpeakerPortrait } from './dialogue'
import type { QEVEngine } from './engine'
import type { LocalizationRef } from './localization'
import type { HistoryPlace } from './play-records'
import type { Live2DPortraitConfig, SpinePortraitConfig } from './portrait'
import type { SoundUsage } from './sound'

export const OPType = {
  OP_Dialogue: 'OP_Dialogue',
  OP_DestroyDialogue: 'OP_DestroyDialogue',
  OP_ToggleDialogueVisibility: 'OP_ToggleDialogueVisibility',
  OP_ShowCharacter: 'OP_ShowCharacter',
  OP_UpdateCharacter: 'OP_UpdateCharacter',
  OP_DestroyCharacter: 'OP_DestroyCharacter',
  OP_SetCharacterVisibility: 'OP_SetCharacterVisibility',
  OP_SetCharacterStyle: 'OP_SetCharacterStyle',
  OP_SetCharacterFocus: 'OP_SetCharacterFocus',
  OP_AnimateSprite: 'OP_AnimateSprite',
  OP_StageAnimation: 'OP_StageAnimation',
  OP_PerformanceSegment: 'OP_PerformanceSegment',
  OP_ChangeScene: 'OP_ChangeScene',
  OP_DestroyScene: 'OP_DestroyScene',
  OP_DestroyAllScene: 'OP_DestroyAllScene',
  OP_AddScene: 'OP_AddScene',
  OP_AddHTMLWidget: 'OP_AddHTMLWidget',
  OP_HideScene: 'OP_HideScene',
  OP_ShowParagraph: 'OP_ShowParagraph',
  OP_HideParagraph: 'OP_HideParagraph',
  OP_AdvanceParagraph: 'OP_AdvanceParagraph',
  OP_AddFilter: 'OP_AddFilter',
  OP_RemoveFilter: 'OP_RemoveFilter',
  OP_AnimateFilter: 'OP_AnimateFilter',
  OP_RemoveAnimation: 'OP_RemoveAnimation',
  OP_Curtain: 'OP_Curtain',
  OP_PanCameraAnimation: 'OP_PanCameraAnimation',
  OP_Camera: 'OP_Camera',
  OP_ResetCamera: 'OP_ResetCamera',
  OP_ShakeCamera: 'OP_ShakeCamera',
  OP_SetStageBreath: 'OP_SetStageBreath',
  OP_RealCamera: 'OP_RealCamera',
  OP_AddVideo: 'OP_AddVideo',
  OP_RemoveVideo: 'OP_RemoveVideo',
  OP_ShowStageMask: 'OP_ShowStageMask',
  OP_HideStageMask: 'OP_HideStageMask',
  OP_ShowParticles: 'OP_ShowParticles',
  OP_DestroyParticles: 'OP_DestroyParticles',
  OP_PlaySound: 'OP_PlaySound',
  OP_PauseSound: 'OP_PauseSound',
  OP_StopSound: 'OP_StopSound',
  OP_AdjustVolume: 'OP_AdjustVolume',
  OP_SetValue: 'OP_SetValue',
  OP_AddGallery: 'OP_AddGallery',
  OP_UnlockSteamAchievement: 'OP_UnlockSteamAchievement',
  OP_SteamAction: 'OP_SteamAction',
  OP_LoadingStrategy: 'OP_LoadingStrategy',
  OP_Wait: 'OP_Wait',
  OP_Choices: 'OP_Choices',
  OP_InputBox: 'OP_InputBox',
  OP_SystemMessage: 'OP_SystemMessage',
  OP_If: 'OP_If',
  OP_Block: 'OP_Block',
  OP_Jump: 'OP_Jump',
  OP_Branch: 'OP_Branch',
  OP_EndChapter: 'OP_EndChapter',
  OP_Schedule: 'OP_Schedule',
  OP_ReturnToEntry: 'OP_ReturnToEntry',
  OP_EnterAutoPlay: 'OP_EnterAutoPlay',
  OP_ExitAutoPlay: 'OP_ExitAutoPlay',
  OP_PerformanceEndWait: 'OP_PerformanceEndWait',
  OP_StopBackgroundPerformance: 'OP_StopBackgroundPerformance',
  OP_ShowUI: 'OP_ShowUI',
  OP_HideUI: 'OP_HideUI',
  OP_OpenExternalUrl: 'OP_OpenExternalUrl',
  OP_Custom: 'OP_Custom',
  OP_ExecuteClosure: 'OP_ExecuteClosure',
  OP_SysAlert: 'OP_SysAlert',
  OP_ShowFloatingText: 'OP_ShowFloatingText',
  OP_HideFloatingText: 'OP_HideFloatingText',
  OP_HideAllFloatingText: 'OP_HideAllFloatingText',
} as const
export type OPType = (typeof OPType)[keyof typeof OPType]

/** The two style switches carry ids of their own, outside the enumeration. */
export type OPTypeId = OPType | 'OP_SwitchDialogueStyle' | 'OP_SwitchParagraphStyle'

/** A node's parameters; each node class defines the shape. */
export type OPNodeData = object

/** A marker a node may complete with. The runtime ignores it. */
export type OPResult = Record<string, never>
export const OPResult = { Ok: (): OPResult => ({}) } as const

/** An operation that is done at once may return nothing: a long replay awaits only promises. */
// biome-ignore lint/suspicious/noConfusingVoidType: `undefined` would not admit methods that return nothing
export type OPCompletion = Promise<unknown> | void

export type PreloadResource =
  | { kind: 'texture'; uri: string }
  | { kind: 'audio'; uri: string; usage?: SoundUsage }
  | { kind: 'visual-ui'; binding: string }
  | { kind: 'spine'; config: SpinePortraitConfig }
  | { kind: 'live2d'; config: Live2DPortraitConfig }
  | { kind: 'dialogue-portrait'; portrait: DialogueSpeakerPortrait }

/** The authored block an operation was compiled from. */
export interface OpBlockSource {
  fragmentId?: string
  blockId?: string
  /** For a page, the block of each paragraph. `blockId` is the first of them. */
  paragraphBlockIds?: readonly (string | undefined)[]
  /** For the call of a whole chapter: the start chapter that makes it, and the one that it calls. */
  chapterCall?: readonly [startChapterId: string, chapterId: string]
}

/**
 * One step of a compiled chapter. The same instance is run again by every seek, and its predicates
 * are asked while other nodes run, so they must change nothing.
 */
export interface OPNode<Data extends OPNodeData = OPNodeData> {
  readonly type: OPTypeId
  /** Later passes write into it or replace it whole: read it when running, never in the constructor. */
  data: Data
  readonly uuid: string
  /** A short hash of type and data. */
  readonly signature: string
  /** Set by the compiler; ties saved cursors and play statistics to authored blocks. */
  blockSource?: OpBlockSource
  /** It only sets again what another list may have changed. Released games have no such operation: see `numbered`. */
  isRestated?: boolean
  /** A finer name than the type id, for the replay report. */
  readonly opType?: string

  getType(): OPTypeId
  getData(): Data

  /** The live form: may animate and wait for the player. */
  run(engine: QEVEngine): OPCompletion
  /** The replay form: reaches the end state at once. */
  runImmediately(engine: QEVEngine): OPCompletion
  /** The skip-mode form. */
  skip(engine: QEVEngine): OPCompletion

  isSkippable(engine: QEVEngine): boolean
  shouldBreakSkipMode(engine: QEVEngine): boolean
  shouldBreakAutoMode(engine: QEVEngine): boolean
  /** While true for the running node, a seek is refused and the caller has to reload. */
  blocksIncrementalSeek(engine: QEVEngine): boolean
  /**
   * Whether the node calls fragments, and does so again when a save is loaded: only so can a load get back inside them.
   * While any other node runs, a fragment is called from outside, and the node waits for it.
   */
  callsFragments(): boolean
  /** True when replaying this node needs the scenes that the seek has only recorded so far. */
  requiresSceneMaterialization(engine: QEVEngine): boolean
  requiresCharacterMaterialization(engine: QEVEngine): boolean

  getPreloadResources(engine: QEVEngine): PreloadResource[]
  getPreloadURIs(): string[]
  /** The camera values that the node will set, so that their lens effects can be made ready. */
  getCameraValues(): CameraPatch[]
}

/** A node that shows text and is therefore known to the read-content records. */
export interface ContentNode extends OPNode {
  setContentNodeId(id: string): void
  /** What the node tells goes to where the history ends now, until the place is released. */
  keepHistoryPlace(engine: QEVEngine): HistoryPlace
}

/** With the numbers by which released games know the nodes of a list, in saves and read marks. */
export function numbered(nodes: readonly OPNode[]): [number: number, node: OPNode][] {
  let next = 0
  return nodes.map((node) => [node?.isRestated === true ? next : next++, node])
}

export function isContentNode(node: OPNode): node is ContentNode {
  return 'setContentNodeId' in node
}

export interface DialogueRestoreAnchor {
  speaker: string
  text: string
}

/** A resolved line of plain narration. Only the dialogue node that made it looks inside. */
export type NarrationSnapshot = object

export interface DialogueNode extends ContentNode {
  /** Replays the line and leaves it on screen. */
  runImmediatelyAsLastDialogue(engine: QEVEngine): OPCompletion
  /** A copy of the line as it last ran, or null when it was more than plain narration. */
  getLastReplaySafeNarrationData(): NarrationSnapshot | null
  runAfterReplaySafeRewind(engine: QEVEngine, snapshot: NarrationSnapshot): OPCompletion
  getArchiveRestoreDialogueAnchor(engine: QEVEngine): DialogueRestoreAnchor | null
}

export function isDialogueNode(node: OPNode | undefined): node is DialogueNode {
  return node?.type === OPType.OP_Dialogue && 'runImmediatelyAsLastDialogue' in node
}

/** The arm a control node has picked; the runtime plays it as a nested frame. */
export interface OPNodeStack {
  id: string
  type: 'branch' | 'normal'
  nodes: OPNode[]
  cursorIndex: number
  /** Index in the full option list, hidden options included. */
  branchChoiceIndex?: number
  ifConditionResult?: boolean
}

export type ControlOutcome = OPNodeStack | null | undefined

export interface BranchChoice {
  text: string
  localization?: LocalizationRef
  nodes: OPNode[]
  /** Absent means always visible. */
  isVisible?: (engine: QEVEngine) => boolean
  /** Taken by a replay that has no remembered decision. */
  isDefault?: boolean
}

export interface OPBranchData {
  id: string
  choices: BranchChoice[]
  isItemValid?: (id: string, choice: BranchChoice, visiblePosition: number) => boolean
  onChoiceSelected?: (id: string, choice: BranchChoice, optionIndex: number) => void
  /** Internal choices are not counted by play statistics. */
  internal?: boolean
}

export type ConditionRunMode = 'run' | 'runImmediately'
export type ConditionClosure = (engine: QEVEngine, mode: ConditionRunMode) => boolean | Promise<boolean>

export interface OPIfData {
  id: string
  condition: ConditionClosure
  conditionVariableKeys?: string[]
  /** The condition calls an extension method, so a remembered result may be out of date. */
  conditionRequiresLiveEvaluation?: boolean
  trueStatment?: OPNode[]
  falseStatment?: OPNode[]
}

export interface OPRunStackData {
  id: string
  nodes: OPNode[]
}

export type ControlNodeKind = 'branch' | 'if' | 'run-stack'

interface ControlNodeOf<Kind extends ControlNodeKind, Data extends OPNodeData> extends OPNode<Data> {
  readonly controlKind: Kind
  run(engine: QEVEngine): Promise<ControlOutcome>
  runImmediately(engine: QEVEngine): Promise<ControlOutcome>
}

export interface BranchNode extends ControlNodeOf<'branch', OPBranchData> {
  runImmediatelyForArchivedFrame(engine: QEVEngine, savedIndex: number | undefined): Promise<ControlOutcome>
}

export interface IfNode extends ControlNodeOf<'if', OPIfData> {
  runImmediatelyForArchivedFrame(engine: QEVEngine, savedResult: boolean | undefined): Promise<ControlOutcome>
}

export type RunStackNode = ControlNodeOf<'run-stack', OPRunStackData>

export type ControlNode = BranchNode | IfNode | RunStackNode

export function isControlNode(node: OPNode | undefined): node is ControlNode {
  return node !== undefined && 'controlKind' in node
}

export function isBranchNode(node: OPNode | undefined): node is BranchNode {
  return isControlNode(node) && node.controlKind === 'branch'
}

/** The answer of a decision provider that wants a replay to stop and let the player choose. */
export const DECISION_WAIT = 'wait'

/** Lets a host that drives playback decide the choices a replay finds undecided. */
export type DecisionProvider = (branchId: string, optionTexts: string[]) => number | typeof DECISION_WAIT | undefined

export interface PerformanceSegmentCue {
  sourceBlockId: string
  /** Milliseconds on the segment's timeline. */
  start: number
  end: number
  /** The authoring lane; carried, never read while playing. */
  lane?: unknown
  kind: 'dialogue' | 'paragraph' | 'other'
  /** What the cue claims on stage; cues with a common key run in order. */
  objectKeys: string[]
  /** Indices into the segment's nodes, the second one excluded. */
  bodyRange: [from: number, to: number]
  wrapUpRange?: [from: number, to: number]
  paragraph?: { groupId: string; index: number; last: boolean }
  /** What a tag in a line does to the camera, which begins when the text reaches the tag. */
  cameraTag?: PerformanceCameraTag
}

export interface PerformanceCameraTag {
  key: string
  /** Index of the line among the segment's nodes. */
  line: number
  /** How long the text stands still at the tag. */
  holdMs: number
}

export interface PerformanceSegmentData {
  id: string
  name?: string
  duration: number
  nodes: OPNode[]
  /** Sorted by start time, ties in block order. */
  cues: PerformanceSegmentCue[]
  forceWatch: boolean
  backgroundLoop?: boolean
  /** A one-shot preview request of the authoring studio. */
  previewMode?: string
  previewSeekTime?: number
}

/** What a segment leaves on screen: a line, a paragraph, closed text, or the text as it found it. */
export type PerformanceTextState = 'dialogue' | 'paragraph' | 'closed' | 'none'

export interface PerformanceSegmentNode extends OPNode<PerformanceSegmentData> {
  readonly isPerformanceSegment: true
  setContentNodeId(id: string): void
  endTextState(): PerformanceTextState
  runImmediatelyAsLastDialogue(engine: QEVEngine): OPCompletion
}

export function isPerformanceSegmentNode(node: OPNode | undefined): node is PerformanceSegmentNode {
  return node !== undefined && 'isPerformanceSegment' in node && node.isPerformanceSegment === true
}
