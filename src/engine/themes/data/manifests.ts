import type { DialogueBoxConfig } from '@engine/types/slot-styles'
import { CURATED_SHELL_DESIGNS, CURATED_SHELL_RECIPES, type CuratedShellDesign } from './curated-shell-designs'
import { GALGAME_DIALOGUE_FONT, HANDWRITING_FONT, HANDWRITING_FONT_STACK, type ThemeFont } from './fonts'
import {
  CLASSIC_SHELL_RECIPE,
  GALGAME_SYSTEM_RECIPES,
  SELECTED_SHELL_THEME_RECIPES,
  SPRING_BOOK_SHELL_RECIPE,
} from './recipes'
import { SELECTED_SHELL_THEME_DESIGNS, type ShellComponentAppearance } from './selected-shell-designs'
import type { ShellRecipe } from './shell-recipe'

/** A theme that has a complete set of screen documents. Manifests are shared: copy before changing. */
export interface ThemeManifest {
  readonly id: string
  readonly componentAppearance?: ShellComponentAppearance | CuratedShellDesign
  readonly name: string
  readonly description: string
  /** The revision of the theme's data. */
  readonly version: number
  readonly fonts: readonly ThemeFont[]
  readonly dialogueBox: DialogueBoxConfig
  readonly shellRecipe: ShellRecipe
  /** The collection of pictures that a project needs for the theme's documents. */
  readonly assetBundle?: string
  /** True for the themes that bring pictures. */
  readonly featured?: boolean
}

const CHARACTER_INTERVAL_MS = 30

export const classicTheme: ThemeManifest = {
  id: 'classic',
  name: '经典',
  description: '旧版默认游戏壳，保留经典布局、深灰界面与暖金点缀',
  version: 1,
  fonts: [],
  dialogueBox: {
    text_speed: CHARACTER_INTERVAL_MS,
    styles: {
      backdrop_opacity: 0,
      dialogue: {
        text_styles: {
          fontFamily: GALGAME_DIALOGUE_FONT,
          fontSize: 30,
          fontWeight: 500,
          color: '#f3ede2',
          lineHeight: 1.75,
        },
        background: { css: 'background:rgba(0,0,0,.5);' },
      },
    },
  },
  shellRecipe: CLASSIC_SHELL_RECIPE,
}

export const springBookTheme: ThemeManifest = {
  id: 'spring-book',
  name: '春日书简',
  description: '米白纸感、雾蓝层次与花瓣珊瑚素材覆盖整套界面，适合清新温柔的叙事',
  version: 2,
  fonts: [HANDWRITING_FONT],
  dialogueBox: {
    text_speed: CHARACTER_INTERVAL_MS,
    styles: {
      dialogue: {
        text_styles: {
          fontFamily: HANDWRITING_FONT_STACK,
          fontSize: 29,
          fontWeight: 400,
          color: '#f4efe7',
          textShadow: '0 1px 2px rgba(4,18,20,0.58), 0 2px 5px rgba(4,18,20,0.32)',
          letterSpacing: '0.055em',
          lineHeight: 1.8,
        },
        background: {
          css: [
            'background: linear-gradient(180deg, rgba(18,35,40,0.86) 0%, rgba(27,45,49,0.9) 100%);',
            'border-top: 1px solid rgba(137,210,199,0.42);',
            'border-radius: 18px 18px 0 0;',
            'box-shadow: 0 -4px 18px rgba(4,18,20,0.2), inset 0 1px 0 rgba(218,244,237,0.12);',
          ].join(' '),
          box_size: '(94%, 232)',
          box_position: '(center, bottom-244)',
        },
      },
      name_card: {
        text_styles: {
          fontFamily: HANDWRITING_FONT_STACK,
          fontSize: 32,
          fontWeight: 500,
          color: '#a6e1d8',
          textShadow: '0 1px 3px rgba(4,18,20,0.5)',
          letterSpacing: '0.08em',
        },
      },
    },
  },
  shellRecipe: SPRING_BOOK_SHELL_RECIPE,
  assetBundle: 'spring-book',
  featured: true,
}

const SUBTITLE_FONT: ThemeFont = {
  id: 'source-han-sans-medium',
  family: 'Source Han Sans',
  weight: 500,
  file: 'assets/fonts/SourceHanSans-Medium.woff2',
  origin: 'studio-bundled',
}
const SUBTITLE_FONT_STACK = `'${SUBTITLE_FONT.family}', 'PingFang SC', sans-serif`
const SUBTITLE_BOX = { box_size: '(100%, 220)', box_position: '(center, bottom-220)' }

