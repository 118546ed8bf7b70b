/*
 * Moves a model's mouth parameters to match what a source says the mouth is doing. Each `apply`
 * samples the source, moves a weight towards 1 in speech or 0 in silence, smooths the opening and
 * form, and blends them into the parameters by that weight. `setConfig` decides beforehand which
 * parameters those are. `apply` has to run after the motion has written its values and before the
 * model is computed, since it blends with what it finds.
 */
import { clamp, clamp01, lerp } from '@engine/base/numbers'
import {
  LIVE2D_LIP_SYNC_DEFAULT_SHAPES,
  live2DLipSyncFormToParameter,
  live2DLipSyncOpenToParameter,
} from '@engine/content/portrait/live2d-lip-sync'
import { readList, readRecord, readText } from '@engine/content/read'
import type { Live2DLipSyncConfig } from '@engine/types/portrait'
import type { LipSyncBeat, LipSyncMouth, LipSyncSource } from '@engine/types/portrait-display'
import type { Live2DParameter, Live2DParameters } from './parameters'

const BEAT: LipSyncBeat = { beatMs: 220, openRatio: 0.6 }
/** A voice of unknown loudness opens and closes the mouth in turns of this length. */
const SPEAKING_TOGGLE_MS = 120
const SPEAKING_OPEN: LipSyncMouth = { shape: 'open', openness: 1 }
const SPEAKING_CLOSED: LipSyncMouth = { shape: 'closed', openness: 1 }
const OPEN_SMOOTHING_MS = 35
const FORM_SMOOTHING_MS = 60
const FADE_IN_MS = 80
const FADE_OUT_MS = 120
const FIRST_STEP_MS = 16
/**
 * A stall counts as 100 ms at most, so the first silent frame after it still leaves a full weight
 * at 1 - 100/120, about 0.17.
 */
const LONGEST_STEP_MS = 100
const DEFAULT_OPEN_IDS = ['ParamMouthOpenY', 'PARAM_MOUTH_OPEN_Y']
const DEFAULT_FORM_IDS = ['ParamMouthForm', 'PARAM_MOUTH_FORM']

/**
 * The exponential makes the result independent of the frame rate: two steps of 20 ms end where one
 * of 40 ms does. With 35 ms of smoothing, a step of 20 ms covers about 44% of the way.
 */
const approach = (from: number, to: number, stepMs: number, smoothingMs: number) =>
  lerp(from, to, 1 - Math.exp(-stepMs / smoothingMs))

export function createLive2DLipSyncDriver(parameters: Live2DParameters, settings: unknown): Live2DLipSyncDriver {
  const group = readList(readRecord(settings).Groups)
    .map(readRecord)
    .find(({ Target, Name }) => Target === 'Parameter' && Name === 'LipSync')
  const declaredOpenIds = readList(group?.Ids).map((id) => readText(id))
  return new Live2DLipSyncDriver(parameters, declaredOpenIds)
}

/** Takes the mouth over from the motions while its character speaks, and hands it back softly. */
export class Live2DLipSyncDriver {
  private source?: LipSyncSource
  private config: Live2DLipSyncConfig = {}
  private openParameters: Live2DParameter[] = []
  private formParameter?: Live2DParameter
  /** How much of the mouth is ours, 0..1. */
  private weight = 0
  private open = 0
  /** Absent until a shape with a form was spoken. */
  private form?: number
  private lastStepAtMs?: number

  constructor(
    private readonly parameters: Live2DParameters,
    private readonly declaredOpenIds: readonly string[],
  ) {
    this.setConfig(undefined)
  }

  setSource(source: LipSyncSource): void {
    this.source = source
  }

  /**
   * Leaves weight and opening alone, so a change in the middle of speech goes on from the present
   * mouth.
   */
  setConfig(config: Live2DLipSyncConfig = {}): void {
    this.config = config
    // Ids that the model lacks drop out. Duplicates must go too: at weight 0.5, blending one
    // parameter twice would take it 75% of the way.
    const find = (ids: readonly string[]) => [...new Set(ids)].flatMap((id) => this.parameters.get(id) ?? [])
    const choices = [find(config.openParameterIds ?? []), find(this.declaredOpenIds)]
    // The first list with a known parameter wins whole: the author's, then the model's. Failing
    // both, a single default is used.
    this.openParameters = choices.find(({ length }) => length > 0) ?? find(DEFAULT_OPEN_IDS).slice(0, 1)
    const formIds = config.formParameterId === undefined ? DEFAULT_FORM_IDS : [config.formParameterId]
    // A parameter that already opens the mouth is passed over, because `write` would blend the
    // form over its opening.
    this.formParameter = find(formIds).find((parameter) => !this.openParameters.includes(parameter))
    if (!this.formParameter) this.form = undefined
  }

  apply(nowMs: number): void {
    const stepMs =
      this.lastStepAtMs === undefined ? FIRST_STEP_MS : clamp(nowMs - this.lastStepAtMs, 0, LONGEST_STEP_MS)
    this.lastStepAtMs = nowMs

    const mouth = this.sample(nowMs)
    this.weight = clamp01(this.weight + (mouth ? stepMs / FADE_IN_MS : -stepMs / FADE_OUT_MS))
    // Once the motion has the mouth back, the smoothed state is cleared, so the next speech starts
    // from a shut mouth and not from an old shape.
    if (this.weight === 0) {
      this.open = 0
      this.form = undefined
      return
    }
    this.follow(mouth, stepMs)
    this.write()
  }

  private sample(nowMs: number): LipSyncMouth | undefined {
    // Switching off counts as silence, so a mouth in mid-speech fades out and does not snap.
    if (this.config.enabled === false || this.openParameters.length === 0) return undefined
    const sample = this.source?.(BEAT)
    if (sample !== 'speaking') return sample ?? undefined
    // At 130 ms the quotient is 1 and the mouth opens; at 250 ms it is 2 and the mouth shuts.
    return Math.floor(nowMs / SPEAKING_TOGGLE_MS) % 2 === 1 ? SPEAKING_OPEN : SPEAKING_CLOSED
  }

  private follow(mouth: LipSyncMouth | undefined, stepMs: number): void {
    // In silence the mouth moves towards closed while the weight fades.
    const { shape, openness } = mouth ?? SPEAKING_CLOSED
    const authored = shape === 'open' || shape === 'closed' ? undefined : this.config.shapes?.[shape]
    const { open, form } = authored ?? LIVE2D_LIP_SYNC_DEFAULT_SHAPES[shape]
    this.open = approach(this.open, open * clamp01(openness), stepMs, OPEN_SMOOTHING_MS)
    // The first form is taken over without smoothing, as there is nothing to start from; the
    // rising weight still brings it in softly.
    if (form !== undefined) this.form = approach(this.form ?? form, form, stepMs, FORM_SMOOTHING_MS)
  }

  private write(): void {
    const { weight, open, form, formParameter } = this
    for (const parameter of this.openParameters) {
      parameter.value = lerp(parameter.value, live2DLipSyncOpenToParameter(open, parameter), weight)
    }
    if (form === undefined || !formParameter) return
    formParameter.value = lerp(formParameter.value, live2DLipSyncFormToParameter(form, formParameter), weight)
  }
}
