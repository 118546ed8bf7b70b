/*
 * Stands between an authoring tool and a running engine: engine notifications go out as the
 * bridge's own events, and calls become seeks, reloads and variable writes. Cursor reports pass
 * through a filter, so that a reload can announce its destination at once without late reports
 * from the earlier position overwriting it. Reloads to an index reuse the operation list given at
 * construction. Disposal is final and detaches the bridge, but leaves the engine itself running.
 */
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { NanoEvent } from '@engine/base/nano-event'
import { setHostVariable } from '@engine/scripting/runtime/seek/story-state'
import type { ArchiveRecord } from '@engine/types/archive'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import type { FragmentRef, RuntimeExecutionContext, ScriptingSystemApi } from '@engine/types/scripting'
import type { VariableChange, VariablePersistence, VariableRecord, VariableSystemApi } from '@engine/types/variables'

const log = createLogger('[debug-bridge]')

/**
 * Subscriptions are made and removed under this one key, so disposal needs no references to the
 * callbacks.
 */
const SUBSCRIPTION_KEY = 'studio-debug-bridge'
/**
 * Has to name each scripting event that the constructor subscribes to, because disposal
 * unsubscribes from exactly these.
 */
const FOLLOWED_EVENTS = ['cursorChange', 'seek-start', 'seek-end', 'runtimeContextChange'] as const

export interface DebugBridgeEvents {
  cursorChange: [{ opIndex: number }]
  runtimeContextChange: [RuntimeExecutionContext]
  seekStart: [{ targetOpIndex: number }]
  seekEnd: [{ opIndex: number }]
  varChanged: [VariableChange]
  reloadStart: [{ reason: 'reload' | 'decisions' | 'archive' }]
}

/** Lets an authoring tool follow and drive a running engine. Once disposed, it warns and returns neutral values. */
export class DebugBridge {
  private readonly scripting: ScriptingSystemApi
  private readonly variables: VariableSystemApi
  private readonly stopWatchingVariables: () => void
  /**
   * Not readonly, since disposal drops all listeners by putting an empty emitter in its place.
   */
  private events = new NanoEvent<DebugBridgeEvents>()
  private opIndex = 0
  /** The index that a reload goes to, until the cursor reports that it has arrived. */
  private reloadTarget: number | null = null
  private isDisposed = false

  constructor(
    private readonly engine: QEVEngine,
    private readonly nodes: readonly OPNode[],
  ) {
    const key = SUBSCRIPTION_KEY
    this.scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    this.variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    this.scripting.keepFragmentBeginnings()
    this.scripting.on('cursorChange', { key, callback: (index) => this.followCursor(index) })
    this.scripting.on('seek-start', {
      key,
      callback: (targetOpIndex) => this.isNavigating() && this.events.emit('seekStart', { targetOpIndex }),
    })
    this.scripting.on('seek-end', {
      key,
      callback: (opIndex) => this.isNavigating() && this.events.emit('seekEnd', { opIndex }),
    })
    this.scripting.on('runtimeContextChange', {
      key,
      callback: (context) => this.events.emit('runtimeContextChange', context),
    })
    this.stopWatchingVariables = this.variables.onChange((change) => this.events.emit('varChanged', change))
  }

  /** False when the script refuses; `reload` then reaches the place. */
  seek(index: number): boolean {
    if (this.refuses('seek')) return false
    // A seek supersedes a pending reload. A target left standing would make the cursor filter
    // swallow reports from further ahead.
    this.reloadTarget = null
    return this.engine.seekTo(index)
  }

  seekRuntimeFragment(index: number, fragment: FragmentRef): boolean {
    if (this.refuses('seekRuntimeFragment')) return false
    this.reloadTarget = null
    return this.engine.seekRuntimeFragment(index, fragment)
  }

  /**
   * Publishes the target before the engine gets there, so the tool's cursor moves at once. The
   * target is recorded first, which arms the filter in followCursor before the engine can report
   * anything.
   */
  async reload(index: number): Promise<void> {
    if (this.refuses('reload')) return
    this.events.emit('reloadStart', { reason: 'reload' })
    this.reloadTarget = index
    this.publishCursor(index)
    try {
      await this.engine.reload(this.nodes, index, { seekPurpose: 'navigation' })
    } catch (error) {
      // Without this reset, a failed reload to 0 would go on hiding each cursor report above 1.
      this.reloadTarget = null
      log.warn('reload error:', error)
      throw error
    }
  }

