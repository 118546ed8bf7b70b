import { choice, closeBox, option } from '../../../story/blocks.mjs'
import { learn, receive, visit } from '../calls.mjs'
import { ena, kagenui, me, yiye } from '../cast.mjs'

const front = yiye('center')
const left = yiye('left')
const right = kagenui('right')
const accountant = ena('right')

export const doNotPress = visit(
  'do-not-press',
  '请勿按下',
  'company',
  ['yiye'],
  '岚渡科技的大厅里新装了一个红色按钮，下面写着：[wait=400]“请勿按下”。',
  front.enters('smile', 'slide'),
  front('smile', '制作人！站那儿别动，你是第四十一个！'),
  me('第四十一个什么？'),
  front('calm', '看见它的人。三十八个按了，一个闻了闻，还有一个跟它道歉。'),
  front('calm', '我在测大家的手。手比嘴诚实。[wait=300]请吧，就当我不在。'),
  closeBox(),
  choice(
    option(
      '按下去',
      '[shake=2]“叮——”[/shake] 天花板打开，掉下来一张纸条：“谢谢，你是个玩家。”',
      front('smile', '每个人看完都会笑，然后再按一次！我们游戏里就缺这个！'),
      '你又按了一次。[wait=400]确实。',
      learn('engineering', 2, { 进度: 1, 好感: 3 }),
    ),
    option(
      '转身，去按旁边的电灯开关',
      front('surprised', '……诶？'),
      '灯灭了。整个大厅的人都发出“哦——”的一声。',
      front('surprised', '没有人按过那个！[wait=300]表格上没有这一栏！'),
      front('smile', '制作人，你就是传说中的“玩家什么都干得出来”！'),
      learn('engineering', 3, { 好感: 5 }),
    ),
  ),
  front('smile', '这个送你，试作型手柄！左边的键会害羞，别一直盯着它。'),
  receive('gamepad'),
)

export const punctualTrain = visit(
  'punctual-train',
  '永不晚点的小火车',
  'arcade',
  ['yiye', 'kagenui'],
  '展馆里的小火车转了一圈又一圈。站台上，两位工程师已经吵到了第三圈。',
  left.enters('smile', 'fade'),
  right.enters('calm', 'fade'),
  left('smile', '要快！玩家喜欢快！再快一格！'),
  right('calm', '再快，乘客会飞出去。'),
  '小火车拐过弯道。三位木头乘客齐刷刷飞了出去，落进旁边的爆米花桶。',
  left('surprised', '……飞得好整齐。'),
  right('calm', '四舍五入的问题。我修。'),
  left('surprised', '不许修！你看那些小孩！'),
  '一群孩子趴在玻璃上，齐声喊：[shake=2]“再来一次！”[/shake]',
  closeBox(),
  choice(
    option(
      '“留着。给它加个分数。”',
      left('smile', '飞进爆米花桶，一百分！'),
      right('calm', '那就不是错误了。[wait=400]是……功能。'),
      '影缝把这个词念得很别扭，像是第一次承认它存在。',
      learn('engineering', 2, { 进度: 2, 好感: 2 }),
    ),
    option(
      '“修好。但留一个开关。”',
      right('smile', '好。默认关。'),
      left('smile', '开关做成红色的！写上“请勿按下”！'),
      '两个人击了一下掌。看上去，都是头一回。',
      learn('engineering', 3, { 进度: 1, 好感: 3 }),
    ),
  ),
  '小火车到站了。广播说：本次列车，准点。',
)

export const waterproofTest = visit(
  'waterproof-test',
  '防水测试',
  'riverside',
  ['yiye'],
  '一叶趴在栏杆上，手里提着一根绳子。绳子的另一头，在河里。',
  front.enters('smile', 'slide'),
  front('smile', '嘘！正在做防水测试！'),
  me('测什么？'),
  front('calm', '手柄。包装上写着“可在雨中使用”。[wait=300]可没写多大的雨。'),
  '绳子动了一下。[wait=500]又动了一下。',
  front('surprised', '制作人。[wait=300]它在按键。'),
  closeBox(),
  choice(
    option(
      '拉上来！',
      '手柄上挂着一条鱼，鱼嘴正咬着跳跃键。',
      front('smile', '第四十二位测试员！反应速度，零点二秒！'),
      '她给鱼量了身高，写进报告，又把它放了回去。',
      learn('engineering', 2, { 进度: 1, 好感: 4 }),
    ),
    option(
      '“先看看它能玩到第几关。”',
      '你们盯着屏幕。主角跳了三下，捡到一枚金币，掉进了坑里。',
      front('smile', '它也死在那个坑！不是我的问题，是坑的问题！'),
      learn('engineering', 3, { 进度: 1, 好感: 3 }),
    ),
  ),
  '报告最后一栏写着：防水，合格；防鱼，待改进。',
)

export const priceOfAButton = visit(
  'price-of-a-button',
  '一个按钮多少钱',
  'company',
  ['yiye', 'ena'],
  '大厅的红色按钮前面，一叶张开双臂，挡着惠娜。',
  left.enters('surprised', 'fade'),
  accountant.enters('calm', 'fade'),
  accountant('calm', '维修费：天花板三次，纸条九百张，还有一位顾客笑岔了气。'),
  left('surprised', '可是大家都喜欢它！昨天有个人按了一下午！'),
  accountant('calm', '那是电工。他在修。'),
  '两个人一起转过头来。按钮在灯下闪了闪，好像也在等。',
  closeBox(),
  choice(
    option(
      '“按一次，投一枚硬币。”',
      accountant('surprised', '……'),
      '惠娜从口袋里摸出一枚硬币，投进去，按了一下。纸条飘下来。',
      accountant('smile', '“谢谢，你是个玩家。”[wait=400]……再来一次。'),
      learn('budgeting', 2, { 进度: 1, 好感: 3 }),
    ),
    option(
      '“搬到试玩会去。”',
      left('smile', '放在展台最中间！旁边写上“请勿按下”！'),
      accountant('calm', '那就是宣传费。[wait=300]宣传费还有剩。'),
      '她们握了握手，像签了一份很大的合同。',
      learn('engineering', 2, { 进度: 2, 好感: 2 }),
    ),
  ),
  '临走前，你也按了一下。谁也没有看见。',
)
