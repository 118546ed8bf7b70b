/*
 * Shows the chosen track with its status, waveform and three transport buttons. Texts and actions
 * are worked out once from the gallery's props and the transport, then go either into a template
 * or, if there is none to draw, into the built-in markup. The panel holds no playback state: each
 * button calls the transport, whose new state comes back as props. Colors take a separate path, in
 * which the template's amber tones are exchanged for the gallery's accent.
 */
import { ownValue } from '@engine/base/records'
import { readText } from '@engine/content/read'
import type { VisualUIElement, VisualUIStyle, VisualUIStylePreset } from '@engine/types/visual-ui'
import { useMemo } from 'react'
import { useVisualUIStylePreset } from '../../contexts'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import {
  drawableTemplate,
  resolvePresetVisualUISubTemplateContainer,
  type VisualUISubTemplate,
} from '../../style-preset/containers'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import { TEMPLATE_AMBER } from '../../templates/trees/shared-styles'
import { isLegacyDefaultVisualUIMusicPlayerTemplate } from '../../templates/upgrade/legacy-music-player'
import { musicAccentWithAlpha } from '../gallery/accent'
import { RoleText } from '../text/role-text'
import { keepTextsInBox } from '../text/text-in-box'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { MusicGalleryProps } from './read-music-gallery'
import { SignalBar, signalBarOf } from './signal-bar'
import type { MusicGalleryDesign } from './track'
import type { MusicTransport } from './use-music-transport'

/**
 * For the built-in player alone; a template brings its own bars.
 */
const BAR_COUNT = 17
const DESCRIPTION: ReadonlySet<string> = new Set(['player-description'])

/** The author's player. One that an earlier version generated gives way to today's. */
function resolveVisualUIMusicPlayerTemplate(
  el: VisualUIElement,
  preset: VisualUIStylePreset,
): VisualUISubTemplate | undefined {
  // Called a second time for an outdated template, on a copy of the element without children, so
  // that the generated one is not found again.
  const resolve = (owner: VisualUIElement) =>
    resolvePresetVisualUISubTemplateContainer(owner, 'music-gallery', 'music-player', preset)
  const container = resolve(el)
  const current = isLegacyDefaultVisualUIMusicPlayerTemplate(container)
    ? resolve({ ...el, children: undefined })
    : container
  // Undefined when there is nothing to draw, as with a template whose children were removed;
  // `PlayerPanel` then uses `BuiltInPlayer`.
  return drawableTemplate(el, 'music-player', current)
}

interface Props {
  design: MusicGalleryDesign
  transport: MusicTransport
}

/** The chosen track with its waveform and its controls. */
export function PlayerPanel({ design, transport }: Props) {
  const { el, services, gallery } = design
  const { isPlaying } = transport
  const preset = useVisualUIStylePreset()
  const translate = useVisualUIInterfaceTranslator(services)
  const template = useMemo(() => resolveVisualUIMusicPlayerTemplate(el, preset), [el, preset])
  const texts = playerTexts(gallery, transport)
  const disabled = services.mode !== 'runtime'
  // The keys are the template's role names, and the built-in player looks its buttons up by the
  // same ones. Outside runtime mode all three are disabled.
  const actions = {
    'player-previous': { label: translate('上一首'), disabled, onClick: () => transport.step(-1) },
    'player-toggle': { label: translate(isPlaying ? '暂停' : '播放'), disabled, onClick: () => transport.toggle() },
    'player-next': { label: translate('下一首'), disabled, onClick: () => transport.step(1) },
  }

  if (!template) return <BuiltInPlayer {...{ design, transport, texts, actions }} />
  // Nowhere else could the player read them whole.
  const shrinkTexts = keepTextsInBox(template, ['player-title', 'player-description'], 'shrink')
  return (
    <div className="vui-music-player">
      <VisualUISmartTemplateProjection
        canvas={template.canvas}
        elements={materializeVisualUISubTemplate(template.elements, {
          tokens: {
            'track.title': texts.title,
            'track.artist': readText(transport.current?.artist),
            'track.description': texts.description,
            'player.status': texts.status,
            'player.toggle': texts.toggle,
          },
          hiddenRoles: gallery.showDescription ? undefined : DESCRIPTION,
          // Runs for every role, since the color decides here and not the element's part in the
          // player.
          roleStyle: (_, style) => withAccent(style, gallery.accentColor),
        })}
        renderTemplateElement={design.renderTemplateElement}
        renderRole={(role, element, node) =>
          role === 'player-waveform-bar'
            ? signalBarOf(element, { isMoving: isPlaying })
            : shrinkTexts(role, element, node)
        }
        actions={actions}
      />
    </div>
  )
}

/**
 * Paused and idle share status and button text; the title and description tell them apart. A
 * paused track without a title shows the untitled text, whereas no track at all shows the idle
 * title.
 */
