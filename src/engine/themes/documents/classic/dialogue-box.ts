import { legacyVisualUISelectorId } from '@engine/ui/visual-ui/document/selector-id'
import type { ThemePageDesign } from '../theme-design'

const SHADE_ID = 'rect-mu3ltgz4-739'

/** Without a frame: the text stands on a shade that rises from the lower edge of the stage. */
export const dialogueBox: ThemePageDesign = {
  drop: ['dialogue-backdrop', 'dialogue-frame'],
  place: [
    {
      at: 'back',
      elements: [
        {
          id: SHADE_ID,
          selectorId: legacyVisualUISelectorId(SHADE_ID, 'classic/dialogue-box'),
          type: 'rect',
          name: '矩形',
          anchor: 'c',
          rect: { x: 0, y: 800, w: 1920, h: 280 },
          style: {
            fill: 'transparent',
            radius: 8,
            opacity: 100,
            customCss: 'background-image: linear-gradient(0deg, rgba(10, 13, 22, 0.8) 0%, rgba(10, 13, 22, 0) 100%);',
          },
          props: {},
          events: {},
        },
      ],
    },
  ],
  change: {
    // The text ends where the wait cursor begins.
    'dialogue-text': { rect: { x: 339, w: 1208 } },
    'dialogue-name': { rect: { x: 339, y: 844 } },
  },
}
