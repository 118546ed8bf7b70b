import type { Point } from '../base/coordinates'
import type { AuthorAudioBaseGains } from './sound'

export interface GameCursorSize {
  width: number
  height: number
}

export interface GameCursorSettings {
  mode: 'system' | 'hidden' | 'css' | 'custom'
  image: string
  imagePixelRatio: number
  imageSize: GameCursorSize
  hotspot: Point
  fallback: 'auto' | 'default' | 'pointer'
  css: string
  cssImagePixelRatio: number
  cssImageSize: GameCursorSize
}

export const RENDER_SCALE_OPTIONS = [1, 1.5, 2, 3] as const
export const FRAME_RATE_OPTIONS = [30, 60, 120, 144, 165, 240] as const
export const EFFECT_QUALITY_OPTIONS = ['low', 'medium', 'high'] as const
export type EffectQuality = (typeof EFFECT_QUALITY_OPTIONS)[number]

export interface GraphicsRenderingSettings {
  mode: 'fixed' | 'auto'
  fixedScale: (typeof RENDER_SCALE_OPTIONS)[number]
  autoMaxScale: (typeof RENDER_SCALE_OPTIONS)[number]
  antialias: boolean
  imageSampling: 'sharp' | 'smooth' | 'pixel' | 'auto'
  frameRate: (typeof FRAME_RATE_OPTIONS)[number]
  effectQuality: EffectQuality
}

/** A downscaled copy of a picture, for devices whose texture limit the original exceeds. */
export interface TextureVariantEntry {
  sourceUrl: string
  variantUrl: string
  originalWidth: number
  originalHeight: number
  physicalWidth: number
  physicalHeight: number
  sourceBytes: number
  variantBytes: number
}

export interface TextureVariantManifest {
  version: 1
  maxTextureSize: number
  variants: Record<string, TextureVariantEntry>
}

export interface GalleryThumbnails {
  version: 1
  /** Normalised asset path to the path or absolute address of its thumbnail. */
  variants: Record<string, string>
}

export interface EngineConfig {
  title: string
  gameId?: string
  /** Keeps the session variables of the player, the studio's debug mode and previews apart. */
  variable_session_namespace?: string
  /** The design resolution in pixels. */
  width: number
  height: number
  graphicsRendering?: GraphicsRenderingSettings
  /** Bounds on the layers' render scale. Only a minimum below 1 lets them draw smaller than the design. */
  renderScaleLimits?: { minimum?: number; maximum?: number }
  assets_server: string
  patch_assets_server?: string
  background_color: string
  game_data_dir?: string
  game_data_namespace?: string
  autoShowSeekLoadingMask?: boolean
  /** The player is embedded in a page whose own controls keep the keyboard. */
  preserveExternalFocus?: boolean
  authorAudioBaseGains?: Partial<AuthorAudioBaseGains>
  /** The older form of the voice gain; read only when `authorAudioBaseGains` has none. */
  authorVocalBaseGain?: number
  cursor: GameCursorSettings
  /** As authored in the manifest; the system slot host reads them tolerantly. */
  systemBindings?: Record<string, unknown>
  systemSlotOrder?: readonly string[]
  /** Action id to the author's keys. */
  actionBindings?: Record<string, readonly string[]>
  pathToHash?: Record<string, string>
  galleryThumbnails?: GalleryThumbnails
  androidTextureVariants?: TextureVariantManifest | null
}
