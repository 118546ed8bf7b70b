/*
 * At most one gesture runs at a time, held in `drag` or `pinch`: a press starts a drag, a second
 * finger turns it into a pinch, and lifting one of two fingers turns it back into a drag. Moves
 * start from the camera's `目标` and not from what is drawn, so steps made during a glide add up. A
 * release that never passed the drag threshold enters the place where the press began. Hover,
 * press and focus are kept apart and merged by `highlight`, which reports only changes.
 */
import { clamp, clampCamera, INITIAL_CAMERA, type MapCamera, type Point, zoomCamera } from '../camera/camera'
import type { TownCamera } from '../camera/use-map-camera'

export type 镜头指令 = '放大' | '缩小' | '复位'

/** What the gestures ask of the map that they move. */
interface MapResponses {
  /**
   * Asked at the release and again just before entering, since a tap waits in between.
   */
  isAvailable(placeId: string): boolean
  onEnter(placeId: string): void
  onHighlight(placeId: string | undefined): void
  /** Called at the start and the end of a drag or a pinch. */
  onMoving(moving: boolean): void
}

interface Drag {
  readonly pointer: number
  /** A point of the map plane. */
  readonly start: Point
  /**
   * The camera's target at the press. Each move adds the whole distance from `start` to it, so
   * rounding and clamping do not pile up.
   */
  readonly origin: MapCamera
  /** The place under the press. */
  readonly place: string | undefined
  /**
   * Stays true once set, so a drag that returns to its start is still no click.
   */
  moved: boolean
  /**
   * The event time of the press or of the last move that counted. The release is compared with it
   * to tell a throw from a rest.
   */
  sampledAtMs: number
  /** In pixels of the map plane per millisecond. */
  velocity: Point
}

/**
 * A snapshot of the two fingers. Each move replaces it and is measured against the one before.
 */
interface Pinch {
  /** A point of the map plane. */
  readonly center: Point
  /** In pixels of the page. */
  readonly span: number
}

/** Long enough for a tap's highlight to be seen before the map goes. */
const 触屏轻点反馈时长 = 110

/**
 * Compared with distances on the map plane, so it is in that plane's pixels and not the page's.
 */
const DRAG_THRESHOLD_PX = 4
/**
 * After this time an older speed still counts for about 37% (1/e) in the average.
 */
const VELOCITY_MEMORY_MS = 30
const TOP_SPEED_PX_PER_MS = 2
/**
 * Multiplied by the speed it gives the length of a flight: 1 px/ms flies 105 px, and the top speed
 * 210 px along each axis.
 */
const FLING_MS = 105
/** A finger that rested this long before it left the map did not throw it. */
const FLING_WITHIN_MS = 85

const STEP_FACTOR = 1.22
const ARROW_STEP_PX = 55
const WHEEL_LINE_PX = 16
/**
 * Limits one wheel event to a factor of e^0.36, about 1.43, however large its delta is.
 */
const LARGEST_WHEEL_STEP_PX = 180
const ZOOM_PER_WHEEL_PX = 0.002

const 镜头快捷键 = new Map<string, 镜头指令>([
  ['+', '放大'],
  ['=', '放大'],
  ['-', '缩小'],
  ['Home', '复位'],
])

/**
 * The offsets move the picture, not the view: ArrowLeft pushes the picture right, which shows more
 * of its left side.
 */
const ARROWS = new Map<string, Point>([
  ['ArrowLeft', { x: ARROW_STEP_PX, y: 0 }],
  ['ArrowRight', { x: -ARROW_STEP_PX, y: 0 }],
  ['ArrowUp', { x: 0, y: ARROW_STEP_PX }],
  ['ArrowDown', { x: 0, y: -ARROW_STEP_PX }],
])

const VIEW_CENTER: Point = { x: 0, y: 0 }

/**
 * Turns the input on a map's viewport into camera moves and choices of a place. The listeners are native, because the
 * game view hears an event before React does, and a press on the map must not advance the story.
 */
export class MapGestures {
  private hovered: string | undefined
  private focused: string | undefined
  private pressed: string | undefined
  /**
   * The value reported last, kept so that `onHighlight` is called only when it changes.
   */
  private highlighted: string | undefined
  private moving = false
  private drag: Drag | undefined
  private pinch: Pinch | undefined
  /** The last point of each finger by pointer id, in the order in which they came down. */
  private readonly touches = new Map<number, Point>()
  /**
   * Set while a tap's highlight is shown. Until it is cleared, new presses are ignored.
   */
  private feedbackTimer: ReturnType<typeof setTimeout> | undefined
  private readonly listening = new AbortController()

