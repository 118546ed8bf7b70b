import { unlessFailing } from '@engine/base/errors'
import { deepEqual } from '@engine/base/records'
import { untilAborted } from '@engine/base/signals'
import {
  cloneSpeakerPortrait,
  dialogueSpeakerPortraitRenderKey,
  hasDialoguePortraitStaticFallback,
  succeedSpeakerPortrait,
} from '@engine/content/portrait/speaker-portrait'
import { takePreparedDialoguePortraitImage } from '@engine/portraits/prepared-images'
import type {
  DialogueSpeakerPortrait,
  PreparedSpeakerPortrait,
  SpeakerPortraitRenderSnapshot,
  SpeakerPortraitSurface,
} from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import {
  awaitPreloadedPortraitImage,
  createPendingSpeakerPortraitImage,
  type PendingSpeakerPortraitImage,
} from './pending-image'
import { createSpeakerPortraitSurface } from './portrait-surface'

/** Keeps a speaker whose picture is missing from stalling each of their lines in turn. */
export const SPEAKER_PORTRAIT_FAILURE_COOLDOWN_MS = 10_000
/** Long enough for a view that fails to draw the surface to find the image still decoded. */
const SPEAKER_PORTRAIT_DECODE_RETAIN_MS = 5000

type Portrait = DialogueSpeakerPortrait | null

interface KeptPreparation {
  key: string | null
  image: HTMLImageElement | null
  surface: SpeakerPortraitSurface | null
}

const NOTHING_PREPARED = { key: null, uri: null, url: null, image: null, surface: null, decoded: false }

/**
 * The portrait in the dialogue box. A change is prepared first and committed in one step, so that the box never shows
 * half a picture; only the newest preparation can be committed.
 */
export class SpeakerPortraits {
  snapshot: SpeakerPortraitRenderSnapshot = { portrait: null, preparedSurface: null }

  /** What a replay wants at its end: null for no portrait, undefined outside a replay. */
  private deferred: Portrait | undefined
  private generation = 0
  private pending: PendingSpeakerPortraitImage | null = null
  private kept: KeptPreparation | null = null
  private failure: { key: string; at: number } | null = null
  private releaseTimer: ReturnType<typeof setTimeout> | undefined

  constructor(
    private readonly engine: QEVEngine,
    private readonly publish: (portrait: Portrait, hasChanged: boolean) => void,
  ) {}

  async prepare(given: Portrait, signal?: AbortSignal): Promise<PreparedSpeakerPortrait> {
    const portrait = succeedSpeakerPortrait(given, this.previous)
    const known = { ...NOTHING_PREPARED, ...this.prepareWithoutLoading(portrait, signal) }
    const prepared = { ...known, portrait, generation: ++this.generation }
    const { key, url, decoded } = prepared
    if (!portrait || !url || decoded || this.isHeldBack(key)) {
      this.cancelPending()
      return prepared
    }

    const pending = this.load(url)
    if (!pending) return prepared
    const image = (await untilAborted(pending.promise, signal)) ?? null
    // An overtaken preparation leaves the load alone: its successor may be waiting for the same one.
    if (prepared.generation !== this.generation) return { ...prepared, image }
    this.cancelPending()
    if (!image || signal?.aborted) return { ...prepared, image }
    const surface = createSpeakerPortraitSurface(image, portrait, url)
    surface?.source.addEventListener('contextlost', () => this.dropSurface(surface), { once: true })
    return { ...prepared, image, surface, decoded: true }
  }

  /** A portrait that failed to load is applied too: the view tries its address once more. */
  commit({ generation, portrait, key, image, surface, decoded }: PreparedSpeakerPortrait): boolean {
    if (generation !== this.generation) return false
    this.deferred = undefined
    this.keep(decoded ? { key, image, surface } : null)
    if (decoded) this.failure = null
    // A commit that was merely held back must not prolong the pause, or the picture would never be tried again.
    else if (key && !this.isHeldBack(key)) this.failure = { key, at: Date.now() }
    this.apply(portrait)
    return true
  }

