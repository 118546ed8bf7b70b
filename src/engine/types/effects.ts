import type { Texture } from 'pixi.js'
import type { CSSProperties } from 'react'
import type { SubSystem } from './engine'
import type { EffectScenePlacement, QEVEffect, RenderLayerApi } from './render'
import type { EffectSeekParticipant } from './seek'
import type { StageSprite } from './sprite'

export type ParticlePresetKey =
  | 'LIGHT_SNOW'
  | 'MODERATE_SNOW'
  | 'HEAVY_SNOW'
  | 'LIGHT_RAIN'
  | 'MODERATE_RAIN'
  | 'HEAVY_RAIN'
  | 'FIREFLY'
  | 'FALLEN_LEAVES'

/** The keys are those of authored override texts, `randon_mass_max` included. Times count steps of 1/60 s. */
export interface ParticleEffectOptions {
  count: number
  depth_min: number
  depth_max: number
  mass: number
  random_mass_possibility: number
  random_mass_min: number
  randon_mass_max: number
  random_scale_possibility: number
  random_scale_min: number
  random_scale_max: number
  gravity: { x: number; y: number; z: number }
  wind: {
    force_x: number
    force_y: number
    force_z: number
    random_wind_interval: number
    random_wind_duration: number
    random_wind_force_x_min: number
    random_wind_force_x_max: number
    smooth_wind_factor: number
  }
  randomVelocity: {
    factor_x: number
    factor_y: number
    factor_z: number
    factor_rotation_x: number
    factor_rotation_y: number
    factor_rotation_z: number
  }
  airResistance: number
  randomWalkProbability: number
  randomWalkSteps: { step_x: number; step_y: number; step_z: number }
  orientation_degrees?: number
  scale_mode?: 'fixed' | 'random' | 'preset'
  scale_percent?: number
  scale_min_percent?: number
  scale_max_percent?: number
  camera_follow?: true
  camera_interleave?: true
  camera_depth_percent?: number
}

export interface ParticleCreationOptions {
  /** Adds the particles in batches over several frames. */
  deferPopulation?: boolean
  populationBatchSize?: number
  /** Adds no controls to the debug panel. */
  skipDebugger?: boolean
}

/** A scene layer whose picture is a field of particles. */
export interface SceneParticleLayer {
  sprite: StageSprite
  texture: Texture
  particle?: { preset: string; optionsJson: string }
}

export const VIDEO_LAYERS = ['background', 'foreground', 'overlay'] as const
export type VideoLayer = (typeof VIDEO_LAYERS)[number]

export interface MixVideoOptions {
  loop?: boolean
  muted?: boolean
  alpha?: number
  waitForFinished?: boolean
  waitForPresentedFrame?: boolean
  /** "mixed" (the default) blends with the stage, "normal" covers it. */
  mode?: 'mixed' | 'normal'
  fadeInDuration?: number
  layer?: VideoLayer
  cameraBound?: boolean
  signal?: AbortSignal
}

export interface VideoCameraTransform {
  x: number
  y: number
  scale: number
}

/** Particle effects and videos share one space of ids. Each `recordSeek…` returns false outside a transaction. */
export interface EffectSystemApi extends SubSystem, EffectSeekParticipant {
  /** Resolves to undefined when a newer request for the id came while the texture loaded. Rejects without a texture. */
  createParticleEffect(
    id: string,
    textureUri: string,
    options: ParticleEffectOptions,
    fadeInMs?: number,
    creation?: ParticleCreationOptions,
    placement?: EffectScenePlacement,
  ): Promise<QEVEffect | undefined>
  destroyEffect(id: string, fadeOutMs?: number): Promise<void>
  destroyAllParticleEffects(fadeOutMs?: number): Promise<void>
  /** Fetches the particle code, without which `attachSceneParticleDisplay` leaves the sprite empty. Never rejects. */
  prepareSceneParticles(): Promise<void>
  attachSceneParticleDisplay(layer: SceneParticleLayer): void

  createMixVideoEffect(id: string, uri: string, options: MixVideoOptions): Promise<void>
  /** For a video that a replay or a skip leaves out: ends the video that it would have replaced, and no particle effect. */
  passOverMixVideo(id: string): void
  destroyAllMixVideoEffects(fadeOutMs?: number): Promise<void>
  pauseMixVideoEffect(id: string): boolean
  resumeMixVideoEffect(id: string, options?: { correctToPerformanceClock?: boolean }): Promise<boolean>
  setVideoCameraTransform(transform: VideoCameraTransform): void
  /** The active element is that of the video shown last. Returns the listener's remover. */
  onActiveVideoElementChanged(listener: (element: HTMLVideoElement | undefined) => void): () => void

