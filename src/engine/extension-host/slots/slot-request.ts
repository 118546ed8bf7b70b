import { dropAbsent, isRecord, ownValue, type UnknownRecord } from '@engine/base/records'
import type { EngineConfig } from '@engine/types/engine-config'
import type { UIHostContainerOptions, UIHostOpenOptions } from '@engine/types/extension'
import {
  excludesSystemSlotFromArchiveSnapshot,
  INTERNAL_SYSTEM_SLOT,
  isInternalSystemSlot,
  type MessageMode,
  type SystemSlotInvokeOptions,
} from '@engine/types/system-slots'
import { getSystemSlotSortOrder } from './slot-order'

const { Choice, Input, Loading, Message, Save, Title, Toolbar } = INTERNAL_SYSTEM_SLOT

/** Without its element, a document would hold the story and offer no way to answer. */
const REQUIRED_VISUAL_UI_ELEMENT_BY_SLOT: Readonly<Record<string, string>> = {
  [Message]: 'message-box',
  [Input]: 'input-dialog',
  [Choice]: 'choice-list',
}

/** One invocation of a slot, in the terms of the UI host. It is the same for every binding that is tried. */
export interface SlotRequest {
  slot: string
  props: UnknownRecord
  modal: boolean
  signal?: AbortSignal
  /** Selects the variant of a message document. */
  messageMode?: MessageMode
  container: UIHostContainerOptions
  /** How to open an extension's screen. */
  screen: UIHostOpenOptions
  document: UIHostOpenOptions
}

export function describeSlotRequest(
  slot: string,
  payload: unknown,
  { modal = false, containerOptions, signal, restoreReplay }: SystemSlotInvokeOptions,
  { systemSlotOrder }: Pick<EngineConfig, 'systemSlotOrder'>,
): SlotRequest {
  const props = propsOf(payload)
  const container = {
    ...containerOptions,
    ...dropAbsent<UIHostContainerOptions>({
      sortOrder: getSystemSlotSortOrder(slot, systemSlotOrder),
      archiveSnapshotExclude: isInternalSystemSlot(slot) ? excludesSystemSlotFromArchiveSnapshot(slot) : undefined,
    }),
    // It lies over the game for as long as the story runs.
    ...(slot === Toolbar && { pointerEventsPassthrough: true, toolbar: true }),
  }
  const open = dropAbsent<UIHostOpenOptions>({ signal, restoreReplay: restoreReplay || undefined })
  return {
    slot,
    props,
    modal,
    signal,
    messageMode: slot === Message && (props.mode === 'alert' || props.mode === 'confirm') ? props.mode : undefined,
    container,
    screen: { ...open, requireOpened: true },
    document: dropAbsent<UIHostOpenOptions>({
      ...open,
      requiredElementType: ownValue(REQUIRED_VISUAL_UI_ELEMENT_BY_SLOT, slot),
      prepareArchiveSnapshot: slot === Save || undefined,
      closeOnContextMenu: isDismissible(slot, props) ? undefined : false,
    }),
  }
}

function propsOf(payload: unknown): UnknownRecord {
  if (payload === undefined) return {}
  return isRecord(payload) ? { ...payload } : { payload }
}

/** Escape and right click reach the page before they reach a form on it, so the page itself must ignore them. */
function isDismissible(slot: string, { dismissible }: UnknownRecord): boolean {
  if (slot === Input) return dismissible === true
  if (slot === Message) return dismissible !== false
  return slot !== Title && slot !== Loading && slot !== Toolbar
}
