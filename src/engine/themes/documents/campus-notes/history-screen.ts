import type { ThemePageDesign } from '../theme-pages'
import { pageBackground } from './look'

export const historyScreen: ThemePageDesign = {
  isDressedByRules: true,
  place: [
    {
      at: 'back',
      elements: [
        pageBackground({
          id: 'campus-notes-history-background',
          name: '历史记录装饰背景',
          file: 'history-background.png',
        }),
      ],
    },
  ],
  change: { mask: { style: { opacity: 0 } } },
}
