/*
 * Puts together the manifests of the themes, each with its fonts, dialogue box settings and shell
 * recipe. Most dialogue boxes are written out in place, while `selectedShellDialogueBox` and
 * `curatedShellDialogueBox` derive theirs from the colours of a shell design. Everything is built
 * once while the module loads, so constants that a manifest reads have to be declared above it.
 * The speed and the subtitle font stack are shared with the looks in `dialogue-looks.ts`.
 */
import type { DialogueBoxConfig } from '@engine/types/slot-styles'
import {
  CAMPUS_NOTES_FONT,
  CAMPUS_NOTES_SHELL_RECIPE,
  GRASSLAND_FONT,
  GRASSLAND_HEADING_FONT,
  GRASSLAND_SHELL_RECIPE,
  MASCOT_SHELL_RECIPE,
} from './authored-theme-recipes'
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
  /**
   * The ids `spring-book` and `cinematic-centered` also stand as plain strings in
   * `galgame-dialogue.ts`, so renaming one here means renaming it there.
   */
  readonly id: string
  /**
   * Set for the themes whose dialogue box is computed from a design. It is the same design object
   * that the box was made from.
   */
  readonly componentAppearance?: ShellComponentAppearance | CuratedShellDesign
  readonly name: string
  readonly description: string
  /** The revision of the theme's data. */
  readonly version: number
  /**
   * Font files only. A family that a text style merely names as a fallback is not listed, and an
   * empty list means that the theme brings none.
   */
  readonly fonts: readonly ThemeFont[]
  /**
   * Sizes without a unit are numbers, while letter spacing is a string in `em` and so grows with
   * the font size.
   */
  readonly dialogueBox: DialogueBoxConfig
  readonly shellRecipe: ShellRecipe
  /** The collection of pictures that a project needs for the theme's documents. */
  readonly assetBundle?: string
  /** True for the themes that bring pictures. */
  readonly featured?: boolean
}

/**
 * The `text_speed` of every dialogue box built here and by `dialogueBoxOf`, so a change reaches
 * them all. It must stay above the manifests, which read it while the module loads.
 */
export const CHARACTER_INTERVAL_MS = 30

/**
 * Sets no box size or position and no name card, so those are left to whatever reads the settings.
 * The background is plain black at half opacity.
 */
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

/**
 * The one theme here that `applyGalgameDialogueTheme` passes over, so its dialogue document is not
 * restyled there. Each CSS part carries its own semicolon, since they are joined by spaces alone.
 * At 29 px, a spacing of 0.055em is about 1.6 px.
 */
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

/**
 * Besides `cinematicCenteredTheme`, the `cinematic` look in `dialogue-looks.ts` uses this family
 * through the stack below.
 */
export const SUBTITLE_FONT: ThemeFont = {
  id: 'source-han-sans-medium',
  family: 'Source Han Sans',
  weight: 500,
  file: 'assets/fonts/SourceHanSans-Medium.woff2',
  origin: 'studio-bundled',
}
/**
 * Takes the family from the font above, so the text styles and the font entry cannot drift apart.
 */
export const SUBTITLE_FONT_STACK = `'${SUBTITLE_FONT.family}', 'PingFang SC', sans-serif`
/**
 * Spread into the dialogue and into its background alike, so that both keep the same size and
 * position. The centred cinematic theme and `grasslandTheme` use it.
 */
const SUBTITLE_BOX = { box_size: '(100%, 220)', box_position: '(center, bottom-220)' }

/**
 * The background is transparent, so the layered dark shadows alone set the text off from the
 * scene. Left and right margins are 0, because unequal ones would push the centred lines off the
 * middle.
 */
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

/** Outlined glyphs straight over the scene, with a faint shade behind them at most. */
export function selectedShellDialogueBox(design: ShellComponentAppearance): DialogueBoxConfig {
  const { composition, glyphFill, glyphEdge } = design
  // Shared by the text and the name. A stroke of 2 px lies half inside the glyph. Painting it
  // first lets the fill cover that half, which leaves an edge of 1 px outside and keeps thin
  // strokes from being eaten away.
  const glyphs = {
    fontFamily: GALGAME_DIALOGUE_FONT,
    fontWeight: 500,
    color: glyphFill,
    WebkitTextStroke: `2px ${glyphEdge}`,
    paintOrder: 'stroke fill',
    textShadow: 'none',
  }
  // The `axis` composition has no shade at all. The others fade from clear at the top through 0.04
  // at 32 percent to 0.16 at the bottom.
  const shade =
    composition === 'axis'
      ? 'transparent'
      : 'linear-gradient(180deg, transparent, rgba(25,38,43,.04) 32%, rgba(25,38,43,.16))'
  const css = `background: ${shade}; border: none; box-shadow: none;`
  return {
    text_speed: CHARACTER_INTERVAL_MS,
    styles: {
      backdrop_opacity: 0,
      dialogue: { text_styles: { ...glyphs, fontSize: 36, lineHeight: 1.9 }, background: { css } },
      name_card: { text_styles: { ...glyphs, fontSize: 28 } },
    },
  }
}

/**
 * The design is passed twice, as the appearance and as the source of the dialogue box, and both
 * must name the same entry, or the glyph colours would not match the rest.
 */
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

/**
 * Built the same way as `sceneVividTheme`: a new theme of this kind needs an entry in both the
 * designs and the recipes under its id.
 */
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
  // The shadow is switched off explicitly, and no stroke is set, so the ink colour alone has to
  // stand out from the paper.
  const glyphs = { fontFamily: GALGAME_DIALOGUE_FONT, color: ink, textShadow: 'none' }
  // The weight of 600 is for the spoken text. The name card sets only its size besides the shared
  // glyph styles.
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

