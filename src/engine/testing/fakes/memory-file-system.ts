/*
 * Holds files as text in one map and made folders in a set, with no tree behind them. A folder
 * therefore also exists as soon as some stored path lies below it.
 */
import type { FileContent, FileSystemAdapter } from '@engine/types/host'

/** Paths are taken as they are written. Tests read and plant files through `files`, and spy to make a call fail. */
export class MemoryFileSystem implements FileSystemAdapter {
  readonly files = new Map<string, string>()
  private readonly folders = new Set<string>()

  async readDir(path: string): Promise<string[]> {
    const inside = [...this.files.keys(), ...this.folders].filter((entry) => entry.startsWith(`${path}/`))
    // With `a/b/c.txt` and `a/d.txt` stored, reading `a` gives `b` and `d`. The set drops repeats
    // from a folder with several entries.
    return [...new Set(inside.map((entry) => entry.slice(path.length + 1).replace(/\/.*/, '')))]
  }

  async readFile(path: string): Promise<string | null> {
    return this.files.get(path) ?? null
  }

  async writeFile(path: string, content: FileContent): Promise<void> {
    // Bytes are decoded as UTF-8, so reading gives text either way.
    this.files.set(path, typeof content === 'string' ? content : new TextDecoder().decode(content))
  }

  writeFileAtomic(path: string, content: FileContent): Promise<void> {
    return this.writeFile(path, content)
  }

  async deleteFile(path: string): Promise<void> {
    this.files.delete(path)
  }

  async exists(path: string): Promise<boolean> {
    return this.files.has(path) || this.folders.has(path) || (await this.readDir(path)).length > 0
  }

  async mkdir(path: string): Promise<void> {
    this.folders.add(path)
  }
}
