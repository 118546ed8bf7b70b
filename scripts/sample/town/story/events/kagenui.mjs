import { choice, closeBox, option } from '../../../story/blocks.mjs'
import { learn, receive, visit } from '../calls.mjs'
import { kagenui, me } from '../cast.mjs'

const front = kagenui('center')

export const seventhLaunch = visit(
  'seventh-launch',
  '第七次起飞',
  'arcade',
  ['kagenui'],
  '模型展馆的发射台边，影缝蹲在一圈烧黑的痕迹中间。一共六圈。',
  front.enters('calm', 'fade'),
  front('calm', '第六次，飞了四厘米。'),
  me('进步了？'),
  front('calm', '第五次是五厘米。'),
  '她把火箭拆开，零件按大小排成一行。最后一颗螺丝，比别的亮一点。',
  front('calm', '每个零件单独测都是好的。装在一起，就不飞。[wait=400]跟我们的游戏一样。'),
  closeBox(),
  choice(
    option(
      '“倒计时改成从七开始。”',
      front('calm', '……这没有任何道理。'),
      '她还是改了。七、六、五——',
      '火箭冲过二楼的栏杆，撞响了展馆的铜钟。全场鼓掌。',
      front('surprised', '点火器要预热七秒。[wait=500]你怎么知道的？'),
      me('我不知道。'),
      front('smile', '我会写进注释里的。“制作人说的，别删。”'),
      learn('engineering', 3, { 进度: 1, 好感: 4 }),
    ),
    option(
      '“先去吃午饭。”',
      front('calm', '修好再吃。'),
      me('它又不会跑。'),
      front('surprised', '……问题就是它不会跑。'),
      '她被自己的话逗笑了，很小声。回来的时候，嘴里还叼着吸管，两分钟就找到了那根松掉的线。',
      learn('engineering', 2, { 进度: 1, 好感: 5 }),
    ),
  ),
  front('calm', '多出来一颗螺丝。给你。总有一天会发现它是哪里的。'),
  receive('screw'),
)

export const quietMode = visit(
  'quiet-mode',
  '安静模式',
  'coffee',
  ['kagenui'],
  '影缝坐在栗窗最里面的角落，戴着那副从不离身的耳机。',
  front.enters('calm', 'fade'),
  '你在她对面坐下，等一首歌放完。[wait=600]等了很久。',
  me('在听什么？'),
  front('calm', '没有。线是断的。'),
  me('什么时候断的？'),
  front('calm', '买来的时候。[wait=400]戴着它，就没人跟我说话。安静模式。'),
  '你想了想，站起来，打算把椅子还给安静。',
  front('surprised', '等等。[wait=500]……没说你。'),
  '她把一边的耳机挪开，刚好够听见一个人。',
  closeBox(),
  choice(
    option(
      '聊聊那个修不好的错误',
      front('calm', '玩家走到地图边上，会掉下去。'),
      me('掉到哪儿？'),
      front('calm', '桌子底下。[wait=300]我在那儿放了一只猫。还没有人发现。'),
      front('smile', '你是第一个知道的。'),
      learn('engineering', 2, { 进度: 1, 好感: 4 }),
    ),
    option(
      '什么也不说，一起坐着',
      '窗外的栗子掉了三颗。店里的钟走了一圈。',
      front('smile', '……刚才这个，可以再来一次吗？'),
      learn('engineering', 2, { 好感: 5 }),
    ),
  ),
  '结账的时候，老板说里面那位已经付过了，还多付了一杯。',
  receive('latte'),
)

export const rooftopSignal = visit(
  'rooftop-signal',
  '楼顶的进度条',
  'town',
  ['kagenui'],
  '岚渡科技的楼顶，影缝抱着电脑，坐在停机坪的正中间。',
  front.enters('calm', 'fade'),
  front('calm', '全镇最快的网。[wait=300]别踩那条线，直升机会生气。'),
  '屏幕上，进度条停在百分之九十九。',
  me('还要多久？'),
  front('calm', '它说一分钟。[wait=400]四十分钟以前说的。'),
  '风很大。百分之九十九一动不动，像在看风景。',
  closeBox(),
  choice(
    option(
      '“进度条也是你写的吧？”',
      front('surprised', '……'),
      front('calm', '前面九十九格是我画的。最后一格是真的。'),
      me('为什么？'),
      front('smile', '人等不了一百格。等一格，可以。'),
      learn('engineering', 3, { 进度: 1, 好感: 3 }),
    ),
    option(
      '陪它一起看风景',
      '你们数了河上的船，数了红色的屋顶，数到第二十三座的时候——',
      '[shake=2]“叮。”[/shake]',
      front('surprised', '好了。'),
      front('smile', '……早知道，应该再写慢一点。'),
      learn('engineering', 2, { 好感: 5 }),
    ),
  ),
  '下楼时，她把一颗螺丝放进你手心：“停机坪上捡的。希望不是直升机的。”',
  receive('screw'),
)
