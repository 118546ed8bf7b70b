/** What an extension's resources need of the page. */
export interface ResourceRuntime {
  /**
   * Browser calls gathered behind one object, so that a caller can swap single members by
   * spreading browserRuntime.
   */
  createBlob(parts: BlobPart[], options: BlobPropertyBag): Blob
  createObjectURL(blob: Blob): string
  revokeObjectURL(url: string): void
  createWorker(url: string, options: WorkerOptions): Worker
  importModule(url: string): Promise<unknown>
}

export const browserRuntime: ResourceRuntime = {
  createBlob: (parts, options) => new Blob(parts, options),
  createObjectURL: (blob) => URL.createObjectURL(blob),
  revokeObjectURL: (url) => URL.revokeObjectURL(url),
  createWorker: (url, options) => new Worker(url, options),
  // The address is known only at run time, so the marker tells Vite to leave this import
  // unanalysed.
  importModule: (url) => import(/* @vite-ignore */ url),
}
