import { createDeferred } from '@engine/base/deferred'
import { createLogger } from '@engine/base/log'
import type { ArchiveSnapshotOptions, ThumbnailMaker } from '@engine/types/archive'
import { GAME_VIEW_ID, type QEVEngine, QEVEngineAdapters } from '@engine/types/engine'
import type { ScreenshotAdapter } from '@engine/types/host'
import { captureElementAsCanvas } from './html-capture'
import {
  ARCHIVE_SNAPSHOT_QUALITY,
  ARCHIVE_SNAPSHOT_WIDTH,
  compressArchiveSnapshot,
  compressCanvas2Base64,
  consumeCanvas,
  getBase64UriFromCanvas,
} from './image-encoding'

const log = createLogger('[存档系统]')

interface CachedSnapshot {
  /** Never rejects. Null if the host could not capture the game. */
  capture: Promise<string | null>
  /** Settles once the page may change without getting into the picture. */
  whenCopied: Promise<void>
  /** Made by the first save that needs it, and shared by the later ones. */
  compressed?: Promise<string>
}

/** Makes the picture of a save: from a capture kept for it, else from the host's, else by drawing the page. */
export class SaveThumbnails implements ThumbnailMaker {
  private cached: CachedSnapshot | undefined

  constructor(private readonly engine: QEVEngine) {}

  async cacheGameSnapshot(): Promise<void> {
    const adapter = this.engine.getAdapter(QEVEngineAdapters.Screenshot)
    if (!adapter) return log.debug('cacheGameSnapshot 跳过(无 ScreenshotAdapter)')
    const copied = createDeferred()
    const capture = captureForLater(adapter, copied.resolve)
    const snapshot: CachedSnapshot = { capture, whenCopied: Promise.race([copied.promise, capture.then(() => {})]) }
    // An older capture goes even if this one fails: it shows another moment of the story.
    this.cached = snapshot
    void capture.then((picture) => {
      if (!picture && this.cached === snapshot) this.cached = undefined
    })
    await snapshot.whenCopied
  }

  async ensureGameSnapshot(): Promise<boolean> {
    if (this.cached) return this.cached.whenCopied.then(() => false)
    await this.cacheGameSnapshot()
    return true
  }

  hasGameSnapshot(): boolean {
    return this.cached !== undefined
  }

  clearGameSnapshot(): void {
    this.cached = undefined
  }

  async prepareSnapshotForSave(options?: ArchiveSnapshotOptions): Promise<string> {
    const { cached } = this
    const capture = await cached?.capture
    if (!cached || !capture) return this.captureSnapshot(options)
    cached.compressed ??= compressAdapterSnapshot(capture)
    return cached.compressed
  }

  private async captureSnapshot(options?: ArchiveSnapshotOptions): Promise<string> {
    try {
      const capture = await this.engine.getAdapter(QEVEngineAdapters.Screenshot)?.captureGameView()
      if (capture) {
        log.debug('ScreenshotAdapter 截图成功')
        return compressAdapterSnapshot(capture)
      }
    } catch (error) {
      log.warn('ScreenshotAdapter 截图失败，改用 html2canvas:', error)
    }
    return this.captureFallbackSnapshot(options)
  }

  private async captureFallbackSnapshot({
    useOptimizedCompression = true,
    quality = ARCHIVE_SNAPSHOT_QUALITY,
    maxWidth = ARCHIVE_SNAPSHOT_WIDTH,
    maxHeight,
  }: ArchiveSnapshotOptions = {}): Promise<string> {
    const gameView = this.engine.findRootContainerElement()
    if (gameView?.id !== GAME_VIEW_ID) throw new Error('无法找到游戏视图元素 #game-view')
    log.debug('使用 html2canvas 截图')
    const { width, height } = this.engine.getConfig()
    const canvas = await captureElementAsCanvas(gameView, { width, height }, 1, { isForWaitingSave: true })
    return consumeCanvas(canvas, () =>
      useOptimizedCompression
        ? getBase64UriFromCanvas(canvas, quality, maxWidth, maxHeight)
        : compressCanvas2Base64(canvas, quality),
    )
  }
}

async function captureForLater(adapter: ScreenshotAdapter, onCopied: () => void): Promise<string | null> {
  try {
    const capture = await adapter.captureGameView(onCopied)
    if (!capture) log.warn('cacheGameSnapshot: adapter 返回 null')
    return capture
  } catch (error) {
    log.warn('cacheGameSnapshot 失败:', error)
    return null
  }
}

async function compressAdapterSnapshot(image: string): Promise<string> {
  try {
    return await compressArchiveSnapshot(image)
  } catch (error) {
    log.warn('缩略图压缩失败，保留原图', error)
    return image
  }
}
