/*
 * Brings one gallery scene into a host element and tells the album whether it can be shown. The
 * mount effect moves the state from loading to ready or failed, and a second effect passes
 * readiness on while the album asks for this frame. With `mountGalleryScene` the service draws
 * into the host; without it, the layer stack shows the pictures and mounting merely preloads them.
 */
import { createLogger } from '@engine/base/log'
import type { GallerySceneSnapshot } from '@engine/content/gallery/scene-snapshots'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { GalleryDetailLayerStack } from '../gallery/detail-layer-stack'
import { galleryItemImageUrls } from '../gallery/image-urls'
import { preloadGalleryImage } from '../gallery/images'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { ControlProps } from '../widget'
import type { AlbumFit } from './image-album'

const log = createLogger('[gallery]')

interface Props extends Pick<ControlProps, 'services'> {
  /** A new record mounts the scene anew, and with it a whole engine. */
  scene: GallerySceneSnapshot
  fit: AlbumFit
  /** The album waits for this frame. */
  requested: boolean
  onReady(): void
  onError(): void
}

type Mounted = { dispose(): void }

/** One scene as the engine draws it. Where the host cannot draw scenes, it is stacked from its pictures. */
export function SceneFrame({ scene, services, fit, requested, onReady, onError }: Props) {
  const translate = useVisualUIInterfaceTranslator(services)
  const hostRef = useRef<HTMLDivElement>(null)
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>('loading')
  // Effect events see the latest callbacks without being dependencies. The album passes new
  // closures on each render, which as dependencies would mount the scene again every time.
  const reportError = useEffectEvent(onError)
  const reportReady = useEffectEvent(onReady)

  useEffect(() => {
    const host = hostRef.current
    if (!host) return
    const over = new AbortController()
    const { signal } = over
    let mounted: Mounted | undefined
    setState('loading')
    mountScene(host, { scene, services, fit, signal }).then(
      (scenery) => {
        // The cleanup ran while the mount was still pending and had nothing to dispose of, so the
        // late scenery is disposed of here and the state stays untouched.
        if (signal.aborted) return scenery?.dispose()
        mounted = scenery
        setState('ready')
      },
      (error) => {
        if (signal.aborted) return
        log.warn('场景图集加载失败', error)
        setState('failed')
        reportError()
      },
    )
    return () => {
      over.abort()
      mounted?.dispose()
    }
  }, [scene, services, fit])

  // Readiness and request may come in either order. Joined in one flag, they call `onReady` when
  // the second arrives, and not again on later renders.
  const isAwaited = requested && state === 'ready'
  useEffect(() => {
    if (isAwaited) reportReady()
  }, [isAwaited])

  return (
    <>
      {!services.mountGalleryScene && (
        <GalleryDetailLayerStack item={scene} services={services} alt={scene.title} fit={fit} optimization="legacy" />
      )}
      {state === 'failed' && (
        <div role="alert" className="vui-cg-scene-error">
          {translate('场景加载失败')}
        </div>
      )}
      <div
        ref={hostRef}
        className="vui-cg-scene-host"
        data-cg-scene-ready={state === 'ready'}
        aria-busy={state === 'loading'}
        style={{ opacity: state === 'ready' ? 1 : 0 }}
      />
    </>
  )
}

interface MountOptions extends Pick<Props, 'scene' | 'fit'> {
  services: VisualUIRuntimeServices
  signal: AbortSignal
}

async function mountScene(host: HTMLElement, options: MountOptions): Promise<Mounted | undefined> {
  const { scene, services, fit, signal } = options
  if (services.mountGalleryScene) {
    return services.mountGalleryScene(host, scene.layers, { lighting: scene.lighting, displayType: fit, signal })
  }
  const urls = galleryItemImageUrls(scene, services, 'detail')
  const loaded = await Promise.all(urls.map((url) => preloadGalleryImage(url, 'high')))
  // One picture that reports false fails the whole scene. The resulting rejection sets the failed
  // state and reaches the album through `onError`.
  if (loaded.includes(false)) throw new Error(`场景图片无法加载: ${scene.sceneId}`)
  return undefined
}
