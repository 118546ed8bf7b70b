/*
 * Draws a layered character portrait and lets an editor preview it. The factory normalises the
 * configuration, loads the textures and makes the first draw before it hands out the display. From
 * then on `update` and the preview setters change a little state and end in the same `draw`, which
 * resolves the portrait for the current variables, samples the meshes and goes through the parts
 * in layer order. Each part picks its option, frame, rectangle and opacity, then is warped or
 * straightened. After `destroy`, drawing and hit tests do nothing.
 */
import { attachFilter } from '@engine/application/render/filter-list'
import { getOrCreate } from '@engine/base/maps'
import { clamp01 } from '@engine/base/numbers'
import { ownValue } from '@engine/base/records'
import { normalizeDifferentialPortrait } from '@engine/content/portrait/differential'
import { resolveDifferentialPortraitState } from '@engine/content/portrait/differential-state'
import { normalizePortraitMeshAnimation, normalizePortraitPartMeshes } from '@engine/content/portrait/mesh/record'
import { samplePortraitMeshLayers } from '@engine/content/portrait/mesh/sampling'
import { readStrictNumber } from '@engine/content/read'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import type {
  DifferentialPortraitConfig,
  DifferentialPortraitLayer,
  PortraitMeshAnimation,
  PortraitMeshSample,
  PortraitRect,
} from '@engine/types/portrait'
import type {
  DifferentialPartView,
  DifferentialPortraitHooks,
  DifferentialPortraitPreview,
  PortraitAnimationPreview,
  PortraitDisplay,
  PortraitPreviewTime,
} from '@engine/types/portrait-display'
import { Container } from 'pixi.js'
import { FeatherAlphaFilter } from './feather-filter'
import { PartPicker } from './hit-test'
import { differentialMouthBeat, findOption, type LayerSpeech, sampleDifferentialPortraitLayer } from './layer-sample'
import { PartTextures } from './part-textures'
import { PartView } from './part-view'
import type { Warp } from './warp-grid'

export { sampleDifferentialPortraitLayer }

const MAX_FEATHER_PX = 100
const UNFOCUSED_ALPHA = 0.2
const UNHIGHLIGHTED_ALPHA = 0.18
const NO_SAMPLES: readonly PortraitMeshSample[] = []
const NO_VARIABLES = {}

/** Every change of expression builds a new display, often from a portrait that was shown before. */
const normalizedPortraits = new WeakMap<DifferentialPortraitConfig, DifferentialPortraitConfig | undefined>()

/**
 * Rejects when the configuration cannot be normalised. Layers with `visible` set to false get
 * neither textures nor a part, so no later preview can bring them back.
 */
export async function createDifferentialPortraitDisplay(
  config: DifferentialPortraitConfig,
  assets: AssetsServerSystemApi,
  hooks: DifferentialPortraitHooks = {},
): Promise<DifferentialPortraitDisplay> {
  const portrait = getOrCreate(normalizedPortraits, config, () => normalizeDifferentialPortrait(config))
  if (!portrait) throw new Error('Invalid differential portrait configuration')
  const layers = portrait.layers.filter(({ visible }) => visible !== false)
  const display = new DifferentialPortraitDisplay(portrait, layers, await PartTextures.load(layers, assets), hooks)
  try {
    // The first draw happens here so that the caller receives a finished picture. If it throws,
    // the display already owns the textures, and destroying it releases them.
    display.update(0)
    return display
  } catch (error) {
    display.destroy()
    throw error
  }
}

/** A character drawn as a stack of parts on one canvas. */
class DifferentialPortraitDisplay implements PortraitDisplay, DifferentialPortraitPreview {
  readonly displayObject = new Container()
  readonly bounds: PortraitRect
  readonly compositeAlpha = true
  /** The host owns the filters and other children of `displayObject`, so tint and feather go one level down. */
  private readonly content = this.displayObject.addChild(new Container())
  private readonly parts: readonly PartView[]
  private readonly feather: FeatherAlphaFilter | undefined
  private readonly picker = new PartPicker()
  /** The parts whose grid, in this frame, follows the whole portrait's meshes alone. Another in its place shares it. */
  private readonly lendingParts: PartView[] = []
  private isDestroyed = false

  /**
   * The clock of all layers, in milliseconds. `update` adds to it, while a preview time or a pose
   * reset sets it outright.
   */
  private elapsedMs = 0
  private resolved: DifferentialPortraitConfig
  /**
   * A copy of the variables that `resolved` was worked out from; absent until the first
   * resolution.
   */
  private resolvedFrom: Readonly<Record<string, unknown>> | undefined

