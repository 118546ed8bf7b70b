/*
 * Draws one picture or a fading carousel, or a notice when nothing can be shown. The outer
 * component turns props and conditions into a playlist on each render and keys the inner one by
 * that playlist's content, which is what resets the slide state. The inner component resolves the
 * asset addresses and lets a hook decide which slide is active. Failed pictures are reported back
 * to that hook through `drop`, and its timer moves the show on.
 */
import { scheduleLongTimeout } from '@engine/base/timeouts'
import { readOneOf, readStrictNumber } from '@engine/content/read'
import { useEffect, useState } from 'react'
import { cssUrl, resolveSafeAssetUrl } from '../../../text/paint/css-values'
import type { VisualUIValueReader } from '../../document/conditions'
import { Picture } from '../controls'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { ControlProps } from '../widget'
import {
  type Carousel,
  readCarousel,
  resolveVisualUIImagePlaylist,
  resolveVisualUIImageSlides,
  type VisualUIImagePlaylist,
} from './playlist'
import './image.css'

/** One picture, or a carousel. Without `readConditionValue` its rules see the game's variables only. */
export function VisualUIImage({
  el,
  services,
  readConditionValue,
}: ControlProps & { readConditionValue?: VisualUIValueReader }) {
  const { props = {} } = el
  // A reader that was passed in replaces this one altogether. The fallback answers undefined for
  // any source but the game.
  const read: VisualUIValueReader =
    readConditionValue ?? ((source, target) => (source === 'game' ? services.getVariable(target) : undefined))
  const carousel = readCarousel(props)
  // While the carousel is off, only the element's own `asset` is passed on, so its authored
  // `slides` are ignored.
  const playlist = carousel
    ? resolveVisualUIImagePlaylist(props, read)
    : { key: 'static', slides: resolveVisualUIImageSlides({ asset: props.asset }) }
  // Another playlist starts at its first slide, and forgets what failed.
  const signature = [playlist.key, ...playlist.slides.map(({ asset }) => asset)].join('\0')
  // The key is built from content and not from object identity, since the playlist is a new object
  // on each render. A render with the same assets keeps the current slide and the known failures.
  return <Slides key={signature} {...{ el, services, playlist, carousel }} />
}

interface SlidesProps extends ControlProps {
  playlist: VisualUIImagePlaylist
  carousel: Carousel | undefined
}

function Slides({ el: { props = {}, style = {} }, services, playlist, carousel }: SlidesProps) {
  const isRunning = services.mode !== 'editor'
  // The list keeps one entry for each slide, even for an address that did not resolve, so an index
  // means the same slide in `urls` and in the playlist.
  const urls = playlist.slides.map(({ asset }) => resolveSafeAssetUrl(asset, services.resolveAssetUrl))
  // In the editor the hook gets no carousel, hence no interval and no wrap to the start, and the
  // first usable slide stays.
  const { visible, active, drop } = useSlideShow(urls, isRunning ? carousel : undefined)
  const borderRadius = readStrictNumber(style.radius, 0)
  // Slides that were authored but cannot be used give the failure text. An empty playlist gives
  // the text for no choice.
  if (active === undefined) {
    return <NoPicture {...{ services, borderRadius }} text={urls.length > 0 ? '图片加载失败' : '未选择图片'} />
  }

  const fit = readOneOf(props.fit, ['contain', 'fill'], 'cover')
  const marks = { 'data-visual-ui-image': 'true', 'data-visual-ui-image-playlist': playlist.key }
  // A running or resting carousel ignores this setting, because the fade needs one element for
  // each slide.
  if (!carousel && props.renderAsCssBackground === true) {
    // CSS has no `fill` keyword for a background size, so that fit is written out as two
    // percentages.
    const backgroundSize = fit === 'fill' ? '100% 100%' : fit
    return (
      <div
        className="vui-fill vui-image"
        {...marks}
        data-visual-ui-image-renderer="css-background"
        style={{ borderRadius, backgroundImage: cssUrl(urls[active] ?? ''), backgroundSize }}
      />
    )
  }

  // A fade of 0 leaves the transition out, and the slides then change at once.
  const transition = carousel?.fadeMs ? `opacity ${carousel.fadeMs}ms ease` : undefined
  return (
    <div
      className="vui-fill vui-image"
      {...marks}
      data-visual-ui-image-motion={isRunning ? 'running' : 'paused'}
      style={{ borderRadius }}
    >
      {visible.map((slide, position) => (
        <Picture
          key={slide}
          src={urls[slide]}
          data-visual-ui-image-slide={position}
          data-active={slide === active}
          aria-hidden={slide !== active || undefined}
          style={{ objectFit: fit, opacity: slide === active ? 1 : 0, transition }}
          onError={() => drop(slide)}
        />
      ))}
    </div>
  )
}

/** Slides are named by their index in `urls`. A slide that failed gives way to the next, the last to the one before. */
function useSlideShow(urls: readonly (string | undefined)[], carousel: Carousel | undefined) {
  // This is the wish and not the result: the slide it names may have failed, and the active one is
  // derived from both states on each render.
  const [wanted, setWanted] = useState(0)
  const [failed, setFailed] = useState<readonly number[]>([])
  const visible = urls.flatMap((url, slide) => (url && !failed.includes(slide) ? slide : []))
  // With slides 0, 1 and 2 and 1 wanted, a failure of 1 shows 2, and a further failure of 2 finds
  // nothing from 1 on and falls back to 0. With nothing visible the result is undefined.
  const active = visible.find((slide) => slide >= wanted) ?? visible.at(-1)
  // After the last slide this is the first one in a loop, and undefined otherwise, which ends the
  // show.
  const next = visible.find((slide) => slide > (active ?? 0)) ?? (carousel?.loop ? visible[0] : undefined)

  const intervalMs = carousel?.intervalMs
  // A single usable slide in a loop is its own successor and gets no timer. The dependencies are
  // plain numbers, so an unrelated render does not restart the wait, while a failure that changes
  // the active or the next slide does.
  useEffect(() => {
    if (intervalMs === undefined || next === undefined || next === active) return
    return scheduleLongTimeout(() => setWanted(next), intervalMs)
  }, [intervalMs, active, next])

  // The update works on the latest list, so two pictures that fail together are both kept.
  return { visible, active, drop: (slide: number) => setFailed((known) => [...known, slide]) }
}

export function NoPicture(props: Pick<ControlProps, 'services'> & { text: string; borderRadius: number }) {
  const translate = useVisualUIInterfaceTranslator(props.services)
  return (
    <div className="vui-fill vui-no-picture" style={{ borderRadius: props.borderRadius }}>
      {translate(props.text)}
    </div>
  )
}
