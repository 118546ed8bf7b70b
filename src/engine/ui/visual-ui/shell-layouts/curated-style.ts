import { curatedShellLayoutStyle, materialStyle } from '@engine/themes/data/curated-layout-style'
import { CURATED_SHELL_RECIPES, type CuratedShellThemeId } from '@engine/themes/data/curated-shell-designs'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { visualUIImageUrl } from '../../assets/images'
import './curated.css'

type Services = Pick<VisualUIRuntimeServices, 'resolveAssetUrl'>

/** For the root of a travel or weave layout. Without services, it has no pictures of the design. */
export function curatedLayoutRoot(themeId: CuratedShellThemeId, services?: Services) {
  return {
    className: 'vui-curated-layout',
    'data-curated-theme': themeId,
    'data-visual-ui-shell-layout': services ? 'curated' : 'empty',
    style: {
      fontFamily: CURATED_SHELL_RECIPES[themeId].typography.fontFamily,
      ...(services
        ? // A relative address in a custom property would be read from the style sheet that uses it.
          materialStyle(themeId, (path) => visualUIImageUrl(services.resolveAssetUrl(path)))
        : curatedShellLayoutStyle(themeId)),
    },
  }
}
