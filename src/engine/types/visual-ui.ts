import { SCENE_ANCHORS } from './scene'
import type { DialogueRevealEffect, DialogueRevealParameters } from './text-reveal'
import type { PersonalizationShellThemeId } from './theme'

export const VISUAL_UI_DOCUMENT_VERSION = 2

export const VISUAL_UI_ANCHORS = ['tl', 't', 'tr', 'l', 'c', 'r', 'bl', 'b', 'br'] as const

/** The canvas edges an element keeps its distance to when the screen is scaled. */
export type VisualUIAnchor = (typeof VISUAL_UI_ANCHORS)[number]

export const DIALOGUE_ANCHORS = SCENE_ANCHORS
export type DialogueAnchor = (typeof DIALOGUE_ANCHORS)[number]

export const VISUAL_UI_STYLE_PRESETS = ['light', 'dark', 'spring-book'] as const
export type VisualUIStylePreset = (typeof VISUAL_UI_STYLE_PRESETS)[number]

export const VISUAL_UI_STATE_TYPES = ['string', 'number', 'bool'] as const
export type VisualUIStateType = (typeof VISUAL_UI_STATE_TYPES)[number]
export type VisualUIStateValue = string | number | boolean

export interface VisualUIStateDefinition {
  id: string
  name: string
  type: VisualUIStateType
  initialValue: VisualUIStateValue
}

export const VISUAL_UI_CONDITION_OPERATORS = ['eq', 'neq', 'gt', 'gte', 'lt', 'lte', 'truthy', 'falsy'] as const
type VisualUIConditionOperator = (typeof VISUAL_UI_CONDITION_OPERATORS)[number]

/** "ui" is the document's own state, "game" the engine's variables. */
type VisualUIValueSource = 'ui' | 'game'

export interface VisualUIValueReference {
  source: VisualUIValueSource
  target: string
}

export interface VisualUICondition extends VisualUIValueReference {
  valueType: VisualUIStateType
  operator: VisualUIConditionOperator
  compareTo?: VisualUIValueReference
  value?: VisualUIStateValue
}

export interface VisualUIConditionGroup {
  logic: 'all' | 'any'
  conditions: VisualUICondition[]
}

/** An event's action as authored, unchecked. */
export interface VisualUIAction {
  readonly type?: unknown
  readonly source?: unknown
  readonly target?: unknown
  readonly valueType?: unknown
  readonly value?: unknown
  readonly amount?: unknown
  readonly values?: unknown
  readonly closeAfter?: unknown
  readonly url?: unknown
  readonly locale?: unknown
  readonly slot?: unknown
  readonly slotId?: unknown
  readonly confirmOverwrite?: unknown
  readonly paramsJson?: unknown
}

export const VISUAL_UI_ENTER_PRESETS = ['fade', 'rise', 'slide-left', 'scale'] as const
export type VisualUIEnterPreset = (typeof VISUAL_UI_ENTER_PRESETS)[number]

export const VISUAL_UI_EXIT_PRESETS = ['fade', 'sink', 'shrink', 'slide-left'] as const
export type VisualUIExitPreset = (typeof VISUAL_UI_EXIT_PRESETS)[number]

export const VISUAL_UI_PAGE_EASINGS = ['linear', 'ease-out-quad', 'ease-out-cubic', 'ease-out-expo'] as const
type VisualUIPageEasing = (typeof VISUAL_UI_PAGE_EASINGS)[number]

export const VISUAL_UI_ELEMENT_EASINGS = [
  ...VISUAL_UI_PAGE_EASINGS,
  'ease',
  'ease-in',
  'ease-out',
  'ease-in-out',
] as const
export type VisualUIElementEasing = (typeof VISUAL_UI_ELEMENT_EASINGS)[number]

export interface VisualUIMotionTiming {
  durationMs: number
  delayMs: number
}

