import { getOrCreate } from '@engine/base/maps'
import { isRecord } from '@engine/base/records'
import { sleep } from '@engine/base/signals'
import type { FileContent, FileSystemAdapter } from '@engine/types/host'
import {
  type DesktopFileHandle,
  type DesktopFiles,
  type DesktopPaths,
  type DesktopShell,
  getHostProcess,
  tryGetDesktopShell,
} from './desktop-shell'

const USER_DATA_PATH_CHANNEL = 'app:getUserDataPathSync'
const NOT_THE_SHELL = '[studio-fs-adapter] 既没有页面消息通道也没有应用对象，当前环境不是桌面外壳'
const OWNER_ONLY = 0o600
const RENAME_TRIES = 20
const RENAME_PAUSE_MS = 50

const userDataPaths = new WeakMap<DesktopShell, string>()

/** Asked only once, because the page stands still until the shell has answered. */
export function getUserDataPath(): string {
  const shell = requireDesktopShell()
  return getOrCreate(userDataPaths, shell, () => askForUserDataPath(shell))
}

export function createStudioFsAdapter(): DesktopFsAdapter {
  return new DesktopFsAdapter({ baseDir: getUserDataPath() })
}

export class DesktopFsAdapter implements FileSystemAdapter {
  private readonly baseDir: string
  private readonly fs: DesktopFiles
  private readonly path: DesktopPaths

  constructor({ baseDir }: { baseDir: string }, shell: Pick<DesktopShell, 'fs' | 'path'> = requireDesktopShell()) {
    this.baseDir = baseDir
    this.fs = shell.fs
    this.path = shell.path
  }

  resolvePath(path: string): string {
    return this.path.isAbsolute(path) ? path : this.path.join(this.baseDir, path)
  }

  readDir(path: string): Promise<string[]> {
    return unlessMissing(this.fs.readdir(this.resolvePath(path)), [])
  }

  readFile(path: string): Promise<string | null> {
    return unlessMissing(this.fs.readFile(this.resolvePath(path), 'utf8'), null)
  }

  async writeFile(path: string, content: FileContent): Promise<void> {
    const target = this.resolvePath(path)
    await this.mkdir(this.path.dirname(target), { recursive: true })
    await this.fs.writeFile(target, writable(content))
  }

  async writeFileAtomic(path: string, content: FileContent): Promise<void> {
    const target = this.resolvePath(path)
    const folder = this.path.dirname(target)
    await this.mkdir(folder, { recursive: true })
    // Beside the target, because only a rename within one volume is a single step.
    const temporary = this.path.join(folder, temporaryName(this.path.basename(target)))
    let openHandle: DesktopFileHandle | undefined
    try {
      openHandle = await this.fs.open(temporary, 'wx', OWNER_ONLY)
      await openHandle.writeFile(writable(content))
      await openHandle.sync()
      await openHandle.close()
      openHandle = undefined
      await this.replace(temporary, target)
    } catch (error) {
      await openHandle?.close().catch(ignore)
      await this.fs.unlink(temporary).catch(ignore)
      throw error
    }
  }

  /** Windows refuses it while another program, such as a virus scanner, has one of the files open. */
  private async replace(temporary: string, target: string): Promise<void> {
    for (let triesLeft = RENAME_TRIES - 1; ; triesLeft--) {
      try {
        return await this.fs.rename(temporary, target)
      } catch (error) {
        if (!isInUse(error) || triesLeft === 0) throw error
      }
      await sleep(RENAME_PAUSE_MS)
    }
  }

  deleteFile(path: string): Promise<void> {
    return unlessMissing(this.fs.unlink(this.resolvePath(path)), undefined)
  }

  exists(path: string): Promise<boolean> {
    return this.fs.access(this.resolvePath(path)).then(
      () => true,
      () => false,
    )
  }

  async mkdir(path: string, options?: { recursive?: boolean }): Promise<void> {
    await this.fs.mkdir(this.resolvePath(path), { recursive: options?.recursive === true })
  }
}

function requireDesktopShell(): DesktopShell {
  const shell = tryGetDesktopShell()
  if (!shell) throw new Error(NOT_THE_SHELL)
  return shell
}

function askForUserDataPath({ ipc, app }: DesktopShell): string {
  if (!ipc) {
    if (!app) throw new Error(NOT_THE_SHELL)
    return app.getUserDataPath()
  }
  const answer = ipc.sendSync(USER_DATA_PATH_CHANNEL)
  if (typeof answer === 'string') return answer
  throw new Error(
    `[studio-fs-adapter] 无法从桌面外壳的主进程获取用户数据路径，请在主进程注册 "${USER_DATA_PATH_CHANNEL}" 的同步处理器`,
  )
}

function temporaryName(fileName: string): string {
  return `.${fileName}.${getHostProcess()?.pid ?? 0}.${Date.now()}-${Math.random().toString(16).slice(2)}.tmp`
}

/** Extensions are plain scripts and may hand over anything. */
function writable(content: unknown): FileContent {
  return content instanceof Uint8Array ? content : String(content)
}

async function unlessMissing<Result, Missing>(work: Promise<Result>, missing: Missing): Promise<Result | Missing> {
  try {
    return await work
  } catch (error) {
    if (isRecord(error) && error.code === 'ENOENT') return missing
    throw error
  }
}

function isInUse(error: unknown): boolean {
  return isRecord(error) && ['EPERM', 'EACCES', 'EBUSY'].includes(String(error.code))
}

function ignore(): void {}
