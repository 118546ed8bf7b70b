import {
  createFollowChannel,
  type FollowChannel,
  isFollowChannelSettled,
  stepFollowChannel,
} from '@engine/base/follow-channel'
import type { RealCameraPose } from '@engine/types/camera'
import { POSITION_EPSILON, VALUE_EPSILON } from './pose'

const CHANNELS = [
  { name: 'x', tolerance: POSITION_EPSILON, rate: 'omega' },
  { name: 'y', tolerance: POSITION_EPSILON, rate: 'omega' },
  { name: 'panX', tolerance: POSITION_EPSILON, rate: 'omega' },
  { name: 'panY', tolerance: POSITION_EPSILON, rate: 'omega' },
  { name: 'z', tolerance: VALUE_EPSILON, rate: 'omega' },
  { name: 'logZoom', tolerance: VALUE_EPSILON, rate: 'omega' },
  { name: 'weightedFocus', tolerance: VALUE_EPSILON, rate: 'focusOmega' },
  { name: 'aperture', tolerance: VALUE_EPSILON, rate: 'focusOmega' },
] as const

/** A pose on springs. Zoom and focus are followed in the forms in which `interpolatePose` blends them. */
export class PoseChannels {
  private readonly channels: Record<(typeof CHANNELS)[number]['name'], FollowChannel>

  constructor({ x, y, panX, panY, z, zoom, focus = 1, aperture }: RealCameraPose) {
    this.channels = {
      x: createFollowChannel(x),
      y: createFollowChannel(y),
      panX: createFollowChannel(panX),
      panY: createFollowChannel(panY),
      z: createFollowChannel(z),
      logZoom: createFollowChannel(Math.log(zoom)),
      weightedFocus: createFollowChannel(aperture * focus),
      aperture: createFollowChannel(aperture),
    }
  }

  aimAt(pose: RealCameraPose, focus: number): void {
    const { channels } = this
    channels.x.target = pose.x
    channels.y.target = pose.y
    channels.panX.target = pose.panX
    channels.panY.target = pose.panY
    channels.z.target = pose.z
    channels.logZoom.target = Math.log(pose.zoom)
    channels.weightedFocus.target = pose.aperture * focus
    channels.aperture.target = pose.aperture
  }

  /** Returns whether every channel has settled. */
  step(timing: { omega: number; focusOmega: number; stepSeconds: number }): boolean {
    let isSettled = true
    for (const { name, tolerance, rate } of CHANNELS) {
      const channel = this.channels[name]
      stepFollowChannel(channel, timing[rate], timing.stepSeconds)
      isSettled &&= isFollowChannelSettled(channel, timing[rate], tolerance)
    }
    return isSettled
  }

  /** While there is no blur the channels hold no focus, and the pose gets `fallbackFocus`. */
  toPose(fallbackFocus: number | undefined): RealCameraPose {
    const { x, y, panX, panY, z, logZoom, weightedFocus, aperture } = this.channels
    const pose: RealCameraPose = {
      x: x.value,
      y: y.value,
      panX: panX.value,
      panY: panY.value,
      z: Math.max(0, z.value),
      zoom: Math.exp(logZoom.value),
      aperture: Math.max(0, aperture.value),
    }
    const focus = pose.aperture > VALUE_EPSILON ? weightedFocus.value / pose.aperture : fallbackFocus
    if (focus !== undefined) pose.focus = focus
    return pose
  }
}
