/*
 * Supplies the templates of spring-book's widgets and replaces stored ones that are still as an
 * older version generated them. Both tasks choose by component and kind joined with a slash. A new
 * template comes either from the general builder or from a spring-book builder followed by font
 * normalising. A stored one is compared with its older forms, then exchanged for a fresh current
 * template or handed back as the same object.
 */
import type { VisualUIElement } from '@engine/types/visual-ui'
import { upgradeVisualUICGAlbumTemplate } from '../../document/legacy/cg-album'
import { visualUISubTemplateKind } from '../../document/template-markers'
import { createVisualUISubTemplateContainer, type VisualUISubTemplateOptions } from '../../templates/sub-templates'
import {
  legacySpringBookCGDetailTemplate,
  legacySpringBookGalleryItemTemplate,
  springBookCGDetailTemplate,
  springBookGalleryItemTemplate,
  springBookGalleryItemTemplateWithViewPrompt,
} from './cg-templates'
import { normalizeSpringBookElementFonts } from './fonts'
import { legacySpringBookFragmentItemTemplate, springBookFragmentItemTemplate } from './fragment-templates'
import { springBookHistoryTemplate } from './history-template'
import { springBookMusicItemTemplate, springBookMusicPlayerTemplate } from './music-templates'
import { springBookPaginationTemplate, springBookScrollbarTemplate } from './navigation-templates'
import { springBookEmptySaveSlotTemplate, springBookSaveSlotTemplate } from './save-slots'
import { isUntouched } from './stored/stored-page'
import { springBookToolbarTemplate } from './toolbar-template'

/** Spring-book's own design of a widget's template. Throws when the component has no such kind. */
export function createSpringBookVisualUISubTemplateContainer(
  component: string,
  kind: string,
  assetFolder: string,
  options: VisualUISubTemplateOptions = {},
): VisualUIElement {
  // The options reach the general builder in the first two cases alone; the templates made by
  // ownTemplate do not take them.
  switch (`${component}/${kind}`) {
    // Both are generated with the fonts that they need.
    case 'cg-gallery/cg-character-tabs':
    case 'message-box/message-content':
      return createVisualUISubTemplateContainer(component, kind, 'spring-book', options)
    default:
      return normalizeSpringBookElementFonts(ownTemplate(component, kind, assetFolder))
  }
}

/**
 * Chooses the bare design, before fonts are normalised. A new kind needs its case here, or
 * creation throws.
 */
function ownTemplate(component: string, kind: string, assetFolder: string): VisualUIElement {
  // The pair is matched as a whole, so a known kind under the wrong component, such as
  // history-list/save-slot, ends in the error.
  switch (`${component}/${kind}`) {
    case 'save-grid/save-slot':
      return springBookSaveSlotTemplate()
    case 'save-grid/save-empty-slot':
      return springBookEmptySaveSlotTemplate(assetFolder)
    case 'save-grid/save-pagination':
    case 'cg-gallery/cg-pagination':
    case 'fragment-gallery/fragment-pagination':
    case 'music-gallery/music-pagination':
      // Four widgets share one pagination design; the kind is passed on so that the builder can
      // tell them apart.
      return springBookPaginationTemplate(kind)
    case 'save-grid/save-scrollbar':
    case 'cg-gallery/cg-scrollbar':
    case 'fragment-gallery/fragment-scrollbar':
      return springBookScrollbarTemplate(kind)
    case 'history-list/history-item':
      return springBookHistoryTemplate()
    case 'cg-gallery/cg-item':
      return springBookGalleryItemTemplate()
    case 'cg-gallery/cg-detail':
      return springBookCGDetailTemplate()
    case 'fragment-gallery/fragment-item':
      return springBookFragmentItemTemplate()
    case 'music-gallery/music-item':
      return springBookMusicItemTemplate()
    case 'music-gallery/music-player':
      return springBookMusicPlayerTemplate()
    case 'toolbar/toolbar-content':
      return springBookToolbarTemplate()
    case 'input-dialog/input-content':
      // Also comes from the general builder, but by returning through here it gets its fonts
      // normalised, unlike the two cases handled above.
      return createVisualUISubTemplateContainer(component, kind, 'spring-book')
    default:
      throw new Error(`不支持的春日书简智能组件模板: ${component}/${kind}`)
  }
}

/** The current form of a template that is still as an older version generated it. Any other comes back itself. */
export function currentSpringBookSubTemplate(component: string, container: VisualUIElement): VisualUIElement {
  // The kind is read from the container itself, so one whose kind matches no case here falls
  // through to the default and is returned unchanged.
  switch (`${component}/${visualUISubTemplateKind(container)}`) {
    case 'cg-gallery/cg-item':
      // Two older designs are accepted, and a match with either is enough. One changed field in
      // the container makes both comparisons fail and keeps the author's version.
      return isUntouchedCGTemplate(container, [
        legacySpringBookGalleryItemTemplate(),
        springBookGalleryItemTemplateWithViewPrompt(),
      ])
        ? springBookGalleryItemTemplate()
        : container
    case 'cg-gallery/cg-detail':
      return isUntouchedCGTemplate(container, [legacySpringBookCGDetailTemplate()])
        ? springBookCGDetailTemplate()
        : container
    case 'fragment-gallery/fragment-item':
      // Compared directly, without the album step that the gallery templates need.
      return isUntouched(container, [legacySpringBookFragmentItemTemplate()])
        ? springBookFragmentItemTemplate()
        : container
    default:
      return container
  }
}

/** The parser has turned the picture of a stored template into an album. */
function isUntouchedCGTemplate(container: VisualUIElement, generated: VisualUIElement[]): boolean {
  // The same album upgrade is applied to both sides; a freshly built old form would otherwise
  // still hold its picture and never equal the stored one. The container goes in first, so
  // destructuring separates it from the older forms.
  const [stored, ...older] = [container, ...generated].map((template) => upgradeVisualUICGAlbumTemplate(template))
  // The list always holds at least the container, so the undefined check is there for the type of
  // the destructured value.
  return stored !== undefined && isUntouched(stored, older)
}
