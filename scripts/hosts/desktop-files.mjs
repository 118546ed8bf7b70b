import * as fs from 'node:fs/promises'
import { resolve, sep } from 'node:path'

/**
 * The channels behind the page's file facility. A project's extensions run in that page, so it gets the one folder
 * and not the disk.
 * @param {string} folder An absolute path.
 */
export function createFileChannels(folder) {
  /** @type {Map<unknown, fs.FileHandle>} */
  const handles = new Map()
  let nextHandle = 1

  /** @param {unknown} path */
  function inside(path) {
    const resolved = resolve(folder, String(path))
    if (resolved === folder || resolved.startsWith(folder + sep)) return resolved
    throw Object.assign(new Error(`${resolved} is outside the user data folder`), { code: 'EACCES' })
  }

  /** @param {unknown} id */
  function handle(id) {
    const found = handles.get(id)
    if (!found) throw Object.assign(new Error('The file is not open'), { code: 'EBADF' })
    return found
  }

  /** @param {unknown} content */
  const writable = (content) => (content instanceof Uint8Array ? content : String(content))

  /** @type {Record<string, import('./desktop-shell.mjs').ChannelHandler>} */
  const channels = {
    'fs:readdir': (path) => fs.readdir(inside(path)),
    async 'fs:readFile'(path, encoding) {
      const bytes = await fs.readFile(inside(path))
      return encoding ? bytes.toString('utf8') : new Uint8Array(bytes)
    },
    'fs:writeFile': (path, content) => fs.writeFile(inside(path), writable(content)),
    'fs:rename': (from, to) => fs.rename(inside(from), inside(to)),
    'fs:unlink': (path) => fs.unlink(inside(path)),
    'fs:access': (path) => fs.access(inside(path)),
    'fs:mkdir': (path, options) => fs.mkdir(inside(path), { recursive: Object(options).recursive === true }),
    async 'fs:open'(path, flags, mode) {
      const id = nextHandle++
      handles.set(id, await fs.open(inside(path), String(flags), Number(mode)))
      return id
    },
    'fs:handle-write': (id, content) => handle(id).writeFile(writable(content)),
    'fs:handle-sync': (id) => handle(id).sync(),
    async 'fs:handle-close'(id) {
      await handle(id).close()
      handles.delete(id)
    },
  }

  /** For the files that a page had open when it ended. */
  const closeAll = () => Promise.allSettled([...handles.values()].map((open) => open.close()))
  return { channels, closeAll }
}
