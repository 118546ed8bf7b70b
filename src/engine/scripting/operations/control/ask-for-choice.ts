import { createLogger } from '@engine/base/log'
import { untilAborted } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { BranchChoice } from '@engine/types/operation'
import { QEVSlotType } from '@engine/types/slots'
import { type ChoiceInvocation, INTERNAL_SYSTEM_SLOT } from '@engine/types/system-slots'

const log = createLogger('[OPBranch]')

/** An option as the player sees it, with its text resolved. */
export interface OfferedChoice {
  choice: BranchChoice
  /** In the full option list, hidden options included. */
  index: number
  enabled: boolean
}

/** Asks through the game's own choice screen, or else the built-in view. Returns nothing once the signal aborts. */
export async function askForChoice(
  engine: QEVEngine,
  branchId: string,
  offered: readonly OfferedChoice[],
  signal: AbortSignal,
): Promise<OfferedChoice | undefined> {
  const taken = await askThroughSystemSlot(engine, branchId, offered, signal)
  if (signal.aborted) return undefined
  return taken ?? askThroughBuiltInView(engine, branchId, offered, signal)
}

async function askThroughSystemSlot(
  engine: QEVEngine,
  branchId: string,
  offered: readonly OfferedChoice[],
  signal: AbortSignal,
): Promise<OfferedChoice | undefined> {
  let taken: OfferedChoice | undefined
  const invocation: ChoiceInvocation = {
    branchId,
    choices: offered.map(({ choice, index, enabled }) => ({ originalIndex: index, text: choice.text, enabled })),
    onSelect(originalIndex) {
      taken ??= offered.find(({ index, enabled }) => enabled && index === originalIndex)
    },
  }
  try {
    const host = engine.getInternalSystemSlotHost()
    const closed = host.invoke(INTERNAL_SYSTEM_SLOT.Choice, invocation, { modal: true, signal })
    await untilAborted(Promise.resolve(closed), signal)
    return taken
  } catch (error) {
    if (!signal.aborted) log.warn(`选项系统槽位调用失败(branch ${branchId}),回退内置选项 UI`, error)
    return undefined
  }
}

async function askThroughBuiltInView(
  engine: QEVEngine,
  branchId: string,
  offered: readonly OfferedChoice[],
  signal: AbortSignal,
): Promise<OfferedChoice | undefined> {
  const slots = engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
  const slot = await untilAborted(Promise.resolve(slots.useSlot(QEVSlotType.Choice)), signal)
  if (signal.aborted) return undefined

  const ui = engine.getSubSystem(QEVEngineSubSystem.UISystem)
  let taken: OfferedChoice | undefined
  const view = ui.createChoiceView({
    id: branchId,
    choices: offered.map(({ choice }) => choice),
    isItemValid: (_id, _choice, position) => offered[position]?.enabled ?? false,
    onChoiceSelected(_id, _choice, position) {
      taken ??= offered[position]
      if (taken) close()
    },
  })
  const close = () => {
    if (ui.isUIOpened(view.id)) view.close(true)
  }

  const placement = { interactable: true, position: slot?.container_position, size: slot?.container_size }
  await untilAborted(ui.openModal(view, placement), signal)
  if (signal.aborted) {
    close()
    return undefined
  }
  if (!taken) throw new Error(`The choice view of branch ${branchId} closed without a selection`)
  return taken
}
