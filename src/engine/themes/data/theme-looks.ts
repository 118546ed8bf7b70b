import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIStylePreset } from '@engine/types/visual-ui'

interface ThemeLook {
  /** How the widgets of the theme's pages look. */
  readonly page: VisualUIStylePreset
  /** The appearance that template containers are marked with under the theme. */
  readonly templates: VisualUIStylePreset
  /** The scene shows through the right side of save and gallery pages, and may be as dark as the text there. */
  readonly hasTextOnScene?: true
  /** The texts of the title page are dark, and lie on the scene. */
  readonly hasInkOnTitle?: true
}

const DARK: ThemeLook = { page: 'dark', templates: 'dark' }
const LIGHT: ThemeLook = { page: 'light', templates: 'light', hasInkOnTitle: true }
/** Pages that lay light designs over widgets of the dark look. */
const LIGHT_DESIGN: ThemeLook = { page: 'dark', templates: 'light' }
const LIGHT_SCENE: ThemeLook = { ...LIGHT_DESIGN, hasTextOnScene: true }

export const THEME_LOOKS: Readonly<Record<PersonalizationShellThemeId, ThemeLook>> = {
  classic: DARK,
  'scene-original': LIGHT_SCENE,
  'axis-original': DARK,
  'scene-vivid': LIGHT_SCENE,
  'scene-electric': LIGHT_SCENE,
  travel: LIGHT_DESIGN,
  weave: LIGHT_DESIGN,
  cinematic: DARK,
  'cinematic-centered': DARK,
  literary: LIGHT,
  sharp: LIGHT,
  handwritten: LIGHT,
  'spring-book': { page: 'spring-book', templates: 'spring-book' },
  'campus-notes': LIGHT_DESIGN,
  grassland: DARK,
  mascot: DARK,
}
