/*
 * Declares the weave theme as data: for many pages, a map from element keys to small patches that
 * set opacity, and sometimes text alignment, to `undefined`. Two helpers spread one such patch
 * over several keys, and their results are merged into the `change` maps. Patches that several
 * pages need are built once and shared.
 */
import { TITLE_MENU_IDS } from '../../data/document-tools'
import { editEach, GALLERY_CARD_TEXTS } from '../alike'
import type { ElementEdit, ElementKey } from '../edit-page'
import type { ThemeDesign, ThemePageDesign } from '../theme-design'
import { toolbar } from './toolbar'

/** Leaves the opacity of these elements to their widgets. */
function withoutOpacity(...keys: ElementKey[]): Record<ElementKey, ElementEdit> {
  // The key is present with the value `undefined`, which a spread carries along, unlike a key that
  // is left out.
  return editEach(keys, { style: { opacity: undefined } })
}

/** Leaves the opacity and the text alignment of these elements to their widgets. */
function withoutOpacityAndAlignment(...keys: ElementKey[]): Record<ElementKey, ElementEdit> {
  return editEach(keys, { style: { opacity: undefined, textAlign: undefined } })
}

/**
 * The two maps have different keys, so the merge loses nothing.
 */
const dialogueLayers = { ...withoutOpacityAndAlignment('dialogue-text'), ...withoutOpacity('dialogue-name') }
/**
 * One object serves five paragraph pages, so an edit here reaches all of them.
 */
const paragraph: ThemePageDesign = { change: withoutOpacityAndAlignment('paragraph') }
/**
 * Alert and confirm start from the same recipe base, so one first template id gives their common
 * parts equal ids.
 */
const messageBox: ThemePageDesign = {
  firstTemplateId: 'mtxhmk05-2376',
  change: withoutOpacity('message-box-standard'),
}

export const weave: ThemeDesign = {
  themeId: 'weave',
  isDressedByRules: true,
  pages: {
    'choice-dialog': {
      change: {
        ...withoutOpacity('choice-dialog-list', 'choice-dialog-item', 'choice-dialog-indicator'),
        ...withoutOpacityAndAlignment('choice-dialog-number', 'choice-dialog-text'),
      },
    },
    'dialogue-box': { recipeBase: 'scene-dialogue', change: dialogueLayers },
    'dialogue-layout': { change: dialogueLayers },
    'gallery-screen': { change: GALLERY_CARD_TEXTS },
    'history-screen': {
      firstTemplateId: 'mtxhmk00-2260',
      change: withoutOpacity('title', 'title-accent', 'close-btn', 'history-list'),
    },
    'input-dialog': { firstTemplateId: 'mtxhmk02-2309', change: withoutOpacity('input-dialog-standard') },
    'message-alert': messageBox,
    'message-confirm': messageBox,
    paragraph,
    'paragraph-cinematic-centered': paragraph,
    'paragraph-handwritten': paragraph,
    'paragraph-literary': paragraph,
    'paragraph-sharp': paragraph,
    'save-screen': {
      firstTemplateId: 'mtxhmk0b-2618',
      change: withoutOpacity('title', 'title-accent', 'close-btn', 'save-grid'),
    },
    'title-screen': { change: withoutOpacity(...TITLE_MENU_IDS) },
    toolbar,
  },
}
