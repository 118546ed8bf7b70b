/*
 * Describes the tuning panel's sliders as data and draws random options from many of the same
 * ranges. Each control joins a label, a starting value and limits with a function that writes the
 * changed value into the options record it was built from. A mark tells whether the running
 * particles pick the change up by themselves or have to be created again. Starting values are read
 * once, when the folders are built, so another record needs new folders.
 */
import { getRandomNumber } from '@engine/base/random'
import { PARTICLE_MAX_DISTANCE, PARTICLE_MIN_DISTANCE } from '@engine/content/stage/particle-options'
import type { DebugParameter, DebugValue } from '@engine/types/debug'
import type { ParticleEffectOptions } from '@engine/types/effects'

interface Control {
  parameter: DebugParameter
  /**
   * Takes whatever kind of value the panel edits, a number or a point, so each control converts or
   * checks it for itself.
   */
  write(value: DebugValue): void
  /** The option is read on every frame. Any other change needs a new population. */
  isLive?: boolean
}

export interface ControlFolder {
  title: string
  isCollapsed?: boolean
  controls: Record<string, Control>
}

type Range = Pick<DebugParameter, 'min' | 'max' | 'step'>

const range = (min: number, max: number, step: number) => ({ min, max, step })

/**
 * Has no `min` or `max`, so the panel accepts zero and negative numbers here, and
 * `getRandomParams` cannot draw from it.
 */
const UNBOUNDED = { step: 0.1 }
const CHANCE = range(0, 1, 0.01)
/**
 * Starts at the lightest mass that a particle accepts, so this slider's whole range takes effect.
 */
const MASS = range(0.1, 10, 0.1)
const SPEED = range(0, 100, 0.1)
const SPIN = range(0, 10, 0.1)
const GRAVITY = range(-50, 50, 0.1)
const WIND = range(-100, 100, 1)
/**
 * Far narrower than `WIND`, because depth also divides a particle's speed and shrinks its size.
 * With mass 1 and no drag, the strongest force adds 0.005 to the depth velocity in each step of
 * one sixtieth, 0.3 after sixty.
 */
const DEPTH_WIND = range(-0.005, 0.005, 0.00001)
const RESISTANCE = range(0, 5, 0.01)
const GUST_INTERVAL = range(0, 100, 1)
const GUST_DURATION = range(0, 1000, 1)
/**
 * Holds magnitudes only. The leftward limit is stored as a negative number, and its control and
 * the random draw turn the sign.
 */
const GUST_FORCE = range(0, 20, 0.1)
const KICK = range(0, 5, 0.1)
const DEPTH_KICK = range(0, 0.1, 0.001)

/**
 * `Number` also turns numeric text into a number. A point would become NaN, so the gravity control
 * brings its own `write`.
 */
export function numberControl(label: string, value: number, limits: Range, write: (value: number) => void): Control {
  return { parameter: { label, value, ...limits }, write: (changed) => write(Number(changed)) }
}

/**
 * `NoInfer` makes the key alone decide the type, so a key that is misspelt or not numeric in the
 * record fails to compile. The record is kept by reference and has to be the one the effect reads.
 */
function slider<Key extends string>(label: string, record: NoInfer<Record<Key, number>>, key: Key, limits: Range) {
  return numberControl(label, record[key], limits, (value) => {
    record[key] = value
  })
}

/**
 * Returns a marked copy. Its `write` is the same function and still changes the same record.
 */
export const live = (control: Control): Control => ({ ...control, isLive: true })

