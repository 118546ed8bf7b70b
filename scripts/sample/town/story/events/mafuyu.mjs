import { choice, closeBox, option } from '../../../story/blocks.mjs'
import { learn, receive, visit } from '../calls.mjs'
import { mafuyu, me } from '../cast.mjs'

const front = mafuyu('center')
const left = mafuyu('left')

export const namelessBlue = visit(
  'nameless-blue',
  '还没有名字的蓝',
  'atelier',
  ['mafuyu'],
  '美术教室的地上摆着十二只纸杯，每一只里都是蓝色。',
  front.enters('calm', 'fade'),
  front('calm', '别踩。从左边数，“冰箱灯的蓝”“考试前的蓝”，还有“他说没事的时候的蓝”。'),
  me('标题画面的天空，用哪一杯？'),
  front('calm', '都不对。太晴了，像广告。'),
  '她把画笔伸进第十二杯，又缩回来，好像怕吵醒它。',
  front('calm', '这一杯还没有名字。你看见它，想到什么？'),
  closeBox(),
  choice(
    option(
      '“放学以后，还不想回家。”',
      front('surprised', '……啊。'),
      '她在杯子上写下：[wait=400]“还不想回家的蓝”。写得很慢，一笔都没有改。',
      front('smile', '就是它了。玩家打开游戏的时候，也是这么想的吧。'),
      learn('art', 3, { 进度: 1, 好感: 4 }),
    ),
    option(
      '“像影缝的显示器死机了。”',
      front('surprised', '噗。'),
      front('smile', '对不起，[wait=300]影缝，对不起。可是真的好像。'),
      '她笑得把贝雷帽都碰歪了，顺手在天上点了一颗白色的光标。',
      learn('art', 2, { 进度: 1, 好感: 3 }),
    ),
  ),
  front('calm', '这一杯剩下的给你。没有名字的颜色，放在口袋里不会打架。'),
  receive('blue'),
)

export const borrowedWind = visit(
  'borrowed-wind',
  '借一阵风',
  'riverside',
  ['mafuyu'],
  '河边的栏杆旁支着一副画架。画架在，画布在，[wait=400]人踮着脚，正在跟一阵风较劲。',
  front.enters('surprised', 'slide'),
  front('surprised', '制作人，帮我按住右上角！它想走！'),
  me('你在画什么？'),
  front('calm', '风。昨天画了树，前天画了旗子。可那些都是被吹的，不是风。'),
  '话音刚落，画布挣脱了四只手，越过栏杆，稳稳落在一艘运橘子的船上。',
  '船没有停。船夫朝你们挥了挥帽子。',
  left.stepsHere('surprised'),
  closeBox(),
  choice(
    option(
      '沿着河岸追！',
      '你们追过两座桥，一直追到码头。船夫把画布递还给你，背面沾了半个橘子印。',
      left('smile', '原来是这样。[wait=300]风就是……追不上，又舍不得停。'),
      '她在橘子印旁边签了名。',
      learn('art', 2, { 好感: 4 }),
    ),
    option(
      '“让它去吧。它正在被风画。”',
      left('calm', '……'),
      left('smile', '制作人，你偶尔会说出很贵的话。'),
      '傍晚，船夫把画送了回来。水渍漫过半张纸，像谁在上面呼了一口气。',
      learn('art', 4, { 好感: 3 }),
    ),
  ),
  left('smile', '给。我把剩下的卷起来了，还热着。'),
  receive('wind'),
)

export const posterTooHigh = visit(
  'poster-too-high',
  '贴得太高的海报',
  'market',
  ['mafuyu'],
  '商业街的灯柱上贴着你们的海报。很好看，[wait=400]就是离地三米。',
  front.enters('surprised', 'fade'),
  front('surprised', '制、制作人！这不是我贴的。[wait=400]……是我贴的。'),
  me('谁看得见？'),
  front('calm', '没有人。所以没有人会说不好看。'),
  '包子铺的老板仰着头，端着蒸笼，已经看了很久。',
  closeBox(),
  choice(
    option(
      '“老板，您觉得怎么样？”',
      '“天这个颜色，”老板说，“跟我收摊的时候一样。”',
      front('surprised', '……'),
      front('smile', '制作人，梯子借我。我想贴低一点。'),
      learn('art', 3, { 进度: 1, 好感: 4 }),
    ),
    option(
      '“那我们站高一点看。”',
      '你们爬上二楼的天台，海报正好在眼前。底下的人也跟着抬头，然后一个接一个爬了上来。',
      front('smile', '好多人。[wait=300]他们没有说话，只是在看。'),
      learn('art', 2, { 进度: 1, 好感: 3 }),
    ),
  ),
  '老板追出来，把你们的海报券塞进真冬的口袋，连同两个包子。',
  receive('coupon'),
)
