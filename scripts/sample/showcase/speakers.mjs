import { encodePng } from '../../png.mjs'
import { block, call, choice, closeBox, fragment, heading, leave, option, scene } from '../story/blocks.mjs'
import { standing } from '../story/cast.mjs'
import { layersOf } from './scenes.mjs'

/** @import { BlockProps, ChapterBlock } from '@engine/types/chapter' */

const LAMPLIT = 'post-office-lamplit'
/** Light falls only on a layer that has a map. This one says that the whole layer faces the viewer. */
const FLAT_NORMALS = 'images/scenes/flat-normals.png'

/** @type {import('@engine/types/project-meta').SceneDefinition} */
export const lamplitPostOffice = {
  id: LAMPLIT,
  name: '点着灯的邮局',
  layers: layersOf('post-office').map((layer) => ({ ...layer, normalMapPath: FLAT_NORMALS })),
  lighting: { enabled: true, ambient: 0.35, intensity: 1.4, color: '#ffd9a0', position: [0.5, 0.25, 0.3] },
}

const NEAR_AND_FAR = {
  id: 'near-and-far',
  name: '一近一远',
  slots: [
    { id: 'near', name: '近', left: 36, top: 62, depth: 1 },
    { id: 'far', name: '远', left: 64, top: 52, depth: 1.5 },
  ],
}

/** What blocks take from the project when they switch a section to "set", in other chapters too. */
const PERFORMANCE = {
  rule: {
    speakingBrightness: 1,
    inactiveSaturation: 0.82,
    focusMotionStrength: 0.5,
    focusMotionCameraZoom: 1.15,
    focusMotionBackgroundMode: 'follow',
    focusMotionNarrationCamera: 'center',
    focusMotionNarrationCameraZoom: 1,
    focusMotionFollowMode: 'follow',
    focusMotionDuration: 600,
    focusMotionRealAperture: 1.2,
    focusMotionRealRoll: 3,
    focusMotionBreathAmplitude: 1.5,
  },
  expressionTransition: { durationMs: 400 },
  avatarTransition: { durationMs: 400 },
  cameraStagings: [NEAR_AND_FAR],
}

const mio = standing('mio', 'left')
const tang = standing('tang', 'right')

/** @type {(sections: BlockProps) => ChapterBlock} Sections that it does not name stay as they are. */
const perform = (sections) => block('portraitStyleRule', { performanceStateVersion: 1, ...sections })

const takePlaces = () =>
  perform({ stateStaging: NEAR_AND_FAR.id, stateStagingCast: JSON.stringify({ near: 'mio', far: 'tang' }) })

/** An arm, a called fragment and a chapter each direct only the characters that they have shown themselves. */
const showBoth = () => [mio.enters('calm', 'none'), tang.enters('calm', 'none')]

const called = fragment(
  'speakers-called',
  '被调用的片段',
  showBoth(),
  tang('calm', '这里是被调用的片段，规则跟了进来。'),
  mio('calm', '片段的最后一句是我说的。'),
)

/** @type {import('./exhibits.mjs').Exhibit} Styles, crossfades, stagings, both cameras and the breath. */
export const speakers = {
  chapter: {
    id: 'speakers',
    name: '谁在说话',
    fragments: [
      fragment(
        'speakers',
        '谁在说话',
        scene('station', 'cover', 600),
        perform({ stateSpeaking: 'set', stateCrossfade: 'set' }),
        mio.enters('calm', 'fade'),
        tang.enters('calm', 'fade'),
        heading('谁在说话'),
        mio('calm', '说话的人亮起来，另一个人暗下去。'),
        tang('calm', '现在轮到我了。'),
        '旁白的时候，两个人都是柔和的。',
        mio('calm', '选一个吧。'),
        choice(
          option('听阿棠说', showBoth(), tang('calm', '在选项里面，亮的也是说话的人。')),
          option('听旁白', showBoth(), '在选项里面，旁白也让两个人都柔和下来。'),
        ),
        mio('calm', '选项结束，又轮到我亮了。'),
        tang('calm', '接下来调用一个片段。'),
        call(called),
        tang('calm', '片段结束，亮的是我。'),
        tang('laugh', '换表情的时候，立绘和头像都是渐变过去的。'),
        takePlaces(),
        '站位方案让两个人走到一近一远的位置。',
        perform({ stateStaging: 'none' }),
        '取消站位，她们又走了回来。',
      ),
      called,
    ],
  },
  sequel: {
    id: 'speakers-followed',
    name: '镜头跟着说话的人',
    fragments: [
      fragment(
        'speakers-followed',
        '镜头跟着说话的人',
        showBoth(),
        mio('smile', '这已经是下一章了，规则还在。'),

        perform({ stateCamera: 'spatial' }),
        tang('calm', '焦点镜头滑向说话的人。'),
        mio('calm', '点得再快，它也不会顿一下。'),
        tang('laugh', '真的，再试一次。'),
        '旁白时，它回到中间。',

        perform({ stateCamera: 'real' }),
        takePlaces(),
        mio('calm', '这是实景镜头。它对准我，远处就虚了。'),
        tang('calm', '横移的时候，它会荡一下、歪一下，然后站直。'),
        '旁白时，它退回全景。',
        block('camera', { realShot: 'true', realShotSubject: 'tang', realShotSize: 2.2, realShotHold: 'line' }),
        mio('calm', '这一句是我说的，镜头却被指定去看阿棠。'),
        mio('smile', '只管一句。现在它回来了。'),
        perform({ stateCamera: 'off', stateStaging: 'none' }),

        scene(LAMPLIT, 'cover', 600),
        perform({ stateBreath: 'set' }),
        '舞台在呼吸，像手持的镜头。灯光留在原处。',
        tang('calm', '有人说话时，它会稳一些。'),
        perform({ stateBreath: 'off' }),
        '呼吸慢慢停下，画面完全静止。',

        perform({ stateSpeaking: 'off', stateCrossfade: 'off' }),
        leave('mio', 'fade'),
        leave('tang', 'fade'),
        closeBox(),
      ),
    ],
  },
  extendMeta(meta) {
    const scenes = meta.scenes?.scenes ?? []
    const globalSettings = { ...meta.characters?.globalSettings, portraitPerformance: PERFORMANCE }
    return {
      ...meta,
      scenes: { scenes: [...scenes, lamplitPostOffice] },
      characters: { ...meta.characters, globalSettings },
    }
  },
  files: { [`assets/${FLAT_NORMALS}`]: encodePng(Uint8Array.of(128, 128, 255), 1, 1) },
}