  constructor(
    private readonly viewport: HTMLElement,
    private readonly camera: TownCamera,
    private readonly responses: MapResponses,
  ) {
    this.listen('pointerdown', (event) => this.beginGesture(event))
    this.listen('pointermove', (event) => this.move(event))
    // A release is usually followed by `lostpointercapture`. By then the finger and its drag are
    // gone, so the second event changes nothing.
    for (const type of ['pointerup', 'pointercancel', 'lostpointercapture'] as const) {
      this.listen(type, (event) => this.endGesture(event))
    }
    this.listen('pointerleave', () => this.hover(undefined))
    this.listen('focusin', ({ target }) => {
      this.focused = isElement(target) && target.matches(':focus-visible') ? placeAt(target) : undefined
      this.highlight()
    })
    this.listen('focusout', () => {
      this.focused = undefined
      this.highlight()
    })
    this.listen('click', (event) => this.clickPin(event))
    this.listen('keydown', (event) => this.onKey(event))
    this.listen('wheel', (event) => this.zoomAtCursor(event))
    this.listen('mousedown', (event) => event.stopPropagation())
  }

  /**
   * Aborting the signal removes every listener at once. The timer needs its own stop, or a waiting
   * tap would still enter its place.
   */
  dispose(): void {
    this.listening.abort()
    clearTimeout(this.feedbackTimer)
  }

  readonly 执行镜头指令 = (command: 镜头指令): void => {
    this.hover(undefined)
    const { 目标, 尺寸 } = this.camera
    const factor = command === '放大' ? STEP_FACTOR : 1 / STEP_FACTOR
    this.camera.移动到(command === '复位' ? INITIAL_CAMERA : zoomCamera(目标, 尺寸, factor, VIEW_CENTER))
  }

  private listen<Type extends keyof HTMLElementEventMap>(
    type: Type,
    listener: (event: HTMLElementEventMap[Type]) => void,
  ): void {
    // The wheel and key handlers call `preventDefault`, which a passive listener could not do.
    this.viewport.addEventListener(type, listener, { signal: this.listening.signal, passive: false })
  }

  private beginGesture(event: PointerEvent): void {
    const { pointerId, pointerType, clientX, clientY, target } = event
    const isTouch = pointerType === 'touch'
    if (event.button !== 0 || this.feedbackTimer !== undefined) return
    // Only a further finger may join a gesture, and only one that fingers began. A mouse cannot
    // break into a pinch, nor a finger into a mouse's drag.
    if ((this.drag || this.pinch) && !(isTouch && this.touches.size > 0)) return
    // A mouse clicks a pin itself.
    if (!isTouch && (!event.isPrimary || isOnPin(target))) return

    // Sends the later moves and the release here even when the pointer leaves the viewport.
    this.viewport.setPointerCapture(pointerId)
    const client = { x: clientX, y: clientY }
    const place = placeAt(target)
    if (isTouch) {
      this.touches.set(pointerId, client)
      this.hovered = undefined
      this.press(this.touches.size > 1 ? undefined : place)
    }
    if (this.touches.size > 1) {
      this.beginPinch()
      return
    }
    // Must come before `startDrag`, which takes the target as its origin. Stopping makes the
    // target equal to what is drawn, so a map caught in mid-glide does not leap.
    this.camera.停在当前()
    this.startDrag(pointerId, client, event.timeStamp, place)
  }

  private beginPinch(): void {
    // A third finger changes nothing while the pinch runs, but it is remembered and takes over
    // when one of the first two lifts.
    if (this.pinch) return
    this.pinch = this.measurePinch()
    // Without a drag, lifting these fingers cannot count as a tap on the place first pressed.
    this.drag = undefined
    this.setMoving(true)
  }

  private measurePinch(): Pinch | undefined {
    // Updating a key keeps its position in a `Map`, so moves do not change which two fingers are
    // measured.
    const [first, second] = this.touches.values()
    if (!first || !second) return undefined
    const center = this.camera.地图坐标({ x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 })
    // At least 1, because the span is the divisor in the next step and two fingers may report the
    // same point.
    return { center, span: Math.max(1, Math.hypot(second.x - first.x, second.y - first.y)) }
  }

