/*
 * Draws the speaker's name and the card behind it as two elements with the same placement. The
 * name comes from the store, the look from the style, and useFittedName gets the name's element to
 * fit the text to it.
 */
import { useStore } from '@engine/base/reactive-store'
import { VisualUITextPaintLayer } from '@engine/ui/text/paint/text-paint-layer'
import { USER_CONTENT } from '@engine/ui/text/user-content'
import type { BoxElements } from './use-box-elements'
import { type BoxPartProps, layerPlacement, useTextPaint } from './use-box-state'
import { useFittedName } from './use-fitted-name'

const FALLBACK_COLOR = 'rgb(255, 247, 7)'
const NAME_CONTENT = { className: 'dialogue-name-content', ...USER_CONTENT }

/** Card and name are siblings, so that what an author does to the card does not move or fade the name. */
export function NameCard({ elements, ...box }: BoxPartProps & { elements: BoxElements }) {
  const { application, store } = box.controller
  const card = box.style.appearance.name_card
  const name = useStore(store, (state) => state.name)
  const paint = useTextPaint(application, card.text, FALLBACK_COLOR)
  const placement = layerPlacement(box, 'name')
  useFittedName(elements.name, name, box.style)
  // Hiding sets both the attribute and an inline display, because a display rule in a style sheet
  // would override the attribute alone.
  const hidesCard = shouldHideNameCardBackground(name, card.hide_background_when_empty)

  return (
    <>
      <div
        ref={elements.nameBackground}
        className="name-card-bg"
        hidden={hidesCard}
        style={{ ...placement, display: hidesCard ? 'none' : undefined }}
      >
        <div data-visual-ui-dialogue-layer="name" aria-hidden="true" />
      </div>
      <div ref={elements.name} className="name-card" style={placement}>
        <VisualUITextPaintLayer paintStyle={paint} contentProps={NAME_CONTENT}>
          {name}
        </VisualUITextPaintLayer>
      </div>
    </>
  )
}

/**
 * A style that leaves the setting out counts as true. A name of spaces is then empty and hides the
 * card, while an explicit false keeps the empty card on show.
 */
function shouldHideNameCardBackground(name: string, hideWhenEmpty = true): boolean {
  return hideWhenEmpty && name.trim() === ''
}
