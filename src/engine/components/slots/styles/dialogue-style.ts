import { pairV2ToString } from '@engine/base/coordinates'
import { finiteOr } from '@engine/base/numbers'
import { readOneOf } from '@engine/content/read'
import type { DialogueBoxConfig, DialogueBoxV2Config, SlotBox } from '@engine/types/slot-styles'
import { DIALOGUE_REVEAL_EFFECTS } from '@engine/types/text-reveal'
import { DEFAULT_DIALOGUE_BOX_V2_CONFIG as DEFAULTS } from '@engine/ui/built-in/default-styles'
import { normalizeDialogueRevealParameters } from '@engine/ui/text/reveal-options'
import { v1BgToV2Background, v2BackgroundToV1Bg } from './backgrounds'
import {
  readSpeakerPortraitAppearance,
  readSpeakerPortraitLayout,
  waitCursorV1ToV2,
  waitCursorV2ToV1,
} from './dialogue-ornaments'
import { boxV1ToV2 } from './pairs'
import { v1TextStylesToV2, v2TextStyleToV1 } from './text-styles'

export function dialogueV1ToV2(config: DialogueBoxConfig): DialogueBoxV2Config {
  const { layout, appearance } = DEFAULTS
  const dialogue = config.styles?.dialogue ?? {}
  const nameCard = config.styles?.name_card ?? {}
  const textStyles = dialogue.text_styles ?? {}
  const cursor = waitCursorV1ToV2(dialogue.wait_cursor)
  return {
    layout: {
      box: boxV1ToV2(dialogue.box_size, dialogue.box_position, layout.box),
      text_padding: {
        top: finiteOr(textStyles.marginTop, layout.text_padding.top),
        right: finiteOr(textStyles.marginRight, layout.text_padding.right),
        bottom: finiteOr(textStyles.marginBottom, layout.text_padding.bottom),
        left: finiteOr(textStyles.marginLeft, layout.text_padding.left),
      },
      name_card: {
        ...boxV1ToV2(nameCard.box_size, nameCard.box_position, layout.name_card),
        offset: [...layout.name_card.offset],
      },
      wait_cursor: {
        visible: dialogue.show_wait_for_icon ?? layout.wait_cursor.visible,
        placement: readOneOf(dialogue.wait_cursor_placement, ['anchored', 'text-end'], layout.wait_cursor.placement),
        position: cursor.position,
        offset: cursor.offset,
      },
      speaker_portrait: readSpeakerPortraitLayout(dialogue.speaker_portrait),
    },
    appearance: {
      box: {
        background: v1BgToV2Background(dialogue.background),
        backdrop_opacity: config.styles?.backdrop_opacity ?? appearance.box.backdrop_opacity,
      },
      text: v1TextStylesToV2(textStyles, appearance.text),
      name_card: {
        background: v1BgToV2Background(nameCard.card_background),
        text: v1TextStylesToV2(nameCard.text_styles ?? {}, appearance.name_card.text),
      },
      wait_cursor: cursor.appearance,
      speaker_portrait: readSpeakerPortraitAppearance(dialogue.speaker_portrait),
    },
    behavior: behaviorV1ToV2(config),
  }
}

/** Anchors, the name card's offset, the animation settings and whatever only documents can say are left behind. */
export function dialogueV2ToV1({ layout, appearance, behavior }: DialogueBoxV2Config): DialogueBoxConfig {
  const { top, right, bottom, left } = layout.text_padding
  const reveal = readReveal(behavior.text.reveal_effect, behavior.text.reveal_parameters)
  return {
    text_speed: behavior.text.char_interval,
    char_fade_in_duration: behavior.text.char_fade_in,
    wait_for_icon_delay: behavior.wait_cursor.delay_after_text,
    text_reveal_effect: reveal.reveal_effect,
    text_reveal_parameters: reveal.reveal_parameters,
    styles: {
      backdrop_opacity: appearance.box.backdrop_opacity,
      backgroud_type: appearance.box.background.image ? 'image' : 'css',
      dialogue: {
        ...boxV2ToV1(layout.box),
        show_wait_for_icon: layout.wait_cursor.visible,
        ...(layout.wait_cursor.placement === 'text-end' && { wait_cursor_placement: 'text-end' }),
        ...(appearance.wait_cursor.source !== 'legacy' && {
          wait_cursor: waitCursorV2ToV1(layout.wait_cursor, appearance.wait_cursor),
        }),
        speaker_portrait: {
          ...readSpeakerPortraitLayout(layout.speaker_portrait),
          ...readSpeakerPortraitAppearance(appearance.speaker_portrait),
        },
        text_styles: {
          ...v2TextStyleToV1(appearance.text),
          marginTop: top,
          marginRight: right,
          marginBottom: bottom,
          marginLeft: left,
        },
        background: { ...v2BackgroundToV1Bg(appearance.box.background), ...boxV2ToV1(layout.box) },
      },
      name_card: {
        ...boxV2ToV1(layout.name_card),
        text_styles: v2TextStyleToV1(appearance.name_card.text),
        card_background: v2BackgroundToV1Bg(appearance.name_card.background),
      },
    },
    key_binding: {},
  }
}

function behaviorV1ToV2(config: DialogueBoxConfig): DialogueBoxV2Config['behavior'] {
  const { animation, text, wait_cursor } = DEFAULTS.behavior
  return {
    animation: { ...animation },
    text: {
      char_interval: config.text_speed ?? text.char_interval,
      char_fade_in: config.char_fade_in_duration ?? text.char_fade_in,
      ...readReveal(config.text_reveal_effect, config.text_reveal_parameters),
    },
    wait_cursor: { delay_after_text: config.wait_for_icon_delay ?? wait_cursor.delay_after_text },
  }
}

function readReveal(effect: unknown, parameters: unknown) {
  const defaults = DEFAULTS.behavior.text
  return {
    reveal_effect: readOneOf(effect, DIALOGUE_REVEAL_EFFECTS, defaults.reveal_effect),
    reveal_parameters: normalizeDialogueRevealParameters(parameters, defaults.reveal_parameters),
  }
}

function boxV2ToV1({ size, position }: SlotBox) {
  return { box_size: pairV2ToString(size), box_position: pairV2ToString(position) }
}