export interface VisualUIAnimationPhase<Preset extends string = VisualUIEnterPreset | VisualUIExitPreset>
  extends VisualUIMotionTiming {
  preset: Preset
  distancePx?: number
  /** Extra delay for each index of a list. */
  indexDelayMs?: number
  fade?: boolean
  easing?: VisualUIElementEasing
}

export interface VisualUIAnimation {
  enter?: VisualUIAnimationPhase<VisualUIEnterPreset>
  exit?: VisualUIAnimationPhase<VisualUIExitPreset>
}

export interface VisualUIPageTransitionPhase extends VisualUIMotionTiming {
  preset: 'fade'
  motion?: 'zoom-blur'
  hiddenScale?: number
  hiddenBlur?: number
  easing?: VisualUIPageEasing
}

export interface VisualUIPageTransition {
  enter?: VisualUIPageTransitionPhase
  exit?: VisualUIPageTransitionPhase
}

export interface VisualUIContainer {
  /** A coordinate string such as "(100%, 100%)", as is `position`. */
  size?: string
  position?: string
  interactable?: boolean
  pointerEventsPassthrough?: boolean
}

export interface VisualUIDialogueBehavior {
  /** Milliseconds between two glyphs. */
  text_speed?: number
  char_fade_in_duration?: number
  wait_for_icon_delay?: number
  text_reveal_effect?: DialogueRevealEffect
  text_reveal_parameters?: Partial<DialogueRevealParameters>
}

/** Design pixels of the canvas, or of the parent for a child. */
export interface VisualUIRect {
  x: number
  y: number
  w: number
  h: number
}

/** Presentation fields as authored (fill, colours, font, `opacity` from 0 to 100, `customCss`…), unchecked. */
export type VisualUIStyle = Readonly<Record<string, unknown>>

/** The properties of an element's type as authored, unchecked. */
export type VisualUIProps = Readonly<Record<string, unknown>>

export interface VisualUIElement {
  id: string
  /** An unknown type is kept: the renderer decides what to draw. */
  type: string
  rect: VisualUIRect
  /** Absent means "c". */
  anchor?: VisualUIAnchor
  /** Every parsed element has one; for generated elements ask `visualUISelectorId`. */
  selectorId?: string
  name?: string
  /** The name under which a host patches the element and hears its clicks. */
  refId?: string
  style?: VisualUIStyle
  animation?: VisualUIAnimation
  props?: VisualUIProps
  /** Event name to action, as authored. */
  events?: Readonly<Record<string, unknown>>
  visibleIf?: VisualUIConditionGroup
  hidden?: boolean
  locked?: boolean
  tab?: { of: string; index: number }
  children?: VisualUIElement[]
}

/** One edit of the author's that survives a change of theme. */
export type VisualUIThemeOverride = { elementId: string; path: string[] } & ({ remove: true } | { value: unknown })

/** One screen. Parsed documents are shared: whoever changes one copies it. */
export interface VisualUIDocument {
  version: number
  canvas: { width: number; height: number }
  /** In paint order, the first at the back. */
  elements: VisualUIElement[]
  dialogueMotion?: { version: 1; enabled: boolean }
  state?: VisualUIStateDefinition[]
  dialogueBehavior?: VisualUIDialogueBehavior
  toolbarFollowDialogue?: boolean
  hiddenInStudio?: true
  container?: VisualUIContainer | null
  transition?: VisualUIPageTransition
  name?: string
  themePreset?: PersonalizationShellThemeId
  themeOverrides?: VisualUIThemeOverride[]
  /**
   * The elements before any theme was applied, and for a page that no default page resembles, what they were before its
   * author edited them in a theme.
   */
  themeRecipeBase?: { elements: VisualUIElement[]; unedited?: VisualUIElement[] }
  stylePreset?: VisualUIStylePreset
  stylePresetEffects?: { suppressShadows: boolean }
  /** The elements before the style preset was applied. */
  stylePresetBase?: { elements: VisualUIElement[] }
}
