/*
 * Keeps the state of a reveal on the host element itself, as one class, a few data attributes and
 * a set of custom CSS properties, so nothing is stored in the module. A host is activated and
 * styled, then marked complete, and finally either switched to its completed form or emptied.
 * Copying and clearing walk the same two lists, so a key or property missing from them would
 * neither reach another host nor be removed.
 */
import type { DialogueRevealEffect, DialogueRevealParameters } from '@engine/types/text-reveal'

const DIALOGUE_REVEAL_STYLE_PROPERTIES = [
  '--typewriter-character-duration',
  '--typewriter-reveal-distance',
  '--typewriter-reveal-scale',
  '--typewriter-reveal-rotation',
  '--typewriter-reveal-blur',
] as const

const DIALOGUE_REVEAL_DATASET_KEYS = [
  'typewriterActive',
  'typewriterComplete',
  'typewriterEffect',
  'typewriterLayoutStable',
] as const

/**
 * Typed as unknown so that `includes` accepts whatever an animation reports.
 */
const TYPEWRITER_REVEAL_TRANSITION_PROPERTIES: readonly unknown[] = ['opacity', 'transform', 'filter']

const REVEAL_CLASS = 'typewriter-reveal'

export interface RevealLook {
  effect: DialogueRevealEffect
  fadeMs: number
  parameters: DialogueRevealParameters
}

export function applyRevealStyles(host: HTMLElement, { effect, fadeMs, parameters }: RevealLook): void {
  host.dataset.typewriterEffect = effect
  host.style.setProperty('--typewriter-character-duration', `${fadeMs}ms`)
  host.style.setProperty('--typewriter-reveal-distance', `${parameters.distance_px}px`)
  // The style takes a factor, so 30 percent becomes 0.3.
  host.style.setProperty('--typewriter-reveal-scale', String(parameters.scale_percent / 100))
  host.style.setProperty('--typewriter-reveal-rotation', `${parameters.rotation_degrees}deg`)
  host.style.setProperty('--typewriter-reveal-blur', `${parameters.blur_px}px`)
}

export function activateRevealHost(host: HTMLElement): void {
  host.classList.add(REVEAL_CLASS)
  host.dataset.typewriterActive = ''
  host.dataset.typewriterLayoutStable = ''
  // A host that has already shown a finished line would otherwise still count as complete.
  delete host.dataset.typewriterComplete
}

/** The reveal is over, but the host still holds its glyph elements. */
export function markRevealHostComplete(host: HTMLElement): void {
  host.dataset.typewriterComplete = ''
}

/** The host holds the completed form. */
export function setCompletedHostState(host: HTMLElement): void {
  // Only the class and two data attributes go; the custom properties stay until the host is
  // destroyed.
  host.classList.remove(REVEAL_CLASS)
  delete host.dataset.typewriterActive
  delete host.dataset.typewriterEffect
  host.dataset.typewriterLayoutStable = ''
  markRevealHostComplete(host)
}

export function destroyRevealHost(host: HTMLElement): void {
  host.replaceChildren()
  host.classList.remove(REVEAL_CLASS)
  for (const key of DIALOGUE_REVEAL_DATASET_KEYS) delete host.dataset[key]
  for (const property of DIALOGUE_REVEAL_STYLE_PROPERTIES) host.style.removeProperty(property)
}

export function syncRevealHostState(source: HTMLElement, target: HTMLElement): void {
  target.classList.toggle(REVEAL_CLASS, source.classList.contains(REVEAL_CLASS))
  for (const key of DIALOGUE_REVEAL_DATASET_KEYS) {
    const value = source.dataset[key]
    // Assigning undefined would store the text "undefined", and the attribute would then count as
    // present.
    if (value === undefined) delete target.dataset[key]
    else target.dataset[key] = value
  }
  // An empty value removes the property.
  for (const property of DIALOGUE_REVEAL_STYLE_PROPERTIES) {
    target.style.setProperty(
      property,
      source.style.getPropertyValue(property),
      source.style.getPropertyPriority(property),
    )
  }
}

export function isTypewriterRevealTransition(animation: Animation): boolean {
  // CSS transitions carry this property, while keyframe animations and scripted ones do not and
  // are left out.
  return (
    'transitionProperty' in animation && TYPEWRITER_REVEAL_TRANSITION_PROPERTIES.includes(animation.transitionProperty)
  )
}
