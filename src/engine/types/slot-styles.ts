/*
 * Describes the look of the dialogue box, the choice list and the input box as data, with two
 * constant lists as its sole run-time values. In the V1 form every field may be absent and a size
 * or position is one string; the V2 form requires most fields and splits coordinates into pairs.
 * The three V2 configs share the sections layout, appearance and behavior. They are assembled from
 * common parts: a box for placement, a text style and a background for a state, and durations for
 * entering and leaving.
 */
import type { DialogueRevealEffect, DialogueRevealParameters } from './text-reveal'
import type { DialogueAnchor } from './visual-ui'

// Each built-in style has two forms. Slots, presets and character styles hold V1; views read V2.

/** Two coordinate components, such as ["100%", "center"]. */
export type V2Pair = [string, string]

/**
 * These are CSS keywords. CSS also knows "space" and "round", which this union rejects, in
 * backgrounds and in image text fills alike.
 */
export type BackgroundRepeat = 'no-repeat' | 'repeat' | 'repeat-x' | 'repeat-y'

/**
 * Carries its own box size and position, which the V2 background lacks: there, placement belongs
 * to a separate box in the layout section.
 */
export interface SlotBackgroundV1 {
  css?: string
  image?: { uri?: string; size?: string; position?: string; repeat?: BackgroundRepeat }
  box_size?: string
  box_position?: string
}

export interface SlotBackgroundV2 {
  css?: string
  /**
   * The image may be missing as a whole, but once present it needs all four fields, so a reader
   * that has checked for it need not check them one by one.
   */
  image?: { asset_id: string; size: V2Pair; position: V2Pair; repeat: BackgroundRepeat }
}

/** CSS properties by camel-case name. In the dialogue text the four margins hold its padding. */
export type SlotTextStylesV1 = Record<string, string | number | undefined>

export interface SlotTextShadowV2 {
  offset_x: number
  offset_y: number
  blur: number
  color: string
}

export interface SlotTextFillStop {
  color: string
  /** Percent. */
  position: number
}

/**
 * Checking `type` narrows the union to the fields of that member. "solid" brings no colour, so the
 * colour has to come from the text style that holds the fill. Neither a minimum number of stops
 * nor their order is enforced by the type.
 */
export type SlotTextFillV2 =
  | { type: 'solid' }
  | { type: 'linear-gradient'; angle: number; stops: SlotTextFillStop[] }
  | { type: 'radial-gradient'; position: { x: number; y: number }; stops: SlotTextFillStop[] }
  | {
      type: 'image'
      asset_id: string
      scale: number
      opacity?: number
      scope?: 'text' | 'glyph'
      position: { x: number; y: number }
      repeat: BackgroundRepeat
    }

export interface SlotTextStrokeV2 {
  width: number
  color: string
  mode?: 'outer'
  /**
   * Independent of `mode` as far as the compiler knows: a stroke with mode "outer" may lack this
   * object, so check both before reading it.
   */
  outer?: { width: number; color: string }
}

export interface SlotTextStyleV2 {
  /** "" for the inherited font. */
  font_family_asset_id: string
  font_size: number
  font_weight: number
  font_style: 'normal' | 'italic' | 'oblique'
  color: string
  line_height: number
  letter_spacing: number
  /**
   * Required, so a text without shadows has an empty list here, not undefined.
   */
  shadows: SlotTextShadowV2[]
  text_align?: 'left' | 'center' | 'right'
  extra_css?: string
  text_fill?: SlotTextFillV2
  stroke?: SlotTextStrokeV2
}

export interface SlotPadding {
  top: number
  right: number
  bottom: number
  left: number
}

export interface SlotBox {
  size: V2Pair
  position: V2Pair
  anchor: DialogueAnchor
}

export interface SlotAnimationSettings {
  enter_duration_ms: number
  exit_duration_ms: number
}

/** How a choice, a field or a button looks in one of its states. */
export interface SlotStateStyle {
  text: SlotTextStyleV2
  background: SlotBackgroundV2
  extra_css?: string
}

/**
 * The record demands all four states. Adding a name to the union makes every object literal that
 * lacks it fail to compile.
 */