  private startDrag(pointer: number, client: Point, atMs: number, place?: string): void {
    this.drag = {
      pointer,
      start: this.camera.地图坐标(client),
      origin: this.camera.目标,
      place,
      moved: false,
      sampledAtMs: atMs,
      velocity: { x: 0, y: 0 },
    }
  }

  private move(event: PointerEvent): void {
    const { pointerId, pointerType, clientX, clientY } = event
    const client = { x: clientX, y: clientY }
    if (this.touches.has(pointerId)) this.touches.set(pointerId, client)
    if (this.drag?.pointer === pointerId) this.moveDrag(this.drag, client, event.timeStamp)
    else if (this.pinch && this.touches.has(pointerId)) this.movePinch(this.pinch)
    else if (!this.drag && !this.pinch && pointerType !== 'touch') this.hover(placeAt(event.target))
  }

  private movePinch(before: Pinch): void {
    const now = this.measurePinch()
    if (!now) return
    this.pinch = now
    const { 目标, 尺寸 } = this.camera
    // Spans of 200 and then 300 px zoom by 1.5. Passing both centres also carries the map along
    // when the fingers move together.
    this.camera.移动到(zoomCamera(目标, 尺寸, now.span / before.span, before.center, now.center), { follow: true })
  }

  private moveDrag(drag: Drag, client: Point, atMs: number): void {
    const point = this.camera.地图坐标(client)
    const distance = { x: point.x - drag.start.x, y: point.y - drag.start.y }
    if (!drag.moved) {
      if (Math.hypot(distance.x, distance.y) < DRAG_THRESHOLD_PX) return
      drag.moved = true
      this.hovered = undefined
      this.pressed = undefined
      this.setMoving(true)
    }
    const { origin } = drag
    // Clamped before the speed is measured, so pulling against an edge builds up no speed.
    const next = clampCamera({ ...origin, x: origin.x + distance.x, y: origin.y + distance.y }, this.camera.尺寸)
    // Two events can carry the same time, and a difference of 0 would divide by zero below.
    const elapsedMs = Math.max(1, atMs - drag.sampledAtMs)
    // The longer the gap, the more the new sample counts. A move of 10 px in 10 ms has weight
    // 0.28, so from rest the speed becomes 0.28 px/ms.
    const weight = -Math.expm1(-elapsedMs / VELOCITY_MEMORY_MS)
    const { 目标 } = this.camera
    const blend = (velocity: number, moved: number) =>
      velocity + (clamp(moved / elapsedMs, -TOP_SPEED_PX_PER_MS, TOP_SPEED_PX_PER_MS) - velocity) * weight
    // Reads the old target, so it has to run before `移动到` replaces it.
    drag.velocity = { x: blend(drag.velocity.x, next.x - 目标.x), y: blend(drag.velocity.y, next.y - 目标.y) }
    drag.sampledAtMs = atMs
    this.camera.移动到(next, { follow: true })
  }

  private endGesture(event: PointerEvent): void {
    const { type, target, pointerId, pointerType, timeStamp } = event
    // A finger first belongs to what it pressed, which loses it to the viewport.
    if (type === 'lostpointercapture' && target !== this.viewport) return
    // May start a drag for the finger that stays. Its id differs from this event's, so the check
    // below leaves that drag alone.
    if (this.touches.delete(pointerId) && this.pinch) this.endPinch(timeStamp)
    const { drag } = this
    if (drag?.pointer !== pointerId) return
    this.drag = undefined
    this.setMoving(false)

    const isClick = type === 'pointerup' && !drag.moved && this.isAvailable(drag.place)
    // The press stays lit here, and the timer clears it.
    if (isClick && pointerType === 'touch') this.enterAfterFeedback(drag.place)
    else this.press(undefined)
    if (isClick && pointerType !== 'touch') this.enterPlace(drag.place)
    if (type === 'pointerup' && drag.moved) this.fling(drag, timeStamp)
  }

  /** Goes on with the fingers that are left. */
  private endPinch(atMs: number): void {
    this.pinch = this.measurePinch()
    if (this.pinch) return
    const [remaining] = this.touches
    // The entry holds the pointer id and its last point. No place is passed, so lifting this
    // finger enters nothing.
    if (remaining) this.startDrag(...remaining, atMs)
    else this.setMoving(false)
  }

