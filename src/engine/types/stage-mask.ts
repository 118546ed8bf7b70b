import type { SubSystem } from './engine'

export const STAGE_MASK_PLANES = ['behind-scene', 'bottom', 'top', 'topmost'] as const
export type StageMaskPlane = (typeof STAGE_MASK_PLANES)[number]

export const STAGE_MASK_BLEND_MODES = [
  'normal',
  'multiply',
  'screen',
  'overlay',
  'darken',
  'lighten',
  'color-dodge',
  'color-burn',
  'hard-light',
  'soft-light',
  'difference',
  'exclusion',
  'hue',
  'saturation',
  'color',
  'luminosity',
] as const
type StageMaskBlendMode = (typeof STAGE_MASK_BLEND_MODES)[number]

export type StageMaskTarget =
  | { kind: 'scene'; sceneId: string }
  | { kind: 'sceneLayer'; sceneId: string; layerId: string }
  | { kind: 'character'; characterId: string }

export interface StageMaskEffects {
  blur: { enabled: boolean; amount: number }
  vignette: { enabled: boolean; amount: number; size: number }
  noise: { enabled: boolean; amount: number; size: number }
  color: { enabled: boolean; hue: number; saturation: number; brightness: number }
}

export interface StageMaskDefinition {
  /** Showing a mask whose id is already shown updates that mask. */
  id: string
  /** An overlay draws a filled layer; a clip cuts stage content to the shape. */
  mode: 'overlay' | 'clip'
  /** Where an overlay is drawn. */
  plane: StageMaskPlane
  /** What a clip cuts; "selected" cuts `targets`. */
  scope: 'stage' | 'scene' | 'characters' | 'particles' | 'selected'
  targets: StageMaskTarget[]
  shape: 'rect' | 'rounded-rect' | 'ellipse' | 'image'
  image?: string
  imageChannel: 'alpha' | 'luma'
  imageFit: 'stretch' | 'cover' | 'contain'
  /** Centre and size are percent of the stage. */
  centerX: number
  centerY: number
  width: number
  height: number
  /** Degrees. */
  rotation: number
  /** Of the corners, in design pixels. */
  radius: number
  /** The side of the outline on which the stage stays visible. */
  visibility: 'inside' | 'outside'
  coordinateSpace: 'screen'
  /** Design pixels. */
  feather: number
  opacity: number
  /** This and everything below it matters to overlays only. */
  color: string
  fillMode: 'solid' | 'gradient' | 'texture'
  gradientStart: string
  gradientEnd: string
  /** A number is degrees. */
  gradientDirection: 'top-bottom' | 'left-right' | 'diag-down' | 'diag-up' | number
  texture?: string
  textureFit: 'cover' | 'contain' | 'tile'
  textureBlend: StageMaskBlendMode
  /** Percent. */
  textureScale: number
  textureOpacity: number
  effects: StageMaskEffects
}

export interface StageMaskRenderDefinition extends StageMaskDefinition {
  /** Present while an overlay fades. */
  transitionOpacity?: number
}

export interface StageMaskSystemApi extends SubSystem {
  /** Resolves when the mask is in place or its fade was cut short; a broken image does not reject. */
  showMask(definition: Partial<StageMaskDefinition>, duration?: number): Promise<void>
  /** Without an id, hides every mask. */
  hideMask(id?: string, duration?: number): Promise<void>
  clear(): void
  /** Attaches the clip masks to the stage objects that stand now. */
  refresh(): void
  getOverlayMasks(plane: StageMaskPlane): readonly StageMaskRenderDefinition[]
  /** The same list until it changes. Bound, like `subscribeOverlay`, to serve as an outside store. */
  readonly getOverlaySnapshot: () => readonly StageMaskRenderDefinition[]
  readonly subscribeOverlay: (listener: () => void) => () => void
  resolveAssetURL(path: string): string
}
