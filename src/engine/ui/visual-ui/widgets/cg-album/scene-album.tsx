import type { GallerySceneSnapshot } from '@engine/content/gallery/scene-snapshots'
import { useState } from 'react'
import type { ControlProps } from '../widget'
import { SceneFrame } from './scene-frame'
import { type CGAlbumTransition, useCGAlbumTransition } from './use-album-transition'

interface Props extends Pick<ControlProps, 'services'> {
  scenes: readonly GallerySceneSnapshot[]
  /** Taken modulo the number of scenes. */
  step: number
  transition: CGAlbumTransition
}

interface Shown {
  /** The scene that the album last turned to, or tried to. */
  wanted: number
  /** The wanted scene could not be drawn, so the album stays where it is. */
  isAbandoned: boolean
  current: number
  previous?: number
}

/** Shows one scene after another. Each is drawn out of sight before the album turns to it. */
export function VisualUICGSceneAlbum({ scenes, step, services, transition }: Props) {
  const wanted = step % scenes.length
  const [shown, setShown] = useState<Shown>({ wanted, isAbandoned: false, current: 0 })
  if (shown.wanted !== wanted) setShown({ ...shown, wanted, isAbandoned: false })

  const { current, previous } = shown
  const isChanging = previous !== undefined
  // Only one more scene at a time, because each takes a WebGL context, and browsers keep few of them.
  const pending = isChanging || shown.isAbandoned || wanted === current ? undefined : wanted

  const hostRef = useCGAlbumTransition({
    ...transition,
    active: isChanging,
    generation: current,
    resolveAssetUrl: services.resolveAssetUrl,
    onFinished: () => setShown((now) => ({ ...now, previous: undefined })),
  })
  const turnTo = (index: number) =>
    setShown((now) => ({ ...now, current: index, previous: transition.durationMs > 0 ? now.current : undefined }))

  const placeOf = (index: number) => {
    if (index === current) return 'current'
    return index === previous ? 'previous' : 'pending'
  }
  const frames = [previous, current, pending].filter((index) => index !== undefined)
  return (
    <div
      ref={hostRef}
      className="vui-cg-album-frames"
      data-visual-ui-cg-scene-album=""
      data-cg-transition={transition.mode}
      data-cg-index={current}
    >
      {frames.map((index) => {
        const scene = scenes[index]
        if (!scene) return null
        const place = placeOf(index)
        const isSeen = place === 'previous' || (place === 'current' && !isChanging)
        return (
          <div
            key={scene.sceneId}
            className="vui-cg-album-frame vui-cg-scene-frame"
            data-cg-scene={scene.sceneId}
            data-cg-frame={place}
            aria-hidden={place !== 'current' || undefined}
            style={{ opacity: isSeen ? 1 : 0 }}
          >
            <SceneFrame
              scene={scene}
              services={services}
              fit="cover"
              requested={index === pending}
              onReady={() => turnTo(index)}
              onError={() => index === pending && setShown((now) => ({ ...now, isAbandoned: true }))}
            />
          </div>
        )
      })}
    </div>
  )
}
