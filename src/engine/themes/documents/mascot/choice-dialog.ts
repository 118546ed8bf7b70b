/*
 * Builds the choice list from four parts, the list, card, number and text, each passed through
 * ownPart so that it starts from cleared style and props. The rectangles are all in canvas
 * coordinates: the 40 px badge at y 351 is centred on the 82 px card at y 330, so moving the card
 * means moving number and text too.
 */
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { CARD_SHADOW, CARD_STATES, MASCOT_FONT, NUMERAL_FONT, PALETTE, ROSE, TEXT_STATES } from './look'

/**
 * Serves as key, name and refId of the list, and the other parts name it in choiceListId. ownPart
 * also compares against it, so the list does not refer to itself.
 */
const LIST_ID = 'choice-dialog-list'

/** Nothing of the default shell's part stays but its type. */
function ownPart(id: string, row: RectRow, { style, props }: Pick<ElementEdit, 'style' | 'props'>): ElementEdit {
  // The empty textShadows come after the spread and so win over any the caller passes. The
  // caller's props come after choiceListId and could replace it.
  return {
    clear: ['style', 'props'],
    rect: rectOf(row),
    anchor: 'tl',
    name: id,
    refId: id,
    animation: undefined,
    style: { ...style, textShadows: [] },
    props: id === LIST_ID ? props : { choiceListId: LIST_ID, ...props },
  }
}

/**
 * Spread into the number's style and written out again in its customCss, so both take their values
 * from here.
 */
const BADGE = { fill: PALETTE.accentMuted, radius: 10 }

/** White cards at the left, each with its number on a rose badge. */
export const choiceDialog: ThemePageDesign = {
  drop: ['choice-dialog-indicator'],
  change: {
    [LIST_ID]: ownPart(LIST_ID, [173, 270, 691, 440], {
      style: { fill: 'transparent', fontFamily: MASCOT_FONT, fontSize: 26, color: PALETTE.onAccent },
      props: {
        choiceTemplateSchema: 'qev.visual-ui.choice/v1',
        direction: 'vertical',
        gap: 18,
        previewChoices: ['继续追问她', '保持沉默', '转身离开'],
        previewDisabledIndex: 2,
      },
    }),
    'choice-dialog-item': ownPart('choice-dialog-item', [173, 330, 691, 82], {
      style: {
        fill: 'rgba(255,255,255,0.9)',
        borderColor: 'transparent',
        borderWidth: 0,
        radius: 18,
        opacity: 100,
        customCss: `box-shadow: ${CARD_SHADOW};`,
      },
      props: CARD_STATES,
    }),
    'choice-dialog-number': ownPart('choice-dialog-number', [192, 351, 40, 40], {
      style: {
        ...BADGE,
        color: ROSE,
        fontFamily: NUMERAL_FONT,
        fontSize: 20,
        fontWeight: 700,
        textAlign: 'center',
        opacity: 100,
        // The list reads neither the fill nor the radius of a number.
        customCss: `background: ${BADGE.fill}; border-radius: ${BADGE.radius}px;`,
      },
      props: { numberFormat: 'decimal', numberStart: 1, ...TEXT_STATES },
    }),
    'choice-dialog-text': ownPart('choice-dialog-text', [252, 330, 584, 82], {
      style: {
        fontFamily: MASCOT_FONT,
        fontSize: 26,
        fontWeight: 600,
        color: PALETTE.onAccent,
        textAlign: 'left',
        opacity: 100,
      },
      props: { ...TEXT_STATES, lineHeight: 1.45 },
    }),
  },
}