export const cinematicCenteredTheme: ThemeManifest = {
  id: 'cinematic-centered',
  name: '电影居中',
  description: '中性深灰界面，配合全透明居中字幕和紧凑工具栏',
  version: 2,
  fonts: [SUBTITLE_FONT],
  dialogueBox: {
    text_speed: CHARACTER_INTERVAL_MS,
    styles: {
      dialogue: {
        ...SUBTITLE_BOX,
        show_wait_for_icon: false,
        text_styles: {
          fontFamily: SUBTITLE_FONT_STACK,
          fontSize: 34,
          fontWeight: 500,
          color: '#f3ede2',
          textShadow: '0 0 1.5px rgba(0,0,0,0.95), 0 0 4px rgba(0,0,0,0.7), 1px 2px 6px rgba(0,0,0,0.6)',
          letterSpacing: '0.08em',
          lineHeight: 1.8,
          textAlign: 'center',
          marginLeft: 0,
          marginRight: 0,
          marginTop: 40,
        },
        background: { css: 'background: transparent;', ...SUBTITLE_BOX },
      },
      name_card: {
        box_size: '(100%, 40)',
        box_position: '(center, bottom-260)',
        text_styles: {
          fontFamily: SUBTITLE_FONT_STACK,
          fontSize: 26,
          fontWeight: 600,
          color: '#ffd88a',
          textShadow: '0 0 1.5px rgba(0,0,0,0.95), 0 0 3px rgba(0,0,0,0.7)',
          letterSpacing: '0.15em',
          textAlign: 'center',
        },
      },
    },
  },
  shellRecipe: GALGAME_SYSTEM_RECIPES['cinematic-centered'],
}

/** Outlined glyphs straight over the scene, with only a faint shade behind them. */
export function selectedShellDialogueBox({ glyphFill, glyphEdge }: ShellComponentAppearance): DialogueBoxConfig {
  const glyphs = {
    fontFamily: GALGAME_DIALOGUE_FONT,
    fontWeight: 500,
    color: glyphFill,
    WebkitTextStroke: `2px ${glyphEdge}`,
    paintOrder: 'stroke fill',
    textShadow: 'none',
  }
  const css =
    'background: linear-gradient(180deg, transparent, rgba(25,38,43,.04) 32%, rgba(25,38,43,.16)); border: none; box-shadow: none;'
  return {
    text_speed: CHARACTER_INTERVAL_MS,
    styles: {
      backdrop_opacity: 0,
      dialogue: { text_styles: { ...glyphs, fontSize: 36, lineHeight: 1.9 }, background: { css } },
      name_card: { text_styles: { ...glyphs, fontSize: 28 } },
    },
  }
}

export const sceneVividTheme: ThemeManifest = {
  id: 'scene-vivid',
  componentAppearance: SELECTED_SHELL_THEME_DESIGNS['scene-vivid'],
  name: 'V3 彩色 A',
  description: '保留 V3 晴蓝与薄荷配色，场景主导界面与轻盈的底部缩略带',
  version: 2,
  fonts: [],
  dialogueBox: selectedShellDialogueBox(SELECTED_SHELL_THEME_DESIGNS['scene-vivid']),
  shellRecipe: SELECTED_SHELL_THEME_RECIPES['scene-vivid'],
}

export const sceneElectricTheme: ThemeManifest = {
  id: 'scene-electric',
  componentAppearance: SELECTED_SHELL_THEME_DESIGNS['scene-electric'],
  name: 'V4 彩色 A',
  description: '保留 V4 电蓝与白色配色，场景主导界面与利落的侧边索引',
  version: 2,
  fonts: [],
  dialogueBox: selectedShellDialogueBox(SELECTED_SHELL_THEME_DESIGNS['scene-electric']),
  shellRecipe: SELECTED_SHELL_THEME_RECIPES['scene-electric'],
}

/** Ink without a background: the paper comes from the dialogue document's frame. */
export function curatedShellDialogueBox({ ink }: CuratedShellDesign): DialogueBoxConfig {
  const glyphs = { fontFamily: GALGAME_DIALOGUE_FONT, color: ink, textShadow: 'none' }
  return {
    text_speed: CHARACTER_INTERVAL_MS,
    styles: {
      backdrop_opacity: 0,
      dialogue: {
        text_styles: { ...glyphs, fontWeight: 600, fontSize: 36, lineHeight: 1.8 },
        background: { css: 'background:transparent;border:none;box-shadow:none;' },
      },
      name_card: { text_styles: { ...glyphs, fontSize: 28 } },
    },
  }
}

export const weaveTheme: ThemeManifest = {
  id: 'weave',
  componentAppearance: CURATED_SHELL_DESIGNS.weave,
  name: CURATED_SHELL_DESIGNS.weave.name,
  description: CURATED_SHELL_DESIGNS.weave.description,
  version: 1,
  fonts: [],
  dialogueBox: curatedShellDialogueBox(CURATED_SHELL_DESIGNS.weave),
  shellRecipe: CURATED_SHELL_RECIPES.weave,
  assetBundle: 'weave',
  featured: true,
}
