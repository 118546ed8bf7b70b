/*
 * Draws one entry of a fragment gallery as a button that starts its replay. `FragmentCard` works
 * out the title, number and locked or replaying state, then passes them to a projected template if
 * the design has one, or else to the built-in layout. Locked entries hide their title, and the
 * replay state is shared with the other cards, so one running replay disables them too.
 */
import type { GalleryEntry } from '@engine/content/gallery/entry'
import { LOCKED_ENTRY_TITLE } from '@engine/content/gallery/entry'
import { readText } from '@engine/content/read'
import type { InlineStyle } from '../../../text/paint/css-values'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import type { VisualUISubTemplate } from '../../style-preset/containers'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import { TEMPLATE_AMBER } from '../../templates/trees/shared-styles'
import { musicAccentWithAlpha } from '../gallery/accent'
import { galleryCardClass, paperArchiveFragmentCardClass, springBookFragmentCardClass } from '../gallery/card-classes'
import { resolvedGalleryImage } from '../gallery/image-urls'
import { GalleryImage } from '../gallery/picture'
import { cardElements } from '../gallery/unlocked-mark'
import { RoleText } from '../text/role-text'
import { keepTextsInBox } from '../text/text-in-box'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import type { FragmentGallery } from './read-fragment-gallery'
import type { FragmentReplay } from './use-fragment-replay'

/**
 * The keys are the values of `gallery.cards`, so a new kind of card needs an entry here.
 */
const CARD_CLASSES = {
  standard: galleryCardClass,
  filling: springBookFragmentCardClass,
  archive: paperArchiveFragmentCardClass,
} as const

/**
 * Template parts that a locked card leaves out. The lock parts below are left out of an open card,
 * so a template can hold both states at once.
 */
const OPEN_ROLES = [
  'fragment-image',
  'fragment-play',
  'fragment-view-surface',
  'fragment-view-label',
  'fragment-status',
  'fragment-description',
]
const LOCK_ROLES = ['fragment-lock-surface', 'fragment-lock-seal', 'fragment-lock-body', 'fragment-lock-shackle']

/**
 * The colours come from CSS variables, which have to be set on the card or one of its ancestors.
 */
const SHELL_CARD_COLORS: InlineStyle = {
  background: 'var(--selected-shell-card-fill)',
  borderColor: 'var(--selected-shell-card-border)',
  boxShadow: 'none',
  // The black placeholder would look like a hole in a light card.
  '--vui-missing-picture-ground': 'none',
}

/**
 * What the cards of a gallery have in common. Without a template the built-in layout is drawn.
 */
export interface FragmentCardDesign extends Pick<WidgetProps, 'el' | 'services' | 'renderTemplateElement'> {
  gallery: FragmentGallery
  template: VisualUISubTemplate | undefined
}

interface Props {
  design: FragmentCardDesign
  replay: FragmentReplay
  cell: GalleryEntry
  /** Among the visible cells. */
  position: number
  /** Among all cells. */
  index: number
}

/** One fragment. A press on it replays the fragment at once. */
export function FragmentCard(props: Props) {
  // `index` gives the number on the card, so filtering or paging does not renumber it, while
  // `position` goes to the projection.
  const { design, replay, cell, index } = props
  const { gallery, services, template } = design
  const translate = useVisualUIInterfaceTranslator(services)
  const isLocked = cell.__visualUILocked === true
  // An empty id means that nothing is being replayed. Without the first check, an entry with an
  // empty id would look busy all the time.
  const isReplaying = replay.replayingId !== '' && cell.entryId === replay.replayingId
  // A locked card gets the general locked title before its own is even read, so the real one
  // reaches neither the picture's alternative text nor the template.
  const title = isLocked ? LOCKED_ENTRY_TITLE : readText(cell.title) || translate('未命名记录')
  const description = readText(cell.description) || translate('点击重新播放这段记录')
  // Counts from one with at least two digits: index 0 gives "01" and index 99 gives "100".
  const number = String(index + 1).padStart(2, '0')
  // The mark for the featured card is a help for authors, so it is absent at runtime and on locked
  // cards.
  const isFeatured = services.mode === 'editor' && !isLocked && index === gallery.featuredIndex
  const content = { ...props, title, description, isLocked, isReplaying }
  // The button is disabled while any replay is under way, not just its own, so a second one cannot
  // be started from a card. The shell colours are spread last and therefore win over the light
  // template's missing background.
  return (
    <button
      type="button"
      className={`vui-fragment-card ${CARD_CLASSES[gallery.cards]}`}
      data-visual-ui-fragment-card="true"
      data-visual-ui-fragment-featured={isFeatured || undefined}
      data-visual-ui-fragment-locked={isLocked || undefined}
      aria-label={isLocked ? `${number} ${translate('未解锁')}` : `${number} ${title}${translate('，点击播放')}`}
      aria-busy={isReplaying}
      disabled={isLocked || replay.replayingId !== ''}
      onClick={() => void replay.replay(cell)}
      style={{
        borderRadius: gallery.cardRadius,
        cursor: services.mode === 'runtime' && !isLocked ? 'pointer' : 'default',
        // The light template is translucent, and the card's own ground is dark.
        ...(gallery.isLight && template && { background: 'none' }),
        ...(gallery.hasShellCardColors && SHELL_CARD_COLORS),
      }}
    >
      {template ? <TemplateContent {...content} template={template} /> : <BuiltInContent {...content} />}
    </button>
  )
}

