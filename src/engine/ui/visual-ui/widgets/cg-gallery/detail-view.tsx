/*
 * Shows the opened entry as a modal dialog over the page, in one of three forms: a bare frame if
 * the gallery sets one, else the template, else a built-in panel. All three receive the same album
 * node and the same callbacks for the next picture and for closing. The current step lives in
 * CGDetailView and reaches the album through a context, so keys and clicks turn the same pictures.
 * Closing may take two stages: the view first plays its exit motion and calls `onClosed` only
 * afterwards, so the owner must keep it mounted until then.
 */
import { isTouch } from '@engine/base/gestures'
import { createLogger } from '@engine/base/log'
import { prefersReducedMotion } from '@engine/base/reduced-motion'
import type { GalleryEntry } from '@engine/content/gallery/entry'
import { readRecord, readText } from '@engine/content/read'
import { type MouseEvent, type ReactNode, use, useEffect, useMemo, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import type { InlineStyle } from '../../../text/paint/css-values'
import { useVisualUIStylePreset, VisualUIPageScaleContext } from '../../contexts'
import { KEYBOARD_BUTTON_PROPS } from '../../keyboard-controls'
import type { VisualUITemplateActionBinding } from '../../projection/action-button'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import { resolvePresetVisualUISubTemplate, type VisualUISubTemplate } from '../../style-preset/containers'
import { materializeVisualUISubTemplate } from '../../templates/materialize'
import { type CGAlbumInGallery, VisualUICGAlbumContext } from '../cg-album/album-context'
import { VisualUICGAlbum } from '../cg-album/cg-album'
import { readCGAlbumPictures } from '../cg-album/records'
import { musicAccentWithAlpha } from '../gallery/accent'
import { galleryDetailOverlayClass } from '../gallery/card-classes'
import { SOUND_ACTIVATION_TARGET } from '../sound-targets'
import { RoleText } from '../text/role-text'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import type { CGGallery } from './read-cg-gallery'
import { useDetailFocus } from './use-detail-focus'
import { useDetailKeys } from './use-detail-keys'

const log = createLogger('[visual-ui]')

interface Props extends Pick<WidgetProps, 'el' | 'services' | 'renderTemplateElement'> {
  gallery: CGGallery
  item: GalleryEntry
  /** Among all cells; -1 for an entry that has left them. */
  index: number
  /** The card that was pressed. */
  opener: HTMLElement
  onClosed(): void
}

/** One entry, large, over the whole page. An album steps through its pictures. */
export function CGDetailView({ el, services, renderTemplateElement, gallery, item, index, opener, onClosed }: Props) {
  const translate = useVisualUIInterfaceTranslator(services)
  const preset = useVisualUIStylePreset()
  const pageScale = use(VisualUIPageScaleContext)
  const { detail } = gallery
  const overlayRef = useRef<HTMLDivElement>(null)
  useDetailFocus(overlayRef, opener)
  // The card may leave the gallery while the view is open.
  const [page] = useState(() => opener.closest('[data-visual-ui-root]'))

  // Counts from 0 and starts anew only with a new mount; the gallery keys this view by entry id
  // for that reason.
  const [step, setStep] = useState(0)
  const [isClosing, setClosing] = useState(false)
  // Zero means no motion at all, so closing then calls `onClosed` at once instead of waiting for a
  // timer.
  const transitionMs = prefersReducedMotion() ? 0 : detail.transitionMs
  // With a transition this only marks the view as closing, and the effect below finishes the job.
  // Calling it again meanwhile sets the same value, so no second timer starts.
  function close(): void {
    if (transitionMs > 0) setClosing(true)
    else onClosed()
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: a closing view keeps the time that it started with.
  useEffect(() => {
    if (!isClosing) return
    const timer = setTimeout(onClosed, transitionMs)
    // If the view unmounts before the time is up, the pending timer goes with it and `onClosed` is
    // not called late.
    return () => clearTimeout(timer)
  }, [isClosing])

  const pictureCount = useMemo(() => {
    // Scenes take precedence: 3 scenes and 5 images count as 3. Zero marks an entry with a single
    // picture.
    const { scenes, images } = readCGAlbumPictures(item)
    return scenes.length || images.length
  }, [item])
  const isAlbum = pictureCount > 0
  const turn = (by: number) => {
    // Adding the count keeps a backward step from going negative: with 4 pictures, step 0 and -1
    // give 3, and step 3 and +1 give 0. A count of 0 would yield NaN, so `turn` is handed out only
    // for an album. A closing view no longer turns.
    if (!isClosing) setStep((now) => (now + by + pictureCount) % pictureCount)
  }
  // The keys close through `close` directly, so this path does not play the sound that a pointer
  // does.
  useDetailKeys(overlayRef, { onClose: close, onTurn: isAlbum ? turn : undefined })

  function closeByPointer(event?: MouseEvent): void {
    event?.preventDefault()
    event?.stopPropagation()
    // A long press on a touch screen also raises `contextmenu`; it must not close the view. The
    // event has already been stopped above, so the browser's menu stays away in both cases.
    if (event?.type === 'contextmenu' && isTouch(event.nativeEvent)) return
    // Not awaited, so a slow sound does not delay closing.
    void playCloseSound(services, el.id, detail.clickSound)
    close()
  }

  const albumMs = prefersReducedMotion() ? 0 : detail.albumTransitionMs
  // Keeps its identity while the view merely starts to close, so the album is not given a new
  // context value for that.
  const inDetail = useMemo(
    (): CGAlbumInGallery => ({ item, step, durationMs: albumMs, services }),
    [item, step, albumMs, services],
  )
  // May be empty. The visible title and the dialog's label then fall back to different wordings.
  const title = readText(item.title)
  // The album borrows the gallery's element but drops its props and style, which are meant for the
  // gallery. An album is fitted whole, while a single picture fills its box.
  const parts: PartProps = {
    el,
    services,
    accentColor: gallery.accentColor,
    title: title || translate('未命名影像'),
    album: (
      <VisualUICGAlbum
        el={{ ...el, type: 'cg-album', props: { fit: isAlbum ? 'contain' : 'cover' }, style: {} }}
        services={services}
      />
    ),
    onNext: isAlbum ? () => turn(1) : undefined,
    // Passes no event on, so a click on a close button is stopped only by the overlay's own
    // handler.
    onClose: () => closeByPointer(),
  }

  const template = resolvePresetVisualUISubTemplate(el, 'cg-gallery', 'cg-detail', preset)
  const motion = transitionMs > 0 ? (isClosing ? 'exit' : 'enter') : undefined
  // The blur lies on the overlay, outside the scaled canvas, and so is scaled by hand: 20px at a
  // page scale of 0.5 becomes 10px. The padding sits inside the canvas and is scaled with it.
  const style: InlineStyle = {
    '--vui-cg-detail-panel-shadow': detail.panelShadow || 'none',
    '--vui-cg-detail-transition': `${transitionMs}ms`,
    background: detail.backdropColor,
    backdropFilter: detail.backdropBlurPx > 0 ? `blur(${detail.backdropBlurPx * pageScale}px)` : undefined,
  }
  const input = {
    // React passes events on to the gallery, whose frame may run an action of the author's on a click.
    onClick: (event: MouseEvent) => event.stopPropagation(),
    onContextMenu: closeByPointer,
  }
  const backdrop = { ...SOUND_ACTIVATION_TARGET, 'aria-hidden': true, onClick: closeByPointer }
  // At a page scale of 0.5 the canvas is 200% wide and then halved, which brings it back to the
  // overlay's width. The `item.index` token counts from one with two digits: index 8 gives "09",
  // and -1 is raised to 0 and gives "01".
  const overlay = (
    <div
      ref={overlayRef}
      role="dialog"
      aria-modal="true"
      aria-label={title || translate('影像详情')}
      tabIndex={-1}
      className={`vui-cg-detail ${detail.panelShadow ? galleryDetailOverlayClass : ''}`}
      data-visual-ui-cg-detail-overlay="true"
      data-motion={motion}
      style={style}
      {...input}
    >
      {/* The page's elements are scaled one by one. This one lies outside of them, at the size of the screen. */}
      <div
        className="vui-cg-detail-canvas"
        style={{
          width: `${100 / pageScale}%`,
          height: `${100 / pageScale}%`,
          transform: `scale(${pageScale})`,
          padding: detail.paddingPx,
        }}
      >
        <div className="vui-cg-detail-backdrop" {...backdrop} />
        <VisualUICGAlbumContext value={inDetail}>
          {detail.frame ? (
            <FramedPicture {...parts} frame={detail.frame} />
          ) : template ? (
            <TemplatePanel
              {...parts}
              template={template}
              renderTemplateElement={renderTemplateElement}
              tokens={{
                'item.title': parts.title,
                'item.image': readText(item.coverImage),
                'item.index': String(Math.max(0, index) + 1).padStart(2, '0'),
              }}
            />
          ) : (
            <BuiltInPanel {...parts} />
          )}
        </VisualUICGAlbumContext>
      </div>
    </div>
  )
  // Sits in the page's root where there is one, so the gallery's own box does not confine it.
  // Without a root it is drawn in place.
  return page ? createPortal(overlay, page) : overlay
}

interface PartProps extends Pick<WidgetProps, 'el' | 'services'> {
  accentColor: string
  title: string
  album: ReactNode
  /** Only for an album. */
  onNext: (() => void) | undefined
  onClose(): void
}

/**
 * A click on a single picture closes the view here, because the frame has no close button. On an
 * album the click turns instead.
 */
function FramedPicture(props: PartProps & { frame: NonNullable<CGGallery['detail']['frame']> }) {
  return (
    <PictureBox
      {...props}
      onOther={props.onClose}
      className="vui-cg-detail-frame"
      marks={{ 'data-visual-ui-cg-detail-frame': 'true' }}
      style={props.frame}
    />
  )
}

interface PictureBoxProps extends PartProps {
  className: string
  marks?: Readonly<Record<`data-${string}`, string>>
  style?: InlineStyle
  /** What a click does on a picture that is no album. */
  onOther?(): void
}

/** The album, as a button that shows its next picture. */
function PictureBox({ services, album, onNext, onOther, className, marks, style }: PictureBoxProps) {
  const translate = useVisualUIInterfaceTranslator(services)
  // Only an album becomes a button for the keyboard and gets a label. Otherwise `onOther` handles
  // the click, and without it the click does nothing here.
  const input = onNext
    ? { ...KEYBOARD_BUTTON_PROPS, 'aria-label': translate('下一张 CG'), onClick: onNext }
    : { onClick: onOther }
  return (
    <div className={className} {...marks} {...input} style={style}>
      {album}
    </div>
  )
}

interface TemplateProps extends PartProps, Pick<WidgetProps, 'renderTemplateElement'> {
  template: VisualUISubTemplate
  tokens: Readonly<Record<string, string>>
}

function TemplatePanel({ services, template, tokens, onNext, onClose, renderTemplateElement }: TemplateProps) {
  const translate = useVisualUIInterfaceTranslator(services)
  // The panel lets the pointer through to the backdrop, whose click closes.
  const bind = (label: string, onClick: () => void): VisualUITemplateActionBinding => ({
    label: translate(label),
    onClick,
    style: { pointerEvents: 'auto', cursor: 'pointer' },
  })
  return (
    <div className="vui-fill vui-cg-detail-template">
      <VisualUISmartTemplateProjection
        canvas={template.canvas}
        elements={materializeVisualUISubTemplate(template.elements, { tokens })}
        renderTemplateElement={renderTemplateElement}
        actionForElement={({ type, props, events }, role) => {
          // An album element that names a source of its own does not turn the opened entry. For a
          // single picture `onNext` is missing, so the element goes on to the check for closing.
          if (type === 'cg-album' && !props?.source && onNext) return bind('下一张 CG', onNext)
          // Either the role or an `ui.close` action on click makes an element a closer, so
          // templates work with or without the role mark. Other elements get no binding.
          const isCloser = role === 'cg-detail-close' || readRecord(events?.onClick).type === 'ui.close'
          return isCloser ? bind('关闭大图', onClose) : undefined
        }}
      />
    </div>
  )
}

/**
 * Passes no `onOther`, so clicking a single picture leaves the view open; the × button and the
 * backdrop close it.
 */
function BuiltInPanel(props: PartProps) {
  const { services, accentColor, title, onClose } = props
  const translate = useVisualUIInterfaceTranslator(services)
  return (
    <div className="vui-cg-detail-panel">
      <header className="vui-cg-detail-header">
        <RoleText of={props} textRole="detailMark" color={accentColor} text="●" />
        <RoleText of={props} textRole="title" color="#e8e7dd" text={title} />
        <button
          type="button"
          className="vui-cg-detail-close"
          aria-label={translate('关闭大图')}
          onClick={onClose}
          style={{ borderColor: musicAccentWithAlpha(accentColor, 1 / 3) }}
        >
          <RoleText of={props} textRole="closeGlyph" color={accentColor} text="×" />
        </button>
      </header>
      <PictureBox {...props} className="vui-cg-detail-picture" />
    </div>
  )
}

/** Never fails: the view closes with or without its sound. */
async function playCloseSound(services: Props['services'], galleryId: string, sound: string): Promise<void> {
  if (!sound) return
  // The caller does not wait for the promise, so a rejection has to be caught here or it would go
  // unhandled.
  try {
    await services.playSound(sound, `visual-ui-cg-gallery-click:${galleryId}:${sound}`)
  } catch (error) {
    log.warn(`CG 鉴赏点击音效 "${sound}" 播放失败`, error)
  }
}
