import type { Container, Texture, Ticker } from 'pixi.js'
import type { Size } from '../base/coordinates'
import type { PortraitMotion } from './portrait-motion'
import type { SpriteFilter, StageSprite } from './sprite'

const QEV_ENGINE_SPRITE_ID_PREFIX = 'QEV_ENGINE_SPRITE_'

/** The sprite id of a scene layer. A character's sprite id is its character id. */
export function QEV_SPRITE_ID_WITH_SCENE(sceneId: string, layerId: string): string {
  if (layerId.startsWith(QEV_ENGINE_SPRITE_ID_PREFIX)) return layerId
  return `${QEV_ENGINE_SPRITE_ID_PREFIX}${layerId}_IN_${sceneId}`
}

/** "committed": the canvas shows a picture whose drawing began after the wait was asked for. */
export type RenderCommitResult = 'committed' | 'skipped'

/** Puts an effect right beneath ("before") or above ("after") one layer of a scene. */
export interface EffectScenePlacement {
  sceneId: string
  layerId: string
  side: 'before' | 'after'
}

export interface QEVEffect {
  /** Holds the effect's display object. */
  readonly parentSprite: StageSprite
  readonly scenePlacement?: EffectScenePlacement
  /** Where the effect also draws in the character layer, outside `parentSprite`. */
  readonly containersAmongCharacters?: readonly Container[]
  getId(): string
  /** `delta` counts frames of 1/60 s. An effect may remove itself here. */
  onUpdate(delta: number): void
  dispose(): void
}

export interface PresentationParticipant {
  onPresentationHoldChanged(held: boolean): void
  waitForRenderCommit(): Promise<unknown>
}

export interface RenderLayerApi extends PresentationParticipant {
  initLayer(canvas: HTMLCanvasElement): void
  destroyLayer(): void
  view(): HTMLCanvasElement | undefined
  resize(width: number, height: number): void
  getRenderResolution(): number | undefined
  getMaximumTextureSize(): number | undefined
  /** The resolution at which effect filters and scene transitions draw. */
  getEffectResolution(): number
  /** The sprites stand here. Only the real camera writes its transform. */
  getOffscreenContainer(): Container | undefined
  /** Never moves; carries every filter of the whole layer. */
  getFilterContainer(): Container | undefined
  captureScreenshotCanvas(size: Size): HTMLCanvasElement | undefined

  markRenderDirty(): void
  requestRender(): void
  /** Resolves to "skipped" at once when no picture is coming now. Rejects with the layer's fault. */
  waitForRenderCommit(): Promise<RenderCommitResult>
  /** Outlasts a pause, a hold, offscreen rendering and a lost context. Rejects with the layer's fault. */
  waitForStableRenderCommit(): Promise<RenderCommitResult>
  onRenderFault(listener: (fault: unknown) => void): () => void
  /** Runs after each new picture has reached the canvas. Listening does not keep the ticker awake. */
  onPresented(listener: () => void): () => void

  setMaxFPS(fps: number): void
  setRenderPaused(paused: boolean): void
  startOffscreenRendering(): void
  stopOffscreenRendering(): void
  setSeekMode(on: boolean): void

  /** The layer owns the sprite from here on. Resolves when a character's entrance is over. */
  addSprite(sprite: StageSprite, animate?: boolean, index?: number, portraitMotion?: PortraitMotion): Promise<void>
  removeSprite(id: string, animate?: boolean, portraitMotion?: PortraitMotion): Promise<void>
  cancelPendingSpriteRemoval(id: string): void
  getSprite(id: string): StageSprite | undefined
  /** In order of registration, not of drawing. The list is replaced on every change: ask again, don't keep it. */
  getSpriteList(): readonly StageSprite[]
  /** Frees the sprite's id but leaves it drawn where it is. Taking it away and disposing it is then the caller's part. */
  disownSprite(sprite: StageSprite): void
  updateSpriteTexture(id: string, texture: Texture): void
  setFilter(filter: SpriteFilter): void
  clearAllSprites(): void
  onSpritesChanged(listener: () => void): () => void
  /** Draws the object where nobody sees it, so that its programs are compiled before they are needed. */
  drawUnseen(object: Container): void
  /** Uploads ahead of the first drawing. Never rejects. */
  prepareTextures(textures: readonly (Texture | null | undefined)[]): Promise<void>

  addEffect(effect: QEVEffect, animate?: boolean): void
  removeEffect(effect: QEVEffect): void
  removeAllEffectsBySpriteId(id: string): void
  getEffect(id: string): QEVEffect | undefined
  getAllEffects(): QEVEffect[]
  onEffectsChanged(listener: () => void): () => void
}

export interface SceneLayerApi extends RenderLayerApi {
  setSceneLayerDistance(spriteId: string, distance: number): void
  /** 1 when none, or 0, is stored. */
  getSceneLayerDistance(spriteId: string): number
  removeSceneLayerDistance(spriteId: string): void
}

export interface RenderTickerApi {
  getTicker(): Ticker
  /** Runs before any layer draws. Nothing comes back once the ticker is destroyed. */
  addBeforeRenderListener(listener: (frameTimeMs: number) => void): (() => void) | undefined
  destroy(): void
}

/** Resolves once a fresh frame has been presented; never rejects. */
export type PresentationRelease = () => Promise<void>

export interface PresentationHoldApi {
  isHeld(): boolean
  hold(): PresentationRelease
  dispose(): void
}

/** One running animation as a performance preview positions it. Times count from the animation's start. */
export interface PreviewAnimationHandle {
  /** The identity by which duplicates are dropped. */
  readonly key: unknown
  isAlive(): boolean
  seek(elapsedMs: number): void
  /** How far that time lies past the animation's end; 0 when it does not. */
  overshoot?(elapsedMs: number): number
  settle(): void
}

export interface PreviewAnimationSource {
  listPreviewAnimations(): readonly (PreviewAnimationHandle | null | undefined)[]
}
