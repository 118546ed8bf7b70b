/*
 * Draws the tracks as a column of buttons, each of which hands its own track to the shared
 * transport when pressed. A card derives one view of its track and fills the item template with
 * it, or the built-in row of number, names and status where there is no template. The card and a
 * template's surface take the accent tint of the current track from the same function, so the two
 * agree. The parts of the built-in row need only the design and the view, so they can be placed
 * outside this list too.
 */
import type { GalleryEntry } from '@engine/content/gallery/entry'
import type { CSSProperties } from 'react'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import { TEMPLATE_AMBER } from '../../templates/trees/shared-styles'
import { musicAccentWithAlpha } from '../gallery/accent'
import { RoleText } from '../text/role-text'
import {
  keepTrackNamesInBox,
  type MusicGalleryDesign,
  type TrackProps,
  type TrackView,
  trackKey,
  trackTemplateContext,
  viewTrack,
} from './track'
import type { MusicTransport } from './use-music-transport'

interface Props {
  design: MusicGalleryDesign
  transport: MusicTransport
  tracks: readonly GalleryEntry[]
}

/** All tracks in one scrolling list. A press on one plays it. */
export function TrackList({ tracks, ...shared }: Props) {
  // The position is passed on besides the key, because the shown number and the key of a track
  // without an id both come from it.
  return (
    <div className="vui-music-list">
      {tracks.map((track, index) => (
        <TrackListCard key={trackKey(track, index)} {...shared} track={track} index={index} />
      ))}
    </div>
  )
}

function TrackListCard(props: TrackProps) {
  const { design, transport, track, index } = props
  const { gallery, itemTemplate } = design
  // Current and playing differ: a paused track stays current and keeps its highlight, but loses
  // the playing attribute. The attributes use `|| undefined` because React would write a `false`
  // out as the text "false", which a selector for the bare attribute still matches. Disabling the
  // button is what stops a press on a locked track, since `transport.play` passes its track on
  // without looking at the lock.
  const view = viewTrack(props)
  return (
    <button
      type="button"
      className="vui-music-list-card"
      data-visual-ui-music-list-card="true"
      data-visual-ui-music-locked={view.isLocked || undefined}
      data-visual-ui-playing={view.isPlaying || undefined}
      disabled={view.isLocked}
      onClick={() => transport.play(track)}
      style={{
        ...cardColors(design, view.isCurrent),
        borderRadius: gallery.radius,
        minHeight: itemTemplate?.canvas.height,
      }}
    >
      {itemTemplate ? (
        <VisualUISmartTemplateProjection
          canvas={itemTemplate.canvas}
          elements={materializeVisualUISubTemplate(itemTemplate.elements, {
            ...trackTemplateContext(track, view),
            // Recolours the template's parts as they are built. The surface of the current track
            // is settled first, and its tint is spread last so that it wins over the template's
            // own fill and border.
            roleStyle: (role, style) => {
              if (role === 'surface' && view.isCurrent) return { ...style, ...currentSurface(gallery.accentColor) }
              // Only a status still in the template's amber follows the gallery's accent. One that
              // was given another colour keeps it.
              const isAmberStatus = role === 'track-status' && style.color === TEMPLATE_AMBER
              return isAmberStatus ? { ...style, color: gallery.accentColor } : style
            },
          })}
          itemIndex={index}
          renderTemplateElement={design.renderTemplateElement}
          renderRole={keepTrackNamesInBox(itemTemplate)}
        />
      ) : (
        <BuiltInTrack design={design} view={view} />
      )}
    </button>
  )
}

function currentSurface(accentColor: string) {
  // The fill's alpha is 24 / 255, about 0.09, so the text on it stays readable, while the border
  // at 0.6 carries most of the highlight.
  return { fill: musicAccentWithAlpha(accentColor, 0x18 / 255), borderColor: musicAccentWithAlpha(accentColor, 0.6) }
}

/**
 * The caller spreads this before the radius and height, so those two are set in every case, also
 * where nothing is returned here.
 */
function cardColors({ gallery }: MusicGalleryDesign, isCurrent: boolean): CSSProperties | undefined {
  // Shell colours come before the accent and serve both states: a resting card reads
  // `--selected-shell-card-fill`, the current one `--selected-shell-card-active-fill`.
  if (gallery.hasShellCardColors) {
    const state = isCurrent ? '-active' : ''
    return {
      background: `var(--selected-shell-card${state}-fill)`,
      borderColor: `var(--selected-shell-card${state}-border)`,
      boxShadow: 'none',
    }
  }
  // Spreading undefined adds nothing, so a resting card has no inline colours and the stylesheet's
  // hold.
  if (!isCurrent) return undefined
  const { fill, borderColor } = currentSurface(gallery.accentColor)
  return {
    background: `linear-gradient(90deg, ${fill}, ${gallery.isDark ? 'rgba(8, 12, 9, 0.46)' : 'transparent'})`,
    borderColor,
  }
}

interface TrackPartProps {
  design: MusicGalleryDesign
  view: TrackView
}

/**
 * Built of spans, because it sits inside a button, where HTML allows phrasing content only.
 */
function BuiltInTrack({ design, view }: TrackPartProps) {
  return (
    <span className="vui-music-track">
      <TrackNumber design={design} view={view} />
      <TrackNames design={design} view={view} />
      <TrackStatus design={design} view={view} />
    </span>
  )
}

/**
 * The number arrives padded from the view: the track at index 0 reads "01", the one at index 11
 * reads "12".
 */
export function TrackNumber({ design, view }: TrackPartProps) {
  return (
    <span className="vui-music-number">
      <RoleText
        of={design}
        textRole="trackNumber"
        color={view.isCurrent ? design.gallery.accentColor : 'rgba(216,220,205,0.38)'}
        pale={!view.isCurrent}
        text={view.number}
      />
    </span>
  )
}

/** What a press on the track does, or that it plays. */
export function TrackStatus({ design, view }: TrackPartProps) {
  // The colour follows the current track, not the playing one, so a paused current track offers
  // its play text in the accent colour.
  return (
    <RoleText
      of={design}
      textRole="trackAction"
      color={view.isCurrent ? design.gallery.accentColor : 'rgba(216,220,205,0.36)'}
      pale={!view.isCurrent}
      text={view.status}
    />
  )
}

/** The title over the artist, each on one line. */
export function TrackNames({ design, view }: TrackPartProps) {
  // The view has `showsArtist` false for a locked track even if the gallery shows artists, so such
  // a track has its title alone.
  return (
    <span className="vui-music-names">
      <span className="vui-music-line">
        <RoleText
          of={design}
          textRole="trackTitle"
          pale
          color={view.isCurrent ? '#f0ead9' : 'rgba(232,232,220,0.86)'}
          text={view.title}
        />
      </span>
      {view.showsArtist && (
        <span className="vui-music-line vui-music-artist">
          <RoleText of={design} textRole="artist" pale color="rgba(210,214,200,0.42)" text={view.artist} />
        </span>
      )}
    </span>
  )
}
