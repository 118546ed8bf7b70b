// What an extension's program imports as "@qev-studio/sdk".
export { SDK_VERSION } from '@engine/types/extension'
