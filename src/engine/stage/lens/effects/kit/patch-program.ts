import { type Filter, GlProgram } from 'pixi.js'

export type ProgramPatch = readonly [piece: string, replacement: string]

const PROGRAM_NAME = /#define SHADER_NAME .*/

/**
 * Replaces pieces of a ready-made filter's fragment program. If another version of the library lacks one of them, the
 * program stays as it is.
 */
export function patchProgram(filter: Filter, name: string, patches: readonly ProgramPatch[]): void {
  const { vertex, fragment } = filter.glProgram
  if (!vertex || !fragment || !patches.every(([piece]) => fragment.includes(piece))) return
  const patched = patches.reduce((source, [piece, replacement]) => source.replace(piece, replacement), fragment)
  filter.glProgram = GlProgram.from({
    name,
    vertex: vertex.replace(PROGRAM_NAME, ''),
    fragment: patched.replace(PROGRAM_NAME, ''),
  })
}

/** Holds the sample at `coordinate` inside the frame. Beyond it lies nothing, and a blur would darken the edges. */
export function clampedSampling(coordinate: string): ProgramPatch[] {
  return [
    ['uniform vec4 uInputSize;', 'uniform vec4 uInputSize;\nuniform vec4 uInputClamp;'],
    [`texture(uTexture, ${coordinate})`, `texture(uTexture, clamp(${coordinate}, uInputClamp.xy, uInputClamp.zw))`],
  ]
}
