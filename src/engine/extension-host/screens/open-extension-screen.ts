/*
 * Turns a path into a shown screen: it finds the extension's record, loads the module, picks the
 * UI class, builds an instance and hands its adapter to the UI system. An opening that cannot go
 * ahead ends in `refuse`, which throws or warns depending on the request. Two helpers accompany
 * the instance: the guard tells whether a write belongs to restoring a save, and `Question` tells
 * whether the screen has already been answered.
 */
import type { UnknownRecord } from '@engine/base/records'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { ExtensionModuleExports, ExtensionRecord, UIExtensionHostApi } from '@engine/types/extension'
import type { EngineSDKContext } from '../../../sdk/api/context'
import type { ModuleClass } from '../../../sdk/declarations/extension'
import { createExtensionContext, withVariableWriter } from '../context/extension-context'
import { isExtensionModuleSubclass } from '../declarations/module-classes'
import { ExtensionDisabledError } from '../loader/module-resolver'
import { resolveUIRef } from '../manifest/ui-reference'
import { assertExtensionModuleSaveSchemas } from '../wiring/save-schema'
import { UIExtensionAdapter } from './extension-adapter'
import type { OpenRequest, UIExtensionHostOptions } from './host-options'
import { log, refuse, waitForScreenToClose, waitForUILifecycle } from './opening'
import { UIExtensionRestoreReplayGuard } from './restore-replay-guard'
import { pickUIClass } from './ui-class'

interface ScreenClass {
  record: ExtensionRecord
  uiClass: ModuleClass
  uiId: string
  containerId: string
}

/** Opens "extension id/ui id". Settles once the container exists, or for a modal screen once it has closed. */
export async function openExtensionScreen(
  host: Pick<UIExtensionHostApi, 'close'>,
  options: UIExtensionHostOptions,
  path: string,
  request: OpenRequest,
): Promise<void> {
  const { signal, onOpened, modal, restoreReplay = false, containerOptions } = request
  const { extensionId, uiId } = resolveUIRef(path, '')
  const record = options.resolveRecord(extensionId)
  if (!record) return refuse(request, `扩展未安装: ${extensionId}`)
  const ui = options.engine.getSubSystem(QEVEngineSubSystem.UISystem)
  // Noted before the module loads, so that a screen that was already there can be told from one
  // that another call opens meanwhile.
  const wasOpen = ui.isUIOpened(path)
  const module = await waitForUILifecycle(loadUnlessDisabled(options, record), signal)
  // Catches an abort that comes after the load has settled but before this function resumes.
  signal?.throwIfAborted()
  // No module means a disabled extension; other load errors have already been thrown.
  if (!module) return refuse(request, `扩展已禁用,跳过 show: ${extensionId}`)
  assertExtensionModuleSaveSchemas(extensionId, module)
  const picked = pickUIClass(module.ui.filter(isExtensionModuleSubclass), uiId)
  if (!picked) return refuse(request, `扩展 ${extensionId} 中未找到 uiId=${uiId}`)

  const containerId = `${extensionId}/${picked.uiId}`
  // Another call may have opened the screen during the load. The caller still gets `onOpened`,
  // since the screen it wanted exists. A modal request waits for the close only if the screen
  // appeared after the request; if it was open before, the call returns at once.
  if (ui.isUIOpened(containerId)) {
    onOpened?.()
    log.warn(`界面 "${containerId}" 已打开,忽略重复打开`)
    if (modal && !wasOpen) await waitForScreenToClose(options.engine, containerId, signal)
    return
  }

  // The caller itself may read an answer from the record that it gave the screen, so only a slot's is replaced.
  const question = request.requireOpened ? new Question(request.props) : undefined
  const adapter = createAdapter(
    host,
    options,
    { ...picked, record, containerId },
    { ...request, props: question?.props ?? request.props },
  )
  // A modal screen gets false here even if its options ask for passthrough.
  adapter.setPointerEventsPassthrough(!modal && containerOptions.pointerEventsPassthrough === true)
  // Creating the adapter runs the extension's constructor, which may take long or abort the
  // request itself. This is the last check before the UI system takes over.
  signal?.throwIfAborted()
  // Must come before the opening, which runs the hooks; each mark is used up by the first run of
  // its hook.
  adapter.markRestoreReplay(restoreReplay, ['init', 'show'])
  if (!modal) {
    await ui.open(adapter, containerOptions)
    return onOpened?.()
  }
  // Not awaited here, because this promise lasts until the screen closes and `onOpened` has to be
  // called before that.
  const closed = ui.openModal(adapter, containerOptions)
  // A screen whose `onInit` threw has no container, and its caller must be free to fall back to another.
  if (ui.isUIOpened(containerId)) onOpened?.()
  const variables = options.engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  // `onChange` subscribes at once and returns its own unsubscriber, which `finally` calls on a
  // close and on a failure alike.
  await closed.finally(variables.onChange(({ key }) => question?.noteWrite(key)))
  // An unanswered question on a screen that could not be drawn becomes an error, so the caller can
  // ask in another way. Requests without `requireOpened` have no question and skip this.
  if (question && !question.isAnswered) adapter.throwIfUndrawable()
}

