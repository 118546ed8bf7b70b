import type { FileSystemAdapter } from '@engine/types/host'

/** For the temporary engine that draws a gallery scene: it must neither see nor touch the player's files. */
export const SCENE_PREVIEW_FILE_SYSTEM: FileSystemAdapter = {
  readDir: async () => [],
  readFile: async () => null,
  exists: async () => false,
  writeFile: async () => {},
  deleteFile: async () => {},
  mkdir: async () => {},
}

export function sceneRenderAbortError(signal: AbortSignal | undefined): Error {
  return signal?.reason instanceof Error ? signal.reason : new DOMException('场景预览已取消', 'AbortError')
}