  // Written by the preview operations only.
  private wholeMesh: PortraitMeshAnimation | undefined
  private partMeshes: Record<string, PortraitMeshAnimation> | undefined
  /**
   * With no `partId`, this initially applies to the meshes of the whole portrait, which therefore
   * wrap until a preview time replaces it.
   */
  private previewTime: Omit<PortraitPreviewTime, 'elapsedMs'> = { wrap: true }
  private focusedPartId: string | null = null
  private partView: DifferentialPartView = {}
  private isSpeaking = false
  /**
   * There is one offset and one rectangle, not one per layer: setting either for another layer
   * drops the earlier one.
   */
  private partOffset: { layerId: string | null; dx: number; dy: number } | undefined
  private partRect: { layerId: string | null; rect: PortraitRect } | undefined

  constructor(
    private readonly portrait: DifferentialPortraitConfig,
    layers: readonly DifferentialPortraitLayer[],
    private readonly textures: PartTextures,
    private readonly hooks: DifferentialPortraitHooks,
  ) {
    this.bounds = { x: 0, y: 0, width: portrait.width, height: portrait.height }
    this.resolved = portrait
    this.wholeMesh = portrait.meshAnimation
    this.partMeshes = portrait.partMeshAnimations
    this.parts = layers.map((layer) => new PartView(layer, portrait))
    // Children are drawn in the order they are added, so later layers lie on top.
    for (const { object } of this.parts) this.content.addChild(object)
    const featherPx = readStrictNumber(portrait.feather, 0, 0, MAX_FEATHER_PX)
    this.feather = featherPx > 0 ? new FeatherAlphaFilter(this.content, featherPx) : undefined
    if (this.feather) attachFilter(this.content, this.feather)
  }

  /**
   * Takes seconds and keeps milliseconds: 0.5 moves the clock on by 500. Returns whether the
   * picture has changed.
   */
  update(elapsedSeconds: number): boolean {
    this.elapsedMs += readStrictNumber(elapsedSeconds, 0, 0) * 1000
    return this.draw()
  }

  /**
   * Needs no draw, because drawing touches the parts and leaves the container's tint alone.
   */
  setTint(color: number): void {
    this.content.tint = color
  }

  /**
   * Resolves first, so that variables changed since the last frame are included. The clone keeps
   * the caller from altering the state that is drawn.
   */
  getDifferentialState(): DifferentialPortraitConfig {
    this.followVariables()
    return structuredClone(this.resolved)
  }

  /**
   * The textures are released last, when the parts that show them are gone. A second call does
   * nothing.
   */
  destroy(): void {
    if (this.isDestroyed) return
    this.isDestroyed = true
    this.picker.destroy()
    for (const part of this.parts) part.destroy()
    this.displayObject.destroy({ children: true })
    this.feather?.destroy()
    this.textures.release()
  }

  /**
   * Replaces the whole preview time. An omitted `wrap` becomes false here, unlike the initial
   * true, and an omitted `meshTimeMs` follows the portrait's clock.
   */
  setPortraitAnimationTime(
    elapsedMs: number,
    wrap?: boolean,
    meshTimeMs?: number,
    partId?: string,
    meshIndex?: number,
  ): void {
    this.setPortraitAnimationPreview({ time: { elapsedMs, wrap, meshTimeMs, partId, meshIndex } })
  }

  /**
   * `undefined` would mean "keep the present mesh" to the preview, so it is passed on as null.
   */
  setPortraitMeshAnimation(meshAnimation: unknown): void {
    this.setPortraitAnimationPreview({ meshAnimation: meshAnimation ?? null })
  }

  setPortraitPartMeshAnimations(partMeshAnimations: unknown): void {
    this.setPortraitAnimationPreview({ partMeshAnimations })
  }

  setDifferentialPartFocus(focusPartId: string | null): void {
    this.setPortraitAnimationPreview({ focusPartId })
  }

