/*
 * Builds the list of lens effect entries that a LensEffectSubsystem works through. Most entries
 * are constants imported from their own modules, so every call returns the same objects for them.
 * The LUT, ink splash and smoke overlay entries come from functions that run again with each call,
 * and only the LUT one is handed the asset reader. Nothing is mounted or drawn here: the subsystem
 * appends the list to its effects once it has arrived and syncs them with the camera.
 */
import type { LensEffectEntry } from '@engine/types/lens'
import { bloomEffect } from './effects/bloom'
import { blurEffect } from './effects/blur'
import { chromaticAberrationEffect } from './effects/chromatic-aberration'
import { colorToneEffect } from './effects/color-tone'
import { crtEffect } from './effects/crt'
import { distortionEffect } from './effects/distortion'
import { ditherEffect } from './effects/dither'
import { dynamicShockEffect } from './effects/dynamic-shock'
import { eyelidEffect } from './effects/eyelid'
import { filmGrainEffect } from './effects/film-grain'
import { fogEffect } from './effects/fog'
import { glitchEffect } from './effects/glitch'
import { godrayEffect } from './effects/godray'
import { halftoneEffect } from './effects/halftone'
import { heatHazeEffect } from './effects/heat-haze'
import { createInkSplashEffect } from './effects/ink-splash'
import { lensFlareEffect } from './effects/lens-flare'
import { lightLeakEffect } from './effects/light-leak'
import { mirrorShatterEffect } from './effects/mirror-shatter/mirror-shatter'
import { motionBlurEffect } from './effects/motion-blur'
import { oldFilmEffect } from './effects/old-film'
import { outlineEffect } from './effects/outline'
import { pixelateEffect } from './effects/pixelate'
import { radialBlurEffect } from './effects/radial-blur'
import { sharpenEffect } from './effects/sharpen'
import { createSmokeOverlayEffect } from './effects/smoke-overlay'
import { speedLinesEffect } from './effects/speed-lines'
import { vhsEffect } from './effects/vhs'
import { vignetteEffect } from './effects/vignette'
import { waterRippleEffect } from './effects/water-ripple'
import { zoomBlurEffect } from './effects/zoom-blur'
import { type AssetReader, createLutEffect } from './lut/lut-effect'

/**
 * The lens effects of one engine, in the order in which their filters are chained. This module and all it imports
 * are fetched when a game first uses a lens, so nothing else may import them.
 */
export function createLensCatalogue(readAsset: AssetReader): LensEffectEntry[] {
  // The subsystem numbers the entries by their position: distortion has chain place 0, the LUT 5
  // and the eyelid 31. Each filter works on what the one before it has drawn, so moving an entry
  // changes the picture wherever both effects are active. An entry put in the middle shifts the
  // place of every entry after it.
  return [
    distortionEffect,
    godrayEffect,
    vignetteEffect,
    blurEffect,
    colorToneEffect,
    createLutEffect(readAsset),
    oldFilmEffect,
    bloomEffect,
    chromaticAberrationEffect,
    pixelateEffect,
    glitchEffect,
    crtEffect,
    sharpenEffect,
    radialBlurEffect,
    motionBlurEffect,
    zoomBlurEffect,
    lightLeakEffect,
    lensFlareEffect,
    filmGrainEffect,
    heatHazeEffect,
    waterRippleEffect,
    fogEffect,
    vhsEffect,
    halftoneEffect,
    ditherEffect,
    outlineEffect,
    dynamicShockEffect,
    speedLinesEffect,
    createInkSplashEffect(),
    createSmokeOverlayEffect(),
    mirrorShatterEffect,
    eyelidEffect,
  ]
}