export type SlotButtonStates = Record<'default' | 'highlight' | 'active' | 'disabled', SlotStateStyle>

/**
 * `as const` keeps the literals, so the type below is derived from this list: "pulse" | "rotate"
 * and so on up to "none". Without it the type would widen to string. A new entry here extends both
 * the run-time list and the type.
 */
export const WAIT_CURSOR_ANIMATIONS = ['pulse', 'rotate', 'blink', 'bounce', 'sway', 'none'] as const
export type WaitCursorAnimation = (typeof WAIT_CURSOR_ANIMATIONS)[number]
export const WAIT_CURSOR_SHAPES = ['diamond', 'dot', 'chevron'] as const
export type WaitCursorShape = (typeof WAIT_CURSOR_SHAPES)[number]
export type WaitCursorSource = 'legacy' | 'builtin' | 'image'
type WaitCursorPlacement = 'anchored' | 'text-end'

/**
 * Mixes placement and look in one object. In V2, position and offset belong to the layout and the
 * rest to the appearance, with the offset as a pair instead of one string.
 */
export interface DialogueWaitCursorV1 {
  icon?: { uri?: string }
  position?: DialogueAnchor
  offset?: string
  shape?: WaitCursorShape
  size?: number
  animation?: WaitCursorAnimation
  duration_ms?: number
  primary_color?: string
  accent_color?: string
}

export interface WaitCursorLayout {
  visible: boolean
  placement: WaitCursorPlacement
  position: DialogueAnchor
  offset: V2Pair
  /**
   * May be missing even when the placement is "text-end", so a reader has to allow for undefined.
   */
  text_end_offset?: V2Pair
}

export interface WaitCursorAppearance {
  /**
   * Not a discriminant: the icon id and the shape are both required whatever the source is, so
   * changing the source need not drop either.
   */
  source: WaitCursorSource
  icon_asset_id: string
  shape: WaitCursorShape
  size: number
  text_end_size?: number
  animation: WaitCursorAnimation
  duration_ms: number
  primary_color: string
  accent_color: string
}

/**
 * Every field is optional, so an override such as { size: 20 } leaves the others undefined instead
 * of resetting them. `text_end_size` is left out, and reading it here does not compile.
 */
export interface AutoWaitCursorAppearance extends Partial<Omit<WaitCursorAppearance, 'text_end_size'>> {
  visible?: boolean
  text?: string
  font_weight?: number
  letter_spacing?: number
  glow_blur?: number
  text_fill?: SlotTextFillV2
  stroke?: SlotTextStrokeV2
  shadows?: SlotTextShadowV2[]
}

export interface SpeakerPortraitLayout {
  visible: boolean
  placement: 'left' | 'right'
  size: number
  edge_offset: number
  bottom_offset: number
  text_gap: number
}

export interface SpeakerPortraitAppearance {
  object_fit: 'cover' | 'contain'
  background_color: string
  border_width: number
  border_color: string
  border_radius: number
}

export interface DialogueBoxConfig {
  text_speed?: number
  char_fade_in_duration?: number
  text_reveal_effect?: DialogueRevealEffect
  text_reveal_parameters?: Partial<DialogueRevealParameters>
  wait_for_icon_delay?: number
  key_binding?: Record<string, unknown>
  styles?: {
    /** Stored projects spell it this way. */
    backgroud_type?: 'image' | 'css'
    backdrop_opacity?: number
    dialogue?: {
      box_size?: string
      box_position?: string
      text_styles?: SlotTextStylesV1
      background?: SlotBackgroundV1
      show_wait_for_icon?: boolean
      wait_cursor_placement?: WaitCursorPlacement
      wait_cursor?: DialogueWaitCursorV1
      /**
       * One flat object for what V2 keeps as two. This works because the two interfaces share no
       * field name; a name added to both with different types would make that field unusable here.
       */
      speaker_portrait?: Partial<SpeakerPortraitLayout & SpeakerPortraitAppearance>
    }
    name_card?: {
      box_size?: string
      box_position?: string
      text_styles?: SlotTextStylesV1
      card_background?: SlotBackgroundV1
    }
  }
}

