import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { PresentationParticipant } from '@engine/types/render'
import { getScreenshotCanvasProvider } from './screenshot-providers'

const log = createLogger('[Engine]')

/** The canvas layers are not among them: they hold their own pictures. */
const FROZEN_DOM_LAYER_CLASSES = ['topmost-ui', 'paragraph', 'dialogue', 'top-ui', 'bottom-ui', 'behind-scene-ui']
const PRESENTATION_SNAPSHOT_ATTRIBUTE = 'data-qev-presentation-snapshot'
export const UI_LENS_EFFECT_GROUP_CLASS = 'ui-lens-effect-group'

interface FrozenLayer {
  live: HTMLElement
  copy: Element
  opacity: string
}

/** Shows still copies of the game view's UI layers; the live ones keep running and taking input, unseen. */
export class DomPresentationFreezer implements PresentationParticipant {
  private frozen: FrozenLayer[] = []

  constructor(private readonly getRoot: () => Element | null | undefined) {}

  onPresentationHoldChanged(held: boolean): void {
    this.thaw()
    if (held) this.freeze()
  }

  waitForRenderCommit(): Promise<void> {
    return new Promise((resolve) => requestAnimationFrame(() => resolve()))
  }

  dispose(): void {
    this.thaw()
  }

  private freeze(): void {
    for (const live of this.findLayers()) {
      attempt(
        () => this.frozen.push(freezeLayer(live)),
        (error) => log.warn('冻住界面层失败（这一层照常显示）', error),
      )
    }
  }

  private thaw(): void {
    for (const { live, copy, opacity } of this.frozen.splice(0)) {
      copy.remove()
      live.style.opacity = opacity
    }
  }

  private findLayers(): HTMLElement[] {
    return [...(this.getRoot()?.children ?? [])]
      .flatMap((child) => (child.classList.contains(UI_LENS_EFFECT_GROUP_CLASS) ? [...child.children] : [child]))
      .filter(isLiveUILayer)
  }
}

function isLiveUILayer(element: Element): element is HTMLElement {
  return (
    element instanceof HTMLElement &&
    element.classList.contains('layer-container') &&
    !element.hasAttribute(PRESENTATION_SNAPSHOT_ATTRIBUTE) &&
    FROZEN_DOM_LAYER_CLASSES.some((name) => element.classList.contains(name))
  )
}

function freezeLayer(live: HTMLElement): FrozenLayer {
  const copy = live.ownerDocument.importNode(live, true)
  copyCanvases(live, copy)
  giveUpIds(copy)
  copy.setAttribute(PRESENTATION_SNAPSHOT_ATTRIBUTE, '')
  copy.setAttribute('aria-hidden', 'true')
  copy.setAttribute('inert', '')
  copy.style.pointerEvents = 'none'
  live.after(copy)
  copyScrollOffsets(live, copy)
  const { opacity } = live.style
  live.style.opacity = '0'
  return { live, copy, opacity }
}

/** The copy of a canvas is blank. */
function copyCanvases(live: HTMLElement, copy: HTMLElement): void {
  const copies = copy.querySelectorAll('canvas')
  for (const [index, canvas] of live.querySelectorAll('canvas').entries()) {
    const picture = getScreenshotCanvasProvider(canvas)?.(canvas) ?? canvas
    if (picture.width > 0 && picture.height > 0) copies[index]?.getContext('2d')?.drawImage(picture, 0, 0)
  }
}

/** An element can be scrolled only once it is in the page. */
function copyScrollOffsets(live: HTMLElement, copy: HTMLElement): void {
  const copies = copy.querySelectorAll('*')
  for (const [index, { scrollLeft, scrollTop }] of live.querySelectorAll('*').entries()) {
    if (scrollLeft !== 0 || scrollTop !== 0)
      copies[index]?.scrollTo({ left: scrollLeft, top: scrollTop, behavior: 'instant' })
  }
}

/** A vector drawing finds its masks and fills by id. The copy keeps its own, since the live ones may change or go. */
function giveUpIds(copy: Element): void {
  const renamed = new Map<string, string>()
  for (const element of [copy, ...copy.querySelectorAll('[id]')]) {
    if (element instanceof SVGElement) {
      renamed.set(`url(#${element.id})`, `url(#${element.id}-frozen)`)
      element.id += '-frozen'
    } else element.removeAttribute('id')
  }
  for (const { attributes } of copy.querySelectorAll('svg *')) {
    for (const attribute of attributes) {
      const reference = renamed.get(attribute.value)
      if (reference) attribute.value = reference
    }
  }
}
