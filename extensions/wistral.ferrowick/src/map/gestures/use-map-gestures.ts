/*
 * Runs one `MapGestures` for the viewport element and hands back, as React state, which place is
 * highlighted and whether the map is moving. The caller's callbacks go through effect events, so
 * new functions on a later render are used without rebuilding the gestures.
 */
import { type RefObject, useEffect, useEffectEvent, useState } from 'react'
import type { TownCamera } from '../camera/use-map-camera'
import { MapGestures, type 镜头指令 } from './map-gestures'

interface GestureOptions {
  viewport: RefObject<HTMLElement | null>
  camera: TownCamera
  isAvailable(placeId: string): boolean
  onEnter(placeId: string): void
  连接镜头?: (执行镜头指令: (command: 镜头指令) => void) => () => void
}

export function useMapGestures({ viewport, camera, ...options }: GestureOptions) {
  const [highlighted, onHighlight] = useState<string>()
  const [moving, onMoving] = useState(false)
  const isAvailable = useEffectEvent(options.isAvailable)
  const onEnter = useEffectEvent(options.onEnter)
  const 连接镜头 = useEffectEvent((gestures: MapGestures) => options.连接镜头?.(gestures.执行镜头指令))

  // Only a new viewport ref or camera restarts this.
  useEffect(() => {
    if (!viewport.current) return
    const gestures = new MapGestures(viewport.current, camera, {
      isAvailable: (placeId) => isAvailable(placeId),
      onEnter: (placeId) => onEnter(placeId),
      onHighlight,
      onMoving,
    })
    const disconnect = 连接镜头(gestures)
    // The outside connection is undone first, so it never holds a command function of disposed
    // gestures.
    return () => {
      disconnect?.()
      gestures.dispose()
    }
  }, [viewport, camera])

  return { highlighted, moving }
}
