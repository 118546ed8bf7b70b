/*
 * Resolves a global type to an extension's method or block class, loading programs as needed, and
 * runs it with a context of its own. Each call first fixes its mode, replay state and abort
 * signal, then waits for the registry, checks the signal and only then executes. `invoke` fails
 * for an unknown method, while `runIfAvailable` warns and answers `false`. Errors thrown by the
 * method itself are mostly logged instead of raised, so a faulty extension does not stop the
 * story. The registry and the set of given warnings are the shared state, and `refresh` resets
 * both.
 */
import type { UnknownRecord } from '@engine/base/records'
import { isAbortError } from '@engine/scripting/runtime/errors'
import { FragmentCallSafetyError } from '@engine/scripting/runtime/frames/fragment-depth'
import {
  type ExtensionMethodHostApi,
  type ExtensionMethodMode,
  UnknownExtensionMethodError,
} from '@engine/types/extension'
import type { SaveAccessor } from '../../../sdk/declarations/save'
import { createExtensionContext } from '../context/extension-context'
import type { SharedSDKContext } from '../context/scope'
import type { BlockClassEntry, ExtensionMethodEntry, ModuleMethodEntry } from '../loader/registry-entries'
import { warnInvalidDataParams } from './data-params'
import { log } from './log'
import { MethodRegistry, type MethodSources } from './method-registry'
import { applyParamDefaults, type ParamWarning } from './param-defaults'

interface ExtensionBlockHostOptions extends MethodSources {
  contextProvider(): SharedSDKContext
  saveProxyFactory(extensionId: string, saveSchema: unknown, options: { restoreReplay: boolean }): SaveAccessor
  /** Whether a save is being replayed now. */
  isRestoreReplay(): boolean
  restoreReplayVariableSetter(name: string, value: unknown): void
}

/** What is decided at the start of a call, before anything is loaded. */
interface MethodCall {
  mode: ExtensionMethodMode
  /**
   * Fixed at the start, so a replay that ends while the extension loads does not change how this
   * call writes variables.
   */
  restoreReplay: boolean
  /**
   * Belongs to the run that was current when the call began; a signal fetched after loading could
   * belong to a newer run and would not show the abort.
   */
  signal: AbortSignal
}

/** Runs the methods and block classes that extensions declare. Instances live for one call. */
export class ExtensionBlockHost implements ExtensionMethodHostApi {
  /** Replaced by `refresh`, which thereby disowns the loads under way. */
  private registry: MethodRegistry
  /**
   * Keys of the warnings given since the last refresh, written by `warnOnce`.
   */
  private readonly warned = new Set<string>()

  constructor(private readonly options: ExtensionBlockHostOptions) {
    this.registry = new MethodRegistry(options)
  }

  refresh(): Promise<void> {
    // The new registry must be in place before the first wait, since calls under way compare
    // against this field to notice that theirs is outdated.
    this.registry = new MethodRegistry(this.options)
    this.warned.clear()
    return this.registry.ensureLoaded()
  }

  list(): ExtensionMethodEntry[] {
    return this.registry.list()
  }

  get(globalType: string): ExtensionMethodEntry | undefined {
    return this.registry.get(globalType)
  }

  async run(globalType: string, params: UnknownRecord, mode?: ExtensionMethodMode): Promise<void> {
    await this.invoke(globalType, params, mode)
  }

  async invoke(globalType: string, params: UnknownRecord, mode: ExtensionMethodMode = 'run'): Promise<unknown> {
    const call = this.beginCall(mode)
    const entry = await this.resolveRegisteredBlock(globalType, { loadAll: true })
    // Comes before the check for a missing entry, so a call whose run has ended reports the abort
    // and not an unknown method.
    call.signal.throwIfAborted()
    if (!entry) throw new UnknownExtensionMethodError(globalType)
    return this.runRegistered(entry, params, call)
  }

  /**
   * `true` means that the method was found and started, not that it succeeded: an error it throws
   * is logged in `runRegistered` and still gives `true`.
   */
  async runIfAvailable(globalType: string, params: UnknownRecord, mode: ExtensionMethodMode = 'run'): Promise<boolean> {
    const call = this.beginCall(mode)
    // The failure is held as a value so that the abort check comes first; a call from an ended run
    // then rejects instead of warning and answering `false`.
    const [outcome] = await Promise.allSettled([this.resolveRegisteredBlock(globalType, { loadAll: false })])
    call.signal.throwIfAborted()
    if (outcome.status === 'rejected') {
      // The key is the type alone, shared with the warning below, so each target is reported once
      // until the next refresh, whichever of the two reasons comes first.
      this.warnOnce([globalType], `可选扩展方法加载失败，已跳过: ${globalType}`, outcome.reason)
      return false
    }
    if (!outcome.value) {
      this.warnOnce([globalType], `可选扩展方法未注册，已跳过: ${globalType}`)
      return false
    }
    await this.runRegistered(outcome.value, params, call)
    return true
  }

