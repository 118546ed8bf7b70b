/*
 * Lists the pages on which this theme has settings of its own. The gallery takes its colours from
 * the theme's palette, and both message boxes start from the same template id.
 */
import { SELECTED_SHELL_THEME_RECIPES } from '../../data/recipes'
import type { ThemeDesign } from '../theme-design'
import { sceneGallery } from './gallery-screen'
import { toolbar } from './toolbar'

export const sceneVivid: ThemeDesign = {
  themeId: 'scene-vivid',
  isDressedByRules: true,
  pages: {
    'dialogue-box': { recipeBase: 'scene-dialogue' },
    'gallery-screen': sceneGallery(SELECTED_SHELL_THEME_RECIPES['scene-vivid'].palette),
    'input-dialog': { firstTemplateId: 'mtxhmjy1-701' },
    'message-alert': { firstTemplateId: 'mtxhmjy3-783' },
    'message-confirm': { firstTemplateId: 'mtxhmjy3-783' },
    toolbar,
  },
}
