// A widget with several parts spreads one of these marks on each part that should sound. The renderer plays the sound
// that `interaction.ts` names for the element's type.

export const SOUND_TARGET = { 'data-visual-ui-sound-target': 'true' } as const
export const SOUND_HOVER_TARGET = { 'data-visual-ui-sound-hover-target': 'true' } as const
export const SOUND_ACTIVATION_TARGET = { 'data-visual-ui-sound-activation-target': 'true' } as const

/** The nearest marked part around the event's target, within the element's box. */
export function findVisualUIInternalSoundTarget(
  target: EventTarget | null,
  box: Element,
  kind: 'hover' | 'activation',
): Element | undefined {
  if (!(target instanceof Element)) return undefined
  const part = target.closest(`[data-visual-ui-sound-target], [data-visual-ui-sound-${kind}-target]`)
  return part && box.contains(part) ? part : undefined
}