  private beginCall(mode: ExtensionMethodMode): MethodCall {
    // A replay counts only for `runImmediately`; the other modes write variables in the normal way
    // even while a save is being replayed.
    const restoreReplay = mode === 'runImmediately' && this.options.isRestoreReplay()
    return { mode, restoreReplay, signal: this.options.contextProvider().flow.signal }
  }

  /** Fails only when the extension that the type names cannot be loaded. */
  private async resolveRegisteredBlock(
    globalType: string,
    { loadAll }: { loadAll: boolean },
  ): Promise<ExtensionMethodEntry | undefined> {
    const { registry } = this
    // Only the first outcome is kept. The second load skips the named extension and logs the
    // failures of the others, so a broken neighbour cannot fail this call. Both are waited for
    // before the lookup.
    const [target] = await Promise.allSettled([
      registry.ensureTargetLoaded(globalType),
      loadAll && registry.ensureLoaded(globalType),
    ])
    // Must precede the failure check: if a refresh came in between, the outcome belongs to the old
    // registry, even a failed one, and the lookup starts over in the new one.
    if (registry !== this.registry) return this.resolveRegisteredBlock(globalType, { loadAll })
    if (target.status === 'rejected') throw target.reason
    return registry.get(globalType)
  }

  private async runRegistered(entry: ExtensionMethodEntry, given: UnknownRecord, call: MethodCall): Promise<unknown> {
    const { globalType, schema } = entry
    // The code is part of the key, so one parameter can be reported for two different problems,
    // but once for each.
    const warnParamOnce: ParamWarning = (param, code, text) =>
      this.warnOnce([globalType, param, code], `方法 ${globalType} 的参数「${param}」${text}`)
    const params = applyParamDefaults(given, schema, warnParamOnce)
    // Runs on the filled parameters, so declared defaults are validated as well as given values.
    warnInvalidDataParams(params, schema, warnParamOnce)
    try {
      if (entry.kind === 'module-method') {
        // The `await` keeps a rejected promise inside this `try`; returning the promise unawaited
        // would bypass the logging below.
        return validateMethodResult(entry, await this.runModuleMethod(entry, params, call))
      }
      await this.runClassBlock(entry, params, call)
    } catch (error) {
      // Calls nested too deep must reach the caller; logging and going on would hide the runaway
      // nesting.
      if (error instanceof FragmentCallSafetyError) throw error
      // A load or a restart ends the method that was waiting for a fragment; that is no fault of the method.
      if (call.signal.aborted && isAbortError(error)) return undefined
      log.error(`扩展方法执行抛错: ${globalType} (mode=${call.mode})`, error)
    }
    return undefined
  }

  private runClassBlock(entry: BlockClassEntry, params: UnknownRecord, call: MethodCall): unknown {
    const block = new entry.ctor()
    // A mode that the class does not implement falls back to `run`. `call` keeps the instance as
    // `this`, which is lost once the function is picked out by the expression.
    return (block[call.mode] ?? block.run).call(block, this.contextFor(entry, undefined, call), params)
  }

  private runModuleMethod(entry: ModuleMethodEntry, params: UnknownRecord, call: MethodCall): unknown {
    const { moduleCtor, def, extensionId } = entry
    const { restoreReplay } = call
    const instance = new moduleCtor()
    const context = this.contextFor(entry, moduleCtor.uiId, call)
    // The host and the save accessor are attached before the method is called, because its body
    // may use them through `this`.
    instance.__attachHost({ id: extensionId, context, close() {} })
    instance.__attachSaveProxy(this.options.saveProxyFactory(extensionId, moduleCtor.saveSchema, { restoreReplay }))
    return (def[call.mode] ?? def.run).call(instance, context, params)
  }

  private contextFor(
    { extensionId, globalType }: ExtensionMethodEntry,
    uiId: string | undefined,
    { restoreReplay }: MethodCall,
  ): SharedSDKContext {
    const { options } = this
    return createExtensionContext(options.contextProvider(), {
      extensionId,
      uiId,
      method: globalType,
      record: options.listRecords().find(({ manifest }) => manifest.id === extensionId),
      writeVariable: restoreReplay ? options.restoreReplayVariableSetter : undefined,
    })
  }

  private warnOnce(subject: string[], message: string, ...details: unknown[]): void {
    // JSON keeps the parts apart: `['a', 'b']` and `['ab']` give different keys, which plain
    // joining would not.
    const key = JSON.stringify(subject)
    if (this.warned.has(key)) return
    this.warned.add(key)
    log.warn(message, ...details)
  }
}

/** Only a method that declares a return type gives a result. */
function validateMethodResult({ returns, globalType }: ModuleMethodEntry, result: unknown): unknown {
  if (!returns) return undefined
  // Compared by `typeof`, so `null` and arrays count as `object`. A method declared `boolean` that
  // returns `'true'` gives `string`, hence a warning and no result.
  const actual: string = typeof result
  if (actual === returns.type) return result
  log.warn(`扩展方法返回值类型不匹配: ${globalType}，声明 ${returns.type}，实际 ${actual}`)
  return undefined
}
