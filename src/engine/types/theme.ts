/** The built-in personalization presets, in the order they are listed. The first is the fallback. */
export const PERSONALIZATION_SHELL_THEME_IDS = [
  'classic',
  'scene-original',
  'axis-original',
  'scene-vivid',
  'scene-electric',
  'travel',
  'weave',
  'cinematic',
  'cinematic-centered',
  'literary',
  'sharp',
  'handwritten',
  'spring-book',
  'campus-notes',
  'grassland',
  'mascot',
] as const
export type PersonalizationShellThemeId = (typeof PERSONALIZATION_SHELL_THEME_IDS)[number]

export function isPersonalizationShellThemeId(value: unknown): value is PersonalizationShellThemeId {
  return PERSONALIZATION_SHELL_THEME_IDS.some((id) => id === value)
}
