import { type SyntheticEvent, useRef } from 'react'
import type { TownRole } from '../data/records'
import type { DaySchedule, TownVisit } from '../schedule/records'
import { 剩余剧情行动 } from '../schedule/state'
import { STUDIO } from '../schedule/tables'
import { useMapCamera } from './camera/use-map-camera'
import type { 镜头指令 } from './gestures/map-gestures'
import { useMapGestures } from './gestures/use-map-gestures'
import { PLACES } from './places'
import { RiverGlints, TownPicture } from './town-picture'
import { TownPin } from './town-pin'

export interface TownMapProps {
  state: DaySchedule
  /** What can be visited today, by place id. The editor's preview has none, and every place is open in it. */
  events?: ReadonlyMap<string, TownVisit>
  角色?: readonly TownRole[]
  /** Returns the address of a file in the extension's assets folder. */
  image(fileName: string): string
  /** Takes the function that moves the camera, and returns the function that takes it back. */
  连接镜头?(执行镜头指令: (command: 镜头指令) => void): () => void
  /** Receives the zoom that the camera moves to, at once and whenever it changes. */
  更新缩放?(zoom: number): void
}

interface SatelliteMapProps extends TownMapProps {
  工作室名称: string
  onEnter(placeId: string): void
}

export function SatelliteMap({ state, events, 角色 = [], 工作室名称, image, ...callbacks }: SatelliteMapProps) {
  const viewport = useRef<HTMLElement>(null)
  const lens = useRef<HTMLDivElement>(null)
  const map = useRef<HTMLDivElement>(null)
  const picture = useRef<SVGSVGElement>(null)
  const glints = useRef<SVGSVGElement>(null)
  const labels = useRef<HTMLDivElement>(null)
  const camera = useMapCamera({ viewport, lens, map, picture, glints, labels }, callbacks.更新缩放)

  /** The day's story comes first; the studio opens after it. */
  const isAvailable = (placeId: string) =>
    placeId === STUDIO.id ? 剩余剧情行动(state) === 0 : !events || events.has(placeId)
  const { highlighted, moving } = useMapGestures({
    viewport,
    camera,
    isAvailable,
    onEnter: callbacks.onEnter,
    连接镜头: callbacks.连接镜头,
  })

  return (
    <section
      ref={viewport}
      className={moving ? 'fwk-satellite is-dragging' : 'fwk-satellite'}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys move the map.
      tabIndex={0}
      aria-label="卫星地图，可拖动，支持方向键平移"
      onErrorCapture={hideMissingPicture}
    >
      <div ref={lens} className="fwk-map-lens">
        <div ref={map} className="fwk-map-world">
          <TownPicture ref={picture} image={image} highlighted={highlighted} />
          <RiverGlints ref={glints} />
        </div>
        <div ref={labels} className="fwk-map-labels">
          {PLACES.map((place) => (
            <TownPin
              key={place.id}
              place={place}
              name={place === STUDIO ? 工作室名称 : place.name}
              visit={events?.get(place.id)}
              角色={角色}
              isHighlighted={place.id === highlighted}
              isAvailable={isAvailable(place.id)}
            />
          ))}
        </div>
      </div>
    </section>
  )
}

/** In place of a missing picture the browser draws a sign of its own, which would be as large as the town. */
function hideMissingPicture({ target }: SyntheticEvent): void {
  if (target instanceof HTMLElement || target instanceof SVGElement) target.style.visibility = 'hidden'
}
