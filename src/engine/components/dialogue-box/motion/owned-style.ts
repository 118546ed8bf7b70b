import type { MotionFrame } from '@engine/ui/visual-ui/motion'

const FRAME_PROPERTIES = ['opacity', 'transform', 'filter'] as const
const PROPERTIES = [...FRAME_PROPERTIES, 'transition'] as const
type Property = (typeof PROPERTIES)[number]

interface InlineStyle {
  value: string
  priority: string
}

/** Borrows inline properties of an element that the view styles too, and gives back what the view wrote last. */
export class OwnedStyle {
  private readonly borrowed = new Map<Property, { original: InlineStyle; written: InlineStyle }>()

  constructor(private readonly element: HTMLElement) {}

  write(property: Property, value: string): void {
    const original = this.readOriginal(property)
    this.element.style.setProperty(property, value)
    this.borrowed.set(property, { original, written: this.read(property) })
  }

  writeFrame(frame: MotionFrame): void {
    for (const property of FRAME_PROPERTIES) this.write(property, frame[property])
  }

  restore(property: Property): void {
    if (!this.borrowed.has(property)) return
    const { value, priority } = this.readOriginal(property)
    this.borrowed.delete(property)
    if (value) this.element.style.setProperty(property, value, priority)
    else this.element.style.removeProperty(property)
  }

  restoreAll(): void {
    for (const property of PROPERTIES) this.restore(property)
  }

  /** A value other than the one written here is the view's, and from now on the one to return to. */
  private readOriginal(property: Property): InlineStyle {
    const current = this.read(property)
    const loan = this.borrowed.get(property)
    const isOurs = loan?.written.value === current.value && loan.written.priority === current.priority
    return isOurs ? loan.original : current
  }

  private read(property: Property): InlineStyle {
    const { style } = this.element
    return { value: style.getPropertyValue(property), priority: style.getPropertyPriority(property) }
  }
}

/** The element as it is on screen now, running animations included. */
export function readFrame(element: HTMLElement): MotionFrame {
  const computed = getComputedStyle(element)
  const { style } = element
  return {
    opacity: computed.opacity || style.opacity || '1',
    transform: computed.transform || style.transform || 'none',
    filter: computed.filter || style.filter || 'none',
  }
}

/** Motion applies on top of an element's own look. */
export function compose(frame: MotionFrame, baseline: MotionFrame): MotionFrame {
  const ownOpacity = Number.parseFloat(baseline.opacity)
  const join = (motion: string, own: string) => [motion, own].filter((value) => value !== 'none').join(' ') || 'none'
  return {
    opacity: String(Number(frame.opacity) * (Number.isFinite(ownOpacity) ? ownOpacity : 1)),
    transform: join(frame.transform, baseline.transform),
    filter: join(frame.filter, baseline.filter),
  }
}
