import { pairV2ToString } from '@engine/base/coordinates'
import { deepFreeze } from '@engine/base/records'
import type {
  ChoiceV2Config,
  DialogueBoxV2Config,
  DialogueWaitCursorV1,
  InputBoxV2Config,
  SlotAnimationSettings,
  SlotButtonStates,
  SlotStateStyle,
  SlotTextStyleV2,
  SpeakerPortraitAppearance,
  SpeakerPortraitLayout,
  V2Pair,
} from '@engine/types/slot-styles'
import { DEFAULT_VISUAL_UI_DIALOGUE_BEHAVIOR as BEHAVIOR } from '../visual-ui/document/dialogue-behavior'

// What a game looks like that brings no style of its own: the ink and sea green of the built-in cards.

const INK = '#1b2430'
const ACCENT = '#7fd4c8'
const ink = (alpha: number) => `rgba(27, 36, 48, ${alpha})`
const night = (alpha: number) => `rgba(6, 10, 18, ${alpha})`
const accent = (alpha: number) => `rgba(127, 212, 200, ${alpha})`

const BOX_HEIGHT = 252
const NAME_HEIGHT = 64
const TEXT_INSET = 200

const ANIMATION: SlotAnimationSettings = { enter_duration_ms: 200, exit_duration_ms: 200 }

/** Keeps light text readable over a bright scene. */
const OVER_SCENE = { shadows: [{ offset_x: 0, offset_y: 1, blur: 4, color: night(0.8) }] }

function text(font_size: number, color: string, more?: Partial<SlotTextStyleV2>): SlotTextStyleV2 {
  return {
    font_family_asset_id: '',
    font_size,
    font_weight: 400,
    font_style: 'normal',
    color,
    line_height: 1.5,
    letter_spacing: 0,
    shadows: [],
    ...more,
  }
}

function buttonStates(look: SlotStateStyle): SlotButtonStates {
  return {
    default: look,
    highlight: { ...look, extra_css: 'filter: brightness(1.3);' },
    active: { ...look, extra_css: 'filter: brightness(0.85);' },
    disabled: { ...look, extra_css: 'opacity: 0.45;' },
  }
}

const BOX_CSS = [
  `background: linear-gradient(90deg, ${accent(0.15)}, ${ACCENT} ${TEXT_INSET}px, ${accent(0.15)}) top / 100% 2px no-repeat,`,
  `linear-gradient(${ink(0.86)}, ${night(0.94)});`,
  `box-shadow: 0 -16px 48px ${night(0.28)};`,
].join(' ')

/** A tab on the box's edge. It starts left of the name, so that the name stands in line with the text below. */
const NAME_CARD_CSS = [
  'margin-left: -32px;',
  'border-radius: 16px 0 0 0;',
  `background: linear-gradient(90deg, ${ink(0.94)}, ${ink(0.86)} 45%, ${ink(0)});`,
].join(' ')

export function isDefaultSurfaceCss(css: string | undefined): boolean {
  return css === BOX_CSS || css === NAME_CARD_CSS
}

const CHOICE_CSS = [
  `border: 2px solid ${accent(0.55)};`,
  'border-radius: 16px;',
  `background: linear-gradient(${ink(0.92)}, ${night(0.9)}) padding-box;`,
  `box-shadow: 0 10px 28px ${night(0.36)};`,
].join(' ')

const WAIT_CURSOR_OFFSET: V2Pair = ['-140px', '-44px']

const WAIT_CURSOR_LOOK = {
  shape: 'diamond',
  size: 20,
  animation: 'pulse',
  duration_ms: 1000,
  primary_color: '#ffffff',
  accent_color: ACCENT,
} as const

export const DEFAULT_CUSTOM_DIALOGUE_WAIT_CURSOR = deepFreeze({
  icon: { uri: '' },
  position: 'bottom-right',
  offset: pairV2ToString(WAIT_CURSOR_OFFSET),
  ...WAIT_CURSOR_LOOK,
} satisfies Required<DialogueWaitCursorV1>)

