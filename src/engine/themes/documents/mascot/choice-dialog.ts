import type { VisualUIProps, VisualUIRect, VisualUIStyle } from '@engine/types/visual-ui'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-pages'
import { CARD_SHADOW, CARD_STATES, MASCOT_FONT, NUMERAL_FONT, PALETTE, ROSE, TEXT_STATES } from './look'

const LIST_ID = 'choice-dialog-list'

/** White cards with a rose badge. Nothing of the default shell's list is left in them. */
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
  },
}
