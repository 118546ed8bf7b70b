/*
 * Logger shared by the preloading code; preload failures become warnings here.
 */
import { createLogger } from '@engine/base/log'

export const log = createLogger()

export function logPreloadFailure(error: unknown): void {
  log.warn('[Loading] 后台预加载失败', error)
}
