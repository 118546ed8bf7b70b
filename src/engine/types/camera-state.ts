export const CAMERA_TARGETS = ['scene', 'characters'] as const
export type CameraTarget = (typeof CAMERA_TARGETS)[number]

/** The global camera: framing, depth of field, scope, one group of fields per lens effect, and the shake. */
export interface CameraState {
  /** Design pixels, like every offset of the camera. */
  offsetX: number
  offsetY: number
  zoom: number
  /** The layer distance that stays sharp. */
  focalDistance?: number
  blurStrength: number
  /** The stage layers that the camera moves and its lens effects cover. */
  targets: readonly CameraTarget[]
  /** Whether the lens over the UI layer is active. */
  uiEffects: boolean
  distortionStrength: number
  vignetteIntensity: number
  vignetteSize: number
  blurAmount: number
  colorToneMode: 'none' | 'grayscale' | 'sepia'
  colorToneIntensity: number
  colorExposure: number
  colorBrightness: number
  colorContrast: number
  colorSaturation: number
  colorTemperature: number
  oldFilmIntensity: number
  shockIntensity: number
  godrayIntensity: number
  godrayAngle: number
  godrayGain: number
  godrayLacunarity: number
  godraySpeed: number
  godrayParallel: boolean | 'spotlight'
  godrayCenterX: number
  godrayCenterY: number
  godrayConeAngle: number
  godrayConeSoftness: number
  godrayDistance: number
  lutPreset?: string
  lutIntensity: number
  bloomIntensity: number
  chromaticAberration: number
  pixelateSize: number
  glitchIntensity: number
  crtIntensity: number
  sharpenStrength: number
  radialBlurStrength: number
  radialBlurCenterX: number
  radialBlurCenterY: number
  motionBlurStrength: number
  motionBlurAngle: number
  zoomBlurStrength: number
  zoomBlurCenterX: number
  zoomBlurCenterY: number
  lightLeakIntensity: number
  lightLeakAngle: number
  lensFlareIntensity: number
  lensFlareCenterX: number
  lensFlareCenterY: number
  filmGrainIntensity: number
  filmGrainSize: number
  heatHazeIntensity: number
  heatHazeSpeed: number
  heatHazeScale: number
  waterRippleIntensity: number
  waterRippleFrequency: number
  waterRippleSpeed: number
  waterRippleCenterX: number
  waterRippleCenterY: number
  mirrorShatterIntensity: number
  mirrorShatterCenterX: number
  mirrorShatterCenterY: number
  mirrorShatterSpread: number
  mirrorShatterDepth: number
  mirrorShatterZ: number
  mirrorShatterRotateX: number
  mirrorShatterRotateY: number
  mirrorShatterRotateZ: number
  mirrorShatterGravity: number
  mirrorShatterThickness: number
  mirrorShatterFade: number
  mirrorShatterCrackDuration: number
  mirrorShatterBurstDuration: number
  mirrorShatterCrackStagger: number
  mirrorShatterSeed: number
  fogIntensity: number
  fogSpeed: number
  fogScale: number
  vhsIntensity: number
  vhsJitter: number
  vhsNoise: number
  halftoneIntensity: number
  halftoneScale: number
  halftoneAngle: number
  ditherIntensity: number
  ditherLevels: number
  outlineIntensity: number
  outlineThickness: number
  speedLinesIntensity: number
  speedLinesMode: 'radial' | 'directional'
  speedLinesDensity: number
  speedLinesAngle: number
  speedLinesSpeed: number
  speedLinesFlicker: number
  speedLinesIrregularity: number
  speedLinesLength: number
  speedLinesThickness: number
  speedLinesThicknessVariation: number
  speedLinesTone: number
  speedLinesFocus: number
  speedLinesCenterX: number
  speedLinesCenterY: number
  speedLinesRegionMode: 'full' | 'custom'
  speedLinesRegionShape: 'rectangle' | 'ellipse'
  speedLinesRegionX: number
  speedLinesRegionY: number
  speedLinesRegionWidth: number
  speedLinesRegionHeight: number
  speedLinesRegionFeather: number
  inkSplashIntensity: number
  inkSplashVariant: 'cluster' | 'burst' | 'slash'
  inkSplashScale: number
  inkSplashRotation: number
  inkSplashTone: number
  inkSplashCenterX: number
  inkSplashCenterY: number
  smokeOverlayIntensity: number
  smokeOverlayVariant: 'left' | 'right' | 'full'
  smokeOverlayStyle: 'warm' | 'soft' | 'dark'
  smokeOverlayTone: number
  smokeOverlayScale: number
  smokeOverlaySpeed: number
  eyelidOpenness: number
  eyelidWidth: number
  eyelidCurvature: number
  eyelidSoftness: number
  eyelidCenterX: number
  eyelidCenterY: number
  /** Written by a running shake and by resets, never by patches. */
  shakeOffsetX: number
  shakeOffsetY: number
}