  /**
   * Applies several changes with a single draw. An undefined `meshAnimation` leaves the mesh as it
   * is, but the part meshes and the focus go by the presence of their key: `{ focusPartId:
   * undefined }` clears the focus, `{}` keeps it.
   */
  setPortraitAnimationPreview(preview: PortraitAnimationPreview): void {
    if (preview.meshAnimation !== undefined) this.wholeMesh = normalizePortraitMeshAnimation(preview.meshAnimation)
    if ('partMeshAnimations' in preview) this.partMeshes = normalizePortraitPartMeshes(preview.partMeshAnimations)
    if ('focusPartId' in preview) this.focusedPartId = preview.focusPartId ?? null
    if (preview.time) {
      const { elapsedMs, wrap = false, ...mesh } = preview.time
      this.elapsedMs = readStrictNumber(elapsedMs, 0, 0)
      this.previewTime = { wrap, ...mesh }
    }
    this.draw()
  }

  setDifferentialPartView(view?: DifferentialPartView | null): void {
    // The ids are copied, so later edits to the caller's array have no effect. A null view clears
    // both the mode and the list.
    this.partView = { mode: view?.mode, layerIds: [...(view?.layerIds ?? [])] }
    this.draw()
  }

  /**
   * Counts only while the hooks offer neither `lipSync` nor `isSpeaking`.
   */
  setSpeaking(isSpeaking: boolean): void {
    this.isSpeaking = isSpeaking
    this.draw()
  }

  /**
   * Resets the clock alone; focus, offset, rectangle and meshes stay as previewed.
   */
  resetDifferentialPose(): void {
    this.elapsedMs = 0
    this.draw()
  }

  setDifferentialPartOffset(layerId: string | null, dx: number, dy: number): void {
    this.partOffset = { layerId, dx: readStrictNumber(dx, 0), dy: readStrictNumber(dy, 0) }
    this.draw()
  }

  setDifferentialPartRect(layerId: string | null, rect: PortraitRect | null): void {
    const isKnown = this.parts.some(({ layer }) => layer.id === layerId)
    // For a layer on display, a rectangle without area is ignored and the previous one stays. Null
    // removes the override, whichever layer it belonged to.
    if (isKnown && rect && !hasArea(rect)) return
    this.partRect = rect ? { layerId, rect: { ...rect } } : undefined
    this.draw()
  }

  hitTestDifferentialPart(x: number, y: number): string | null {
    // The sum is not finite when either coordinate is NaN or infinite, so one check covers both.
    if (this.isDestroyed || !Number.isFinite(x + y)) return null
    return this.picker.pick(this.content, this.parts, { x, y })
  }

  private followVariables(): void {
    const variables = this.hooks.getVariables?.() ?? NO_VARIABLES
    if (this.resolvedFrom && haveSameValues(variables, this.resolvedFrom)) return
    // Copied, because the hook may hand out the same object again with new values in it, and a
    // kept reference would then compare equal to itself.
    this.resolvedFrom = { ...variables }
    // As its own predecessor, or a pose's defaults would replace the choices that persistent layers have kept.
    this.resolved = resolveDifferentialPortraitState(this.portrait, this.portrait, variables) ?? this.portrait
  }

  /** Returns whether the picture has changed. */
  private draw(): boolean {
    if (this.isDestroyed) return false
    this.followVariables()
    // Sampled once per draw and shared by all parts, as the whole portrait's meshes do not depend
    // on the layer.
    const wholeSamples = this.sampleMeshes(this.wholeMesh, undefined)
    // Grids lent in the previous frame follow old samples, so lending starts afresh.
    this.lendingParts.length = 0
    let hasChanged = false
    // `drawPart` stands before `||`; the other way round, the first changed part would keep the
    // rest from being drawn.
    for (const part of this.parts) hasChanged = this.drawPart(part, wholeSamples) || hasChanged
    return hasChanged
  }

  private drawPart(part: PartView, wholeSamples: readonly PortraitMeshSample[]): boolean {
    const { layer } = part
    // Isolation removes the other layers altogether, whereas `highlight` and the focus merely dim
    // them in `dimmingOf`.
    if (this.isLeftOutBy('isolate', layer)) return part.hide()
    const selectedId = ownValue(this.resolved.selections, layer.id) ?? null
    const sample = sampleDifferentialPortraitLayer(layer, selectedId, this.elapsedMs, this.speechOf(layer))
    const option = findOption(layer, sample.optionId)
    if (!option) return part.hide()

    // A previewed rectangle goes before the option's own, and an option without one fills the
    // whole portrait.
    const { x, y, width, height } =
      this.partRect?.layerId === layer.id ? this.partRect.rect : (option.rect ?? this.bounds)
    const offset = this.partOffset?.layerId === layer.id ? this.partOffset : undefined
    // The layer's animation and the previewed offset add up: x 100, a sampled 4 and a `dx` of -10
    // give 94.
    const rect = { x: x + sample.offsetX + (offset?.dx ?? 0), y: y + sample.offsetY + (offset?.dy ?? 0), width, height }
    const alpha = clamp01(layer.opacity * option.opacity) * this.dimmingOf(layer)
    const hasChanged = part.show(this.textures.frameOf(option, sample.frameIndex), rect, alpha)

    // An option's own mesh takes the place of the one kept for its layer; the two are not
    // combined.
    const partSamples = this.sampleMeshes(option.meshAnimation ?? ownValue(this.partMeshes, layer.id), layer.id)
    const isWarped = partSamples.length > 0 || wholeSamples.length > 0
    // The warp stands before `|| hasChanged` for the same reason as in `draw`: it must run even if
    // `show` has already reported a change.
    return (isWarped ? this.warpPart(part, { rect, partSamples, wholeSamples }) : part.straighten()) || hasChanged
  }

