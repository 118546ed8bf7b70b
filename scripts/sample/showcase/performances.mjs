import { makeThunder } from '../sounds/thunder.mjs'
import { encodeWav } from '../sounds/wav.mjs'
import {
  block,
  call,
  choice,
  closeBox,
  fragment,
  heading,
  leave,
  line,
  option,
  scene,
  set,
  when,
} from '../story/blocks.mjs'
import { standing } from '../story/cast.mjs'
import { mediaFiles, mediaPath } from './media.mjs'

/**
 * @import { BlockProps, ChapterBlock } from '@engine/types/chapter'
 * @import { Step } from '../story/blocks.mjs'
 */

const THUNDER = mediaPath('thunder.wav')
const DRIZZLE = 'drizzle'

const tang = standing('tang', 'left')
const mio = standing('mio', 'right')

/** @type {(props: BlockProps, ...steps: Step[]) => Step[]} The blocks between the markers play on one timeline. */
const performance = (props, ...steps) => [block('performanceStart', props), ...steps, block('performanceEnd')].flat()

/** @type {(start: number, step: ChapterBlock) => ChapterBlock} Places a block on the timeline, in milliseconds. */
const at = (start, step) => ({ ...step, props: { ...step.props, segmentStart: start } })

/** @type {(duration: number, step: ChapterBlock) => ChapterBlock} */
const stays = (duration, step) => ({ ...step, props: { ...step.props, segmentHold: duration } })

/** @type {(props: BlockProps) => ChapterBlock} */
const camera = (props) => block('camera', { targets: 'scene,characters', easing: 'easeInOut', ...props })

const thunder = () => block('sound', { soundType: 'SE', soundId: 'thunder', uri: THUNDER })

/** @type {(text: string) => ChapterBlock} */
const paragraph = (text) => line('storyParagraph', text)

const storm = fragment(
  'performances-storm',
  '暴风雨',
  scene('station', 'cut', 0),
  ...performance(
    { name: '暴风雨', segmentEndBehavior: 'waitForClick' },
    set('storms', 1, '+='),
    tang.enters('calm', 'slide'),
    at(300, mio.enters('calm', 'slide')),
    at(300, camera({ zoom: 1.15, duration: '3000' })),
    at(800, stays(2200, tang('calm', '天黑得好快。'))),
    stays(2200, mio('calm', '嗯，要下雨了。')),
    at(5000, thunder()),
    at(
      5000,
      block('curtain', {
        op: 'fadeInOut',
        color: '#e8f0ff',
        fadeInDuration: 60,
        holdDuration: 60,
        fadeOutDuration: 500,
      }),
    ),
    at(
      5000,
      block('particle', {
        effectId: 'storm',
        preset: 'HEAVY_RAIN',
        textureUri: mediaPath('drop.webp'),
        optionsJson: JSON.stringify({ orientation_degrees: 0, scale_percent: 180 }),
        segmentLifetime: 9000,
      }),
    ),
    at(5300, stays(2000, tang('laugh', '哇！快跑！'))),
    at(7400, camera({ zoom: 1, duration: '1500' })),
    at(7400, leave('tang', 'slide')),
    at(7600, leave('mio', 'slide')),
    at(8400, stays(2400, paragraph('那天的雨，下了整整一夜。'))),
    stays(2600, paragraph('第二天早上，海面平得像一面镜子。')),
  ),
)

/** @type {import('./exhibits.mjs').Exhibit} Scenes that play by themselves, and a loop behind the story. */
export const performances = {
  chapter: {
    id: 'performances',
    name: '自己演的戏',
    fragments: [
      fragment(
        'performances',
        '自己演的戏',
        scene('station', 'cover', 600),
        heading('自己演的戏'),
        '接下来的十几秒不用点击，演完再点。\n打开菜单，它会停下来等你。',
        call(storm),
        '刚才那一段结束后，它等你点了一下才继续。',
        when('storms == 1', ['计数器：一场暴风雨。'], ['计数器不止一场。']),
        choice(option('再看一次', call(storm)), option('继续')),

        ...performance(
          { name: '细雨', segmentBackgroundLoop: true },
          block('particle', {
            effectId: DRIZZLE,
            preset: 'LIGHT_RAIN',
            textureUri: mediaPath('drop.webp'),
            optionsJson: JSON.stringify({ orientation_degrees: 0, scale_percent: 180 }),
            segmentLifetime: 4000,
          }),
          at(6000, camera({ zoom: 1.03, duration: '1500' })),
          at(7500, camera({ zoom: 1, duration: '1500' })),
        ),
        '这场细雨在对白背后一直循环：\n下一阵，停一阵，镜头轻轻呼吸。',
        tang('calm', '对白照常进行，存档读档之后它也还在。'),
        block('stopBackgroundPerformance'),
        leave('tang', 'fade'),
        block('particle', { mode: 'hide', effectId: DRIZZLE }),
        '现在停了。',
        closeBox(),
      ),
      storm,
    ],
  },
  variables: [{ name: 'storms', type: 'number', defaultValue: 0 }],
  files: { ...mediaFiles('drop.webp'), [`assets/${THUNDER}`]: encodeWav(makeThunder()) },
}
