export { INITIAL_CAMERA, MAX_ZOOM, MIN_ZOOM } from './camera/camera'
export type { 镜头指令 } from './gestures/map-gestures'
export { MapScreen, type MapScreenProps } from './map-screen'