/** The panel's folders for these options. Their controls write into the record itself. */
export function createAllParams(options: ParticleEffectOptions): ControlFolder[] {
  // These are the nested records themselves. Copies would leave the sliders without effect on the
  // particles.
  const { gravity, wind, randomVelocity, randomWalkSteps } = options
  const depthRange = (step: number) => range(PARTICLE_MIN_DISTANCE, PARTICLE_MAX_DISTANCE, step)
  return [
    {
      title: '基础参数',
      controls: {
        count: slider('粒子数量', options, 'count', range(1, 5000, 1)),
        depthMin: numberControl('粒子最小深度', options.depth_min, depthRange(0.1), (depth) => {
          // Keeps the minimum from passing the maximum, since depths are drawn between the two.
          // With a range of 1 to 20, entering 80 here gives 80 to 80.
          options.depth_min = depth
          options.depth_max = Math.max(depth, options.depth_max)
        }),
        depthMax: numberControl('粒子最大深度', options.depth_max, depthRange(1), (depth) => {
          // The mirror case: with a range of 10 to 20, entering 5 here gives 5 to 5.
          options.depth_max = depth
          options.depth_min = Math.min(depth, options.depth_min)
        }),
      },
    },
    {
      title: '粒子质量',
      isCollapsed: true,
      controls: {
        mass: slider('粒子质量', options, 'mass', MASS),
        randomMassPossibility: slider('触发质量随机的概率', options, 'random_mass_possibility', CHANCE),
        randonMassMin: slider('最小随机质量', options, 'random_mass_min', UNBOUNDED),
        randonMassMax: slider('最大随机质量', options, 'randon_mass_max', UNBOUNDED),
      },
    },
    {
      title: '粒子随机缩放(随机改变粒子sprite大小，其他不变)',
      isCollapsed: true,
      controls: {
        randomScalePossibility: slider('触发随机缩放的概率', options, 'random_scale_possibility', CHANCE),
        randomScaleMin: slider('随机缩放最小倍数', options, 'random_scale_min', UNBOUNDED),
        randomScaleMax: slider('随机缩放最大倍数', options, 'random_scale_max', UNBOUNDED),
      },
    },
    {
      title: '粒子随机速度 (系数越大，波动越大)',
      isCollapsed: true,
      controls: {
        randomVelocity_x: slider('随机初速度系数-X', randomVelocity, 'factor_x', SPEED),
        randomVelocity_y: slider('随机初速度系数-Y', randomVelocity, 'factor_y', SPEED),
        randomVelocity_z: slider('随机初速度系数-Z', randomVelocity, 'factor_z', SPEED),
        randomVelocity_rotation_x: slider('随机初速度系数-旋转-X', randomVelocity, 'factor_rotation_x', SPIN),
        randomVelocity_rotation_y: slider('随机初速度系数-旋转-Y', randomVelocity, 'factor_rotation_y', SPIN),
        randomVelocity_rotation_z: slider('随机初速度系数-旋转-Z', randomVelocity, 'factor_rotation_z', SPIN),
      },
    },
    {
      title: '重力参数',
      controls: {
        gravityXY: live({
          parameter: { label: '重力-X-Y', value: { x: gravity.x, y: gravity.y }, ...GRAVITY },
          write(value) {
            // Changes the existing object, which the effect reads on every frame, and leaves the
            // depth part `z` as it was. A value that is not a point is ignored.
            if (typeof value === 'object') Object.assign(gravity, { x: value.x, y: value.y })
          },
        }),
      },
    },
    {
      title: '风力参数',
      controls: {
        windX: live(slider('风力-X', wind, 'force_x', WIND)),
        windY: live(slider('风力-Y', wind, 'force_y', WIND)),
        windZ: live(slider('风力-Z', wind, 'force_z', DEPTH_WIND)),
      },
    },
    { title: '空气阻力', controls: { airResistance: live(slider('空气阻力', options, 'airResistance', RESISTANCE)) } },
    {
      title: '随机风力',
      isCollapsed: true,
      controls: {
        randomWindTimeInterval: slider('随机风力-时间间隔(单位:dt)', wind, 'random_wind_interval', GUST_INTERVAL),
        randomWindDuration: slider('随机风力-持续时间(单位:dt)', wind, 'random_wind_duration', GUST_DURATION),
        randomWindForceXMin: numberControl(
          '随机风力-X轴负向最大值',
          -wind.random_wind_force_x_min,
          GUST_FORCE,
          (force) => {
            // The slider shows the leftward force without its sign: a stored -8 appears as 8, and
            // entering 5 stores -5.
            wind.random_wind_force_x_min = -force
          },
        ),
        randomWindForceXMax: slider('随机风力-X轴正向最大值', wind, 'random_wind_force_x_max', GUST_FORCE),
        smoothWindFactor: slider(
          '风力平滑系数\n(0: 不平滑, 1: 完全平滑)',
          wind,
          'smooth_wind_factor',
          range(0, 1, 0.1),
        ),
      },
    },
    {
      title: '随机行走',
      isCollapsed: true,
      controls: {
        randomWalkProbability: live(slider('随机行走概率', options, 'randomWalkProbability', CHANCE)),
        randomWalkStepX: live(slider('随机行走X方向最大步长', randomWalkSteps, 'step_x', KICK)),
        randomWalkStepY: live(slider('随机行走Y方向最大步长', randomWalkSteps, 'step_y', KICK)),
        randomWalkStepZ: slider(
          '随机行走Z方向最大步长\n(步长过大可能会造成意外表现)',
          randomWalkSteps,
          'step_z',
          DEPTH_KICK,
        ),
      },
    },
  ]
}

/** Other motion for the same count, depths and sizes. */
export function getRandomParams(options: ParticleEffectOptions): ParticleEffectOptions {
  // Asks for both bounds, so a range without them is refused by the type check.
  const draw = ({ min, max }: { min: number; max: number }) => getRandomNumber(min, max)
  // The spread comes first, so the drawn values replace the old ones and everything not named
  // below stays, such as the bounds of the random mass. The motion records are new objects, and
  // the given options are not changed.
  return {
    ...options,
    mass: draw(MASS),
    random_mass_possibility: draw(CHANCE),
    random_scale_possibility: draw(CHANCE),
    randomVelocity: {
      factor_x: draw(SPEED),
      factor_y: draw(SPEED),
      factor_z: draw(SPEED),
      factor_rotation_x: draw(SPIN),
      factor_rotation_y: draw(SPIN),
      factor_rotation_z: draw(SPIN),
    },
    gravity: { x: draw(GRAVITY), y: draw(GRAVITY), z: options.gravity.z },
    wind: {
      force_x: draw(WIND),
      force_y: draw(WIND),
      force_z: draw(DEPTH_WIND),
      random_wind_interval: draw(GUST_INTERVAL),
      random_wind_duration: draw(GUST_DURATION),
      random_wind_force_x_min: -draw(GUST_FORCE),
      random_wind_force_x_max: draw(GUST_FORCE),
      smooth_wind_factor: draw(CHANCE),
    },
    airResistance: draw(RESISTANCE),
    randomWalkProbability: draw(CHANCE),
    randomWalkSteps: { step_x: draw(KICK), step_y: draw(KICK), step_z: draw(DEPTH_KICK) },
  }
}