  set(given: Portrait): void {
    const portrait = succeedSpeakerPortrait(given, this.previous)
    this.deferred = undefined
    if (!deepEqual(portrait, this.snapshot.portrait)) this.invalidate()
    this.apply(portrait)
  }

  /** The portrait on show stays for another line. */
  preserve(): void {
    this.deferred = undefined
    this.publish(this.snapshot.portrait, false)
  }

  defer(portrait: Portrait): void {
    this.deferred = succeedSpeakerPortrait(portrait, this.deferred ?? null)
  }

  getDeferred(): Portrait | undefined {
    return this.deferred && cloneSpeakerPortrait(this.deferred)
  }

  destroy(): void {
    this.invalidate()
    this.deferred = undefined
    this.snapshot = { portrait: null, preparedSurface: null }
  }

  private get previous(): Portrait {
    return this.deferred === undefined ? this.snapshot.portrait : this.deferred
  }

  private get assets() {
    return this.engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  }

  private prepareWithoutLoading(portrait: Portrait, signal?: AbortSignal): Partial<PreparedSpeakerPortrait> {
    if (!portrait) return { decoded: true }
    const uri = portrait.uri?.trim() ?? ''
    if (signal?.aborted) return { uri }
    const isLive = !!(portrait.differential ?? portrait.spine ?? portrait.live2d)
    if (isLive && !hasDialoguePortraitStaticFallback(portrait)) {
      return { uri, key: dialogueSpeakerPortraitRenderKey(portrait, uri), decoded: true }
    }
    const url = uri && unlessFailing(() => this.assets.getURL(uri))
    if (!url) return { uri }
    const key = dialogueSpeakerPortraitRenderKey(portrait, url)
    const { kept } = this
    return kept?.key === key && (kept.image || kept.surface) ? { ...kept, uri, url, decoded: true } : { key, uri, url }
  }

  private isHeldBack(key: string | null): boolean {
    return this.failure?.key === key && Date.now() - this.failure.at < SPEAKER_PORTRAIT_FAILURE_COOLDOWN_MS
  }

  private load(url: string): PendingSpeakerPortraitImage | null {
    if (this.pending?.url === url) return this.pending
    this.cancelPending()
    const preloaded = takePreparedDialoguePortraitImage(this.assets, url)
    this.pending = preloaded ? awaitPreloadedPortraitImage(url, preloaded) : createPendingSpeakerPortraitImage(url)
    return this.pending
  }

  private cancelPending(): void {
    this.pending?.cancel()
    this.pending = null
  }

  /** The small surface stays for the next line of the same speaker; the full-size image is let go. */
  private keep(kept: KeptPreparation | null): void {
    clearTimeout(this.releaseTimer)
    this.kept = kept
    if (!kept?.image) return
    this.releaseTimer = setTimeout(() => {
      kept.image = null
    }, SPEAKER_PORTRAIT_DECODE_RETAIN_MS)
  }

  /** A reset of the graphics card has emptied it. The view then shows the image by its address. */
  private dropSurface(surface: SpeakerPortraitSurface): void {
    if (this.kept?.surface !== surface) return
    this.keep(null)
    this.apply(this.snapshot.portrait)
  }

  private invalidate(): void {
    this.generation++
    this.cancelPending()
    this.keep(null)
    this.failure = null
  }

  private apply(portrait: Portrait): void {
    const preparedSurface = this.kept?.surface ?? null
    const hasChanged = preparedSurface !== this.snapshot.preparedSurface || !deepEqual(portrait, this.snapshot.portrait)
    if (hasChanged) this.snapshot = { portrait: cloneSpeakerPortrait(portrait), preparedSurface }
    this.publish(this.snapshot.portrait, hasChanged)
  }
}