/**
 * Both layouts get the finished title and description, so their fallbacks are decided in one
 * place.
 */
interface ContentProps extends Props {
  title: string
  description: string
  isLocked: boolean
  isReplaying: boolean
}

/**
 * Fills the tokens of a template and hides the parts that do not fit the card's state. The status
 * shows on an open card during its replay, and the description needs both an open card and the
 * gallery's setting.
 */
function TemplateContent(props: ContentProps & { template: VisualUISubTemplate }) {
  const { design, template, cell, position, index, isLocked, isReplaying } = props
  const { gallery } = design
  const cover = readText(cell.coverImage)
  // Starts with the parts of the opposite state. Being a set, it can take a role twice, as happens
  // with the status of a locked card.
  const hiddenRoles = new Set(isLocked ? OPEN_ROLES : LOCK_ROLES)
  if (!isReplaying) hiddenRoles.add('fragment-status')
  if (!gallery.showDescription) hiddenRoles.add('fragment-description')
  // Wraps the rendering of title and description. The image role is handled before it below, and
  // other roles pass through it as well.
  const keepInBox = keepTextsInBox(template, ['fragment-title', 'fragment-description'])
  // The number has three digits on standard cards and two on the others, so index 4 gives "005" or
  // "05".
  return (
    <VisualUISmartTemplateProjection
      canvas={template.canvas}
      elements={materializeVisualUISubTemplate(cardElements(template.elements, isLocked), {
        tokens: {
          'item.index': String(index + 1).padStart(gallery.cards === 'standard' ? 3 : 2, '0'),
          'item.title': props.title,
          'item.description': props.description,
          'item.image': cover,
        },
        hiddenRoles,
        // The accent replaces the status colour just where it is still the template's amber. A
        // colour that an author has changed stays as it is.
        roleStyle: (role, style) =>
          role === 'fragment-status' && style.color === TEMPLATE_AMBER
            ? { ...style, color: gallery.accentColor }
            : style,
      })}
      itemIndex={position}
      renderTemplateElement={design.renderTemplateElement}
      // An image element without a picture tells the author to choose one.
      renderRole={(role, element, node) =>
        role === 'fragment-image' && !cover ? <GalleryImage src="" /> : keepInBox(role, element, node)
      }
    />
  )
}

/**
 * The layout for galleries without a template. Its texts go through `RoleText` with the design,
 * and the colours given here are passed along with each role. A locked card has neither badge nor
 * description.
 */
function BuiltInContent({ design, cell, index, title, description, isLocked, isReplaying }: ContentProps) {
  const { gallery, services } = design
  const { accentColor } = gallery
  // The alphas are written as hex bytes over 255: 0x88 is 136, about 0.53 for the border, and 0x1f
  // is 31, about 0.12 for the glow.
  const badge = {
    color: accentColor,
    borderColor: musicAccentWithAlpha(accentColor, 0x88 / 255),
    boxShadow: `0 0 18px ${musicAccentWithAlpha(accentColor, 0x1f / 255)}`,
  }
  // Spans are used throughout because the content sits inside a button, where HTML allows phrasing
  // content but no divs.
  return (
    <span className="vui-fragment-content">
      <span className="vui-fragment-picture">
        <GalleryImage src={resolvedGalleryImage(services, cell.coverImage)} alt={title} />
        <span className="vui-fragment-shade" />
        <span className="vui-fragment-index">
          <RoleText
            of={design}
            textRole="index"
            color={accentColor}
            text={`REC-${String(index + 1).padStart(3, '0')}`}
          />
        </span>
        {!isLocked && (
          <span className="vui-fragment-badge" style={badge}>
            <RoleText of={design} textRole="replayGlyph" color={accentColor} text={isReplaying ? '…' : '▶'} />
          </span>
        )}
      </span>
      <span className="vui-fragment-text">
        <span className="vui-fragment-title">
          <RoleText of={design} textRole="title" color="#ebe9dc" text={title} />
        </span>
        {gallery.showDescription && !isLocked && (
          <span className="vui-fragment-description">
            <RoleText of={design} textRole="description" color="rgba(213,217,203,0.43)" text={description} />
          </span>
        )}
      </span>
    </span>
  )
}
