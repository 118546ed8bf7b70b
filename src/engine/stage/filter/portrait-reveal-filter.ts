/*
 * Reveals a portrait in a shader by giving each pixel a rank and showing it once progress has
 * passed that rank. A wipe ranks by position along one axis, a dissolve by a pseudo-random value
 * per grid cell. The effect is fixed at construction; afterwards the setters write progress and
 * direction straight into the uniforms that the shader reads.
 */
import { StageFilter } from '@engine/application/render/stage-filter'
import { readStrictNumber } from '@engine/content/read'
import type { PortraitRevealEffect, ResolvedPortraitMotionDirection } from '@engine/types/portrait-motion'
import { UniformGroup } from 'pixi.js'

/**
 * With a softness of 0.1 and progress 0.5 the threshold is -0.1 + 0.5 * 1.2 = 0.5: ranks up to 0.4
 * are fully shown, ranks from 0.6 are hidden, and rank 0.5 is half shown. The early returns make
 * both ends exact and keep smoothstep from getting two equal edges.
 */
const PORTRAIT_REVEAL_FRAGMENT_SHADER = `
uniform float uMode;
uniform float uProgress;
uniform float uDirection;
uniform float uEdgeSoftness;
uniform float uGrainSize;
uniform float uSeed;

float shown(float rank) {
  if (uProgress <= 0.000001) return 0.0;
  if (uProgress >= 0.999999) return 1.0;
  if (uEdgeSoftness <= 0.000001) return rank < uProgress ? 1.0 : 0.0;
  // The soft band starts and ends just outside the picture.
  float threshold = -uEdgeSoftness + uProgress * (1.0 + 2.0 * uEdgeSoftness);
  return 1.0 - smoothstep(threshold - uEdgeSoftness, threshold + uEdgeSoftness, rank);
}

float wipeRank(vec2 position) {
  if (uDirection < 0.5) return position.x;
  if (uDirection < 1.5) return 1.0 - position.x;
  if (uDirection < 2.5) return position.y;
  return 1.0 - position.y;
}

float dissolveRank(vec2 position) {
  vec2 cell = floor(position * uOutputFrame.zw / max(1.0, uGrainSize));
  return fract(sin(dot(cell + uSeed, vec2(12.9898, 78.233))) * 43758.5453);
}

void main() {
  vec2 position = framePosition();
  finalColor = texture(uTexture, vTextureCoord) * shown(uMode < 0.5 ? wipeRank(position) : dissolveRank(position));
}
`

/**
 * These numbers must agree with the branches of wipeRank, which compares at 0.5, 1.5 and 2.5
 * because the uniform is a float.
 */
const DIRECTION_CODES = { left: 0, right: 1, up: 2, down: 3 } as const
/**
 * A flip is horizontal, so up and down stay as they are.
 */
const MIRRORED = { left: 'right', right: 'left', up: 'up', down: 'down' } as const

/**
 * Progress and direction start as placeholders that the constructor overwrites through the
 * setters. A wipe has no grain or seed, and its shader branch does not read them.
 */
function createUniforms(effect: PortraitRevealEffect) {
  const dissolve = effect.kind === 'dissolve' ? effect : undefined
  const float = (value: number) => ({ value, type: 'f32' as const })
  return new UniformGroup({
    uMode: float(dissolve ? 1 : 0),
    uProgress: float(0),
    uDirection: float(0),
    uEdgeSoftness: float(effect.edgeSoftness),
    uGrainSize: float(dissolve?.grainSize ?? 1),
    uSeed: float(dissolve?.seed ?? 0),
  })
}

/** The wipe or dissolve of a character's entrance and exit. Progress 0 shows nothing, 1 everything. */
export class PortraitRevealFilter extends StageFilter {
  private readonly uniforms: ReturnType<typeof createUniforms>['uniforms']
  private flippedX = false

  constructor(
    readonly effect: PortraitRevealEffect,
    { progress, flippedX }: { progress: number; flippedX: boolean },
  ) {
    // Kept in a local because `this` cannot be touched before super has returned.
    const revealUniforms = createUniforms(effect)
    super({ name: 'portrait-reveal', fragment: PORTRAIT_REVEAL_FRAGMENT_SHADER, resources: { revealUniforms } })
    this.uniforms = revealUniforms.uniforms
    this.setProgress(progress)
    this.setFlippedX(flippedX)
  }

  getProgress(): number {
    return this.uniforms.uProgress
  }

  setProgress(progress: number): void {
    this.uniforms.uProgress = readStrictNumber(progress, 0, 0, 1)
  }

  setFlippedX(flipped: boolean): void {
    this.flippedX = flipped
    // A dissolve has no direction, so its uniform stays at 0 and is not read.
    const direction = this.getLocalDirection()
    if (direction) this.uniforms.uDirection = DIRECTION_CODES[direction]
  }

  /** The edge of the screen at which a wipe starts; it mirrors with the portrait. */
  getLocalDirection(): ResolvedPortraitMotionDirection | undefined {
    if (this.effect.kind !== 'wipe') return undefined
    // A wipe from the left on a flipped portrait becomes 'right', code 1, whose rank is 1 - x: the
    // right edge appears first.
    return this.flippedX ? MIRRORED[this.effect.direction] : this.effect.direction
  }
}