/**
 * Name and description come from the design, so they are edited there and not here.
 */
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

/**
 * Not exported, so it is reached through the `fonts` of `campusNotesTheme`.
 */
const BADGE_FONT: ThemeFont = {
  id: 'alimama-shuhei-bold',
  family: 'Alimama ShuHeiTi',
  weight: 700,
  file: 'assets/fonts/alimama-shuhei-bold.ttf',
  origin: 'studio-bundled',
}
/**
 * Text and name have the same size and weight and differ in colour and spacing. At 35 px, 0.14em
 * gives the text 4.9 px between letters, and 0.2em gives the name 7 px.
 */
const NOTEBOOK_GLYPHS = { fontFamily: CAMPUS_NOTES_FONT, fontSize: 35, fontWeight: 700, textShadow: 'none' }

/**
 * Dark ink on a cream gradient that is almost opaque, so the scene hardly shows through. The name
 * is pale instead and gets no background from these settings, so it needs a dark plate behind it.
 */
export const campusNotesTheme: ThemeManifest = {
  id: 'campus-notes',
  name: '放课后纪事',
  description: '奶油活页纸、制服藏青与校徽金贯穿标题、对话和系统页，适合温暖的校园日常叙事',
  version: 2,
  fonts: [BADGE_FONT],
  dialogueBox: {
    text_speed: CHARACTER_INTERVAL_MS,
    styles: {
      backdrop_opacity: 0,
      dialogue: {
        text_styles: { ...NOTEBOOK_GLYPHS, color: '#26313d', letterSpacing: '0.14em', lineHeight: 1.7 },
        background: {
          css: [
            'background: linear-gradient(108deg, rgba(255,251,242,.98), rgba(245,236,220,.97));',
            'border: 1px solid rgba(201,164,91,.42);',
            'border-radius: 20px;',
            'box-shadow: 0 18px 45px rgba(17,31,50,.3);',
          ].join(' '),
        },
      },
      name_card: { text_styles: { ...NOTEBOOK_GLYPHS, color: '#f7edda', letterSpacing: '0.2em' } },
    },
  },
  shellRecipe: CAMPUS_NOTES_SHELL_RECIPE,
  assetBundle: 'campus-notes',
  featured: true,
}

/**
 * Centred like the cinematic subtitles and in the same box, but with the wait icon on and a shade
 * behind the text. The shade starts fully clear at the top and reaches 0.88 at the bottom, so the
 * box has no visible upper edge. The name is larger than the text, 40 px against 30, and its
 * spacing of 0.24em comes to 9.6 px.
 */
export const grasslandTheme: ThemeManifest = {
  id: 'grassland',
  name: '握草·原',
  description: '晴空、云海与浮空岛，配合象牙白面板和金色细线，适合明亮的奇幻冒险故事',
  version: 2,
  fonts: [],
  dialogueBox: {
    text_speed: CHARACTER_INTERVAL_MS,
    styles: {
      dialogue: {
        ...SUBTITLE_BOX,
        show_wait_for_icon: true,
        text_styles: {
          fontFamily: GRASSLAND_FONT,
          fontSize: 30,
          fontWeight: 500,
          color: '#fffaf0',
          textShadow: '0 1px 2px rgba(10,14,24,.7), 0 2px 8px rgba(0,0,0,.5)',
          letterSpacing: '0.05em',
          lineHeight: 1.8,
          textAlign: 'center',
          marginLeft: 0,
          marginRight: 0,
          marginTop: 40,
        },
        background: {
          css: 'background: linear-gradient(180deg, rgba(18,24,38,0) 0%, rgba(18,24,38,.5) 32%, rgba(18,24,38,.8) 70%, rgba(18,24,38,.88) 100%);',
          ...SUBTITLE_BOX,
        },
      },
      name_card: {
        box_size: '(100%, 48)',
        box_position: '(center, bottom-272)',
        text_styles: {
          fontFamily: GRASSLAND_HEADING_FONT,
          fontSize: 40,
          fontWeight: 400,
          color: '#f6dfa8',
          textShadow: '0 2px 10px rgba(0,0,0,.45)',
          letterSpacing: '0.24em',
          textAlign: 'center',
        },
      },
    },
  },
  shellRecipe: GRASSLAND_SHELL_RECIPE,
}

/**
 * Background, border and rounded corners are declarations in a single CSS string, so each needs
 * its semicolon. The name card is not styled here, and neither the size nor the position of the
 * box is set.
 */
export const mascotTheme: ThemeManifest = {
  id: 'mascot',
  name: '看板娘',
  description: '沿用首页看板娘风格，深色半透明对话框、玫红姓名牌与白色编号选项贯穿整套游戏界面',
  version: 2,
  fonts: [],
  dialogueBox: {
    text_speed: CHARACTER_INTERVAL_MS,
    styles: {
      backdrop_opacity: 0,
      dialogue: {
        background: {
          css: 'background: linear-gradient(180deg, rgba(26,20,32,0.72), rgba(14,11,18,0.88)); border: 1px solid rgba(255,255,255,0.14); border-radius: 25px;',
        },
        text_styles: {
          fontFamily: GALGAME_DIALOGUE_FONT,
          fontSize: 31,
          fontWeight: 500,
          color: '#f7f4f9',
          lineHeight: 1.8,
        },
      },
    },
  },
  shellRecipe: MASCOT_SHELL_RECIPE,
}
