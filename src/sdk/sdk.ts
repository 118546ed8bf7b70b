// What an extension's program imports as "@qev-studio/sdk".
export { assetParamPaths } from '@engine/content/gallery/image-paths'
export { arrangeGallerySlots, sortGalleryEntries } from '@engine/content/gallery/order'
export { gallerySceneSnapshots } from '@engine/content/gallery/scene-snapshots'
export { defaultGallerySources, galleryOrderScope } from '@engine/content/gallery/sources'
export type {
  ExtensionManifest,
  ExtensionSaveSchema,
  VisualUIElementHandle,
  VisualUIHandle,
} from '@engine/types/extension'
export { SDK_VERSION } from '@engine/types/extension'
export { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
export type { ScheduleStrategyInput } from '@engine/types/schedule'
export type {
  ChoiceInvocation,
  InputInvocation,
  InternalSystemSlot,
  MessageInvocation,
} from '@engine/types/system-slots'
export { INTERNAL_SYSTEM_SLOT, INTERNAL_SYSTEM_SLOTS } from '@engine/types/system-slots'
export type { HistoryEntrySummary } from '@engine/types/visual-ui-runtime'
export { showToast } from '@engine/ui/components/toast'
export type * from './api/archive'
export type * from './api/context'
export type * from './api/database'
export type * from './api/dialogue'
export type * from './api/flow'
export type * from './api/input'
export type * from './api/native'
export type * from './api/placement'
export type * from './api/player'
export type * from './api/resources'
export type * from './api/screens'
export type * from './api/settings'
export type * from './api/stage'
export type * from './api/steam'
export type * from './api/story'
export type { ExtensionMeta, ExtensionView } from './declarations/extension'
export { BlockExtension, Extension, extension, meta } from './declarations/extension'
export type {
  MethodDeclaration,
  MethodDefinition,
  MethodParams,
  ParamDeclaration,
  ParamSchema,
} from './declarations/methods'
export { method } from './declarations/methods'
export { defineSave, type SaveAccessor } from './declarations/save'
export type { ArrayItemBuilder, SettingsBuilder, SettingsFieldDescriptor } from './declarations/settings'
export { settings } from './declarations/settings'
export { type ScheduleStrategyDecision, scheduleStrategy } from './declarations/strategies'
export { ExtensionInspectorTargetContext, useExtensionContext } from './screen-contexts'