/**
 * Keys the transforms, rectangles and stacking order of the V2 dialogue box. Those maps are
 * partial, so a new layer compiles without an entry in them, and readers must handle a layer that
 * has none.
 */
export type DialogueLayer = 'backdrop' | 'frame' | 'text' | 'name' | 'wait_cursor'

export interface DialogueLayerTransform {
  /** Degrees. */
  rotation: number
  flip_x: boolean
  flip_y: boolean
}

export interface DialogueLayerRect {
  position: V2Pair
  size: V2Pair
}

/** A style document's own sheet for a layer, in design pixels, and the declarations that win over it. */
export interface DialogueLayerSheet {
  text: string
  length_scale: number
  overridden_by: string
}

export interface DialogueBoxV2Config {
  layout: {
    box: SlotBox
    text_padding: SlotPadding
    /**
     * Has a position of its own and, apart from it, an offset pair.
     */
    name_card: SlotBox & { offset: V2Pair }
    wait_cursor: WaitCursorLayout
    speaker_portrait?: SpeakerPortraitLayout
    layer_transforms?: Partial<Record<DialogueLayer, DialogueLayerTransform>>
    layer_rects?: Partial<Record<DialogueLayer, DialogueLayerRect>>
  }
  appearance: {
    box: {
      background: SlotBackgroundV2
      /** 0 to 1: how much the stage behind the box is dimmed. */
      backdrop_opacity: number
      extra_css?: string
      custom_css?: DialogueLayerSheet
      layer_order?: Partial<Record<DialogueLayer, number>>
    }
    text: SlotTextStyleV2
    name_card: SlotStateStyle & { hide_background_when_empty?: boolean; custom_css?: DialogueLayerSheet }
    wait_cursor: WaitCursorAppearance
    auto_wait_cursor?: AutoWaitCursorAppearance
    speaker_portrait?: SpeakerPortraitAppearance
  }
  behavior: {
    animation: SlotAnimationSettings
    text: {
      char_interval: number
      char_fade_in: number
      reveal_effect: DialogueRevealEffect
      reveal_parameters: DialogueRevealParameters
    }
    wait_cursor: { delay_after_text: number }
  }
}

/** The three "chioce" keys are spelled as stored projects spell them. */
export interface ChoiceConfig {
  container_size?: string
  container_position?: string
  choice_centering?: boolean
  chioce_size?: string
  choice_spacing?: number | string
  chioce_text_size?: number
  choice_text_color?: string
  chioce_text_shadow?: string
  choice_background?: SlotBackgroundV1
  invalid_choice_background?: SlotBackgroundV1
}

export interface ChoiceV2Config {
  layout: {
    container: SlotBox
    arrangement: { centering: boolean }
    /**
     * The spacing may be a number such as 12 or a string such as "12px", so test its type before
     * calculating with it.
     */
    item: { size: V2Pair; spacing: number | string }
    text_padding: SlotPadding
  }
  appearance: { states: SlotButtonStates }
  behavior: { animation: SlotAnimationSettings }
}

type InputBoxText = 'title' | 'description' | 'input' | 'button'

/**
 * The template keys expand to twelve optional fields: four sizes, such as `title_text_size`, and
 * eight strings, such as `button_text_color` and `button_text_shadow`. Adding a name to the union
 * above adds three more.
 */
export interface InputBoxConfig
  extends Partial<Record<`${InputBoxText}_text_size`, number>>,
    Partial<Record<`${InputBoxText}_text_${'color' | 'shadow'}`, string>> {
  input_background?: SlotBackgroundV1
  button_background?: SlotBackgroundV1
  container_size?: string
  container_position?: string
}

export interface InputBoxV2Config {
  layout: { container: SlotBox }
  appearance: {
    title: SlotStateStyle
    description: SlotStateStyle
    input: {
      /**
       * The field has "focused" where buttons have "highlight" and "active", so the two state
       * records are not interchangeable. The placeholder style beside it is shared by all three
       * states.
       */
      states: Record<'default' | 'focused' | 'disabled', SlotStateStyle>
      placeholder: SlotTextStyleV2
      caret_color: string
    }
    button: { states: SlotButtonStates }
  }
  behavior: { animation: SlotAnimationSettings }
}
