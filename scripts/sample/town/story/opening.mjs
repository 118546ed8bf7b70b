import { block, choice, closeBox, fragment, leave, option, set } from '../../story/blocks.mjs'
import { arriveAt, callTown } from './calls.mjs'
import { kagenui, makoto, me } from './cast.mjs'

const STUDIO_NAME = '工作室名称'
const front = makoto('center')
const left = makoto('left')
const right = kagenui('right')
const leftAside = makoto('left-edge')
const rightAside = kagenui('right-edge')

/** @type {import('../../story/blocks.mjs').Chapter} */
export const opening = {
  id: 'opening',
  name: '序章 报名表',
  fragments: [
    fragment(
      'opening',
      '报名表',
      ...arriveAt('title', 'errands'),
      block('showExtensionUI', { target: 'slot:internal.system.title', modal: true }),
      ...arriveAt('studio', 'late-lamp'),
      '早上七点，工作室的门铃响了三声。',
      '第一声是快递，第二声是隔壁来借酱油的。[wait=400]第三声，是截止日期。',
      front.enters('smile', 'slide'),
      front('smile', '制作人！镇上贴告示了，八天以后办试玩会！我已经替我们报名了。'),
      me('……我们有游戏了？'),
      front('calm', '有标题。'),
      front('smile', '还有一张地图、半个开头，和五个非常乐观的人。'),
      left.stepsHere('calm'),
      right.enters('calm', 'slide'),
      right('calm', '四个半。我只乐观了一半。'),
      left('surprised', '影缝！你是从哪儿冒出来的？'),
      right('calm', '桌子底下。昨晚的程序在那儿崩溃的，我去陪它。'),
      '真琴把报名表拍在桌上。第一栏还空着。',
      left('calm', '工作室叫什么？门口的牌子是上一任房客留下的。'),
      closeBox(),
      // The card would cover their faces.
      leftAside.stepsHere('calm'),
      rightAside.stepsHere('calm'),
      choice(
        option(
          '就用牌子上的“Tallowby 工作室”',
          set(STUDIO_NAME, ''),
          leftAside('smile', '好！省下一块牌子的钱。惠娜听见会流泪的。'),
        ),
        option(
          '起一个新名字',
          closeBox(),
          block('playerInput', {
            variable: STUDIO_NAME,
            title: '小镇试玩会 · 报名表',
            description: '写在第一栏。字迹工整的有加分，真琴说的。',
            label: '工作室名称',
            placeholder: '比如：半夜面馆工作室',
            confirmText: '写好了',
            requiredText: '第一栏不能空着',
            maxLength: 12,
          }),
          leftAside('smile', '“{{工作室名称}}”！念起来就像有下一作的样子。'),
          rightAside('calm', '先有这一作。'),
        ),
      ),
      leftAside('calm', '白天去镇上转转，大家都散在外面找灵感。忙完了再回来，做一件正经事。'),
      rightAside('calm', '一天一件。做两件的人，第三天会去桌子底下。'),
      leftAside('smile', '八天，够了！'),
      leftAside('calm', '[wait=600]……大概。'),
      leave('makoto', 'fade'),
      leave('kagenui', 'fade'),
      closeBox(),
      callTown('initialize'),
    ),
  ],
}
