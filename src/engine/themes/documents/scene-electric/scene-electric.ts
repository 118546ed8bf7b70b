/*
 * Lists the pages on which this theme has settings of its own. The toolbar and the gallery edits
 * are shared with scene-vivid, so changing them there changes both themes; only the palette passed
 * to the gallery differs.
 */
import { SELECTED_SHELL_THEME_RECIPES } from '../../data/recipes'
import { sceneGallery } from '../scene-vivid/gallery-screen'
import { toolbar } from '../scene-vivid/toolbar'
import type { ThemeDesign } from '../theme-design'

export const sceneElectric: ThemeDesign = {
  themeId: 'scene-electric',
  isDressedByRules: true,
  pages: {
    'dialogue-box': { recipeBase: 'scene-dialogue' },
    'gallery-screen': sceneGallery(SELECTED_SHELL_THEME_RECIPES['scene-electric'].palette),
    'input-dialog': { firstTemplateId: 'mtxhmjz2-1526' },
    'message-alert': { firstTemplateId: 'mtxhmjz5-1593' },
    'message-confirm': { firstTemplateId: 'mtxhmjz5-1593' },
    'save-screen': { firstTemplateId: 'mtxhmjzb-1835' },
    toolbar,
  },
}
