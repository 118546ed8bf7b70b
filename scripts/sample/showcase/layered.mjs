import { COLD_VARIABLE } from '../pictures/cast/layered-mio.mjs'
import { block, closeBox, fragment, heading, leave, scene, set } from '../story/blocks.mjs'
import { standing, voiced } from '../story/cast.mjs'

const mio = standing('mio', 'left')
const tang = standing('tang', 'right')

/** @param {'set' | 'off'} state */
const speakingRules = (state) =>
  block('portraitStyleRule', { performanceStateVersion: 1, stateSpeaking: state, stateCrossfade: state })

/** @type {import('./exhibits.mjs').Exhibit} A character that the player puts together from parts. */
export const layered = {
  chapter: {
    id: 'layered',
    name: '分层立绘',
    fragments: [
      fragment(
        'layered',
        '分层立绘',
        scene('lighthouse-lit', 'cover', 600),
        speakingRules('set'),
        mio.enters('letter', 'fade'),
        tang.enters('calm', 'fade'),
        heading('分层立绘'),
        '澪是由一层层部件叠成的。她会眨眼、呼吸，头发随风摆动。',
        mio('letter', '没有配音的时候，口型跟着文字走：啊，喔，咿，呜。对话框里的我也一样。'),
        mio('letter', '你看，灯亮了。', voiced('voice/light.wav')),
        tang('calm', '轮到我说话，她就闭上嘴，暗下去。'),
        mio('letter', '话说到一半，[wait=500][expression=letter-sad]表情也可以变。'),
        set(COLD_VARIABLE, true),
        '起风了。故事只改了一个变量，她自己围上了围巾。',
        mio('letter', '这样就暖和了。'),
        set(COLD_VARIABLE, false),
        '风停了。她淡出时是一整张画，不会透出下面的部件。',
        speakingRules('off'),
        block('removeCharacter', { characterId: 'mio', motionPreset: 'fade', motionDuration: 1500 }),
        leave('tang', 'fade'),
        closeBox(),
      ),
    ],
  },
  variables: [{ name: COLD_VARIABLE, type: 'bool', defaultValue: false }],
}
