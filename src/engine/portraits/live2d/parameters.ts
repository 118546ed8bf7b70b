/** One parameter of a loaded model. A value written just before the model is computed lasts for that frame. */
export interface Live2DParameter {
  readonly min: number
  readonly max: number
  readonly defaultValue: number
  value: number
}

/** By id. */
export type Live2DParameters = ReadonlyMap<string, Live2DParameter>
