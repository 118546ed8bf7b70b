import { createLogger } from '@engine/base/log'
import type { ScreenshotAdapter } from '@engine/types/host'
import { findGameView, isLargeEnoughToCapture } from '../thumbnail/game-view-element'
import { tryGetDesktopIpc } from './desktop-shell'
import { withPageCaptureOverlaysHidden } from './page-capture-overlays'

const log = createLogger('[DesktopScreenshotAdapter]')

/** Lets the shell capture the page as it is on the screen. */
export class DesktopScreenshotAdapter implements ScreenshotAdapter {
  constructor(private readonly gameView: () => HTMLElement | null | undefined = findGameView) {}

  async captureGameView(): Promise<string | null> {
    const element = this.gameView()
    if (element) return this.captureElement(element)
    log.warn('未找到游戏视图元素 #game-view')
    return null
  }

  async captureElement(element: HTMLElement): Promise<string | null> {
    const { left: x, top: y, width, height } = element.getBoundingClientRect()
    const region = { x, y, width, height }
    if (!isLargeEnoughToCapture(region)) {
      log.warn('元素太小，无法截图:', region)
      return null
    }
    try {
      const answer = await withPageCaptureOverlaysHidden(region, async () =>
        tryGetDesktopIpc()?.invoke('capture-page-region', region, window.devicePixelRatio || 1),
      )
      return typeof answer === 'string' ? answer : null
    } catch (error) {
      log.warn('截图请求失败:', error)
      return null
    }
  }
}
