import { pairV2ToString } from '@engine/base/coordinates'
import { readOneOf, readText } from '@engine/content/read'
import type { BackgroundRepeat, SlotBackgroundV1, SlotBackgroundV2, V2Pair } from '@engine/types/slot-styles'
import { v1PairToV2 } from './pairs'

const WHOLE_BOX: V2Pair = ['100%', '100%']
const TOP_LEFT: V2Pair = ['0%', '0%']

function backgroundRepeatOr(value: unknown, fallback: BackgroundRepeat): BackgroundRepeat {
  return readOneOf(value, ['no-repeat', 'repeat', 'repeat-x', 'repeat-y'], fallback)
}

export function v1BgToV2Background(background: SlotBackgroundV1 | null | undefined): SlotBackgroundV2 {
  const converted: SlotBackgroundV2 = {}
  const image = background?.image
  const uri = readText(image?.uri)
  if (uri) {
    converted.image = {
      asset_id: uri,
      size: v1PairToV2(image?.size, WHOLE_BOX),
      position: v1PairToV2(image?.position, TOP_LEFT),
      repeat: backgroundRepeatOr(image?.repeat, 'no-repeat'),
    }
  }
  const css = readText(background?.css)
  if (css) converted.css = css
  return converted
}

export function v2BackgroundToV1Bg({ css, image }: SlotBackgroundV2): SlotBackgroundV1 {
  return {
    css: css ?? '',
    image: {
      uri: image?.asset_id ?? '',
      size: pairV2ToString(image?.size ?? WHOLE_BOX),
      position: pairV2ToString(image?.position ?? TOP_LEFT),
      repeat: backgroundRepeatOr(image?.repeat, 'no-repeat'),
    },
  }
}
