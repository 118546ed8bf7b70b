import type { Size } from '@engine/base/coordinates'
import type { ParticleLayerProjection } from '@engine/content/stage/follow-camera'
import type { ParticleEffectOptions } from '@engine/types/effects'
import type { ParticleCameraFrame } from '@engine/types/stage'
import { type Container, Sprite } from 'pixi.js'
import {
  advanceParticleDepthRatio,
  isParticleCameraCut,
  type ParticleDepthRange,
  type ParticleFlyThrough,
  particleApproachFade,
  particleApproachGrowth,
  particleDepthForRatio,
  particleRestDepthRatio,
  particleZoomPhase,
  resolveParticleDepthFactor,
  resolveParticleFlyThrough,
  resolveParticleZoomLevel,
} from './camera-depth'
import { type ParticleCameraView, resolveCameraView } from './camera-view'
import { ParticleCharacterInterleave } from './character-interleave'
import { isInsideArea, type ParticleObject } from './particle'

const PARTICLE_ZOOM_FADE_MS = 300

export interface ParticleCameraBinding {
  /** The container itself moves with the layer, so that movement is divided out of every placement. */
  parentFollowsCamera: boolean
  resolveLayerDistance(): number
  /** The strength of depth parallax and fly-through; 0 turns them off. */
  depthPercent: number
  interleaveCharacters?: boolean
}

interface FrameState extends ParticleCameraView {
  depths: ParticleDepthRange
  frameMs: number
  isCut: boolean
  flyThrough: ParticleFlyThrough | undefined
}

/** What the camera remembers of one particle. */
class FollowedParticle {
  level: number | undefined
  /** 2 to the power of the level. */
  levelZoom = 1
  sinceLevelChangeMs = PARTICLE_ZOOM_FADE_MS
  /** Absent until a zoom has moved the particle in depth. */
  approachRatio: number | undefined
  /** Shows the particle where its previous level puts it, while the two cross-fade. */
  ghost: Sprite | undefined
  ghostLevel: number | undefined

  constructor(readonly zoomPhase: number) {}
}

/** Draws the particles of one effect as the stage camera sees them. */
export class ParticleCamera {
  private readonly size: Size
  private readonly interleave?: ParticleCharacterInterleave
  private followed: FollowedParticle[] = []
  private previousLayer?: ParticleLayerProjection
  private frame?: FrameState

  constructor(
    private readonly binding: ParticleCameraBinding,
    private readonly home: Container,
    { width, height }: Size,
  ) {
    this.size = { width, height }
    this.interleave = binding.interleaveCharacters ? new ParticleCharacterInterleave(home) : undefined
  }

  get containersAmongCharacters(): readonly Container[] | undefined {
    return this.interleave?.containers
  }

  beginFrame(camera: ParticleCameraFrame, options: ParticleEffectOptions, frameMs: number): void {
    const { binding, size, previousLayer } = this
    const { parentFollowsCamera, depthPercent } = binding
    const view = resolveCameraView(camera, { layerDistance: binding.resolveLayerDistance(), parentFollowsCamera, size })
    const center = { x: size.width / 2, y: size.height / 2 }
    this.frame = {
      ...view,
      depths: { min: options.depth_min, max: options.depth_max, strength: depthPercent / 100 },
      frameMs,
      isCut: isParticleCameraCut(previousLayer, view.layer),
      flyThrough: depthPercent > 0 ? resolveParticleFlyThrough(previousLayer, view.layer, center) : undefined,
    }
    this.previousLayer = view.layer
    this.interleave?.sync(camera.characters ?? [])
  }

  /** The next frame counts as a cut. */
  skipFrame(): void {
    this.previousLayer = undefined
  }

  /** For a particle that has come back at the opposite edge. */
  forgetApproach(slot: number): void {
    const followed = this.followed[slot]
    if (!followed) return
    followed.approachRatio = undefined
    this.hideZoomGhost(followed)
  }

