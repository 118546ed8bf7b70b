/*
 * Builds an SVG filter next to an HTML element and points the element's CSS at it. `show` resolves
 * the camera into parameters, and `setParams` renders them, switches the CSS and starts or stops
 * the frames. Each frame that is due renders the same parameters again with new animation origins.
 * `destroy` goes through the same path with no parameters, so the style and the frame subscription
 * are gone before the SVG is removed.
 */
import type { Size } from '@engine/base/coordinates'
import type { CameraState } from '@engine/types/camera'
import type { FrameSource } from '../filter-clock'
import { UILensAnimation } from './ui-lens-animation'
import { getUILensFilterAssets } from './ui-lens-assets'
import { resolveUILensEffectParams, type UILensParams, uiLensEffectAnimates } from './ui-lens-params'
import { buildUILensFilterPrimitives, type UILensFilterPrimitive } from './ui-lens-primitives'

const SVG_NAMESPACE = 'http://www.w3.org/2000/svg'

/** Ids are page-wide, and a page may hold two engines. */
let filtersMade = 0

/** The SVG filter of one element. It stands beside the element, whose CSS refers to it while the lens is on. */
export class UILensFilter {
  /**
   * Must stay above `filterElement`, whose initializer reads it: fields are set in the order they
   * are written.
   */
  private readonly filterId = `qev-ui-lens-filter-${++filtersMade}`
  private readonly svg = createSvgElement('svg', { 'aria-hidden': 'true', width: '0', height: '0' })
  /**
   * The region is the element's own box, while the primitives measure in pixels. Without sRGB the
   * browser would convert to linear light, and the 128 that means "no shift" in the jitter strip
   * would read as about 0.22 instead of 0.5.
   */
  private readonly filterElement = createSvgElement('filter', {
    id: this.filterId,
    filterUnits: 'objectBoundingBox',
    x: '0',
    y: '0',
    width: '1',
    height: '1',
    primitiveUnits: 'userSpaceOnUse',
    'color-interpolation-filters': 'sRGB',
  })
  private readonly animation = new UILensAnimation()
  private mounted: readonly UILensFilterPrimitive[] = []
  private params?: UILensParams
  private stopFrames?: () => void

  constructor(
    private readonly target: HTMLElement,
    private readonly frames: FrameSource,
  ) {
    this.svg.style.position = 'absolute'
    this.svg.append(this.filterElement)
    target.parentElement?.append(this.svg)
  }

  show(camera: CameraState, size: Size): void {
    this.setParams(resolveUILensEffectParams(camera, size))
  }

  destroy(): void {
    this.setParams(undefined)
    this.svg.remove()
  }

  private setParams(params: UILensParams | undefined): void {
    if (params) this.render(params)
    // Written only when the lens goes on or off, and after `render`, so that the CSS refers to a
    // filter already filled.
    if (!params !== !this.params) this.target.style.filter = params ? `url(#${this.filterId})` : ''
    this.params = params
    if (params && uiLensEffectAnimates(params)) {
      // Repeated calls while animating keep the one subscription.
      this.stopFrames ??= this.frames(this.onFrame)
    } else {
      this.stopFrames?.()
      this.stopFrames = undefined
    }
  }

  private readonly onFrame = (timeMs: number): void => {
    if (this.params && this.animation.advance(timeMs, this.params)) this.render(this.params)
  }

  /** Keeps the elements while the chain keeps its shape: a new `feImage` decodes its picture again. */
  private render(params: UILensParams): void {
    const previous = this.mounted
    const next = buildUILensFilterPrimitives(params, this.animation, getUILensFilterAssets())
    this.mounted = next
    const hasSameShape =
      next.length === previous.length &&
      next.every(({ attrs }, index) => attrs.result === previous[index]?.attrs.result)
    // The first render lands here too, as the previous chain is empty; so does turning grain on
    // beside VHS, which adds results.
    if (!hasSameShape) {
      this.filterElement.replaceChildren(...next.map(({ tag, attrs }) => createSvgElement(tag, attrs)))
      return
    }
    for (const [index, { attrs }] of next.entries()) {
      for (const [name, value] of Object.entries(attrs)) {
        // Compared with the last list instead of the DOM, so nothing else may edit these
        // attributes.
        if (value !== previous[index]?.attrs[name]) this.filterElement.children[index]?.setAttribute(name, value)
      }
    }
  }
}

function createSvgElement(tag: string, attrs: Readonly<Record<string, string>>): SVGElement {
  const element = document.createElementNS(SVG_NAMESPACE, tag)
  for (const [name, value] of Object.entries(attrs)) element.setAttribute(name, value)
  return element
}
