import { LateCodeError } from '@engine/base/late-code'
import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { anySignal, onAbort } from '@engine/base/signals'
import { isSlotUIRef, resolveUIContainerId } from '@engine/scripting/operations/ui/screen-reference'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { ScreenNotProvidedError, UI_EXTENSION_HOST_KEY, type UIExtensionHostApi } from '@engine/types/extension'
import {
  INTERNAL_SYSTEM_SLOT,
  INTERNAL_SYSTEM_SLOT_IDS,
  INTERNAL_SYSTEM_SLOTS,
  isInternalSystemSlot,
  type SystemSlotBinding,
  type SystemSlotHostApi,
  type SystemSlotInvokeOptions,
  type SystemSlotListing,
} from '@engine/types/system-slots'
import { visualUIMessageVariantBinding } from '@engine/ui/visual-ui/document/message-variants'
import { defaultShellVisualUIBinding, isVisualUIBinding } from '@engine/ui/visual-ui/document/names'
import { FailedScreens } from './failed-screens'
import { ModalInvokeQueues } from './modal-queues'
import { resolveSlotBinding } from './slot-binding'
import { describeSlotRequest, type SlotRequest } from './slot-request'

const log = createLogger('[InternalSystemSlotHost]')

/** What waits for files comes and goes by itself, and a choice has a view that needs none. */
const SLOTS_WITHOUT_RETRY: readonly string[] = [INTERNAL_SYSTEM_SLOT.Loading, INTERNAL_SYSTEM_SLOT.Choice]

/** A modal screen holds the input while its files load. After this time they count as held back by a silent server. */
const LONGEST_MODAL_LOADING_MS = 30_000

/** One try at showing a request. */
interface Attempt {
  host: UIExtensionHostApi
  request: SlotRequest
  binding: SystemSlotBinding
  /** Takes the document that ships with the default shell, never a project's copy of it. */
  builtinOnly?: true
}

/** Opens the screen that is bound to a system slot, and knows which slots are open. */
export class InternalSystemSlotHost implements SystemSlotHostApi {
  private readonly openedBindings = new Map<string, Set<SystemSlotBinding>>()
  private readonly modals = new ModalInvokeQueues()
  private readonly failedScreens: FailedScreens

  constructor(private readonly engine: QEVEngine) {
    this.failedScreens = new FailedScreens(engine)
    engine.onDestroy(() => this.modals.dispose())
  }

  async invoke(slot: string, payload?: unknown, options: SystemSlotInvokeOptions = {}): Promise<void> {
    if (this.engine.getPreviewOptions().suppressedSystemSlots?.includes(slot)) return
    // Only the story gives a signal, and waits for what it has asked. A game does not begin without its title.
    const isOptional = !options.signal && slot !== INTERNAL_SYSTEM_SLOT.Title
    if (!options.modal) return this.invokeImmediately(slot, payload, options, isOptional)
    const generation = this.engine.getReloadGeneration()
    await this.modals.enqueue(slot, options.signal, async (signal) => {
      // A load closes the modal that is shown. Those behind it would open over the loaded game.
      if (generation !== this.engine.getReloadGeneration()) return
      const stopListening = onAbort(signal, () => this.closeCancelled(slot))
      await this.invokeImmediately(slot, payload, { ...options, signal }, isOptional).finally(stopListening)
    })
  }

  async close(slot: string): Promise<void> {
    const bindings = [...(this.openedBindings.get(slot) ?? [])]
    const host = bindings.length > 0 && this.findUIHost('close', slot)
    if (!host) return
    this.openedBindings.delete(slot)
    for (const binding of bindings) {
      await host.close(binding).catch((error) => log.error(`关闭 slot "${slot}" 的绑定 "${binding}" 失败`, error))
    }
  }

  isOpened(slot: string): boolean {
    return Boolean(this.openedBindings.get(slot)?.size)
  }

  slotOfOpened(binding: SystemSlotBinding): string | undefined {
    return [...this.openedBindings].find(([, bindings]) => bindings.has(binding))?.[0]
  }

  notifyBindingClosed(binding: SystemSlotBinding): void {
    for (const bindings of this.openedBindings.values()) bindings.delete(binding)
  }

  getBinding(slot: string): SystemSlotBinding | undefined {
    return resolveSlotBinding(slot, this.engine.getConfig())
  }

  listSlots(): SystemSlotListing[] {
    return INTERNAL_SYSTEM_SLOT_IDS.map((id) => ({
      id,
      ...INTERNAL_SYSTEM_SLOTS[id],
      currentBinding: this.getBinding(id),
    }))
  }

