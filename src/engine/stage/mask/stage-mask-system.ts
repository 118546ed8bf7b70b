/*
 * Shows, changes, fades and hides stage masks by id. A show is normalised, waits for its image if
 * it is a visible clip with one, takes its place among the entries and then fades in; a hide fades
 * the entry out and removes it. Clips pass each new strength to their MaskClip, while overlays are
 * published as a frozen snapshot to listeners. Since a show may wait, it registers itself in
 * pendingShows and checks after the wait that no newer command took it out.
 */
import { QEVEngineSystem } from '@engine/application/engine-system'
import { FrameAnimation } from '@engine/application/render/frame-animation'
import { registerPerformancePreviewAnimationSource } from '@engine/application/render/preview-animations'
import { Listeners } from '@engine/base/listeners'
import { createLogger } from '@engine/base/log'
import { lerp } from '@engine/base/numbers'
import { resolveEasing } from '@engine/content/easing'
import {
  normalizeStageMaskDefinition,
  normalizeStageMaskTransitionDuration,
  sameStageMaskDefinition,
} from '@engine/content/stage/stage-mask'
import type { TextureAcquisition } from '@engine/types/assets'
import { QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import type {
  StageMaskDefinition,
  StageMaskPlane,
  StageMaskRenderDefinition,
  StageMaskSystemApi,
} from '@engine/types/stage-mask'
import { Texture } from 'pixi.js'
import { MaskClip } from './mask-clip'

const log = createLogger('[StageMask]')

const FADE_EASING = 'outCubic'

interface StageMaskEntry {
  readonly definition: StageMaskDefinition
  /** Of clip masks only; overlays are drawn by the game view. */
  readonly clip?: MaskClip
  /** Replaced, never edited, whenever the fade moves. */
  renderDefinition: StageMaskRenderDefinition
  /**
   * From 0 to 1, and separate from the opacity in the definition, so a stopped fade can be taken
   * up again from where it stood.
   */
  transitionOpacity: number
  /**
   * Present only while a fade runs. The target tells a mask on its way in from one on its way out.
   */
  fade?: { target: number; animation: FrameAnimation }
}

/** Keeps the shown masks by id and fades them. It has no record in a save: a replay shows them again. */
export class StageMaskSystem extends QEVEngineSystem implements StageMaskSystemApi {
  /** In paint order. */
  private readonly entries = new Map<string, StageMaskEntry>()
  /** The shows that wait for their image. A newer command drops one by taking it out. */
  private readonly pendingShows = new Map<string, StageMaskDefinition>()
  private readonly overlayListeners = new Listeners('[StageMask] listener error:')
  /**
   * Stays the same array until an overlay changes, so listeners can compare by identity.
   */
  private overlaySnapshot: readonly StageMaskRenderDefinition[] = Object.freeze([])
  private subscriptions: (() => void)[] = []

  /**
   * Arrow fields, so both functions keep `this` when passed on by themselves.
   */
  readonly getOverlaySnapshot = () => this.overlaySnapshot
  readonly subscribeOverlay = (listener: () => void) => this.overlayListeners.add(listener)

  /**
   * Drops earlier subscriptions first, so a second call does not double the listeners.
   */
  override initialize(): void {
    this.unsubscribe()
    const engine = this.application
    const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
    const refresh = () => this.refresh()
    let { scene } = director.getSnapshot()
    this.subscriptions = [
      // The snapshot tells which layers belong to a scene; the render layers tell which sprites exist.
      director.onChange((snapshot) => {
        // Director changes that leave the scene object as it was need no new search for sprites.
        if (snapshot.scene === scene) return
        scene = snapshot.scene
        refresh()
      }),
      engine.getRenderLayer(QEVRenderLayers.Scene).onSpritesChanged(refresh),
      engine.getRenderLayer(QEVRenderLayers.NormalCharacter).onSpritesChanged(refresh),
      engine.on('resolution_changed', () => {
        // Clips are laid out in stage pixels, which change with the resolution.
        for (const { clip } of this.entries.values()) clip?.draw()
      }),
      registerPerformancePreviewAnimationSource(engine.getPerformanceAnimationClock(), {
        listPreviewAnimations: () => [...this.entries.values()].map(({ fade }) => fade?.animation),
      }),
    ]
  }

  override destroy(): void {
    this.unsubscribe()
    this.clear()
  }

  async showMask(given: Partial<StageMaskDefinition>, duration?: number): Promise<void> {
    const definition = normalizeStageMaskDefinition(given)
    const { id, mode, shape, image: path, opacity } = definition
    const existing = this.entries.get(id)
    // Done before the early returns below: even a show that changes nothing overrules an older one
    // still waiting for its image.
    this.pendingShows.delete(id)
    // A mask that is fading out does not count, so showing it again with the same definition turns
    // the fade round.
    const isComing = existing !== undefined && (existing.fade?.target ?? existing.transitionOpacity) === 1
    if (isComing && sameStageMaskDefinition(existing.definition, definition)) return
    // The mask holds its present strength while the image loads, and whoever awaited the old fade
    // goes on.
    if (existing) stopFade(existing)
    if (shape === 'image' && !path) return log.warn('图片蒙层未配置素材，当前指令已跳过', id)

    let image: TextureAcquisition | undefined
    if (mode === 'clip' && path && opacity > 0) {
      this.pendingShows.set(id, definition)
      // When the standing clip can supply the image, nothing is loaded and there is no wait.
      image = existing?.clip?.imageFor(path) ?? (await this.acquireImage(id, path))
      // Compares the definition object, not just the id, since a newer show may wait under the
      // same id. Showing, hiding and clearing all take the entry out, so past this check
      // `existing` is still current. A dropped show must release its image itself.
      if (this.pendingShows.get(id) !== definition) return image?.release()
      this.pendingShows.delete(id)
      if (!image) return
    }

    const durationMs = normalizeStageMaskTransitionDuration(duration, 0)
    // A mask that is shown or on its way in takes a change at once, at full strength. One caught
    // fading out at 0.3 comes back from 0.3, and a new one starts at 0.
    const fadesIn = durationMs > 0 && opacity > 0 && !isComing
    const entry = this.place(definition, fadesIn ? (existing?.transitionOpacity ?? 0) : 1, image)
    await this.fade(entry, 1, durationMs)
  }

  async hideMask(id?: string, duration?: number): Promise<void> {
    const durationMs = normalizeStageMaskTransitionDuration(duration, 0)
    const namedId = id?.trim()
    // Without an id, shows still waiting for an image are hidden too. The set keeps an id that
    // both stands and waits from being handled twice.
    const ids = namedId ? [namedId] : new Set([...this.entries.keys(), ...this.pendingShows.keys()])
    await Promise.all([...ids].map((each) => this.hideOne(each, durationMs)))
  }

  /**
   * Removes everything at once, without fades. Pending shows go first, so an image that arrives
   * later finds its show dropped.
   */
  clear(): void {
    this.pendingShows.clear()
    for (const entry of this.entries.values()) this.remove(entry)
    this.publishOverlays()
  }

  refresh(): void {
    for (const { clip } of this.entries.values()) clip?.refresh()
  }

  getOverlayMasks(plane: StageMaskPlane): readonly StageMaskRenderDefinition[] {
    return this.overlaySnapshot.filter((mask) => mask.plane === plane)
  }

  resolveAssetURL(path: string): string {
    return this.assets.getURL(path)
  }

  private get assets() {
    return this.application.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  }

  /** Warns and returns undefined when the image cannot be had. */
  private async acquireImage(id: string, image: string): Promise<TextureAcquisition | undefined> {
    try {
      const acquisition = await this.assets.acquireTexture(image)
      const { texture } = acquisition
      if (texture !== Texture.EMPTY && !texture.destroyed) return acquisition
      // The caller gets undefined and could not release it.
      acquisition.release()
      log.warn('蒙层纹理无效，保留现有蒙层', { id, image })
    } catch (error) {
      log.warn('蒙层纹理加载失败，当前指令已跳过', { id, image, error })
    }
    return undefined
  }

  /** A clip takes the place of a clip, filters included. Any other mask goes to the end of the paint order. */
  private place(definition: StageMaskDefinition, transitionOpacity: number, image?: TextureAcquisition) {
    const existing = this.entries.get(definition.id)
    const renderDefinition = createStageMaskRenderDefinition(definition, transitionOpacity)
    const clip =
      definition.mode === 'clip' ? (existing?.clip ?? new MaskClip(this.application, renderDefinition)) : undefined
    // Setting an existing key keeps its place in a Map, so a clip replaced by a clip stays where
    // it is. Removing first sends the new entry to the end: after a and b, a changed overlay a
    // gives b, a.
    if (existing && !(clip && existing.clip)) this.remove(existing)
    const entry: StageMaskEntry = { definition, clip, renderDefinition, transitionOpacity }
    this.entries.set(definition.id, entry)
    // Hands the image over; the entry itself keeps no reference to it.
    clip?.replace(renderDefinition, image)
    this.publishOverlays()
    return entry
  }

  private async hideOne(id: string, durationMs: number): Promise<void> {
    this.pendingShows.delete(id)
    const entry = this.entries.get(id)
    if (entry) await this.fade(entry, 0, durationMs)
  }

  /** Resolves at the end or when another command stops the fade. A mask that has faded out is removed. */
  private async fade(entry: StageMaskEntry, target: 0 | 1, durationMs: number): Promise<void> {
    stopFade(entry)
    // Read after the stop, so a reversed fade starts from the strength on screen.
    const from = entry.transitionOpacity
    const arrive = () => {
      // Cleared before remove, whose stopFade would otherwise cancel the animation that is just
      // ending.
      entry.fade = undefined
      if (target === 0) this.remove(entry)
      else this.setTransitionOpacity(entry, target)
      // remove does not publish by itself. If nothing changed, this call has no effect.
      this.publishOverlays()
    }
    if (durationMs <= 0 || from === target) return arrive()

    const ease = resolveEasing(FADE_EASING)
    const animation = new FrameAnimation(this.application.getPerformanceAnimationClock(), {
      // Returns true to end the animation. Hiding from 0.784 over 500 ms gives, at 250 ms, an
      // eased 0.875 and so a strength of 0.098.
      step: (elapsedMs) => {
        const isOver = elapsedMs >= durationMs
        if (isOver) arrive()
        else this.setTransitionOpacity(entry, lerp(from, target, ease(elapsedMs / durationMs)))
        return isOver
      },
      settle: arrive,
    })
    entry.fade = { target, animation }
    await animation.finished
  }

  private setTransitionOpacity(entry: StageMaskEntry, opacity: number): void {
    if (entry.transitionOpacity === opacity) return
    entry.transitionOpacity = opacity
    // Must be a new object, because publishOverlays finds changes by identity.
    entry.renderDefinition = createStageMaskRenderDefinition(entry.definition, opacity)
    if (entry.clip) entry.clip.draw(entry.renderDefinition)
    else this.publishOverlays()
  }

  /**
   * Leaves publishing to the caller, so clear can remove many masks and notify once.
   */
  private remove(entry: StageMaskEntry): void {
    stopFade(entry)
    this.entries.delete(entry.definition.id)
    entry.clip?.destroy()
  }

  private publishOverlays(): void {
    const current = this.overlaySnapshot
    const overlays = [...this.entries.values()]
      .filter(({ definition }) => definition.mode === 'overlay' && definition.opacity > 0)
      .map(({ renderDefinition }) => renderDefinition)
    // Same objects in the same order mean no news. Overlays of opacity 0 keep their entry but
    // never get this far.
    if (overlays.length === current.length && overlays.every((mask, index) => mask === current[index])) return
    this.overlaySnapshot = Object.freeze(overlays)
    this.overlayListeners.notify()
  }

  private unsubscribe(): void {
    // Emptying the list while reading it makes a second call harmless.
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe()
  }
}

/**
 * Leaves transitionOpacity as it is.
 */
function stopFade(entry: StageMaskEntry): void {
  entry.fade?.animation.cancel()
  entry.fade = undefined
}

/** A fade weakens the cut of a clip, and the whole drawing of an overlay. */
function createStageMaskRenderDefinition(
  definition: StageMaskDefinition,
  transitionOpacity: number,
): StageMaskRenderDefinition {
  // Returning the definition itself gives a mask at rest a stable identity.
  if (transitionOpacity >= 1) return definition
  // An opacity of 0.8 halfway through a fade cuts with 0.4.
  if (definition.mode === 'clip') return { ...definition, opacity: definition.opacity * transitionOpacity }
  return { ...definition, transitionOpacity }
}
