import { createLogger } from '@engine/base/log'
import type { ScreenshotAdapter } from '@engine/types/host'
import { findGameView } from '../thumbnail/game-view-element'
import { captureElementAsCanvas } from '../thumbnail/html-capture'
import {
  ARCHIVE_SNAPSHOT_QUALITY,
  ARCHIVE_SNAPSHOT_WIDTH,
  compressCanvas2Base64,
  consumeCanvas,
} from '../thumbnail/image-encoding'

const log = createLogger('[WebScreenshotAdapter]')

/** For hosts that cannot capture their window: the page draws itself, at the size of a thumbnail. */
export class WebScreenshotAdapter implements ScreenshotAdapter {
  async captureGameView(onCopied?: () => void): Promise<string | null> {
    const element = findGameView()
    if (!element) return null
    const box = element.getBoundingClientRect()
    const width = element.clientWidth || Math.round(box.width)
    const height = element.clientHeight || Math.round(box.height)
    const scale = Math.min(box.width / width, box.height / height, ARCHIVE_SNAPSHOT_WIDTH / width, 1)
    try {
      const canvas = await captureElementAsCanvas(element, { width, height }, scale, {
        onCopied,
        // Otherwise the picture is kept for saves to come.
        isForWaitingSave: !onCopied,
      })
      return await consumeCanvas(canvas, () => compressCanvas2Base64(canvas, ARCHIVE_SNAPSHOT_QUALITY))
    } catch (error) {
      log.warn('截图失败:', error)
      return null
    }
  }
}
