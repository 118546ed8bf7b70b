/** The kind of a stage sprite. */
export const QEVObjectType = { Normal: 0, Character: 1, SceneLayer: 2, Effect: 3, MixVideoEffect: 4 } as const
export type QEVObjectType = (typeof QEVObjectType)[keyof typeof QEVObjectType]

export const SpecialIDPrefixes = {
  UIContainer: 'ui-',
  NormalAnimation: 'normal_animation-',
  FilterAnimation: 'filter_animation-',
} as const

/** Music, ambience, effect, voice. */
export const QEVSoundType = { BGM: 'BGM', BGS: 'BGS', SE: 'SE', VOCAL: 'VOCAL' } as const
export type QEVSoundType = (typeof QEVSoundType)[keyof typeof QEVSoundType]

/** The status of the dialogue box and the paragraph view. `Wait` is an inline wait; `WaitingForInput` a whole line. */
export const ContentUIStatus = { Destroyed: 0, Typing: 1, Wait: 2, WaitingForInput: 3 } as const
export type ContentUIStatus = (typeof ContentUIStatus)[keyof typeof ContentUIStatus]

export const QEVSpriteFilterType = {
  None: 0,
  Adjustment: 1,
  KawaseBlur: 2,
  Bloom: 3,
  AdvancedBloom: 4,
  OldFilm: 5,
  Glitch: 6,
  Godray: 7,
  RGBSpliter: 8,
  SimpleLightmap: 9,
  Outline: 10,
  MotionBlur: 11,
} as const
export type QEVSpriteFilterType = (typeof QEVSpriteFilterType)[keyof typeof QEVSpriteFilterType]
