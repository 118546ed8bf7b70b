import type { ExtensionModuleClass } from '@engine/types/extension'

/** "TownMapScreen" gives "town-map-screen"; a run of capitals stays together, so "HTMLView" gives "htmlview". */
export function deriveUIId(className: string): string {
  return className.replace(/([a-z0-9])([A-Z])/g, '$1-$2').toLowerCase()
}

/** The first class with that ui id, declared or derived. A request without an id finds the first that declares none. */
export function pickUIClass<UIClass extends Pick<ExtensionModuleClass, 'name' | 'uiId'>>(
  classes: readonly UIClass[],
  requestedId: string | undefined,
): { uiClass: UIClass; uiId: string } | undefined {
  const idOf = (uiClass: UIClass) => uiClass.uiId ?? deriveUIId(uiClass.name)
  const uiClass = classes.find((candidate) => candidate.uiId === requestedId || idOf(candidate) === requestedId)
  return uiClass && { uiClass, uiId: idOf(uiClass) }
}
