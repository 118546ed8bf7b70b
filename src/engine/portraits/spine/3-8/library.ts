// The skeleton core of Spine 3.8. Its package also holds a display for Pixi 7, which is not used: see pixi-7-shim.ts.
export { Vector2 } from '@pixi-spine/base'
export {
  AnimationState,
  AnimationStateData,
  type AttachmentLoader,
  BoundingBoxAttachment,
  ClippingAttachment,
  MeshAttachment,
  PathAttachment,
  PointAttachment,
  RegionAttachment,
  Skeleton,
  SkeletonBinary,
  type SkeletonData,
  SkeletonJson,
  type Slot,
  type SlotData,
} from '@pixi-spine/runtime-3.8'