  private fling({ velocity, sampledAtMs }: Drag, atMs: number): void {
    // The speed does not fade while the pointer rests, as no moves arrive, so the rest has to be
    // checked here.
    if (this.camera.减少动效 || atMs - sampledAtMs >= FLING_WITHIN_MS) return
    this.pan({ x: velocity.x * FLING_MS, y: velocity.y * FLING_MS })
  }

  private enterAfterFeedback(place: string | undefined): void {
    this.feedbackTimer = setTimeout(() => {
      this.feedbackTimer = undefined
      this.press(undefined)
      this.enterPlace(place)
    }, 触屏轻点反馈时长)
  }

  private clickPin(event: MouseEvent): void {
    // The release of a finger has entered the place already.
    const isTap = event instanceof PointerEvent && event.pointerType === 'touch'
    if (!isTap && isOnPin(event.target)) this.enterPlace(placeAt(event.target))
  }

  private enterPlace(place: string | undefined): void {
    if (place !== undefined && this.isAvailable(place)) this.responses.onEnter(place)
  }

  private isAvailable(place: string | undefined): boolean {
    return place !== undefined && this.responses.isAvailable(place)
  }

  private zoomAtCursor(event: WheelEvent): void {
    if (event.deltaY === 0) return
    event.preventDefault()
    event.stopPropagation()
    // Checked after `preventDefault`, so during a gesture the wheel neither zooms the map nor
    // scrolls the page.
    if (this.drag || this.pinch) return
    const { 目标, 尺寸 } = this.camera
    // Indexed by `deltaMode`: pixels, lines, pages.
    const unitsPx = [1, WHEEL_LINE_PX, 尺寸.height]
    const pixels = event.deltaY * (unitsPx[event.deltaMode] ?? 1)
    // Scrolling up gives a negative delta and so a factor above 1: -100 px zooms in by about 1.22.
    // The exponential makes equal steps up and down cancel out.
    const factor = Math.exp(-clamp(pixels, -LARGEST_WHEEL_STEP_PX, LARGEST_WHEEL_STEP_PX) * ZOOM_PER_WHEEL_PX)
    this.camera.移动到(zoomCamera(目标, 尺寸, factor, this.camera.地图坐标({ x: event.clientX, y: event.clientY })))
  }

  private onKey(event: KeyboardEvent): void {
    // Enter and Space press a pin, and would advance the story too.
    if (isOnPin(event.target) && (event.key === 'Enter' || event.key === ' ')) event.stopPropagation()
    // With these keys the browser zooms the page.
    if (event.target !== this.viewport || event.ctrlKey || event.metaKey || event.altKey) return
    const command = 镜头快捷键.get(event.key)
    const arrow = ARROWS.get(event.key)
    if (!command && !arrow) return
    event.preventDefault()
    event.stopPropagation()
    if (command) this.执行镜头指令(command)
    if (arrow) this.pan(arrow)
  }

  private pan({ x, y }: Point): void {
    this.hover(undefined)
    const { 目标 } = this.camera
    // `移动到` clamps the target, so steps against an edge are not stored up and the opposite key
    // acts at once.
    this.camera.移动到({ ...目标, x: 目标.x + x, y: 目标.y + y })
  }

  private hover(place: string | undefined): void {
    this.hovered = place
    this.highlight()
  }

  private press(place: string | undefined): void {
    this.pressed = place
    this.highlight()
  }

  private setMoving(moving: boolean): void {
    if (moving !== this.moving) this.responses.onMoving(moving)
    this.moving = moving
    // Runs after the field is set, since `highlight` reads it and shows nothing while the map
    // moves.
    this.highlight()
  }

  private highlight(): void {
    const highlighted = this.moving ? undefined : (this.pressed ?? this.hovered ?? this.focused)
    if (highlighted !== this.highlighted) this.responses.onHighlight(highlighted)
    this.highlighted = highlighted
  }
}

const isElement = (target: EventTarget | null): target is Element => target instanceof Element

const isOnPin = (target: EventTarget | null): boolean => isElement(target) && target.closest('.fwk-map-pin') !== null

/**
 * Looks upward from the target, so a press on an element inside a pin or region still finds its
 * place.
 */
const placeAt = (target: EventTarget | null): string | undefined =>
  (isElement(target) && target.closest('[data-place]')?.getAttribute('data-place')) || undefined
