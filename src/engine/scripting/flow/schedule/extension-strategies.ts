import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { isRecord } from '@engine/base/records'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ExtensionModuleExports, ExtensionModuleResolverApi, ExtensionRecord } from '@engine/types/extension'
import type {
  ScheduleDebugObserver,
  ScheduleDecision,
  ScheduleStrategyEntry,
  ScheduleStrategyInput,
  StrategyContextScope,
} from '@engine/types/schedule'
import { abortable } from '../abortable'
import { flowError } from '../flow-error'

const log = createLogger('[ScheduleStrategyHost]')

interface StrategyQuestion {
  /** The strategy's global id. */
  target: string
  input: ScheduleStrategyInput
  /** A save is being restored, so the strategy must not write variables that belong to this launch. */
  restoreReplay: boolean
  signal: AbortSignal
  /** The extension node of a graph that asks. */
  flowNodeId?: string
}

/** What the extension host lends the schedule, so that it can ask the strategies that extensions declare. */
export interface ScheduleExtensionAccess {
  resolver: ExtensionModuleResolverApi
  listRecords(): readonly ExtensionRecord[]
  collectStrategies(extensionId: string, module: ExtensionModuleExports): ScheduleStrategyEntry[]
  /** The SDK context scoped to one extension, with its settings and native capability. */
  createContext?(scope: StrategyContextScope): unknown
  createSaveProxy?(extensionId: string, saveSchema: unknown, options: { restoreReplay: boolean }): unknown
}

export function chapterOutsideScheduleError(chapterId: string): Error {
  return new Error(`调度策略返回了事件池之外或已禁用的章节: ${chapterId}`)
}

/** The strategies that extensions declare, loaded on first need. */
export class ExtensionStrategies {
  private readonly entries = new Map<string, ScheduleStrategyEntry>()
  /** By extension id. A load never fails, so that a broken extension does not stop the strategy of another. */
  private readonly loads = new Map<string, Promise<void>>()
  private readonly loadFailures = new Map<string, unknown>()

  constructor(
    private readonly engine: QEVEngine,
    private readonly extensions?: ScheduleExtensionAccess,
    private readonly debug?: ScheduleDebugObserver,
  ) {}

  async list(): Promise<ScheduleStrategyEntry[]> {
    await this.ensureLoaded()
    return [...this.entries.values()]
  }

  async ask(question: StrategyQuestion): Promise<ScheduleDecision> {
    const { target, restoreReplay, signal } = question
    await abortable(this.ensureLoaded(), signal)
    const entry = this.entries.get(target)
    if (!entry) {
      throw this.loadFailures.get(target.slice(0, target.lastIndexOf('/'))) ?? new Error(`调度策略未注册: ${target}`)
    }

    const { instance, context } = this.instantiate(entry, restoreReplay)
    const { debug } = this
    const input = { ...question.input, ...(debug?.getConditions && { debugConditions: debug.getConditions(target) }) }
    // Taken beforehand, since the strategy may change the list it is given.
    const candidates = new Set(input.chapters.map(({ id }) => id))
    const decision = await abortable(entry.def.resolve.call(instance, context, input), signal)
    assertDecision(decision, candidates, question)
    debug?.onDecision?.({ strategyTarget: target, input, decision })
    return decision
  }

  private async ensureLoaded(): Promise<void> {
    const { extensions } = this
    if (extensions) await Promise.all(extensions.listRecords().map((record) => this.loadOnce(record, extensions)))
  }

  /** A later caller waits for a load under way; it would otherwise find the strategy missing. */
  private loadOnce(record: ExtensionRecord, extensions: ScheduleExtensionAccess): Promise<void> {
    return getOrCreate(this.loads, record.manifest.id, () => this.loadRecord(record, extensions))
  }

  private async loadRecord(record: ExtensionRecord, extensions: ScheduleExtensionAccess): Promise<void> {
    try {
      const module = await extensions.resolver.loadRecordModule(record)
      for (const entry of extensions.collectStrategies(record.manifest.id, module)) {
        this.entries.set(entry.globalType, entry)
      }
    } catch (error) {
      if (error instanceof Error && error.name === 'ExtensionDisabledError') return
      this.loadFailures.set(record.manifest.id, error)
      log.warn(`扩展加载失败,跳过调度策略注册: ${record.manifest.id}`, error)
    }
  }

  /** No instance outlives its decision: what a strategy remembers must be in variables, and so in saves. */
  private instantiate({ extensionId, moduleCtor }: ScheduleStrategyEntry, restoreReplay: boolean) {
    const { extensions } = this
    const instance = new moduleCtor()
    if (!extensions?.createContext) throw new Error('当前运行环境没有扩展上下文，无法执行自定义调度策略')

    const variables = this.engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    const context = extensions.createContext({
      extensionId,
      uiId: moduleCtor.uiId,
      record: extensions.listRecords().find(({ manifest }) => manifest.id === extensionId),
      writeVariable: restoreReplay ? (name, value) => variables.setValueFromRestoreReplay(name, value) : undefined,
    })
    attach(instance, '__attachHost', { id: extensionId, context, close() {} })
    const saveProxy = extensions.createSaveProxy?.(extensionId, moduleCtor.saveSchema, { restoreReplay })
    if (saveProxy) attach(instance, '__attachSaveProxy', saveProxy)
    return { instance, context }
  }
}

function attach(instance: object, hook: '__attachHost' | '__attachSaveProxy', attachment: unknown): void {
  const method: unknown = Reflect.get(instance, hook)
  if (typeof method === 'function') method.call(instance, attachment)
}

function assertDecision(
  answer: unknown,
  candidates: ReadonlySet<string>,
  { target, flowNodeId }: StrategyQuestion,
): asserts answer is ScheduleDecision {
  const { kind, chapterId } = isRecord(answer) ? answer : {}
  if (kind === 'end') return
  if (kind !== 'chapter') throw new Error(`调度策略返回了非法结果: ${target}`)
  if (typeof chapterId !== 'string' || !chapterId.trim()) throw new Error(`调度策略返回了空章节 id: ${target}`)
  if (candidates.has(chapterId)) return
  throw flowNodeId ? flowError('extension-chapter-outside-scope', flowNodeId) : chapterOutsideScheduleError(chapterId)
}
