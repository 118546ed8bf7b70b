import type { Point } from '../base/coordinates'
import type { SubSystem } from './engine'
import type { ExtensionMethodCall } from './extension'
import type { SceneSeekParticipant } from './seek'
import type { StageSprite } from './sprite'

/** The scene that a record without an id addresses. */
export const QEV_DEFAULT_SCENE_ID = 'qev_scene_main'

export const ADVANCED_SCENE_TRANSITION_MODES = [
  'wipe',
  'slide',
  'blinds',
  'rotate',
  'iris',
  'checkerboard',
  'pixel-dissolve',
  'random-dissolve',
  'rule',
  'radial-wipe',
  'barn-door',
  'diagonal-wipe',
  'zoom-fade',
  'blur-dissolve',
  'mosaic',
  'glitch',
  'page-turn',
  'fade-to-white',
] as const
export type AdvancedSceneTransitionMode = (typeof ADVANCED_SCENE_TRANSITION_MODES)[number]

export const SCENE_TRANSITION_MODES = [
  'cover',
  'crossfade',
  'cut',
  'fade-to-black',
  ...ADVANCED_SCENE_TRANSITION_MODES,
] as const
export type SceneTransitionMode = (typeof SCENE_TRANSITION_MODES)[number]

export const SCENE_TRANSITION_DIRECTIONS = [
  'left-to-right',
  'right-to-left',
  'top-to-bottom',
  'bottom-to-top',
  'horizontal',
  'vertical',
  'clockwise',
  'counterclockwise',
  'top-left-to-bottom-right',
  'top-right-to-bottom-left',
  'bottom-left-to-top-right',
  'bottom-right-to-top-left',
] as const
export type SceneTransitionDirection = (typeof SCENE_TRANSITION_DIRECTIONS)[number]

export const SCENE_DISPLAY_TYPES = ['cover', 'contain', 'by_width', 'by_height', 'stretch', 'center'] as const
export type SceneDisplayType = (typeof SCENE_DISPLAY_TYPES)[number]

export const SCENE_ANCHORS = [
  'top-left',
  'top-center',
  'top-right',
  'center-left',
  'center',
  'center-right',
  'bottom-left',
  'bottom-center',
  'bottom-right',
] as const
export type SceneAnchor = (typeof SCENE_ANCHORS)[number]

/** As authored; each mode reads its own few and fills in the rest. */
export interface SceneTransitionOptions {
  direction?: SceneTransitionDirection
  strips?: number
  rule_uri?: string
  center_x?: number
  center_y?: number
  edge_softness?: number
  zoom_scale?: number
  blur_strength?: number
  mosaic_size?: number
  glitch_strength?: number
  glitch_color_shift?: number
  glitch_scanlines?: number
  page_perspective?: number
  page_shadow?: number
}

export interface SceneLightingConfig {
  enabled: boolean
  ambient: number
  intensity: number
  /** "#rrggbb". */
  color: string
  /** x and y as fractions of the screen, then the height above it. */
  position: readonly [number, number, number]
}

export interface SceneMouseParallax {
  /** How far layers at distance 1 move with the pointer at an edge, in percent of the stage. */
  amplitudePercent: number
  /** Keeps the edges of moved layers off screen. */
  scale: number
  edgeEasePercent?: number
  /** Default true. */
  returnToCenterOnLeave?: boolean
}

export interface SceneLayerData {
  /** Unique within the scene; generated when missing. */
  id?: string
  /** The image, or a particle layer's texture. */
  uri: string
  /** Depth for camera and parallax; default 1. */
  distance?: number
  kind?: 'particle'
  particle?: { preset: string; optionsJson: string }
  /** Percent of the stage: "(10%, -5%)". */
  offset?: string
  normal_uri?: string
  depth_uri?: string
  normal_strength?: number
  depth_strength?: number
  invert_depth?: boolean
  flip_normal_y?: boolean
}

export interface SceneData {
  /** Empty or missing: the main scene. */
  sceneId?: string
  /** Bottom first. A single record is the legacy form and counts as a list of one. */
  layers: SceneLayerData[] | SceneLayerData
  lighting?: SceneLightingConfig
  /** Default true; false makes the change a cut. */
  animated?: boolean
  transition_mode?: SceneTransitionMode
  transition_duration?: number
  transition_options?: SceneTransitionOptions
  wait_for_complete?: boolean
  reset_camera?: boolean
  mouse_parallax?: SceneMouseParallax
  /** Default "stretch". */
  display_type?: SceneDisplayType
  position?: string
  anchor?: Point | 'center'
  /** Replaces the display type. */
  size?: string
  /** Called by the operation once the scene is shown; the gallery unlocks its pictures this way. */
  on_display_method?: ExtensionMethodCall
}

export interface SceneMutationOptions {
  /** Replay passes true: inside a seek the change is only noted, and drawn when the seek ends. */
  deferMaterialization?: boolean
  /** The scene only stands in for a later one without a picture, and the story goes on as if it did not. */
  isSubstitute?: boolean
}

export interface SceneSystemApi extends SubSystem, SceneSeekParticipant {
  /** Shows a scene beside those already standing. */
  addScene(scene: SceneData, options?: SceneMutationOptions): Promise<void>
  /** Shows a scene and removes every other. */
  changeScene(scene: SceneData, options?: SceneMutationOptions): Promise<void>
  destroyScene(scene: { sceneId?: string }, animated?: boolean, options?: SceneMutationOptions): Promise<void>
  destroyAllScenes(options?: SceneMutationOptions): Promise<void>
  getScene(sceneId: string): SceneData | undefined
  getSceneList(): ReadonlyMap<string, SceneData>
  getSpritesListForScene(sceneId: string): StageSprite[]
  hasPendingSceneOperations(): boolean
  /** Settles once the scenes that were asked for have their layers on stage; undefined when none is on its way. */
  waitForSceneLayers(): Promise<unknown> | undefined
  /** Finishes running transitions, outside seeks. */
  settleSceneTransitions(signal?: AbortSignal): Promise<void>
  isSeekSceneTransactionActive(): boolean
  /** The scene that the story has asked for last, in a seek and outside, whether or not it has a picture. */
  getStorySceneId(): string | undefined
}
