import type { ThemePageDesign } from '../theme-pages'
import { pageBackground } from './look'

export const saveScreen: ThemePageDesign = {
  isDressedByRules: true,
  place: [
    {
      at: 'back',
      elements: [
        pageBackground({
          id: 'campus-notes-save-load-background',
          name: '存读档装饰背景',
          file: 'save-load-background.png',
        }),
      ],
    },
  ],
  change: { mask: { style: { opacity: 0 } } },
}