/** Knows whether a screen has answered what it was opened to ask. If it fails after that, nobody must ask again. */
class Question {
  readonly props: UnknownRecord
  isAnswered = false

  constructor(private readonly asked: UnknownRecord) {
    this.props = { ...asked, ...this.noting('onSelect'), ...this.noting('onResolve') }
  }

  /** An input is answered in the variable that it names. */
  noteWrite(variable: string): void {
    // Once true it stays true. If the request names 'playerName', a write to 'stamps' changes
    // nothing and a write to 'playerName' answers it. A request without a variable matches no key.
    this.isAnswered ||= variable === this.asked.variable
  }

  /**
   * Returns an empty record for a missing callback, so the screen's props gain no key that the
   * request did not have.
   */
  private noting(name: string): UnknownRecord {
    const answer = this.asked[name]
    if (typeof answer !== 'function') return {}
    return {
      [name]: (...given: unknown[]): unknown => {
        // The flag is set only after the callback has returned: one that throws leaves the
        // question open. A promise it returns is not awaited.
        const result: unknown = Reflect.apply(answer, this.props, given)
        this.isAnswered = true
        return result
      },
    }
  }
}

async function loadUnlessDisabled(
  { resolver, forceLoad = false }: UIExtensionHostOptions,
  record: ExtensionRecord,
): Promise<ExtensionModuleExports | undefined> {
  try {
    return await resolver.loadRecordModule(record, { force: forceLoad })
  } catch (error) {
    if (error instanceof ExtensionDisabledError) return undefined
    throw error
  }
}

function createAdapter(
  host: Pick<UIExtensionHostApi, 'close'>,
  options: UIExtensionHostOptions,
  screen: ScreenClass,
  { props, containerOptions, modal }: OpenRequest,
): UIExtensionAdapter {
  const { engine, onRuntimeError, inspectorTarget } = options
  const { record, uiClass, uiId, containerId } = screen
  const extensionId = record.manifest.id
  // The constructor sees only its props; the host and the save proxy are attached further down.
  const extension = new uiClass(props)
  // One guard per instance, shared by the context, the adapter and the save proxy, so all three
  // agree on whether a restore is running.
  const guard = new UIExtensionRestoreReplayGuard(options.restoreReplayLifecycleRunner)
  const context = createScreenContext(options, screen, guard)
  const adapter = new UIExtensionAdapter(containerId, {
    extension,
    context,
    guard,
    inspectorTarget,
    toolbar: containerOptions.toolbar,
    modal,
    onClosed: () => engine.getInternalSystemSlotHost().notifyBindingClosed(containerId),
    onRuntimeError:
      onRuntimeError &&
      ((error, info) => onRuntimeError({ error, extensionId, uiId, componentStack: info.componentStack ?? '' })),
  })
  // A timer of a closed instance must not close the screen's next opening.
  const close = () => void (adapter.isActive() && host.close(containerId))
  extension.__attachHost({ id: extensionId, context, close })
  // Passes the function itself and not its present result, because the answer changes from hook to
  // hook.
  extension.__attachSaveProxy(
    options.saveProxyFactory(extensionId, uiClass.saveSchema, { restoreReplay: guard.isActive }),
  )
  return adapter
}

function createScreenContext(
  { contextProvider, restoreReplayVariableSetter: setRestored }: UIExtensionHostOptions,
  { record, uiId }: ScreenClass,
  guard: UIExtensionRestoreReplayGuard,
): EngineSDKContext {
  const context = createExtensionContext(contextProvider(), { extensionId: record.manifest.id, uiId, record })
  if (!setRestored) return context
  // The choice is made at each write. In a marked `init` hook, a write before the first `await`
  // goes to `setRestored`, and one after it goes to the plain context, as the guard is no longer
  // active by then.
  return withVariableWriter(context, (name, value) =>
    guard.isActive() ? setRestored(name, value) : context.variables.set(name, value),
  )
}
