import { ownValue } from '@engine/base/records'
import type { EngineConfig } from '@engine/types/engine-config'
import { DEFAULT_SHELL_EXTENSION_ID } from '@engine/types/extension'
import { type InternalSystemSlot, isInternalSystemSlot, type SystemSlotBinding } from '@engine/types/system-slots'
import { defaultShellVisualUIBinding, getDefaultShellVisualUISlots } from '@engine/ui/visual-ui/document/names'

const DEFAULT_SHELL_SCREEN_PREFIX = `${DEFAULT_SHELL_EXTENSION_ID}/`

/** What the project binds to the slot; an internal slot without a binding has the default shell's document. */
export function resolveSlotBinding(
  slot: string,
  { systemBindings }: Pick<EngineConfig, 'systemBindings'>,
): SystemSlotBinding | undefined {
  const entry = ownValue(systemBindings, slot)
  const configured = typeof entry === 'string' && entry !== '' ? entry : undefined
  if (!isInternalSystemSlot(slot)) return configured
  return configured ? resolveDefaultShellUIBinding(configured) : defaultShellVisualUIBinding(slot)
}

/** A project may name one of the shell's classes, whose id is the name of the document that draws it. */
function resolveDefaultShellUIBinding(binding: SystemSlotBinding): SystemSlotBinding {
  if (!binding.startsWith(DEFAULT_SHELL_SCREEN_PREFIX)) return binding
  const slot: InternalSystemSlot | undefined = getDefaultShellVisualUISlots(
    binding.slice(DEFAULT_SHELL_SCREEN_PREFIX.length),
  )[0]
  return slot ? defaultShellVisualUIBinding(slot) : binding
}
