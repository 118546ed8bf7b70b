import type { Size } from '@engine/base/coordinates'
import { clamp } from '@engine/base/numbers'
import { getRandomNumber } from '@engine/base/random'
import {
  PARTICLE_MAX_DISTANCE,
  PARTICLE_MIN_DISTANCE,
  resolveParticleOrientationRadians,
  resolveParticleScaleMode,
  sampleParticleScaleMultiplier,
} from '@engine/content/stage/particle-options'
import type { ParticleEffectOptions } from '@engine/types/effects'
import { Sprite, type Texture } from 'pixi.js'

const RESISTENCE_FACTOR = 0.01
/** The tuning panel's mass sliders have no bounds, and a force is divided by the mass. */
const LIGHTEST_MASS = 0.1

export interface SpawnArea {
  left: number
  right: number
  top: number
  bottom: number
}

/** Larger than the view, so that particles come and go unseen. */
export function generateArea({ width, height }: Size): SpawnArea {
  return { left: -0.2 * width, right: 1.2 * width, top: -0.5 * height, bottom: 1.2 * height }
}

export function isInsideArea(area: SpawnArea, x: number, y: number): boolean {
  return x >= area.left && x <= area.right && y >= area.top && y <= area.bottom
}

/** What acts on every particle during one step. `dt` counts sixtieths of a second. */
type ParticleStep = ReturnType<typeof readStep>

export function readStep(options: ParticleEffectOptions, gustForce: number, dt: number) {
  const { gravity, wind, randomWalkSteps } = options
  return {
    dt,
    drag: options.airResistance * RESISTENCE_FACTOR,
    forceX: wind.force_x + gustForce,
    forceY: wind.force_y,
    forceZ: wind.force_z,
    gravityX: gravity.x,
    gravityY: gravity.y,
    gravityZ: gravity.z,
    kickChance: options.randomWalkProbability,
    kickX: randomWalkSteps.step_x,
    kickY: randomWalkSteps.step_y,
    kickZ: randomWalkSteps.step_z,
  }
}

/** Resistance may at most stop a particle. In a long step it would otherwise turn it round, faster each time. */
function slowDown(velocity: number, drag: number): number {
  return velocity * Math.max(0, 1 - Math.abs(velocity) * drag)
}

const spread = (width: number) => (Math.random() - 0.5) * width

/**
 * One flake, drop or leaf. There are thousands, so it holds plain numbers and a plain renderer sprite, and a step
 * allocates nothing. `z` is the depth: at 1 a particle has its natural size and speed.
 */
export class ParticleObject {
  readonly sprite: Sprite
  x = 0
  y = 0
  z = 1
  private opacity = getRandomNumber(0.5, 0.7)
  private mass = 1
  /** The size apart from the depth factor. */
  private size = 1
  private velocityX = 0
  private velocityY = 0
  private velocityZ = 0
  /** In radians, and radians a step. */
  private rotation = 0
  private skewX = 0
  private skewY = 0
  private readonly spin: number = 0
  private readonly spinSkewX: number = 0
  private readonly spinSkewY: number = 0

  constructor(texture: Texture, options: ParticleEffectOptions, area: SpawnArea) {
    const factors = options.randomVelocity
    const orientation = resolveParticleOrientationRadians(options.orientation_degrees)
    this.sprite = new Sprite(texture)
    this.sprite.anchor.set(0.5)
    this.velocityX = spread(factors.factor_x)
    this.velocityY = spread(factors.factor_y)
    this.velocityZ = spread(factors.factor_z)
    this.rotation = orientation ?? getRandomNumber(0, 2)
    if (orientation === undefined) {
      this.spin = spread(factors.factor_rotation_x) / Math.PI
      this.spinSkewY = spread(factors.factor_rotation_y) / Math.PI
      this.spinSkewX = spread(factors.factor_rotation_z) / Math.PI
    }
    this.scatter(area, this.z)
    this.renew(options)
  }

  get baseOpacity(): number {
    return this.opacity
  }

  get scale(): number {
    return this.size / Math.sqrt(this.z)
  }

  update(step: ParticleStep): void {
    const { dt } = step
    const perMass = dt / this.mass
    const drag = step.drag * perMass
    this.velocityX = slowDown(this.velocityX, drag) + step.forceX * perMass + step.gravityX * dt
    this.velocityY = slowDown(this.velocityY, drag) + step.forceY * perMass + step.gravityY * dt
    this.velocityZ = slowDown(this.velocityZ, drag) + step.forceZ * perMass + step.gravityZ * dt
    if (Math.random() <= step.kickChance) {
      this.velocityX += spread(2 * step.kickX)
      this.velocityY += spread(2 * step.kickY)
      this.velocityZ += spread(2 * step.kickZ)
    }
    const pace = dt / this.z
    this.x += this.velocityX * pace
    this.y += this.velocityY * pace
    this.z = clamp(this.z + this.velocityZ * pace, PARTICLE_MIN_DISTANCE, PARTICLE_MAX_DISTANCE)
    this.rotation += this.spin * dt
    this.skewX += this.spinSkewX * dt
    this.skewY += this.spinSkewY * dt
  }

  /** Brings a particle that has left the area back at the opposite edge, at a new depth. */
  respawn(options: ParticleEffectOptions, { left, right, top, bottom }: SpawnArea): void {
    if (this.x < left) this.x = right
    else if (this.x > right) this.x = left
    if (this.y < top) this.y = bottom
    else if (this.y > bottom) this.y = top
    const isLeavingDepthRange = this.velocityZ < 0 ? this.z <= options.depth_min : this.z >= options.depth_max
    if (isLeavingDepthRange) this.velocityZ = 0
    this.renew(options)
  }

  moveTo(x: number, y: number): void {
    this.x = x
    this.y = y
  }

  /** Moves the particle to a random place in the area. */
  scatter({ left, right, top, bottom }: SpawnArea, depth: number): void {
    this.moveTo(getRandomNumber(left, right), getRandomNumber(top, bottom))
    this.z = depth
  }

  /** Lets a fade-out start from what is on screen. */
  keepDrawnOpacity(): void {
    this.opacity = this.sprite.alpha
  }

  draw(x: number, y: number, scale: number, alpha: number): void {
    const { sprite } = this
    sprite.position.set(x, y)
    sprite.scale.set(scale)
    sprite.skew.set(this.skewX, this.skewY)
    sprite.rotation = this.rotation
    sprite.alpha = alpha
  }

  private renew(options: ParticleEffectOptions): void {
    this.z = getRandomNumber(options.depth_min, options.depth_max)
    const hasRandomMass = Math.random() < options.random_mass_possibility
    const mass = hasRandomMass ? getRandomNumber(options.random_mass_min, options.randon_mass_max) : options.mass
    this.mass = Math.max(LIGHTEST_MASS, mass)
    const hasRandomSize =
      resolveParticleScaleMode(options) === 'preset' && Math.random() < options.random_scale_possibility
    // A random size takes the depth factor twice: once here, and once more in `scale`.
    this.size = hasRandomSize
      ? getRandomNumber(options.random_scale_min, options.random_scale_max) / Math.sqrt(this.z)
      : sampleParticleScaleMultiplier(options)
  }
}
