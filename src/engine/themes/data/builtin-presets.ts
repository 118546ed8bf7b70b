import { PERSONALIZATION_SHELL_THEME_IDS, type PersonalizationShellThemeId } from '@engine/types/theme'
import { CURATED_SHELL_DESIGNS } from './curated-shell-designs'
import { DIALOGUE_LOOKS, dialogueBoxOf, SMILEY_FONT, type WrittenThemeId } from './dialogue-looks'
import { HANDWRITING_FONT } from './fonts'
import {
  campusNotesTheme,
  cinematicCenteredTheme,
  classicTheme,
  curatedShellDialogueBox,
  grasslandTheme,
  mascotTheme,
  SUBTITLE_FONT,
  sceneElectricTheme,
  sceneVividTheme,
  selectedShellDialogueBox,
  springBookTheme,
  type ThemeManifest,
  weaveTheme,
} from './manifests'
import { SELECTED_SHELL_THEME_DESIGNS } from './selected-shell-designs'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from './theme-recipes'

/**
 * What a project takes over to look like a theme throughout. Presets are shared: copy before changing. The document
 * that draws the dialogue box takes the whole theme code to make, so it has a module of its own,
 * `dialogue-documents.ts`.
 */
export interface PersonalizationPreset extends Omit<ThemeManifest, keyof VisualRecipe | 'componentAppearance'> {
  readonly visualRecipe: VisualRecipe
}

type VisualRecipe = Pick<ThemeManifest, 'shellRecipe' | 'assetBundle' | 'featured'>

export const BUILTIN_PRESETS: Readonly<Record<PersonalizationShellThemeId, PersonalizationPreset>> = {
  classic: jsonShellThemePreset(classicTheme),
  'scene-original': selectedShellPreset(
    'scene-original',
    '原配色 A',
    '青灰原配色，场景主导界面，左侧导航、大幅预览与底部缩略带',
  ),
  'axis-original': selectedShellPreset('axis-original', '原配色 C', '墨灰原配色，中轴对称界面，居中标题与有序卡片阵列'),
  'scene-vivid': jsonShellThemePreset(sceneVividTheme),
  'scene-electric': jsonShellThemePreset(sceneElectricTheme),
  travel: travelPreset(),
  weave: jsonShellThemePreset(weaveTheme),
  cinematic: writtenPreset('cinematic', {
    name: '电影感',
    description: '深灰界面与柔和白字，配合下沿渐隐对白和紧凑工具栏',
    fonts: [SUBTITLE_FONT],
  }),
  'cinematic-centered': jsonShellThemePreset(cinematicCenteredTheme),
  literary: writtenPreset('literary', {
    name: '书卷感',
    description: '暖白界面与清晰文字，留白分栏，不使用纸纹或装饰字体',
    fonts: [HANDWRITING_FONT],
  }),
  sharp: writtenPreset('sharp', {
    name: '锐利现代',
    description: '冷白界面与灰蓝强调色，紧凑控件与清晰的信息层级',
    fonts: [SMILEY_FONT],
  }),
  handwritten: writtenPreset('handwritten', {
    name: '手绘温柔',
    description: '柔和浅灰界面与低饱和绿色，排版轻盈，阅读优先',
    fonts: [HANDWRITING_FONT],
  }),
  'spring-book': jsonShellThemePreset(springBookTheme),
  'campus-notes': jsonShellThemePreset(campusNotesTheme),
  grassland: jsonShellThemePreset(grasslandTheme),
  mascot: jsonShellThemePreset(mascotTheme),
}

/** @public For an editor that offers the themes, in this order. */
export const BUILTIN_PRESET_LIST: readonly PersonalizationPreset[] = PERSONALIZATION_SHELL_THEME_IDS.map(
  (id) => BUILTIN_PRESETS[id],
)

function jsonShellThemePreset(manifest: ThemeManifest): PersonalizationPreset {
  const { shellRecipe, assetBundle, featured, componentAppearance, ...preset } = manifest
  return { ...preset, visualRecipe: { shellRecipe, ...(assetBundle && { assetBundle, featured }) } }
}

function selectedShellPreset(
  id: 'scene-original' | 'axis-original',
  name: string,
  description: string,
): PersonalizationPreset {
  return {
    id,
    name,
    description,
    version: 2,
    fonts: [],
    dialogueBox: selectedShellDialogueBox(SELECTED_SHELL_THEME_DESIGNS[id]),
    visualRecipe: { shellRecipe: PERSONALIZATION_SHELL_THEME_RECIPES[id] },
  }
}

function travelPreset(): PersonalizationPreset {
  const id = 'travel'
  const design = CURATED_SHELL_DESIGNS[id]
  return {
    id,
    name: design.name,
    description: design.description,
    version: 1,
    fonts: [],
    dialogueBox: curatedShellDialogueBox(design),
    visualRecipe: { shellRecipe: PERSONALIZATION_SHELL_THEME_RECIPES[id], assetBundle: id, featured: true },
  }
}

function writtenPreset(
  id: WrittenThemeId,
  texts: Pick<PersonalizationPreset, 'name' | 'description' | 'fonts'>,
): PersonalizationPreset {
  return {
    id,
    ...texts,
    version: 2,
    dialogueBox: dialogueBoxOf(DIALOGUE_LOOKS[id]),
    visualRecipe: { shellRecipe: PERSONALIZATION_SHELL_THEME_RECIPES[id] },
  }
}
