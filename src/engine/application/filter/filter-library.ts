import '../render/renderer-defaults'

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
  RGBSplitFilter,
  SimpleLightmapFilter,
} from 'pixi-filters'
