import type { LensEffectEntry } from '@engine/types/lens'
import { OldFilmFilter } from '../../filter/filter-library'
import { aboveZero, fraction } from './kit/camera-values'
import { type ProgramPatch, patchProgram } from './kit/patch-program'

/** The ready-made noise would also light up the empty part of a character layer. */
const NOISE_TIMES_ALPHA: ProgramPatch[] = [
  ['color += _noise * noise;', 'color += _noise * noise * finalColor.a;'],
  ['finalColor.rgb = color;', 'finalColor.rgb = min(color, finalColor.a);'],
]

const readIntensity = fraction('oldFilmIntensity')

/** The noise and scratches of a worn print. */
export const oldFilmEffect: LensEffectEntry<OldFilmFilter> = {
  id: 'oldFilm',
  isActive: aboveZero('oldFilmIntensity'),
  createFilter() {
    const filter = new OldFilmFilter({ noise: 0, scratch: 0, sepia: 0, vignetting: 0 })
    patchProgram(filter, 'old-film-alpha-safe', NOISE_TIMES_ALPHA)
    return filter
  },
  applyParams(filter, camera) {
    const intensity = readIntensity(camera)
    filter.noise = 0.4 * intensity
    filter.scratch = 0.6 * intensity
  },
  animate(filter, { seed }) {
    filter.seed = seed
  },
}
