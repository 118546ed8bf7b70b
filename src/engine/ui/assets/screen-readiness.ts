import { createLogger } from '@engine/base/log'
import { deepEqual } from '@engine/base/records'
import { withinTime } from '@engine/base/signals'
import { affectsResources } from './css-resources'
import { isLoadableFont, renewFontFaces } from './fonts'
import { preloadVisualUIImages, retainVisualUIImages } from './images'
import {
  collectMountedBackgrounds,
  collectMountedVisualUIFonts,
  collectMountedVisualUIImages,
  mountedImageElements,
} from './mounted-assets'
import {
  decodeMountedVisualUIImages,
  markImageWhileLoading,
  markLateImages,
  mountedVisualUIImagesReady,
} from './mounted-images'
import { mergeAssetNeeds, preloadVisualUIAssets, type VisualUIAssetNeeds, visualUIAssetsReady } from './needs'
import { PATIENCE_FOR_BACKGROUNDS_MS, PATIENCE_IN_GAME_MS } from './timeout'

const log = createLogger('[visual-ui]')

export type AssetReadinessStatus = 'loading' | 'ready' | 'error'

interface ReadinessRequest {
  declared: VisualUIAssetNeeds
  /** A screen that has been ready stays so while this is the same value. */
  key: unknown
  enabled: boolean
  retries: number
  /** The game goes on around the screen. It shows without what failed, since a notice would cover the game. */
  isPartOfGame: boolean
}

export interface ReadinessVerdict {
  status: AssetReadinessStatus
  key: unknown
}

/** One try at loading everything that a scan found. A newer attempt replaces it, and its outcome no longer counts. */
interface Attempt {
  needs: VisualUIAssetNeeds
  sources: Map<HTMLImageElement, string>
  outcome: AssetReadinessStatus
  releaseImages(): void
}

const WATCHED_CHANGES: MutationObserverInit = {
  subtree: true,
  childList: true,
  characterData: true,
  attributeFilter: ['src', 'srcset', 'style', 'class'],
  attributeOldValue: true,
}

/** Watches the markup of one mounted screen, loads what it needs, and says when it may show. */
export class ScreenReadiness {
  private readonly observer = new MutationObserver((changes) => this.notice(changes))
  private request?: ReadinessRequest
  private attempt?: Attempt
  private verdict?: ReadinessVerdict
  /** Once the player has seen the screen, assets that are added later never cover it again. */
  private isLatched = false
  /**
   * What a retry cannot load either is left out. It may be missing for good, and many screens close only by a press on
   * something that the failure covers.
   */
  private hasRetried = false
  /** When the screen that is asked for began to load. */
  private loadingSinceMs?: number
  private scanFrame?: number
  private fontRenewal?: Promise<void>

  constructor(
    private readonly root: HTMLElement,
    private readonly onVerdict: (verdict: ReadinessVerdict) => void,
  ) {
    this.observer.observe(root, WATCHED_CHANGES)
  }

  /** Call after the commit that drew the markup for this request. */
  update(request: ReadinessRequest): void {
    const previous = this.request ?? request
    this.request = request
    if (request.key !== previous.key) {
      this.isLatched = false
      this.hasRetried = false
      this.loadingSinceMs = undefined
    }
    if (request.retries === previous.retries) this.requestScan()
    else this.retry()
    this.publish()
  }

  /** Call after the commit that drew the verdict: a screen shown any earlier would flash before its enter motion. */
  confirm(verdict: ReadinessVerdict): void {
    if (!this.isLatched) this.notice(this.observer.takeRecords())
    if (verdict !== this.verdict) return
    if (verdict.status === 'ready') this.isLatched = true
    this.markRoot(verdict.status)
  }

  destroy(): void {
    this.observer.disconnect()
    if (this.scanFrame !== undefined) cancelAnimationFrame(this.scanFrame)
    this.dropAttempt()
  }

  private retry(): void {
    const renewal = renewFontFaces().then(() => {
      if (this.fontRenewal === renewal) this.fontRenewal = undefined
    })
    this.fontRenewal = renewal
    this.hasRetried = true
    this.dropAttempt()
    this.scan()
  }

