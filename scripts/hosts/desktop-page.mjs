/**
 * The shell's part inside the page. It is sent there as text and runs before the player, so it can use nothing
 * outside itself.
 * @param {{ binding: string, pid: number, platform: string, syncAnswers: Record<string, unknown> }} shell
 */
export function installDesktopPage({ binding, pid, platform, syncAnswers }) {
  if (window !== window.top) return
  const events = new EventTarget()

  /** @type {(channel: string, ...payload: unknown[]) => Promise<unknown>} */
  async function invoke(channel, ...payload) {
    const { answer, failure } = await Reflect.get(window, binding)(channel, payload)
    if (failure) throw Object.assign(new Error(failure.message), { code: failure.code })
    return answer
  }

  const ipc = {
    invoke,
    /** @type {(channel: string, ...payload: unknown[]) => void} */
    send: (channel, ...payload) => void invoke(channel, ...payload).catch(console.warn),
    /** @param {string} channel */
    sendSync: (channel) => syncAnswers[channel],
    /** @type {(channel: string, listener: (payload: unknown) => void) => () => void} */
    on(channel, listener) {
      /** @param {Event} event */
      const deliver = (event) => listener(Reflect.get(event, 'detail'))
      events.addEventListener(channel, deliver)
      return () => events.removeEventListener(channel, deliver)
    },
  }

  /** @type {(operation: string) => (...args: unknown[]) => Promise<unknown>} */
  const fileOperation =
    (operation) =>
    (...args) =>
      invoke(`fs:${operation}`, ...args)
  const simpleOperations = ['readdir', 'readFile', 'writeFile', 'rename', 'unlink', 'access', 'mkdir']
  const fs = {
    ...Object.fromEntries(simpleOperations.map((operation) => [operation, fileOperation(operation)])),
    /** @param {unknown[]} args */
    async open(...args) {
      const handle = await invoke('fs:open', ...args)
      return {
        /** @param {unknown} content */
        writeFile: (content) => invoke('fs:handle-write', handle, content),
        sync: () => invoke('fs:handle-sync', handle),
        close: () => invoke('fs:handle-close', handle),
      }
    },
  }

  // Every system takes "/" between names, and the shell resolves "." and ".." itself.
  /** @type {import('@engine/application/host/desktop-shell').DesktopPaths} */
  const path = {
    isAbsolute: (name) => /^([a-z]:)?[\\/]/i.test(name),
    join: (...parts) => parts.join('/').replaceAll('/./', '/'),
    dirname: (name) => name.replace(/[\\/][^\\/]*$/, ''),
    basename: (name) => name.replace(/^.*[\\/]/, ''),
  }

  // The page has no module runtime behind it, so it offers the two modules of which it has a part.
  const nodeModules = new Map(Object.entries({ 'node:path': path, 'node:fs/promises': fs }))
  /** @param {string} specifier */
  function loadNodeModule(specifier) {
    if (!nodeModules.has(specifier)) throw new Error(`This shell has no module "${specifier}".`)
    return nodeModules.get(specifier)
  }

  Object.defineProperty(navigator, 'userAgent', { value: `${navigator.userAgent} QEVDesktopShell/1.0` })
  Object.assign(window, {
    __QEV_PROCESS__: { type: 'renderer', pid, platform, versions: { qevShell: '1.0' } },
    __QEV_BUFFER__: Uint8Array,
    __QEV_DESKTOP__: { ipc, fs, path, loadNodeModule },
    [`${binding}Events`]: events,
    // A browser lets a page close only a window that a script opened.
    close: () => ipc.send('player-window:close'),
  })
}
