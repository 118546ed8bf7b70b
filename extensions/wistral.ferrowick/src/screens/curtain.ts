import type { EngineSDKContext } from '@qev-studio/sdk'
import { prefersReducedMotion } from '../page/reduced-motion'

const 帷幕打开时长 = 480
/** How long the curtain takes to close over a scene that the player leaves, in milliseconds. */
export const 场景离场时长 = 280

/** Covers the stage in black. */
export async function 合上场景帷幕(context: EngineSDKContext, durationMs = 0): Promise<void> {
  await context.curtain.fadeOut({ color: '#000000', duration: prefersReducedMotion() ? 0 : durationMs })
}

export async function 打开场景帷幕(context: EngineSDKContext): Promise<void> {
  if (!context.flow.signal.aborted) await context.curtain.fadeIn({ duration: 帷幕打开时长 })
}
