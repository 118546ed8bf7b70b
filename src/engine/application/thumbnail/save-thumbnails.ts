import { createLogger } from '@engine/base/log'
import type { ArchiveSnapshotOptions, ThumbnailMaker } from '@engine/types/archive'
import { GAME_VIEW_ID, type QEVEngine, QEVEngineAdapters } from '@engine/types/engine'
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

/** Makes the picture of a save: from a capture kept for it, else from the host's, else by drawing the page. */
export class SaveThumbnails implements ThumbnailMaker {
  /** `compressed` is made by the first save that needs it, and shared by the later ones. */
  private cached: { capture: string; compressed?: Promise<string> } | undefined
  private snapshotGeneration = 0
  private snapshotCapturePromise: Promise<void> | undefined

  constructor(private readonly engine: QEVEngine) {}

  async cacheGameSnapshot(): Promise<void> {
    const generation = ++this.snapshotGeneration
    const adapter = this.engine.getAdapter(QEVEngineAdapters.Screenshot)
    if (!adapter) return log.debug('cacheGameSnapshot 跳过(无 ScreenshotAdapter)')
    let capture: string | null = null
    try {
      capture = await adapter.captureGameView()
      if (!capture) log.warn('cacheGameSnapshot: adapter 返回 null')
    } catch (error) {
      log.warn('cacheGameSnapshot 失败:', error)
    }
    // After a failure an older capture goes too: it shows another moment of the story.
    if (generation === this.snapshotGeneration) this.cached = capture ? { capture } : undefined
  }

  async ensureGameSnapshot(): Promise<boolean> {
    if (this.cached) return false
    if (this.snapshotCapturePromise) return this.snapshotCapturePromise.then(() => false)
    const capturing = this.cacheGameSnapshot()
    this.snapshotCapturePromise = capturing
    await capturing
    if (this.snapshotCapturePromise === capturing) this.snapshotCapturePromise = undefined
    return true
  }

  hasGameSnapshot(): boolean {
    return this.cached !== undefined || this.snapshotCapturePromise !== undefined
  }

  clearGameSnapshot(): void {
    this.snapshotGeneration++
    this.snapshotCapturePromise = undefined
    this.cached = undefined
  }

  prepareSnapshotForSave(options?: ArchiveSnapshotOptions): Promise<string> {
    if (!this.cached) return this.captureSnapshot(options)
    this.cached.compressed ??= compressAdapterSnapshot(this.cached.capture)
    return this.cached.compressed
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
    const canvas = await captureElementAsCanvas(gameView, { width, height }, 1)
    return consumeCanvas(canvas, () =>
      useOptimizedCompression
        ? getBase64UriFromCanvas(canvas, quality, maxWidth, maxHeight)
        : compressCanvas2Base64(canvas, quality),
    )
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
