import { withinTime } from '@engine/base/signals'

export const VISUAL_UI_ASSET_TIMEOUT_MS = 30_000
/** What belongs to the running game shows without its late pictures and fonts from then on. */
export const PATIENCE_IN_GAME_MS = 2000
/** For backgrounds. An image element appears when it is whole, but they would be seen half-drawn. */
export const PATIENCE_FOR_BACKGROUNDS_MS = 10_000

/** Ends only the waiting: the load itself goes on. */
export async function withAssetTimeout<Value>(load: Promise<Value>, message: string): Promise<Value> {
  const loaded = await withinTime(
    load.then((value) => ({ value })),
    VISUAL_UI_ASSET_TIMEOUT_MS,
  )
  if (!loaded) throw new Error(message)
  return loaded.value
}
