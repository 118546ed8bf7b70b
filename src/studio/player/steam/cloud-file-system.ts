import type { FileSystemAdapter } from '@engine/types/host'
import type { SteamAdapter } from '@engine/types/steam'

/** A save writes several files in a row, which should travel together. */
const SYNC_DELAY_MS = 1000

interface SteamCloudFileSystem {
  fileSystem: FileSystemAdapter
  /** Synchronises now. */
  flush(): void
}

/** Asks the host to synchronise the cloud shortly after the last change to a file. */
export function createSteamCloudFileSystem(
  files: FileSystemAdapter,
  steam: Pick<SteamAdapter, 'request'>,
): SteamCloudFileSystem {
  let timer: ReturnType<typeof setTimeout> | undefined

  function flush(): void {
    clearTimeout(timer)
    window.removeEventListener('beforeunload', flush)
    steam.request({ type: 'cloud.sync' }).catch(() => {})
  }

  async function syncAfter(change: Promise<void>): Promise<void> {
    await change
    clearTimeout(timer)
    timer = setTimeout(flush, SYNC_DELAY_MS)
    // Leaving the game writes what is left, and the page goes before the delay is over.
    window.addEventListener('beforeunload', flush)
  }

  const fileSystem: FileSystemAdapter = {
    resolvePath: files.resolvePath?.bind(files),
    readDir: (path) => files.readDir(path),
    readFile: (path) => files.readFile(path),
    exists: (path) => files.exists(path),
    mkdir: (path, options) => files.mkdir(path, options),
    writeFile: (path, content) => syncAfter(files.writeFile(path, content)),
    writeFileAtomic: (path, content) =>
      syncAfter(files.writeFileAtomic?.(path, content) ?? files.writeFile(path, content)),
    deleteFile: (path) => syncAfter(files.deleteFile(path)),
  }
  return { fileSystem, flush }
}
