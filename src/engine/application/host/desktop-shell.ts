import type { FileContent } from '@engine/types/host'

/** The page's end of the shell's message channels. */
export interface DesktopIpc {
  invoke(channel: string, ...payload: unknown[]): Promise<unknown>
  /** A message without an answer. */
  send(channel: string, ...payload: unknown[]): void
  sendSync(channel: string): unknown
  /** Returns the remover. */
  on(channel: string, listener: (payload: unknown) => void): () => void
}

export interface DesktopFileHandle {
  writeFile(content: FileContent): Promise<void>
  /** Flushes the data to the storage device. */
  sync(): Promise<void>
  close(): Promise<void>
}

/** Takes absolute paths. A failure for want of a file or folder has the `code` "ENOENT". */
export interface DesktopFiles {
  readdir(path: string): Promise<string[]>
  readFile(path: string, encoding: 'utf8'): Promise<string>
  readFile(path: string): Promise<Uint8Array>
  /** Only shells that can answer without waiting offer it. */
  existsSync?(path: string): boolean
  writeFile(path: string, content: FileContent): Promise<void>
  /** Creates the file, and fails if there is one. */
  open(path: string, flags: 'wx', mode: number): Promise<DesktopFileHandle>
  rename(from: string, to: string): Promise<void>
  unlink(path: string): Promise<void>
  access(path: string): Promise<void>
  mkdir(path: string, options: { recursive: boolean }): Promise<unknown>
}

export interface DesktopPaths {
  isAbsolute(path: string): boolean
  join(...parts: string[]): string
  dirname(path: string): string
  basename(path: string): string
}

export interface DesktopShell {
  /** In the shell's pages. */
  ipc?: DesktopIpc
  /** In the shell's main process. */
  app?: { getUserDataPath(): string }
  /** Opens a web address in the system's browser. */
  openExternal?(url: string): Promise<void>
  /** Returns a built-in module such as "node:path". Throws for one that the shell does not have. */
  loadNodeModule(specifier: string): unknown
  fs: DesktopFiles
  path: DesktopPaths
}

export interface HostProcess {
  /** "renderer" in the shell's pages. */
  type?: string
  pid?: number
  platform?: string
  versions?: { qevShell?: string; node?: string }
}

declare global {
  /** The desktop shell sets these two before any script of the page runs. */
  var __QEV_DESKTOP__: DesktopShell | undefined
  var __QEV_PROCESS__: HostProcess | undefined
}

export function getHostProcess(): HostProcess | undefined {
  return globalThis.__QEV_PROCESS__
}

export function tryGetDesktopShell(): DesktopShell | null {
  return globalThis.__QEV_DESKTOP__ ?? null
}

/** The one way to the shell's channels; null under any other host. */
export function tryGetDesktopIpc(): DesktopIpc | null {
  return tryGetDesktopShell()?.ipc ?? null
}
