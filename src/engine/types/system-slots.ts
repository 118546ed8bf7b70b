import type { UIHostContainerOptions } from './extension'
import type { VisualUIStateType, VisualUIStateValue } from './visual-ui'

/** The places of a game's shell that a project may bind to a screen of its own. */
export const INTERNAL_SYSTEM_SLOT = {
  Loading: 'internal.system.loading',
  Message: 'internal.system.message',
  Input: 'internal.system.input',
  Choice: 'internal.system.choice',
  Gallery: 'internal.system.gallery',
  History: 'internal.system.history',
  Settings: 'internal.system.settings',
  Load: 'internal.system.load',
  Save: 'internal.system.save',
  Title: 'internal.system.title',
  Toolbar: 'internal.system.toolbar',
} as const
export type InternalSystemSlot = (typeof INTERNAL_SYSTEM_SLOT)[keyof typeof INTERNAL_SYSTEM_SLOT]

/** `required` marks the slots that the engine invokes by itself, and that a game therefore cannot do without. */
export const INTERNAL_SYSTEM_SLOTS: Readonly<Record<InternalSystemSlot, { label: string; required: boolean }>> = {
  [INTERNAL_SYSTEM_SLOT.Loading]: { label: '加载界面', required: true },
  [INTERNAL_SYSTEM_SLOT.Message]: { label: '消息框', required: true },
  [INTERNAL_SYSTEM_SLOT.Input]: { label: '输入框', required: true },
  [INTERNAL_SYSTEM_SLOT.Choice]: { label: '选项', required: true },
  [INTERNAL_SYSTEM_SLOT.Gallery]: { label: '鉴赏', required: false },
  [INTERNAL_SYSTEM_SLOT.History]: { label: '历史记录', required: false },
  [INTERNAL_SYSTEM_SLOT.Settings]: { label: '设置', required: false },
  [INTERNAL_SYSTEM_SLOT.Load]: { label: '读档', required: false },
  [INTERNAL_SYSTEM_SLOT.Save]: { label: '存档', required: false },
  [INTERNAL_SYSTEM_SLOT.Title]: { label: '标题界面', required: false },
  [INTERNAL_SYSTEM_SLOT.Toolbar]: { label: '工具栏', required: false },
}

/** In the default stacking order, from the front to the back. */
export const INTERNAL_SYSTEM_SLOT_IDS: readonly InternalSystemSlot[] = Object.values(INTERNAL_SYSTEM_SLOT)

export function isInternalSystemSlot(id: unknown): id is InternalSystemSlot {
  return INTERNAL_SYSTEM_SLOT_IDS.some((slot) => slot === id)
}

const { Loading, Title, Toolbar, Save, Load, Settings, History, Gallery } = INTERNAL_SYSTEM_SLOT
const EXCLUDED_SYSTEM_SLOTS: readonly string[] = [Loading, Title, Toolbar, Save, Load, Settings, History, Gallery]

/** A save's thumbnail shows the story, to which only messages, inputs and choices belong. */
export function excludesSystemSlotFromArchiveSnapshot(slot: string): boolean {
  return EXCLUDED_SYSTEM_SLOTS.includes(slot)
}

/** "ui:" and a document name, or an extension id, "/" and a ui id. Slots do not nest: "slot:…" is refused. */
export type SystemSlotBinding = string

export interface SystemSlotInvokeOptions {
  modal?: boolean
  containerOptions?: UIHostContainerOptions
  signal?: AbortSignal
  /** The invocation is part of restoring a save. */
  restoreReplay?: boolean
}

export interface SystemSlotListing {
  id: InternalSystemSlot
  label: string
  required: boolean
  currentBinding: SystemSlotBinding | undefined
}

export interface ChoiceInvocationEntry {
  originalIndex: number
  text: string
  enabled: boolean
}

/** What the screen bound to the Choice slot receives. It calls `onSelect` and then closes itself. */
export type ChoiceInvocation = {
  branchId: string
  choices: ChoiceInvocationEntry[]
  onSelect(originalIndex: number): void | Promise<void>
}

/** What the screen bound to the Input slot receives. It writes the variable itself. */
export type InputInvocation = {
  variable: string
  valueType?: VisualUIStateType
  title?: string
  description?: string
  label?: string
  showLabel?: boolean
  placeholder?: string
  defaultValue?: VisualUIStateValue
  confirmText?: string
  requiredText?: string
  required?: boolean
  minLength?: number
  /** 0 means no limit. */
  maxLength?: number
  minValue?: number
  maxValue?: number
  step?: number
  trueText?: string
  falseText?: string
  dismissible?: boolean
}

export type MessageMode = 'alert' | 'confirm'
export type MessageTone = 'info' | 'success' | 'warning' | 'danger'

/** What the screen bound to the Message slot receives. */
export type MessageInvocation = {
  mode: MessageMode
  title?: string
  message?: string
  description?: string
  confirmText?: string
  cancelText?: string
  tone?: MessageTone
  dismissible?: boolean
  /** Names a standard wording, such as "archive.overwrite", that a screen may replace with its own. */
  copyKey?: string
  copyValues?: Record<string, string>
  /** Only the first call counts, and only `true` confirms. */
  onResolve?(result: unknown): void
}

/** Any text is a slot id; one that is not internal is resolved from the configuration alone. */
export interface SystemSlotHostApi {
  /** Resolves when the screen is open, or for a modal when it has closed. Rejects only when aborted. */
  invoke(slot: string, payload?: unknown, options?: SystemSlotInvokeOptions): Promise<void>
  close(slot: string): Promise<void>
  isOpened(slot: string): boolean
  /** The slot that an open screen was opened for. */
  slotOfOpened(binding: SystemSlotBinding): string | undefined
  notifyBindingClosed(binding: SystemSlotBinding): void
  getBinding(slot: string): SystemSlotBinding | undefined
  listSlots(): SystemSlotListing[]
}
