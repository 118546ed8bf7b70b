/*
 * Starts the reset without waiting, and logs a failure.
 */
import type { ConfigAPI } from '@qev-studio/sdk'

export function resetSettings(config: ConfigAPI): void {
  config.reset().catch((error: unknown) => console.error('[settings-screen] 恢复默认设置失败', error))
}
