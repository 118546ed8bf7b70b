import { type RefObject, useEffectEvent, useLayoutEffect, useState } from 'react'
import {
  clampCamera,
  easeCamera,
  getMapDimensions,
  INITIAL_CAMERA,
  MAP_SIZE,
  type MapCamera,
  type Point,
  type Size,
} from './camera'
import { getMapLens, lensTransform, type MapLens, unprojectMapPoint } from './lens'

interface MapLayers {
  /** Receives the input. */
  readonly viewport: HTMLElement
  readonly lens: HTMLElement
  readonly map: HTMLElement
  readonly picture: SVGSVGElement
  readonly glints: SVGSVGElement
  readonly labels: HTMLElement
}

type MapLayerRefs = { readonly [Layer in keyof MapLayers]: RefObject<MapLayers[Layer] | null> }

const FIRST_STEP_MS = 16
const WHOLE_MAP = `0 0 ${MAP_SIZE.width} ${MAP_SIZE.height}`

/**
 * Moves one map. It writes to the layers directly, at most once in an animation frame, so that React draws nothing
 * while the map moves.
 */
export class TownCamera {
  尺寸: Size = { width: 0, height: 0 }
  /** The camera drawn last. */
  镜头 = INITIAL_CAMERA
  目标 = INITIAL_CAMERA
  private layers: MapLayers | undefined
  private onZoom: ((zoom: number) => void) | undefined
  private lens: MapLens | undefined
  private follows = false
  private frame: number | undefined
  private lastFrameMs: number | undefined
  private readonly reducedMotion = matchMedia('(prefers-reduced-motion: reduce)')
  private readonly coarsePointer = matchMedia('(pointer: coarse)')

  get 减少动效(): boolean {
    return this.reducedMotion.matches
  }

  /** `onZoom` receives the target's zoom, now and whenever it changes. Returns the function that ends it all. */
  connect(layers: MapLayers, onZoom: (zoom: number) => void): () => void {
    this.layers = layers
    this.onZoom = onZoom
    this.measure()
    onZoom(this.目标.zoom)

    const measure = () => this.measure()
    const arrive = () => {
      if (this.减少动效 && this.frame !== undefined) this.jump()
    }
    const sizes = new ResizeObserver(measure)
    sizes.observe(layers.viewport)
    this.coarsePointer.addEventListener('change', measure)
    this.reducedMotion.addEventListener('change', arrive)
    return () => {
      sizes.disconnect()
      this.coarsePointer.removeEventListener('change', measure)
      this.reducedMotion.removeEventListener('change', arrive)
      this.cancelFrame()
      this.layers = undefined
      this.onZoom = undefined
    }
  }

  /** Glides to the camera, or draws it in the next frame when it follows a finger. */
  移动到(camera: MapCamera, { follow = false } = {}): void {
    this.setTarget(clampCamera(camera, this.尺寸))
    this.follows = follow
    if (this.减少动效) this.jump()
    else if (this.frame === undefined) this.requestFrame()
  }

  停在当前(): void {
    this.cancelFrame()
    this.setTarget(this.镜头)
  }

  /** Returns the point of the map plane that is seen at a point of the page. */
  地图坐标(client: Point): Point {
    const box = this.layers?.viewport.getBoundingClientRect()
    if (!box?.width || !box.height) return { x: 0, y: 0 }
    // The game's page may be scaled, so its pixels are not those of the screen.
    const point = {
      x: ((client.x - box.left) / box.width - 0.5) * this.尺寸.width,
      y: ((client.y - box.top) / box.height - 0.5) * this.尺寸.height,
    }
    return this.lens ? unprojectMapPoint(point, this.lens) : point
  }

  private setTarget(camera: MapCamera): void {
    const zoomChanges = camera.zoom !== this.目标.zoom
    this.目标 = camera
    if (!zoomChanges) return
    this.scaleOutline()
    this.onZoom?.(camera.zoom)
  }

