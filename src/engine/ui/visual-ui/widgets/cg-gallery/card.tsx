/*
 * Draws one cell of the CG gallery as a button. CGCard derives the state of the cell from its
 * flags and the service mode, and fills the button with EmptyPlace for a placeholder or with
 * CardContent once the card is near the view. CardContent wears either the built-in look or the
 * sub-template of the design, filled with the number, title and cover of the cell. Pointer, focus
 * and click go up through onIntent and onOpen, and only at runtime.
 */
import { readText } from '@engine/content/read'
import type { ShellPalette } from '@engine/themes/data/shell-recipe'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type CSSProperties, memo, type ReactNode, useMemo, useRef } from 'react'
import { cssUrl } from '../../../text/paint/css-values'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import type { VisualUISubTemplate } from '../../style-preset/containers'
import { textStyles } from '../../styles/text-style'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import { TEMPLATE_AMBER } from '../../templates/trees/shared-styles'
import { type CGAlbumInGallery, VisualUICGAlbumContext } from '../cg-album/album-context'
import { galleryCardClass, springBookGalleryCardClass } from '../gallery/card-classes'
import { resolvedGalleryImage } from '../gallery/image-urls'
import { GalleryLayerStack } from '../gallery/layer-stack'
import { cardElements } from '../gallery/unlocked-mark'
import { useNearViewport } from '../record-list/near-viewport'
import { SOUND_TARGET } from '../sound-targets'
import { RoleText } from '../text/role-text'
import { keepTextsInBox } from '../text/text-in-box'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import type { CGCell } from './cells'
import type { CGGallery } from './read-cg-gallery'

/**
 * Hidden on a locked card, while LOCK_ROLES are hidden on an open one, so a template can hold both
 * looks at once.
 */
const OPEN_ROLES: ReadonlySet<string> = new Set(['cg-image', 'cg-view-surface', 'cg-view-label'])
const LOCK_ROLES: ReadonlySet<string> = new Set(['cg-lock-surface', 'cg-lock-label'])

/** What all cards of a gallery are drawn with. It keeps its identity while the element does. */
export interface CGCardDesign extends Pick<WidgetProps, 'el' | 'services' | 'renderTemplateElement'> {
  gallery: CGGallery
  /**
   * Without a template the card falls back to the built-in layer stack with its number and title.
   */
  template: VisualUISubTemplate | undefined
  /** Of the theme whose layout the gallery would wear, if its templates were not the author's. */
  palette: ShellPalette | undefined
}

interface Props {
  design: CGCardDesign
  cell: CGCell
  /** Among the visible cells. */
  position: number
  /** Among all cells. */
  index: number
  /**
   * Gets the button along with the cell, whichever child was clicked.
   */
  onOpen(cell: CGCell, card: HTMLElement): void
  /** The player is about to open the entry. */
  onIntent(cell: CGCell): void
}

/**
 * memo compares the props one by one, so design, cell and both callbacks must keep their identity
 * for a card to be skipped when the gallery renders again.
 */
export const CGCard = memo(function CGCard({ design, cell, position, index, onOpen, onIntent }: Props) {
  const { gallery, services, palette } = design
  const translate = useVisualUIInterfaceTranslator(services)
  const isLocked = cell.__visualUILocked === true
  const isPlaceholder = cell.visualUIPlaceholder === true
  const isEnabled = !isLocked && !isPlaceholder
  // In the editor an unlocked card is not disabled, but it gets no handlers and no sound.
  const isLive = isEnabled && services.mode === 'runtime'
  // Compared with the place among all cells, not among the visible ones, so the mark stays with
  // its cell when the page turns.
  const isFeatured = services.mode === 'editor' && index === gallery.featuredIndex
  // Hover, press and focus all call this, often one after the other for the same card, so onIntent
  // must bear repeated calls.
  const warm = () => onIntent(cell)

  const cardRef = useRef<HTMLButtonElement>(null)
  const { cols, rows } = gallery.shape
  // The second argument is true for the cells of the first page. With 2 columns and 1 row these
  // are positions 0 and 1, whose pictures load even while the gallery is in a tab that is not
  // shown.
  const isNear = useNearViewport(cardRef, position < cols * rows)
  // Computed outside CardContent because the button needs it as its label even while it is far
  // from the view and has no content.
  const title = readText(cell.title) || translate('未命名影像')
  return (
    <button
      ref={cardRef}
      type="button"
      aria-label={isPlaceholder ? undefined : title}
      className={`vui-cg-card ${gallery.hasLivelyCards ? springBookGalleryCardClass : galleryCardClass}`}
      data-visual-ui-gallery-card-appearance={gallery.cardAppearance}
      data-visual-ui-gallery-placeholder={isPlaceholder || undefined}
      data-visual-ui-gallery-featured={isFeatured || undefined}
      data-visual-ui-gallery-locked={isLocked || undefined}
      disabled={!isEnabled}
      {...(isLive && {
        ...SOUND_TARGET,
        onPointerEnter: warm,
        onPointerDown: warm,
        onFocus: warm,
        // currentTarget is the button itself, whereas target could be an image or a text inside
        // it.
        onClick: (event) => onOpen(cell, event.currentTarget),
      })}
      style={{
        borderRadius: gallery.cardRadius,
        cursor: isLive && gallery.hasLivelyCards ? 'pointer' : 'default',
        ...gallery.livelyCardStyle,
        ...(palette && paletteStyle(palette)),
      }}
    >
      {isPlaceholder && <EmptyPlace design={design} />}
      {!isPlaceholder && isNear && <CardContent {...{ design, cell, position, index, isLocked, title }} />}
    </button>
  )
})

