export const VISUAL_UI_ASSET_TIMEOUT_MS = 15_000

/** Ends only the waiting: the load itself goes on. */
export function withAssetTimeout<Value>(load: Promise<Value>, message: string): Promise<Value> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(message)), VISUAL_UI_ASSET_TIMEOUT_MS)
    load.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
