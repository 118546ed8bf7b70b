/*
 * Lays the tracks out as pages of cards with a pager below. The wanted page is the state kept
 * here; what is playing lives in the transport handed in from outside, so cards may come and go
 * without touching the sound. Each card derives its view from the track and the transport, and
 * builds one action from it. That action serves the author's item template and the built-in card
 * alike, so both behave the same.
 */
import type { GalleryEntry } from '@engine/content/gallery/entry'
import { useMemo, useState } from 'react'
import { useVisualUIStylePreset } from '../../contexts'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import { resolvePresetVisualUISubTemplate } from '../../style-preset/containers'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import { musicAccentWithAlpha } from '../gallery/accent'
import { GalleryPager } from '../gallery/pager'
import { galleryPageOfCells } from '../gallery-grid/cells'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import { signalBarOf } from './signal-bar'
import {
  keepTrackNamesInBox,
  type MusicGalleryDesign,
  type TrackProps,
  trackKey,
  trackTemplateContext,
  viewTrack,
} from './track'
import { TrackNames, TrackNumber, TrackStatus } from './track-list'
import type { MusicTransport } from './use-music-transport'

interface Props {
  design: MusicGalleryDesign
  transport: MusicTransport
  tracks: readonly GalleryEntry[]
}

/** Pages of cards, each with a play button of its own. Turning the page does not stop the track. */
export function MusicCardGrid({ design, transport, tracks }: Props) {
  const { el, gallery } = design
  const { shape, cardsFillElement } = gallery
  const preset = useVisualUIStylePreset()
  // The page last asked for. What is drawn, and what the pager is told, is the `page.page` that
  // `galleryPageOfCells` works out from it and the current tracks.
  const [wantedPage, setWantedPage] = useState(0)
  const page = galleryPageOfCells(tracks, shape, wantedPage)
  // Starting or pausing a track renders the grid again, but the template is resolved anew only
  // when the element or the preset changes.
  const pagerTemplate = useMemo(
    () => resolvePresetVisualUISubTemplate(el, 'music-gallery', 'music-pagination', preset),
    [el, preset],
  )
  return (
    <div
      className={`vui-fill vui-music-grid-layout ${cardsFillElement ? 'vui-music-overlay' : ''}`}
      data-visual-ui-music-layout="grid"
    >
      <div
        className="vui-music-grid"
        data-visual-ui-music-grid="true"
        style={{
          gridTemplateColumns: `repeat(${shape.cols}, minmax(0, 1fr))`,
          gridTemplateRows: `repeat(${shape.rows}, minmax(0, 1fr))`,
          columnGap: shape.columnGap,
          rowGap: shape.rowGap,
        }}
      >
        {page.visible.map((track, position) => {
          // The place in the whole list, not on the page: with two cards a page, the first card of
          // the second page has index 2 + 0 = 2. Key and view depend on it, so numbering goes on
          // across pages.
          const index = page.firstIndex + position
          return <MusicCard key={trackKey(track, index)} {...{ design, transport, track, index, position }} />
        })}
      </div>
      <div className="vui-music-pager" data-visual-ui-music-pager="">
        <GalleryPager
          of={design}
          page={page.page}
          totalPages={page.totalPages}
          onChange={setWantedPage}
          accentColor={gallery.accentColor}
          showSinglePage
          template={pagerTemplate}
          renderTemplateElement={design.renderTemplateElement}
        />
      </div>
    </div>
  )
}

function MusicCard(props: TrackProps & { position: number }) {
  const { design, transport, track, position } = props
  const { gallery, services, itemTemplate, renderTemplateElement } = design
  const { accentColor } = gallery
  const translate = useVisualUIInterfaceTranslator(services)
  const view = viewTrack(props)
  const { isCurrent, isPlaying, isLocked } = view
  // The label carries the track's title because each card has such a button, and "播放" alone would
  // not say which track it starts.
  const action = {
    label: `${translate(isPlaying ? '暂停' : '播放')} ${view.title}`,
    disabled: isLocked || services.mode !== 'runtime',
    // The chosen track is paused or resumed where it stopped; `play` would send it off anew.
    // Another card's track replaces it.
    onClick: () => (isCurrent ? transport.toggle() : transport.play(track)),
  }
  return (
    <article
      className={`vui-music-card ${itemTemplate ? '' : 'vui-music-card-built-in'}`}
      aria-label={view.title}
      data-visual-ui-music-card="true"
      data-visual-ui-music-locked={isLocked || undefined}
      data-visual-ui-playing={isPlaying || undefined}
      style={{ borderRadius: gallery.radius }}
    >
      {itemTemplate ? (
        <VisualUISmartTemplateProjection
          canvas={itemTemplate.canvas}
          elements={materializeVisualUISubTemplate(itemTemplate.elements, {
            ...trackTemplateContext(track, view),
            // Marks the chosen card, playing or paused, and leaves the others as the template has
            // them. Only border, text or fill color is replaced; the rest of the role's style
            // stays.
            roleStyle(role, style) {
              if (!isCurrent) return style
              if (role === 'surface') return { ...style, borderColor: musicAccentWithAlpha(accentColor, 0.6) }
              if (role === 'track-status') return { ...style, color: accentColor }
              return role === 'track-waveform-bar' ? { ...style, fill: accentColor } : style
            },
          })}
          itemIndex={position}
          renderTemplateElement={renderTemplateElement}
          renderRole={(role, element, node) =>
            role === 'track-waveform-bar'
              ? signalBarOf(element, { inCard: true, isMoving: isPlaying })
              : keepTrackNamesInBox(itemTemplate)(role, element, node)
          }
          actions={{ 'track-status': action }}
        />
      ) : (
        <>
          <TrackNumber design={design} view={view} />
          <TrackNames design={design} view={view} />
          <button
            type="button"
            className="vui-music-button vui-music-card-button"
            aria-label={action.label}
            disabled={action.disabled}
            onClick={action.onClick}
            style={isCurrent ? { borderColor: accentColor } : undefined}
          >
            <TrackStatus design={design} view={view} />
          </button>
        </>
      )}
    </article>
  )
}
