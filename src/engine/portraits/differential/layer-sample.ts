/*
 * Works out what one layer shows at a given time: its option, the frame of that option and an
 * offset. It keeps no state, so equal arguments give equal samples and a preview may jump to any
 * time. Speech comes before a blink, and a blink before the selected option.
 */
import { discreteLipSyncShape, resolveLipSyncShapeAsset } from '@engine/content/portrait/lip-sync'
import { portraitSequenceFrameIndex } from '@engine/content/portrait/sequence'
import type { DifferentialMouth, DifferentialPortraitLayer, LipSyncShape } from '@engine/types/portrait'
import type { LipSyncBeat, LipSyncMouth } from '@engine/types/portrait-display'

/** What one layer shows at a moment. Offsets are canvas pixels. */
interface DifferentialLayerSample {
  optionId: string | null
  /** -1 for an option that is a single image. */
  frameIndex: number
  offsetX: number
  offsetY: number
}

/** True flaps the mouth at its own interval; a lip-sync sample chooses its shape. */
export type LayerSpeech = boolean | LipSyncMouth

/**
 * One beat is a closed interval and an open one, matching the flapping in `mouthOption`: an
 * interval of 100 ms gives a beat of 200 ms, open for half of it.
 */
export function differentialMouthBeat({ intervalMs }: DifferentialMouth): LipSyncBeat {
  return { beatMs: 2 * intervalMs, openRatio: 0.5 }
}

export function findOption(layer: DifferentialPortraitLayer, optionId: string | null | undefined) {
  return layer.options.find(({ id }) => id === optionId)
}

export function sampleDifferentialPortraitLayer(
  layer: DifferentialPortraitLayer,
  selectedId: string | null,
  elapsedMs: number,
  speech: LayerSpeech,
): DifferentialLayerSample {
  // A layer without a selection shows nothing, so it must not blink or speak either.
  const optionId =
    selectedId === null
      ? null
      : (mouthOption(layer, selectedId, elapsedMs, speech) ?? blinkOption(layer, elapsedMs) ?? selectedId)
  const option = findOption(layer, optionId)
  // A `loop` that is left out counts as looping.
  const frameIndex = option?.frames?.length
    ? portraitSequenceFrameIndex(
        elapsedMs,
        option.frames.length,
        option.fps,
        option.loop !== false,
        option.frameDurationsMs,
      )
    : -1
  const { motion } = layer
  // Starts at 0 and peaks after a quarter of the duration: amplitude 4 over 15600 ms gives 4 at
  // 3900 ms.
  const swing = motion ? motion.amplitude * Math.sin((2 * Math.PI * elapsedMs) / motion.durationMs) : 0
  return {
    optionId,
    frameIndex,
    offsetX: motion?.type === 'sway' || motion?.type === 'shake' ? swing : 0,
    offsetY: motion?.type === 'breathe' ? swing : 0,
  }
}

/** The eyes close at the end of each interval, so a portrait never appears with them shut. */
function blinkOption({ blink }: DifferentialPortraitLayer, elapsedMs: number): string | undefined {
  // With an interval of 4000 ms and a duration of 120, the eyes are shut from 3880 up to, but not
  // including, 4000.
  return blink && elapsedMs % blink.intervalMs >= blink.intervalMs - blink.durationMs ? blink.optionId : undefined
}

function mouthOption(layer: DifferentialPortraitLayer, selectedId: string, elapsedMs: number, speech: LayerSpeech) {
  const { mouth } = layer
  // `undefined` leaves the choice to the blink or the selection. An expression that already
  // selects the open mouth is not flapped.
  if (!mouth || !speech || selectedId === mouth.optionId) return undefined
  if (speech !== true) return differentialMouthShapeOption(layer, mouth, speech)
  // Even intervals rest and odd ones open, so at 100 ms each the mouth first opens at 100.
  return Math.floor(elapsedMs / mouth.intervalMs) % 2 === 1 ? mouth.optionId : undefined
}

function differentialMouthShapeOption(
  layer: DifferentialPortraitLayer,
  mouth: DifferentialMouth,
  sample: LipSyncMouth,
) {
  // Gives an id just for options that the layer really has, so the resolver can tell when a shape
  // has no picture.
  const optionOf = (shape: LipSyncShape) =>
    shape === 'closed' ? undefined : findOption(layer, shape === 'open' ? mouth.optionId : mouth.shapes?.[shape])?.id
  return resolveLipSyncShapeAsset(discreteLipSyncShape(sample), optionOf)
}