/**
 * Spread last into the style of the card, so its colours win over those of livelyCardStyle.
 */
function paletteStyle({ text, surface, border }: ShellPalette): CSSProperties {
  return { color: text, background: surface, borderColor: border, boxShadow: 'none' }
}

function EmptyPlace({ design: { gallery, services } }: Pick<Props, 'design'>) {
  // The button remains as an empty place in the grid.
  if (!gallery.emptyImage) return null
  const backgroundImage = cssUrl(resolvedGalleryImage(services, gallery.emptyImage))
  return <span className="vui-cg-card-placeholder" aria-hidden style={{ backgroundImage }} />
}

interface ContentProps extends Pick<Props, 'design' | 'cell' | 'position' | 'index'> {
  isLocked: boolean
  title: string
}

/**
 * A component of its own, so that its hooks and the template work run only for cards near the
 * view.
 */
function CardContent({ design, cell, position, index, isLocked, title }: ContentProps) {
  const { gallery, services, template } = design
  // Kept while cell and services stay the same, so that readers of the context do not render again
  // for a mere change of position. The card stays at the first step and switches without a
  // transition.
  const album = useMemo(
    (): CGAlbumInGallery => ({ item: cell, step: 0, durationMs: 0, thumbnail: true, services }),
    [cell, services],
  )

  // Has to come after useMemo, since hooks must run in the same order whether or not there is a
  // template.
  if (!template) {
    return (
      <>
        <GalleryLayerStack item={cell} services={services} alt={title} />
        <span className="vui-cg-card-shade" />
        <span className="vui-cg-card-index">
          <RoleText of={design} textRole="index" color={gallery.accentColor} text={`IMG-${padded(index, 3)}`} />
        </span>
        <span className="vui-cg-card-title">
          <RoleText of={design} textRole="title" color="#e8e7dd" text={title} />
        </span>
      </>
    )
  }
  // Filters the elements by lock state first, then fills in the tokens. The cell with index 4 is
  // numbered 05 in a gallery with lively cards and 005 in others.
  const elements = materializeVisualUISubTemplate(cardElements(template.elements, isLocked), {
    tokens: {
      'item.index': padded(index, gallery.hasLivelyCards ? 2 : 3),
      'item.title': title,
      'item.image': readText(cell.coverImage),
    },
    hiddenRoles: isLocked ? OPEN_ROLES : LOCK_ROLES,
    // Only a number that still has the amber of the template takes the accent colour. Any other
    // colour in the style is kept.
    roleStyle: (role, style) =>
      role === 'cg-index' && style.color === TEMPLATE_AMBER ? { ...style, color: gallery.accentColor } : style,
  })
  return (
    <VisualUICGAlbumContext value={album}>
      <VisualUISmartTemplateProjection
        canvas={template.canvas}
        elements={elements}
        itemIndex={position}
        renderTemplateElement={design.renderTemplateElement}
        renderRole={(role, element, node) =>
          role === 'cg-title' && gallery.hasLivelyCards
            ? renderSingleLineGalleryTitle(element, title)
            : keepTextsInBox(template, ['cg-title'])(role, element, node)
        }
      />
    </VisualUICGAlbumContext>
  )
}

/** The number of a cell, from 1. */
function padded(index: number, digits: number): string {
  // Pads but never cuts: with 3 digits, index 0 gives 001 and index 1233 gives 1234.
  return String(index + 1).padStart(digits, '0')
}

/** A title cut with an ellipsis, because a second line would lie over the picture. */
function renderSingleLineGalleryTitle({ style = {} }: VisualUIElement, title: string): ReactNode {
  // Carries textAlign over to the flex axis. Left, justified or unset text gives undefined, which
  // leaves the placing to the style sheet.
  const justifyContent = style.textAlign === 'center' ? 'center' : style.textAlign === 'right' ? 'flex-end' : undefined
  return (
    <span
      className="vui-fill vui-cg-card-line"
      data-visual-ui-gallery-card-title=""
      title={title}
      style={{
        ...textStyles(style),
        color: readText(style.color, '#f5f5f0'),
        justifyContent,
      }}
    >
      <span>{title}</span>
    </span>
  )
}
