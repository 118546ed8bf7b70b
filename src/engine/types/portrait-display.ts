import type { Container } from 'pixi.js'
import type {
  DifferentialPortraitConfig,
  LipSyncShape,
  Live2DPortraitConfig,
  PortraitRect,
  SpineLipSyncCandidates,
  SpinePortraitConfig,
} from './portrait'

export interface LipSyncMouth {
  /** 0..1 */
  openness: number
  shape: LipSyncShape
}

/** Null while silent; "speaking" while a voice plays whose loudness is not known. */
export type LipSyncSample = LipSyncMouth | 'speaking' | null

/** Paces a mouth that follows typed text. */
export interface LipSyncBeat {
  beatMs: number
  /** The part of a beat during which the mouth is open. */
  openRatio: number
}

export type LipSyncSource = (beat: LipSyncBeat) => LipSyncSample

export interface DifferentialPortraitHooks {
  getVariables?: () => Record<string, unknown>
  isSpeaking?: () => boolean
  lipSync?: LipSyncSource
}

/** A moment of a layered portrait's animations, as an editor's timeline sets it. */
export interface PortraitPreviewTime {
  elapsedMs: number
  /** Whether a looping mesh wraps around at its end instead of holding it. False by default. */
  wrap?: boolean
  /** The time of the previewed meshes, in place of `elapsedMs`. */
  meshTimeMs?: number
  /** The layer whose meshes are previewed; the whole portrait's by default. */
  partId?: string
  /** The one mesh of that list that is previewed; all by default. */
  meshIndex?: number
}

/** What is left out stays as it is. Meshes come as authored. */
export interface PortraitAnimationPreview {
  meshAnimation?: unknown
  partMeshAnimations?: unknown
  focusPartId?: string | null
  time?: PortraitPreviewTime
}

/** "isolate" shows only these layers, "highlight" dims the others. */
export interface DifferentialPartView {
  mode?: 'all' | 'isolate' | 'highlight'
  layerIds?: readonly string[]
}

/** What an editor's preview does to a layered portrait; the player calls none of it. Lengths are canvas pixels. */
export interface DifferentialPortraitPreview {
  setPortraitAnimationTime(
    elapsedMs: number,
    wrap?: boolean,
    meshTimeMs?: number,
    partId?: string,
    meshIndex?: number,
  ): void
  setPortraitMeshAnimation(meshAnimation: unknown): void
  setPortraitPartMeshAnimations(byLayerId: unknown): void
  /** Dims all other layers. */
  setDifferentialPartFocus(layerId: string | null): void
  setDifferentialPartView(view?: DifferentialPartView | null): void
  setPortraitAnimationPreview(preview: PortraitAnimationPreview): void
  /** For a display without the hooks `isSpeaking` and `lipSync`. */
  setSpeaking(isSpeaking: boolean): void
  resetDifferentialPose(): void
  setDifferentialPartOffset(layerId: string | null, dx: number, dy: number): void
  setDifferentialPartRect(layerId: string | null, rect: PortraitRect | null): void
  /** Returns the topmost layer drawn at the point. */
  hitTestDifferentialPart(x: number, y: number): string | null
}

/** One live portrait. It owns all it created until `destroy`, which may be called twice. */
export interface PortraitDisplay extends Partial<DifferentialPortraitPreview> {
  /** A plain container: the host writes its transform and hangs fading pictures under it. */
  readonly displayObject: Container
  /** The frame by which a host anchors and fits the portrait, in the display object's units. */
  readonly bounds: PortraitRect
  /** Fade the composed picture as a whole, so that overlapping parts do not show through. */
  readonly compositeAlpha?: boolean
  /** Returns false when nothing changed, so that the host need not draw. */
  // biome-ignore lint/suspicious/noConfusingVoidType: a display that cannot tell returns nothing
  update(elapsedSeconds: number): boolean | void
  setTint(color: number): void
  destroy(): void

  /** Live2D and Spine; a differential display takes its source at creation. */
  setLipSyncSource?(source: LipSyncSource): void

  canUpdateLive2DPresentation?(config: Live2DPortraitConfig): boolean
  updateLive2DPresentation?(config: Live2DPortraitConfig): boolean

  canUpdateSpinePresentation?(config: SpinePortraitConfig): boolean
  updateSpinePresentation?(config: SpinePortraitConfig): boolean
  restartSpinePlayback?(config: SpinePortraitConfig): boolean
  getSpineLipSyncCandidates?(): SpineLipSyncCandidates

  /** The portrait with its selections after variable rules. */
  getDifferentialState?(): DifferentialPortraitConfig
}