  private async invokeImmediately(
    slot: string,
    payload: unknown,
    options: SystemSlotInvokeOptions,
    isOptional: boolean,
  ): Promise<void> {
    options.signal?.throwIfAborted()
    const binding = this.getBinding(slot)
    const host = binding && this.findUIHost('invoke', slot)
    if (!host) return
    const request = describeSlotRequest(slot, payload, options, this.engine.getConfig())
    let wantsRetry = true
    while (wantsRetry) {
      const failure = await this.openWithFallback({ host, request, binding })
      wantsRetry =
        failure !== undefined &&
        isInternalSystemSlot(slot) &&
        !SLOTS_WITHOUT_RETRY.includes(slot) &&
        !(failure.error instanceof ScreenNotProvidedError) &&
        (await this.failedScreens.offerRetry({ slot, error: failure.error, isOptional }, options.signal))
      options.signal?.throwIfAborted()
    }
  }

  /** Returns the failure of the last screen that was tried; only an abort is thrown. */
  private async openWithFallback(attempt: Attempt): Promise<{ error: unknown } | undefined> {
    const { binding, request } = attempt
    const { slot } = request
    const failure = await this.tryOpen(attempt)
    if (!failure) return undefined
    if (!isInternalSystemSlot(slot)) {
      log.error(`slot "${slot}" 调用 host.open("${binding}") 失败`, failure.error)
      return failure
    }

    // The shell's own menu needs the same code. Its questions need only what was fetched ahead.
    const isQuestion = request.document.requiredElementType !== undefined
    if (failure.error instanceof LateCodeError && !isQuestion) return failure

    const fallback = defaultShellVisualUIBinding(slot)
    log.warn(`slot "${slot}" 绑定 "${binding}" 打开失败,回退到 ULTIMATE_FALLBACK "${fallback}"`, failure.error)
    const lastFailure = await this.tryOpen({ ...attempt, binding: fallback, builtinOnly: true })
    if (lastFailure) log.error(`ULTIMATE_FALLBACK "${fallback}" 也失败了`, lastFailure.error)
    return lastFailure
  }

  /** Tries a message's variant first, which need not exist. Returns the failure; only an abort is thrown. */
  private async tryOpen(attempt: Attempt): Promise<{ error: unknown } | undefined> {
    const { binding, request } = attempt
    const variant = request.messageMode ? visualUIMessageVariantBinding(binding, request.messageMode) : binding
    let failure: { error: unknown } | undefined
    for (const candidate of new Set([variant, binding])) {
      failure = await this.openBinding({ ...attempt, binding: candidate }).then(
        () => undefined,
        (error: unknown) => ({ error }),
      )
      request.signal?.throwIfAborted()
      if (!failure || failure.error instanceof LateCodeError) break
    }
    return failure
  }

  private async openBinding({ host, request, binding, builtinOnly }: Attempt): Promise<void> {
    const { slot, props, modal, signal, container, document, screen } = request
    if (isSlotUIRef(binding)) {
      throw new Error(`[InternalSystemSlotHost] systemBindings["${slot}"] 的值 "${binding}" 是槽位引用,不允许嵌套`)
    }
    const lateness = new AbortController()
    const timer = modal
      ? setTimeout(() => lateness.abort(new Error('界面加载超时')), LONGEST_MODAL_LOADING_MS)
      : undefined
    const stopTimer = () => clearTimeout(timer)
    let isCountedHere = false
    const track = () => {
      stopTimer()
      isCountedHere = this.rememberOpenedBinding(slot, binding)
      // The abort came too late to stop the screen and too early to find it counted.
      if (modal && signal?.aborted) this.closeCancelled(slot)
    }
    // A modal's open lasts until it closes, and the loading screen may be closed before its open has finished.
    const onOpened = modal || slot === INTERNAL_SYSTEM_SLOT.Loading ? track : undefined
    const following = modal
      ? { onLoaded: stopTimer, onOpened, signal: anySignal(signal, lateness.signal) }
      : { onOpened }
    try {
      await (isVisualUIBinding(binding)
        ? host.openVisualUI(binding, props, container, modal, { ...document, ...following, builtinOnly })
        : host.open(binding, props, container, modal, { ...screen, ...following }))
    } finally {
      stopTimer()
      if (modal && isCountedHere) this.openedBindings.get(slot)?.delete(binding)
    }
    if (!modal) this.rememberOpenedBinding(slot, binding)
  }

  /** False for a binding that is counted already, or whose screen closed itself while it was opening. */
  private rememberOpenedBinding(slot: string, binding: SystemSlotBinding): boolean {
    const { engine } = this
    const bindings = getOrCreate(this.openedBindings, slot, () => new Set())
    const isShown = engine.getSubSystem(QEVEngineSubSystem.UISystem).isUIOpened(resolveUIContainerId(engine, binding))
    if (!isShown || bindings.has(binding)) return false
    bindings.add(binding)
    return true
  }

  private closeCancelled(slot: string): void {
    this.close(slot).catch((error) => log.error(`取消 modal slot "${slot}" 时关闭失败`, error))
  }

  private findUIHost(action: 'invoke' | 'close', slot: string): UIExtensionHostApi | null {
    const host = this.engine.getExtension(UI_EXTENSION_HOST_KEY)
    if (!host) log.warn(`UI host 尚未注册(extension key="${UI_EXTENSION_HOST_KEY}"),无法 ${action} slot "${slot}"。`)
    return host
  }
}