export const DEFAULT_SPEAKER_PORTRAIT_LAYOUT = deepFreeze<SpeakerPortraitLayout>({
  visible: false,
  placement: 'left',
  size: 180,
  edge_offset: 48,
  bottom_offset: 36,
  text_gap: 32,
})

export const DEFAULT_SPEAKER_PORTRAIT_APPEARANCE = deepFreeze<SpeakerPortraitAppearance>({
  object_fit: 'cover',
  background_color: ink(0.9),
  border_width: 2,
  border_color: accent(0.55),
  border_radius: 16,
})

export const DEFAULT_DIALOGUE_BOX_V2_CONFIG = deepFreeze<DialogueBoxV2Config>({
  layout: {
    box: { size: ['100%', `${BOX_HEIGHT}`], position: ['0', `100%-${BOX_HEIGHT}`], anchor: 'top-left' },
    text_padding: { top: 20, right: TEXT_INSET, bottom: 0, left: TEXT_INSET },
    name_card: {
      size: ['560', `${NAME_HEIGHT}`],
      position: [`${TEXT_INSET}`, `100%-${BOX_HEIGHT + NAME_HEIGHT}`],
      anchor: 'top-left',
      offset: ['0px', '0px'],
    },
    wait_cursor: {
      visible: true,
      placement: 'anchored',
      position: DEFAULT_CUSTOM_DIALOGUE_WAIT_CURSOR.position,
      offset: WAIT_CURSOR_OFFSET,
    },
    speaker_portrait: DEFAULT_SPEAKER_PORTRAIT_LAYOUT,
  },
  appearance: {
    box: { background: { css: BOX_CSS }, backdrop_opacity: 0 },
    text: text(28, 'rgb(231, 231, 231)', { ...OVER_SCENE, line_height: 1.75 }),
    name_card: { background: { css: NAME_CARD_CSS }, text: text(34, 'rgb(255, 247, 7)', OVER_SCENE) },
    wait_cursor: { source: 'legacy', icon_asset_id: '', ...WAIT_CURSOR_LOOK },
    speaker_portrait: DEFAULT_SPEAKER_PORTRAIT_APPEARANCE,
  },
  behavior: {
    animation: ANIMATION,
    text: {
      char_interval: BEHAVIOR.text_speed,
      char_fade_in: BEHAVIOR.char_fade_in_duration,
      reveal_effect: BEHAVIOR.text_reveal_effect,
      reveal_parameters: { ...BEHAVIOR.text_reveal_parameters },
    },
    wait_cursor: { delay_after_text: BEHAVIOR.wait_for_icon_delay },
  },
})

export const DEFAULT_CHOICE_V2_CONFIG = deepFreeze<ChoiceV2Config>({
  layout: {
    // Centred in the room above the dialogue box.
    container: { size: ['100%', `100%-${BOX_HEIGHT}`], position: ['0', '0'], anchor: 'top-left' },
    arrangement: { centering: true },
    item: { size: ['900', '80'], spacing: 22 },
    text_padding: { top: 0, right: 36, bottom: 0, left: 36 },
  },
  appearance: { states: buttonStates({ text: text(30, '#f2f5f7', OVER_SCENE), background: { css: CHOICE_CSS } }) },
  behavior: { animation: ANIMATION },
})

const FIELD: SlotStateStyle = { text: text(26, INK), background: { css: 'background: #f7f8fa;' } }

export const DEFAULT_INPUT_BOX_V2_CONFIG = deepFreeze<InputBoxV2Config>({
  layout: { container: { size: ['500', '340'], position: ['center', 'center'], anchor: 'top-left' } },
  appearance: {
    title: { text: text(28, '#ffffff', { font_weight: 700 }), background: {} },
    description: { text: text(22, INK, { line_height: 1.6 }), background: {} },
    input: {
      states: { default: FIELD, focused: FIELD, disabled: { ...FIELD, extra_css: 'filter: brightness(0.7);' } },
      placeholder: { ...FIELD.text, color: '#98a1ad' },
      caret_color: INK,
    },
    button: {
      states: buttonStates({
        text: text(24, '#ffffff', { font_weight: 700 }),
        background: { css: `background: ${INK};` },
      }),
    },
  },
  behavior: { animation: ANIMATION },
})
