import '@engine/application/render/renderer-defaults'

export {
  AdjustmentFilter,
  AdvancedBloomFilter,
  BloomFilter,
  GlitchFilter,
  GodrayFilter,
  KawaseBlurFilter,
  MotionBlurFilter,
  OldFilmFilter,
  OutlineFilter,
  RadialBlurFilter,
  RGBSplitFilter,
  SimpleLightmapFilter,
  ZoomBlurFilter,
} from 'pixi-filters'