function playerTexts({ texts }: MusicGalleryProps, { current, isPlaying }: MusicTransport) {
  return {
    title: current ? readText(current.title) || texts.untitledTrackText : texts.playerIdleTitle,
    description: current
      ? readText(current.description) || texts.playerMissingDescription
      : texts.playerIdleDescription,
    status: isPlaying ? texts.playerPlayingStatusText : texts.playerStandbyStatusText,
    toggle: isPlaying ? texts.playerPauseText : texts.playerPlayText,
  }
}

/** The template is drawn in amber. Exactly its tones become the accent, and every color of an author's stays. */
function withAccent(style: VisualUIStyle, accentColor: string): VisualUIStyle {
  // Keys match as whole strings, so the same tone written with spaces or other digits counts as
  // the author's own. The alphas are steps of 255 close to the originals: 0.12 becomes 31/255, and
  // 0.54 becomes 136/255, about 0.53.
  const accents = {
    [TEMPLATE_AMBER]: accentColor,
    'rgba(227,166,75,0.12)': musicAccentWithAlpha(accentColor, 31 / 255),
    'rgba(227,166,75,0.54)': musicAccentWithAlpha(accentColor, 0x88 / 255),
    'rgba(227,166,75,0.66)': musicAccentWithAlpha(accentColor, 2 / 3),
  }
  // A copy, so the style that was passed in keeps its amber and can take another accent later.
  const replaced = { ...style }
  for (const name of ['color', 'fill', 'borderColor'] as const) {
    const accent = ownValue(accents, readText(style[name]))
    if (accent) replaced[name] = accent
  }
  return replaced
}

interface BuiltInProps extends Props {
  texts: ReturnType<typeof playerTexts>
  actions: Record<'player-previous' | 'player-toggle' | 'player-next', ButtonAction>
}

interface ButtonAction {
  label: string
  disabled: boolean
  onClick(): void
}

/**
 * Draws the same texts and actions as the template does, in fixed markup. Only the description can
 * be left out.
 */
function BuiltInPlayer({ design, transport, texts, actions }: BuiltInProps) {
  const { gallery } = design
  const { accentColor } = gallery
  return (
    <div className="vui-music-player vui-music-player-built-in" style={{ borderRadius: gallery.radius }}>
      <span className="vui-music-player-status">
        <RoleText of={design} textRole="monitorLabel" color={accentColor} text={texts.status} />
      </span>
      <div className="vui-music-waveform">
        {Array.from({ length: BAR_COUNT }, (_, index) => {
          // Every fourth bar, from index 0 to 16, has the full accent: five of the seventeen. The
          // others are about half transparent.
          const background = index % 4 === 0 ? accentColor : musicAccentWithAlpha(accentColor, 0x88 / 255)
          // The heights look uneven but are the same on each render: 20, 39, 58, then 20 + 57 % 52
          // = 25. They stay between 20 and 71.
          const style = { width: 3, height: 20 + ((index * 19) % 52), background }
          // biome-ignore lint/suspicious/noArrayIndexKey: a bar is its place.
          return <SignalBar key={index} index={index} isMoving={transport.isPlaying} style={style} />
        })}
      </div>
      <RoleText of={design} textRole="currentTitle" color="#eeebdf" text={texts.title} style={{ fontSize: 20 }} />
      {gallery.showDescription && (
        <RoleText of={design} textRole="description" color="rgba(216,220,205,0.46)" text={texts.description} />
      )}
      <div className="vui-music-transport">
        <TransportButton design={design} action={actions['player-previous']} text="↤" />
        <TransportButton design={design} action={actions['player-toggle']} text={texts.toggle} isPrimary />
        <TransportButton design={design} action={actions['player-next']} text="↦" />
      </div>
    </div>
  )
}

interface TransportButtonProps {
  design: MusicGalleryDesign
  action: ButtonAction
  text: string
  isPrimary?: boolean
}

function TransportButton({ design, action, text, isPrimary = false }: TransportButtonProps) {
  const { accentColor } = design.gallery
  // `label` is no attribute of a button, so it is taken out before `disabled` and `onClick` are
  // spread. It serves as tooltip and accessible name, which an arrow glyph could not.
  const { label, ...handlers } = action
  // False for the two side buttons, which then get no inline style and keep what the class gives
  // them.
  const colors = isPrimary && {
    borderColor: musicAccentWithAlpha(accentColor, 2 / 3),
    background: musicAccentWithAlpha(accentColor, 31 / 255),
  }
  return (
    <button
      type="button"
      className={`vui-music-button ${isPrimary ? 'vui-music-button-primary' : ''}`}
      title={label}
      aria-label={label}
      {...handlers}
      style={colors || undefined}
    >
      <RoleText
        of={design}
        textRole="transportGlyph"
        color={isPrimary ? accentColor : 'rgba(230,230,218,0.68)'}
        text={text}
      />
    </button>
  )
}
