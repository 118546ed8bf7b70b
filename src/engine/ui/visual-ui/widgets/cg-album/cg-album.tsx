import { isRecord } from '@engine/base/records'
import { prefersReducedMotion } from '@engine/base/reduced-motion'
import type { GalleryEntry } from '@engine/content/gallery/entry'
import { galleryItemImagePaths } from '@engine/content/gallery/image-paths'
import { gallerySceneSnapshots } from '@engine/content/gallery/scene-snapshots'
import { readList, readOneOf, readStrictNumber, readText, readTrimmed } from '@engine/content/read'
import type { SceneTransitionOptions } from '@engine/types/scene'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type KeyboardEvent, use, useMemo, useState } from 'react'
import { consumeKey } from '../../keyboard-controls'
import { GalleryLayerStack } from '../gallery/layer-stack'
import { VisualUIImage } from '../image/image'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { ControlProps } from '../widget'
import { type CGAlbumInGallery, VisualUICGAlbumContext } from './album-context'
import { VisualUICGAlbumImage } from './image-album'
import { type CGAlbumPictures, mergeCGAlbums, readCGAlbumPictures } from './records'
import { VisualUICGSceneAlbum } from './scene-album'
import { cgAlbumTransition, cgAlbumTransitionDuration } from './transition/settings'
import type { CGAlbumTransition } from './use-album-transition'
import './cg-album.css'

/** One CG entry, from a data list of its own or from the gallery around it. */
export function VisualUICGAlbum({ el, services: ownServices }: ControlProps) {
  const inGallery = use(VisualUICGAlbumContext)
  const services = inGallery?.services ?? ownServices
  const translate = useVisualUIInterfaceTranslator(services)
  const source = readText(el.props?.source)
  const items = services.useDataList(source)
  const albums = useMemo(() => mergeCGAlbums(items.map(({ fetchable }) => fetchable)), [items])

  const entryId = readText(el.props?.entryId)
  const ownItem = entryId ? albums.find((album) => album.entryId === entryId) : albums[0]
  const item = source ? ownItem : inGallery?.item
  return (
    <Album
      key={JSON.stringify([source, item?.entryId ?? item?.sceneId])}
      el={el}
      services={services}
      item={item}
      context={source ? undefined : inGallery}
      thumbnail={inGallery?.thumbnail === true}
      emptyLabel={translate('图集')}
    />
  )
}

interface AlbumProps extends ControlProps {
  item: GalleryEntry | undefined
  context: CGAlbumInGallery | undefined
  thumbnail: boolean
  emptyLabel: string
}

const NO_PICTURES: CGAlbumPictures = { scenes: [], images: [] }

function Album({ el, services, item, context, thumbnail, emptyLabel }: AlbumProps) {
  const pictures = useMemo(() => (item ? picturesOf(item) : NO_PICTURES), [item])
  const [ownStep, setOwnStep] = useState(0)
  const count = pictures.scenes.length || pictures.images.length
  const title = readText(item?.title)

  const isInteractive = services.mode === 'runtime' && !context && !thumbnail && count > 1
  const turn = (by: number) => setOwnStep((step) => (step + by + count) % count)
  function onKeyDownCapture(event: KeyboardEvent): void {
    if (!['Enter', ' ', 'ArrowRight', 'ArrowLeft'].includes(event.key)) return
    consumeKey(event)
    turn(event.key === 'ArrowLeft' ? -1 : 1)
  }
  const button = isInteractive && {
    role: 'button',
    tabIndex: 0,
    'aria-label': title || emptyLabel,
    onClick: () => turn(1),
    onKeyDownCapture,
  }
  return (
    <div
      className="vui-fill vui-cg-album"
      data-visual-ui-cg-album=""
      {...button}
      style={{
        borderRadius: readStrictNumber(el.style?.radius, 0),
        background: readTrimmed(el.style?.fill) || undefined,
        cursor: isInteractive ? 'pointer' : undefined,
      }}
    >
      <AlbumContent
        {...{ el, services, item, thumbnail, emptyLabel, pictures, title }}
        step={context?.step ?? ownStep}
        transition={readTransition(el, context)}
      />
    </div>
  )
}

interface ContentProps extends Omit<AlbumProps, 'context'> {
  pictures: CGAlbumPictures
  title: string
  step: number
  transition: CGAlbumTransition
}

function AlbumContent(props: ContentProps) {
  const { el, services, item, thumbnail, pictures, title, step, transition } = props
  const fit = readOneOf(el.props?.fit, ['cover'], 'contain')
  if (!item) {
    return services.mode === 'editor' ? <div className="vui-fill vui-cg-album-empty">{props.emptyLabel}</div> : null
  }
  if (thumbnail) return <GalleryLayerStack item={item} services={services} alt={title} fit={fit} />
  if (pictures.scenes.length > 0) {
    return <VisualUICGSceneAlbum scenes={pictures.scenes} step={step} services={services} transition={transition} />
  }
  if (pictures.images.length > 0) {
    return <VisualUICGAlbumImage images={pictures.images} {...{ step, services, title, fit, transition }} />
  }
  const asset = galleryItemImagePaths(item, 'detail')[0] ?? ''
  return <VisualUIImage el={{ ...el, type: 'image', props: { asset, fit } }} services={services} />
}

/** An entry of several layers that is no album is a scene by itself. */
function picturesOf(item: GalleryEntry): CGAlbumPictures {
  const pictures = readCGAlbumPictures(item)
  const isAlbum = pictures.scenes.length > 0 || pictures.images.length > 0
  if (isAlbum || readList(item.layers).length <= 1) return pictures
  return { scenes: gallerySceneSnapshots([item]), images: [] }
}

function readTransition({ props = {} }: VisualUIElement, context: CGAlbumInGallery | undefined): CGAlbumTransition {
  const mode = cgAlbumTransition(props.transition)
  const isInstant = mode === 'cut' || prefersReducedMotion()
  const ruleUri = readText(props.transitionRuleAsset)
  return {
    mode,
    durationMs: isInstant ? 0 : cgAlbumTransitionDuration(props.transitionMs ?? context?.durationMs),
    options: {
      ...(isTransitionOptions(props.transitionOptions) && props.transitionOptions),
      ...(ruleUri && { rule_uri: ruleUri }),
    },
  }
}

/** Any record will do: whoever plays a transition reads each of its options tolerantly. */
function isTransitionOptions(value: unknown): value is SceneTransitionOptions {
  return isRecord(value)
}
