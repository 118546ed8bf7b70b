import type { PreloadResource } from '@engine/types/operation'
import { ScriptingRunAbortError } from '../runtime/errors'
import { resourceKey } from './resources'

const MAX_CONCURRENT_LOADS = 2

interface LoadingProgress {
  completed: number
  total: number
  percentage: number
}

type ResourceLoader = (resource: PreloadResource, signal: AbortSignal) => Promise<void>

interface Entry {
  /** Aborted when the resource is no longer wanted, even after it has loaded: that frees what was prepared. */
  controller: AbortController
  task: Promise<void>
  isCompleted: boolean
}

/** Loads the resources of the latest request. What an earlier request already began is kept, the rest cancelled. */
export class ResourceLoadingSession {
  private readonly controller = new AbortController()
  private readonly entries = new Map<string, Entry>()
  private requestedCount = 0
  private activeLoads = 0
  private mostLoads = MAX_CONCURRENT_LOADS
  private readonly waiters: (() => void)[] = []

  constructor(
    private readonly load: ResourceLoader,
    private readonly onProgress: (progress: LoadingProgress) => void = () => {},
  ) {}

  get signal(): AbortSignal {
    return this.controller.signal
  }

  /** Fails with the first load that fails; the next request that names it tries again. */
  async request(resources: readonly PreloadResource[], mostLoads = MAX_CONCURRENT_LOADS): Promise<void> {
    this.signal.throwIfAborted()
    this.mostLoads = mostLoads
    const requested = new Map(resources.map((resource) => [resourceKey(resource), resource]))
    this.requestedCount = requested.size
    for (const [key, entry] of this.entries) {
      if (requested.has(key)) continue
      this.entries.delete(key)
      entry.controller.abort(new ScriptingRunAbortError('资源已不在预加载范围内'))
    }

    const tasks = [...requested].map(([key, resource]) => (this.entries.get(key) ?? this.start(key, resource)).task)
    this.publishProgress()
    await Promise.all(tasks)
  }

  dispose(): void {
    if (this.signal.aborted) return
    const reason = new ScriptingRunAbortError('资源加载会话已结束')
    this.controller.abort(reason)
    for (const entry of this.entries.values()) entry.controller.abort(reason)
    this.entries.clear()
    this.onProgress({ completed: 0, total: 0, percentage: 0 })
    this.wakeWaiters()
  }

  private start(key: string, resource: PreloadResource): Entry {
    const controller = new AbortController()
    const entry: Entry = { controller, task: this.loadInTurn(resource, controller.signal), isCompleted: false }
    this.entries.set(key, entry)
    entry.task.then(
      () => {
        if (controller.signal.aborted) return
        entry.isCompleted = true
        this.publishProgress()
      },
      () => {
        if (!controller.signal.aborted) this.entries.delete(key)
      },
    )
    return entry
  }

  private async loadInTurn(resource: PreloadResource, signal: AbortSignal): Promise<void> {
    while (this.activeLoads >= this.mostLoads && !signal.aborted) {
      await new Promise<void>((wake) => this.waiters.push(wake))
    }
    signal.throwIfAborted()
    this.activeLoads++
    try {
      await this.load(resource, signal)
    } finally {
      this.activeLoads--
      this.wakeWaiters()
    }
  }

  private wakeWaiters(): void {
    for (const wake of this.waiters.splice(0)) wake()
  }

  private publishProgress(): void {
    const total = this.requestedCount
    const completed = [...this.entries.values()].filter((entry) => entry.isCompleted).length
    this.onProgress({ completed, total, percentage: total === 0 ? 100 : Math.floor((completed * 100) / total) })
  }
}
