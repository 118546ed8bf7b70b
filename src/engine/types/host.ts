export type FileContent = string | Uint8Array

/** The files of the desktop shell. Relative paths lie under the adapter's base folder. */
export interface FileSystemAdapter {
  resolvePath?(path: string): string
  /** The names of the entries; none for a missing folder. */
  readDir(path: string): Promise<string[]>
  /** UTF-8 text, or null for a missing file. */
  readFile(path: string): Promise<string | null>
  /** Creates missing parent folders. */
  writeFile(path: string, content: FileContent): Promise<void>
  /** An interrupted write leaves the old file or the new one, never half of one. */
  writeFileAtomic?(path: string, content: FileContent): Promise<void>
  /** A missing file is no failure. */
  deleteFile(path: string): Promise<void>
  exists(path: string): Promise<boolean>
  mkdir(path: string, options?: { recursive?: boolean }): Promise<void>
}

export interface ExternalUrlAdapter {
  openExternal(url: string): void | Promise<void>
}

export interface ScreenshotAdapter {
  /**
   * An image data URL, or null when the game view could not be captured. Drawing one from the page takes seconds; a host
   * that does so calls `onCopied` as soon as changes of the page no longer get into the picture.
   */
  captureGameView(onCopied?: () => void): Promise<string | null>
  captureElement?(element: HTMLElement): Promise<string | null>
}

export interface GameWindowController {
  canFullscreen(): boolean
  getFullscreen(): Promise<boolean>
  setFullscreen(fullscreen: boolean): Promise<void>
  subscribeFullscreen(listener: (fullscreen: boolean) => void): () => void
}

/** Marks overlays of the page that must not appear in a capture. */
export const PAGE_CAPTURE_OVERLAY_ATTRIBUTE = 'data-hide-during-page-capture'