  draw(particle: ParticleObject, slot: number, alpha: number): void {
    const { frame } = this
    if (!frame) return
    this.followed[slot] ??= new FollowedParticle(particleZoomPhase(slot))
    const followed = this.followed[slot]
    this.advanceZoomLevel(followed, frame)
    const zoom = frame.zoom / followed.levelZoom
    if (frame.flyThrough && flyThroughCamera(particle, followed, frame, frame.flyThrough)) {
      followed.sinceLevelChangeMs = 0
      this.hideZoomGhost(followed)
    }

    const restRatio = particleRestDepthRatio(particle.z, frame.depths)
    const ratio = followed.approachRatio ?? restRatio
    const depthFactor = resolveParticleDepthFactor(particle.z, frame.depths) * (restRatio / ratio)
    const ownScale = particle.scale
    const scale = (ownScale * particleApproachGrowth(restRatio, ratio, ownScale)) / frame.parentScale
    const opacity = alpha * particleApproachFade(restRatio, ratio)
    const levelProgress = followed.sinceLevelChangeMs / PARTICLE_ZOOM_FADE_MS
    // With depth, a particle grows by coming nearer instead of by the zoom.
    const isMagnified = frame.depths.strength === 0
    particle.draw(
      frame.x.toContainer(particle.x, depthFactor, zoom),
      frame.y.toContainer(particle.y, depthFactor, zoom),
      isMagnified ? scale * zoom : scale,
      opacity * levelProgress,
    )
    this.interleave?.place(particle.sprite, frame.layerDepth * ratio)

    if (levelProgress >= 1 || alpha <= 0) this.hideZoomGhost(followed)
    if (followed.ghostLevel === undefined) return
    const ghost = this.ensureZoomGhost(followed, particle.sprite)
    const ghostZoom = frame.zoom / 2 ** followed.ghostLevel
    ghost.x = frame.x.toContainer(particle.x, depthFactor, ghostZoom)
    ghost.y = frame.y.toContainer(particle.y, depthFactor, ghostZoom)
    ghost.scale.set(isMagnified ? scale * ghostZoom : scale)
    ghost.alpha = opacity * (1 - levelProgress)
    this.interleave?.place(ghost, frame.layerDepth * ratio)
  }

  endFrame(): void {
    this.interleave?.invalidate()
  }

  /** Forgets every particle. Their sprites and the ghosts are left in the home container, for its owner to destroy. */
  reset(): void {
    this.interleave?.dispose()
    this.followed = []
  }

  private advanceZoomLevel(followed: FollowedParticle, { octaves, frameMs, isCut }: FrameState): void {
    const previous = followed.level
    const level = resolveParticleZoomLevel(octaves + followed.zoomPhase, previous)
    followed.sinceLevelChangeMs = Math.min(PARTICLE_ZOOM_FADE_MS, followed.sinceLevelChangeMs + frameMs)
    if (level === previous) return
    followed.level = level
    followed.levelZoom = 2 ** level
    if (previous === undefined || isCut) {
      followed.sinceLevelChangeMs = PARTICLE_ZOOM_FADE_MS
      return
    }
    // In the first half of a cross-fade the older image is still the stronger one, and stays the ghost.
    if (followed.ghostLevel === undefined || followed.sinceLevelChangeMs >= PARTICLE_ZOOM_FADE_MS / 2) {
      followed.ghostLevel = previous
    }
    followed.sinceLevelChangeMs = 0
  }

  private ensureZoomGhost(followed: FollowedParticle, { texture, rotation, skew }: Sprite): Sprite {
    followed.ghost ??= this.home.addChild(new Sprite({ texture, anchor: 0.5 }))
    followed.ghost.visible = true
    followed.ghost.rotation = rotation
    followed.ghost.skew.copyFrom(skew)
    return followed.ghost
  }

  private hideZoomGhost(followed: FollowedParticle): void {
    followed.ghostLevel = undefined
    if (!followed.ghost?.visible) return
    followed.ghost.visible = false
    this.interleave?.place(followed.ghost, Number.POSITIVE_INFINITY)
  }
}

/** Moves a particle along the ray from the zoom's focus. Returns true when it had to start anew somewhere else. */
function flyThroughCamera(
  particle: ParticleObject,
  followed: FollowedParticle,
  frame: FrameState,
  { logZoom, focusX, focusY }: ParticleFlyThrough,
): boolean {
  const { depths, area } = frame
  const restRatio = particleRestDepthRatio(particle.z, depths)
  const ratio = followed.approachRatio ?? restRatio
  const next = advanceParticleDepthRatio(ratio, logZoom)
  followed.approachRatio = next.ratio
  if (next.isWrapped) {
    particle.scatter(area, particleDepthForRatio(next.ratio, depths))
    return true
  }
  const depthFactor = resolveParticleDepthFactor(particle.z, depths) * (restRatio / ratio)
  const zoom = frame.zoom / followed.levelZoom
  const spread = (ratio / next.ratio - 1) / zoom
  const x = particle.x + (frame.x.toScreen(particle.x, depthFactor, zoom) - focusX) * spread
  const y = particle.y + (frame.y.toScreen(particle.y, depthFactor, zoom) - focusY) * spread
  const staysInside = isInsideArea(area, x, y)
  if (staysInside) particle.moveTo(x, y)
  else particle.scatter(area, particle.z)
  return !staysInside
}