  private measure(): void {
    if (!this.layers) return
    const { viewport, lens, map, picture, glints } = this.layers
    this.尺寸 = { width: viewport.clientWidth, height: viewport.clientHeight }
    this.lens = this.coarsePointer.matches ? undefined : getMapLens(this.尺寸)
    const { width, height } = getMapDimensions(this.尺寸, 1)
    map.style.width = this.lens ? `${width}px` : ''
    map.style.height = this.lens ? `${height}px` : ''
    lens.style.transform = this.lens ? lensTransform(this.lens) : ''
    if (this.lens) for (const drawing of [picture, glints]) drawing.setAttribute('viewBox', WHOLE_MAP)
    else map.style.transform = ''
    this.scaleOutline()
    this.目标 = clampCamera(this.目标, this.尺寸)
    this.绘制(clampCamera(this.镜头, this.尺寸))
  }

  /**
   * Keeps the lit outline's width on a layer that zooms. It follows the target, because an outline that changed in each
   * frame of a glide would have the picture painted anew each time.
   */
  private scaleOutline(): void {
    this.layers?.map.style.setProperty('--fwk-pin-scale', this.lens ? String(1 / this.目标.zoom) : '1')
  }

  private 绘制(camera: MapCamera): void {
    this.镜头 = camera
    const { width, height } = getMapDimensions(this.尺寸, camera.zoom)
    if (!this.layers || !width || !height) return
    const { map, picture, glints, labels } = this.layers
    labels.style.setProperty('--fwk-map-width', `${width}px`)
    labels.style.setProperty('--fwk-map-height', `${height}px`)
    labels.style.setProperty('--fwk-map-x', `${camera.x}px`)
    labels.style.setProperty('--fwk-map-y', `${camera.y}px`)
    if (this.lens) {
      map.style.transform = `translate3d(calc(-50% + ${camera.x}px), calc(-50% + ${camera.y}px), 0) scale(${camera.zoom})`
      return
    }
    const ratio = MAP_SIZE.width / width
    const left = MAP_SIZE.width / 2 - (this.尺寸.width / 2 + camera.x) * ratio
    const top = MAP_SIZE.height / 2 - (this.尺寸.height / 2 + camera.y) * ratio
    const viewBox = `${left} ${top} ${this.尺寸.width * ratio} ${this.尺寸.height * ratio}`
    for (const drawing of [picture, glints]) drawing.setAttribute('viewBox', viewBox)
  }

  private requestFrame(): void {
    if (this.lens && !this.follows) this.layers?.map.style.setProperty('will-change', 'transform')
    this.frame = requestAnimationFrame((nowMs) => this.step(nowMs))
  }

  private step(nowMs: number): void {
    this.frame = undefined
    const elapsedMs = this.lastFrameMs === undefined ? FIRST_STEP_MS : nowMs - this.lastFrameMs
    this.绘制(this.follows ? this.目标 : easeCamera(this.镜头, this.目标, elapsedMs))
    this.lastFrameMs = nowMs
    if (this.镜头 === this.目标) this.rest()
    else this.requestFrame()
  }

  private jump(): void {
    this.cancelFrame()
    this.绘制(this.目标)
  }

  private cancelFrame(): void {
    if (this.frame !== undefined) cancelAnimationFrame(this.frame)
    this.frame = undefined
    this.rest()
  }

  /** A layer that is marked as changing keeps the resolution it had, so a zoomed map would stay blurred. */
  private rest(): void {
    this.lastFrameMs = undefined
    this.layers?.map.style.removeProperty('will-change')
  }
}

/** Returns the camera of the map that the layers make up. A change of its zoom redraws no component. */
export function useMapCamera(refs: MapLayerRefs, 更新缩放: ((zoom: number) => void) | undefined): TownCamera {
  const [camera] = useState(() => new TownCamera())
  const report = useEffectEvent((zoom: number) => 更新缩放?.(zoom))
  const connect = useEffectEvent(() => {
    const { viewport, lens, map, picture, glints, labels } = refs
    if (!viewport.current || !lens.current || !map.current) return
    if (!picture.current || !glints.current || !labels.current) return
    const layers = {
      viewport: viewport.current,
      lens: lens.current,
      map: map.current,
      picture: picture.current,
      glints: glints.current,
      labels: labels.current,
    }
    return camera.connect(layers, (zoom) => report(zoom))
  })
  useLayoutEffect(() => connect(), [])
  return camera
}
