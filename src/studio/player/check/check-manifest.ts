import { BuiltinInputAction } from '@engine/types/input'
import type { PlayerManifest } from '@engine/types/project'
import { INTERNAL_SYSTEM_SLOT_IDS } from '@engine/types/system-slots'
import { checkName } from './project-names'

/** What the player passes over in a project's manifest, one text each. Extensions bring slots and actions of their own. */
export function checkManifest({ systemBindings, actionBindings }: PlayerManifest): string[] {
  return [
    ...internalNames(systemBindings).flatMap((slot) => checkName('系统界面', slot, INTERNAL_SYSTEM_SLOT_IDS)),
    ...internalNames(actionBindings).flatMap((id) => checkName('按键动作', id, Object.values(BuiltinInputAction))),
  ]
}

function internalNames(bindings: object | undefined): string[] {
  return Object.keys(bindings ?? {}).filter((name) => name.startsWith('internal.'))
}
