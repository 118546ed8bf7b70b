// The chapters that the schedule returns to. The game finds them by their names.
import { block, closeBox, fragment, leave } from '../../story/blocks.mjs'
import { arriveAt, callTown } from './calls.mjs'
import { ena, kagenui, mafuyu, makoto, me, yiye } from './cast.mjs'

/** @import { Chapter } from '../../story/blocks.mjs' */

const closeCurtain = (duration = 0) =>
  block('curtain', { op: 'close', mode: 'full-screen', color: '#000000', duration })
const openCurtain = () => block('curtain', { op: 'open', mode: 'full-screen', duration: 900 })

/** @type {Chapter} */
export const map = {
  id: 'town-map',
  name: '小镇地图',
  fragments: [fragment('town-map', '小镇地图', closeBox(), ...arriveAt('town', 'errands'), callTown('show-map'))],
}

/** @type {Chapter} */
export const studio = {
  id: 'studio',
  name: 'Tallowby 工作室',
  fragments: [
    fragment(
      'studio',
      'Tallowby 工作室',
      closeBox(),
      closeCurtain(),
      ...arriveAt('studio', 'late-lamp'),
      openCurtain(),
      callTown('workshop'),
      closeCurtain(280),
    ),
  ],
}

const artist = mafuyu('left-edge')
const writer = makoto('left')
const accountant = ena('center')
const engineer = kagenui('right')
const tester = yiye('right-edge')
/** Later ones stand in front, so those with the widest hair come first and hide no face. */
const entrance = [tester, artist, accountant, writer, engineer]

/** @type {Chapter} */
export const ending = {
  id: 'playtest-day',
  name: '试玩会',
  fragments: [
    fragment(
      'playtest-day',
      '试玩会',
      closeBox(),
      closeCurtain(),
      ...arriveAt('playtest', 'errands'),
      openCurtain(),
      '第八天的傍晚，镇上的人比椅子多。',
      ...entrance.map((figure) => figure.enters('smile', 'fade')),
      writer('smile', '制作人，门口在排队！[wait=300]有人从上午就来了！'),
      accountant('calm', '那是卖烤红薯的。[wait=300]不过他也领了号。'),
      tester('smile', '第一位玩家把跳跃键按了四十下。他在笑。我记下来了。'),
      artist('smile', '有个小孩问我，标题画面的天空是几点钟的。[wait=400]我说，是你回家的那个点。'),
      engineer('calm', '没崩溃。'),
      engineer('surprised', '……我再说一遍。[wait=500]没崩溃。'),
      me('走吧，去看看大家怎么说。'),
      closeBox(),
      callTown('playtest-report'),
      '最后一个玩家放下手柄的时候，外面的路灯正好亮了。',
      writer('smile', '所以，下一版什么时候开工？'),
      accountant('calm', '先吃饭。[wait=300]公账。'),
      '五个人同时看向你，又同时欢呼起来。',
      '[size=56]谢谢你来试玩。[/size]',
      ...['mafuyu', 'makoto', 'ena', 'kagenui', 'yiye'].map((id) => leave(id, 'fade')),
      closeBox(),
      block('returnToEntry'),
    ),
  ],
}