  /**
   * A part with samples of its own gets its own grid and never lends it, since its shape would be
   * wrong for others. Among the rest, the first part in a place computes the grid and later ones
   * there reuse it.
   */
  private warpPart(part: PartView, warp: Warp): boolean {
    if (warp.partSamples.length > 0) return part.warp(warp)
    const lender = this.lendingParts.find((other) => other.liesIn(warp.rect))
    if (lender) return part.warpLike(lender)
    this.lendingParts.push(part)
    return part.warp(warp)
  }

  /** `partId` is absent for the meshes of the whole portrait. */
  private sampleMeshes(meshes: PortraitMeshAnimation | undefined, partId: string | undefined) {
    if (!meshes) return NO_SAMPLES
    const { meshTimeMs = this.elapsedMs, wrap, meshIndex, partId: previewedId } = this.previewTime
    // An empty or absent id stands for the whole portrait. While one part is previewed, the other
    // meshes get no preview time and run on the portrait's clock.
    const isPreviewed = (previewedId || undefined) === partId
    return samplePortraitMeshLayers(
      meshes,
      this.elapsedMs,
      isPreviewed ? { timeMs: meshTimeMs, wrap, index: meshIndex } : undefined,
    )
  }

  /**
   * Gives false for a layer without a mouth. `lipSync` goes before `isSpeaking`, and that before
   * the flag of `setSpeaking`. From `lipSync`, `'speaking'` becomes true, a missing sample false,
   * and other samples pass through unchanged.
   */
  private speechOf({ mouth }: DifferentialPortraitLayer): LayerSpeech {
    if (!mouth) return false
    const { lipSync, isSpeaking } = this.hooks
    if (!lipSync) return isSpeaking ? isSpeaking() : this.isSpeaking
    const sample = lipSync(differentialMouthBeat(mouth))
    return sample === 'speaking' || (sample ?? false)
  }

  /**
   * The two kinds of dimming multiply: a layer both unfocused and unhighlighted keeps 0.2 × 0.18 =
   * 0.036 of its opacity.
   */
  private dimmingOf(layer: DifferentialPortraitLayer): number {
    const isUnfocused = !!this.focusedPartId && this.focusedPartId !== layer.id
    return (isUnfocused ? UNFOCUSED_ALPHA : 1) * (this.isLeftOutBy('highlight', layer) ? UNHIGHLIGHTED_ALPHA : 1)
  }

  /**
   * An empty list leaves nothing out, or isolating without a selection would hide the whole
   * portrait.
   */
  private isLeftOutBy(mode: DifferentialPartView['mode'], { id }: DifferentialPortraitLayer): boolean {
    const { layerIds } = this.partView
    return this.partView.mode === mode && !!layerIds?.length && !layerIds.includes(id)
  }
}

function hasArea({ x, y, width, height }: PortraitRect): boolean {
  return Number.isFinite(x + y + width + height) && width > 0 && height > 0
}

/**
 * Runs on each draw to spare a new resolution. `Object.is` lets NaN equal NaN, so such a variable
 * does not force one every frame. Objects compare by identity: a changed array is noticed when it
 * arrives as a new one.
 */
function haveSameValues(a: Readonly<Record<string, unknown>>, b: Readonly<Record<string, unknown>>): boolean {
  for (const name in a) if (!Object.hasOwn(b, name) || !Object.is(a[name], b[name])) return false
  // Finds names that have been removed from `a`, which the first loop cannot see.
  for (const name in b) if (!Object.hasOwn(a, name)) return false
  return true
}