  recordSeekParticleShow(
    id: string,
    textureUri: string,
    options: ParticleEffectOptions,
    placement?: EffectScenePlacement,
  ): boolean
  /** Without an id: all of them. */
  recordSeekParticleDestroy(id?: string): boolean

  recordSeekVideoShow(id: string, uri: string, options: MixVideoOptions): boolean
  /** Without an id, or with "all": all of them. */
  recordSeekVideoDestroy(id?: string): boolean
}

export const CurtainMode = {
  FullScreen: 'full-screen',
  Letterbox: 'letterbox',
  Pillarbox: 'pillarbox',
  Windowbox: 'windowbox',
} as const
export type CurtainMode = (typeof CurtainMode)[keyof typeof CurtainMode]

/** A CSS colour, or 0xRRGGBB. */
export type CurtainColor = string | number
export type CurtainEdge = 'top' | 'bottom' | 'left' | 'right'

export interface CurtainOptions {
  color?: CurtainColor
  duration?: number
  mode?: CurtainMode
  /** Depth of the bands in design pixels. */
  curtain_size?: number
}

export interface CurtainSystemApi extends SubSystem {
  /** Draws the curtain over the stage: what an author calls to close it. */
  start(options: CurtainOptions): Promise<void>
  /** Lifts the curtain of that mode: what an author calls to open it. */
  close(options: Pick<CurtainOptions, 'duration' | 'mode'>): Promise<void>
}

export interface CurtainInspectionSnapshot {
  mode: CurtainMode
  /** As CSS. */
  color: string
  fullOpacity: number
  /** The share of the screen that each band covers. */
  edges: Record<CurtainEdge, number>
  /** The share of the screen that is hidden. */
  coverage: number
  opened: boolean
}

export interface CurtainLayerApi extends RenderLayerApi {
  /**
   * Starting bands removes a full-screen cover at once. A duration of 0 cuts and waits for the picture; without one
   * nothing is waited for. Rejects with the layer's fault, as `closeCurtain` does.
   */
  startCurtain(color: CurtainColor, duration: number | undefined, mode: CurtainMode, size?: number): Promise<void>
  /** Leaves the parts of other modes where they are. */
  closeCurtain(duration: number, mode: CurtainMode): Promise<void>
  /** From here on the full-screen curtain is this page element, which takes over the present opacity. */
  attachFullScreenCompositor(element: HTMLElement): void
  detachFullScreenCompositor(element: HTMLElement): void
  getCurtainColor(): CurtainColor
  getCurtainMode(): CurtainMode
  getInspectionSnapshot(): CurtainInspectionSnapshot
}

export type FloatingTextEffect = 'fade' | 'slide' | 'scale' | 'blur'

export interface FloatingTextAnimation {
  /** Of the staying phase; negative means infinite. */
  duration?: number
  infinite?: boolean
  in?: FloatingTextEffect[]
  inDuration?: number
  out?: FloatingTextEffect[]
  outDuration?: number
  slideFrom?: 'top' | 'bottom' | 'left' | 'right'
  slideDistance?: number
  scaleFrom?: number
  scaleTo?: number
  blurRadius?: number
}

export interface FloatingTextStyle {
  fontFamily?: string
  fontSize?: number
  color?: string
  fontWeight?: string | number
  fontStyle?: string
  textAlign?: CSSProperties['textAlign']
  lineHeight?: number | string
  letterSpacing?: number
  textShadow?: string
}

export interface FloatingTextRequest {
  /** A shown text with this id vanishes without its exit. */
  id: string
  /** Dialogue markup. */
  text: string
  position: string
  anchor: string
  size?: string
  style?: FloatingTextStyle
  animation: Required<FloatingTextAnimation>
  blocking: boolean
  /** Closes the text. */
  signal: AbortSignal
  /** The text has stood in full before the player. Called at most once. */
  onTextComplete(): void
}

export interface FloatingTextsApi {
  /** Resolves when the text is on screen, or for a blocking one when it has gone. */
  show(request: FloatingTextRequest): Promise<void>
  /** Plays the exit of that text; without an id, of all. */
  requestExit(id?: string): void
  /** Removes that text at once; without an id, all. */
  close(id?: string): void
}