  /** `decisions` maps choice ids to option indexes. Conditions are evaluated anew under them. */
  async applyDecisionsAndReload(index: number, decisions: Readonly<Record<string, number>>): Promise<void> {
    if (this.refuses('applyDecisionsAndReload')) return
    this.events.emit('reloadStart', { reason: 'decisions' })
    const history = this.engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
    // The copy keeps later changes to the caller's object out of the history.
    history.setHistoryChoiceDatas({ ...decisions })
    history.setHistoryIfStatmentDatas({})
    // No index is published ahead here; it changes when the cursor reports.
    await this.engine.reload(this.nodes, index, { seekPurpose: 'snapshot-restore' })
  }

  /**
   * Rejects once disposed, instead of warning and returning a neutral value as the other
   * operations do.
   */
  async captureArchive(): Promise<ArchiveRecord> {
    if (this.isDisposed) throw new Error('调试引擎已关闭')
    return this.engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem).captureArchiveData()
  }

  async restoreArchive(archive: ArchiveRecord): Promise<boolean> {
    if (this.refuses('restoreArchive')) return false
    this.events.emit('reloadStart', { reason: 'archive' })
    // The archive decides where the story resumes, so there is no index to filter by.
    this.reloadTarget = null
    return this.engine.reloadFromArchive(archive)
  }

  getHistoryChoices(): Record<string, number> {
    if (this.refuses('getHistoryChoices')) return {}
    return { ...this.engine.getSubSystem(QEVEngineSubSystem.HistorySystem).getHistoryChoiceDatas() }
  }

  /**
   * Still answers after disposal, with the last index published.
   */
  getCurrentOpIndex(): number {
    return this.opIndex
  }

  getRuntimeExecutionContext(): RuntimeExecutionContext {
    return this.scripting.getRuntimeExecutionContext()
  }

  getVariables(): VariableRecord {
    return this.refuses('getVariables') ? {} : this.variables.getSnapshot()
  }

  getPersistence(name: string): VariablePersistence {
    return this.refuses('getPersistence') ? 'slot' : this.variables.getPersistence(name)
  }

  isResetOnLaunch(name: string): boolean {
    return !this.refuses('isResetOnLaunch') && this.variables.isResetOnLaunch(name)
  }

  setVariable(name: string, value: unknown): void {
    if (!this.refuses('setVariable')) setHostVariable(this.engine, name, value)
  }

  isSystemVariable(name: string): boolean {
    return !this.refuses('isSystemVariable') && this.variables.isSystemVariable(name)
  }

  /** Returns the remover. A listener that throws is logged, and the others are still called. */
  on<Name extends keyof DebugBridgeEvents>(
    event: Name,
    listener: (...payload: DebugBridgeEvents[Name]) => void,
  ): () => void {
    if (this.isDisposed) {
      log.warn(`on("${event}") 在 dispose 后被调用,返回 noop unsubscribe`)
      return () => {}
    }
    // Each listener is wrapped separately, so an error in one reaches neither the emitter nor the
    // engine code that raised the event.
    const report = (error: unknown) => log.error(`listener for "${event}" threw:`, error)
    return this.events.on(event, (...payload) => attempt(() => listener(...payload), report))
  }

  dispose(): void {
    if (this.isDisposed) return
    this.isDisposed = true
    for (const event of FOLLOWED_EVENTS) this.scripting.off(event, SUBSCRIPTION_KEY)
    this.stopWatchingVariables()
    this.events = new NanoEvent()
  }

  /**
   * Warns and returns true once disposed; the caller then returns its own neutral value.
   */
  private refuses(operation: keyof DebugBridge): boolean {
    if (this.isDisposed) log.warn(`${operation}() 在 dispose 后被调用,no-op`)
    return this.isDisposed
  }

  /**
   * Drops reports that a jump back has made stale. After a reload from 4 to 0 the target is 0, so
   * a late report of 3 exceeds 0 + 1 and is ignored, while 0 or 1 counts as arrival and ends the
   * filtering. A stale report no higher than target + 1 can't be told apart and passes.
   */
  private followCursor(index: number): void {
    const isFromBeforeReload = this.reloadTarget !== null && index > this.reloadTarget + 1
    if (isFromBeforeReload) return
    this.reloadTarget = null
    this.publishCursor(index)
  }

  /**
   * Stores the index before emitting, so a listener that asks for the current index gets the new
   * one.
   */
  private publishCursor(opIndex: number): void {
    this.opIndex = opIndex
    this.events.emit('cursorChange', { opIndex })
  }

  /** A performance segment settles through a seek too, which moves nowhere. */
  private isNavigating(): boolean {
    return this.scripting.getActiveSeekPurpose() !== 'performance-terminal'
  }
}