  private notice(changes: MutationRecord[]): void {
    if (this.scanFrame === undefined && changes.some(affectsResources)) this.requestScan()
  }

  private requestScan(): void {
    if (!this.isLatched) {
      this.scan()
      return
    }
    this.scanFrame ??= requestAnimationFrame(() => {
      this.scanFrame = undefined
      this.scan()
    })
  }

  private scan(): void {
    const { root, request, attempt: previous } = this
    if (!request) return
    this.observer.takeRecords()
    const fonts = collectMountedVisualUIFonts(root).filter(isLoadableFont)
    const needs = mergeAssetNeeds(request.declared, { images: collectMountedVisualUIImages(root), fonts })
    const sources = new Map(mountedImageElements(root).map((image) => [image, image.src]))
    if (previous && deepEqual(needs, previous.needs) && haveSameSources(sources, previous.sources)) return

    const isReady = !this.fontRenewal && visualUIAssetsReady(needs) && mountedVisualUIImagesReady(root)
    const releaseImages = retainVisualUIImages(needs.images)
    this.dropAttempt()
    this.attempt = { needs, sources, releaseImages, outcome: isReady ? 'ready' : 'loading' }
    for (const image of sources.keys()) markImageWhileLoading(image)
    if (!isReady) void this.load(this.attempt)
    this.publish()
  }

  private async load(attempt: Attempt): Promise<void> {
    // A text that changes each second needs another attempt each time.
    this.loadingSinceMs ??= performance.now()
    const sinceMs = this.loadingSinceMs
    const within = (loading: Promise<unknown>, patienceMs: number) =>
      withinTime(loading, Math.max(0, sinceMs + patienceMs - performance.now()))
    const isPartOfGame = this.request?.isPartOfGame
    let outcome: AssetReadinessStatus = 'ready'
    try {
      const loading = this.loadNeeds(attempt)
      await (isPartOfGame ? within(loading, PATIENCE_IN_GAME_MS) : loading)
    } catch (error) {
      outcome = 'error'
      if (attempt === this.attempt) log.warn('resource loading failed', error)
    }
    // Only now: the elements may have been mounted since.
    const waitsLonger = isPartOfGame && attempt === this.attempt
    if (waitsLonger) await within(this.settleBackgrounds(), PATIENCE_FOR_BACKGROUNDS_MS)
    attempt.outcome = outcome
    if (attempt !== this.attempt) return
    if (isPartOfGame && !this.isLatched) markLateImages(this.root)
    this.publish()
  }

  /** Each for itself: one that is missing must not end the wait for the others. */
  private settleBackgrounds(): Promise<unknown> {
    return Promise.allSettled(collectMountedBackgrounds(this.root).map((url) => preloadVisualUIImages([url])))
  }

  private async loadNeeds(attempt: Attempt): Promise<void> {
    if (this.fontRenewal) await this.fontRenewal
    await preloadVisualUIAssets(attempt.needs)
    if (attempt === this.attempt) await decodeMountedVisualUIImages(this.root)
  }

  private dropAttempt(): void {
    this.attempt?.releaseImages()
    this.attempt = undefined
  }

  private publish(): void {
    const { request, attempt, verdict } = this
    if (!request || !attempt) return
    const mayShow = this.isLatched || ((this.hasRetried || request.isPartOfGame) && attempt.outcome === 'error')
    const outcome = mayShow ? 'ready' : attempt.outcome
    const status = outcome === 'ready' && !request.enabled ? 'loading' : outcome
    if (status === verdict?.status && request.key === verdict.key) return
    // Hiding cannot wait for the next render: the browser may paint the incomplete markup before it.
    if (status === 'loading') this.markRoot(status)
    this.verdict = { status, key: request.key }
    this.onVerdict(this.verdict)
  }

  private markRoot(status: AssetReadinessStatus): void {
    this.root.setAttribute('data-visual-ui-assets', status)
    this.root.toggleAttribute('inert', status === 'loading')
  }
}

function haveSameSources(first: Attempt['sources'], second: Attempt['sources']): boolean {
  return first.size === second.size && [...first].every(([image, source]) => second.get(image) === source)
}
