import { useCallback, useEffect, useRef, useState } from 'react'
import { prefersReducedMotion } from '../page/reduced-motion'
import { STUDIO } from '../schedule/tables'
import { SatelliteMap, type TownMapProps } from './satellite-map'
import townCss from './town.css?inline'
import { TOWN_PICTURE } from './town-picture'

export interface MapScreenProps extends TownMapProps {
  工作室名称?: string
  进入地点(placeId: string): void
  /** Takes the function that covers the map in black, and returns the function that takes it back. */
  连接离场?(playOutro: () => Promise<void>): () => void
  /** The town's picture is there, or is not worth waiting for any longer. */
  地图就绪?(): void
}

const SCREEN_FONT = 'long-cang.woff'
const LONGEST_WAIT_MS = 1000
const OUTRO_MS = 320
const OUTRO_EASING = 'cubic-bezier(.58, 0, .22, 1)'
const OUTRO_COVERED = 'polygon(-16% 0, 116% 0, 102% 100%, -16% 100%)'

export function MapScreen({ 工作室名称 = STUDIO.name, 进入地点, 连接离场, 地图就绪, ...map }: MapScreenProps) {
  const 底图就绪 = usePictureReady(map.image(TOWN_PICTURE))
  useEffect(() => {
    if (底图就绪) 地图就绪?.()
  }, [底图就绪, 地图就绪])

  const { layer, playOutro } = useOutro()
  useEffect(() => 连接离场?.(playOutro), [连接离场, playOutro])

  const font = JSON.stringify(map.image(SCREEN_FONT))
  const fontFace = `@font-face{font-family:"Ferrowick Hand";src:url(${font}) format("woff");font-display:swap}`
  return (
    <div className="fwk-root fwk-map-screen" data-map-ready={底图就绪}>
      <style>{fontFace + townCss}</style>
      <SatelliteMap {...map} 工作室名称={工作室名称} onEnter={进入地点} />
      <div ref={layer} className="fwk-map-outro" aria-hidden />
    </div>
  )
}

/** Turns true when the picture can be drawn at once, when it fails, and when it takes too long. */
function usePictureReady(address: string): boolean {
  const [ready, setReady] = useState(false)
  useEffect(() => {
    let isCurrent = true
    const finish = () => {
      if (isCurrent) setReady(true)
    }
    const timer = setTimeout(finish, LONGEST_WAIT_MS)
    const picture = new Image()
    picture.src = address
    picture.decode().then(finish, finish)
    return () => {
      isCurrent = false
      clearTimeout(timer)
    }
  }, [address])
  return ready
}

/** Returns the layer's ref and the function that covers the map with it. */
function useOutro() {
  const layer = useRef<HTMLDivElement>(null)
  const wipe = useRef<Animation>(undefined)
  useEffect(() => () => wipe.current?.cancel(), [])
  const playOutro = useCallback(async () => {
    const duration = prefersReducedMotion() ? 0 : OUTRO_MS
    wipe.current = layer.current?.animate(
      { clipPath: OUTRO_COVERED },
      { duration, easing: OUTRO_EASING, fill: 'forwards' },
    )
    // A cancelled wipe has ended too.
    await wipe.current?.finished.catch(() => undefined)
  }, [])
  return { layer, playOutro }
}
