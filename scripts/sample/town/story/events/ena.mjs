import { choice, closeBox, option } from '../../../story/blocks.mjs'
import { learn, receive, visit } from '../calls.mjs'
import { ena, me } from '../cast.mjs'

const front = ena('center')

export const silentBargain = visit(
  'silent-bargain',
  '会讲价的沉默',
  'market',
  ['ena'],
  '“铜铃印刷”的柜台前，惠娜站得笔直，像来参加一场比赛。',
  front.enters('calm', 'fade'),
  front('calm', '制作人，今天印海报。老板开价一百二。接下来无论发生什么，请你不要说话。'),
  me('为什——'),
  front('surprised', '嘘。已经开始了。'),
  '惠娜看着报价单，眨了一下眼睛。老板擦了擦汗：“一百一。”',
  '惠娜叹了一口气，很轻。“……一百！”',
  '她把钢笔的笔帽盖上了。[wait=500]老板看向你，像是在求救。',
  closeBox(),
  choice(
    option(
      '保持沉默',
      '你也眨了一下眼睛。',
      '“八十！八十行了吧！两个人一起来谁受得了！”',
      front('smile', '配合得很好。下次教你叹气。'),
      learn('budgeting', 3, { 好感: 3 }),
    ),
    option(
      '“这台印刷机保养得真好。”',
      '老板愣住了。他花了二十分钟讲这台机器的来历，讲到眼圈发红，最后一分钱也没收。',
      front('surprised', '……这是什么流派？'),
      me('实话。'),
      front('smile', '好可怕。我记在本子上了。'),
      learn('budgeting', 2, { 进度: 1, 好感: 4 }),
    ),
  ),
  '老板追出门来，往你手里塞了一张券：“下次，让她在外面等。”',
  receive('coupon'),
)

export const oldInvoice = visit(
  'old-invoice',
  '三十年前的发票',
  'archive',
  ['ena'],
  '惠娜借了一本《小镇商业年鉴》，读得比小说还入迷。',
  front.enters('surprised', 'fade'),
  front('surprised', '你看这个！夹在书里的。“试玩会场地费，付讫。”[wait=400]三十年前的！'),
  me('镇上以前也有人做游戏？'),
  front('calm', '一个人。租了半天礼堂，买了七把椅子，和一箱汽水。'),
  front('calm', '我算过了，他亏了很多。[wait=500]可是第二年，他又租了。椅子变成了十二把。'),
  '发票的背面有一行铅笔字，被橡皮擦过，还看得清一半。',
  closeBox(),
  choice(
    option(
      '念出来：“多买五把椅子，万一呢。”',
      front('calm', '万一呢。'),
      '她把这三个字写进预算表，单独占了一行，金额栏填的是“值得”。',
      learn('budgeting', 2, { 进度: 1, 好感: 4 }),
    ),
    option(
      '“留给他自己。我们去数椅子。”',
      front('smile', '嗯。礼堂现在有两百把，我上周数过。'),
      me('你为什么数？'),
      front('smile', '[wait=300]……万一呢。'),
      learn('budgeting', 3, { 好感: 4 }),
    ),
  ),
  '馆长说发票不算藏书，可以带走。惠娜给它套了一只信封。',
  receive('invoice'),
)

export const beanBudget = visit(
  'bean-budget',
  '豆子的预算',
  'coffee',
  ['ena'],
  '栗窗的吧台上，一字排开五只没有标签的杯子。惠娜蒙着眼睛。',
  front.enters('calm', 'fade'),
  front('calm', '别出声。我在找一种最便宜、又喝不出便宜的豆子。'),
  front('calm', '程序组一个月喝掉三千块。换对了豆子，能多请半个音乐。'),
  me('半个音乐？'),
  front('smile', '前奏。'),
  '她抿了第三杯，眉毛跳了一下。第四杯，又跳了一下。',
  front('surprised', '三号和四号，我选不出来。制作人，你来。'),
  closeBox(),
  choice(
    option(
      '三号。闻起来像星期一',
      front('smile', '三号是最便宜的！影缝就该喝星期一！'),
      '老板在吧台后面松了一口气：“那是我扫地扫出来的。”',
      front('calm', '……成交。'),
      learn('budgeting', 3, { 好感: 3 }),
    ),
    option(
      '四号。你刚才喝的时候在笑',
      front('surprised', '我没有。'),
      '老板指了指墙上的镜子。',
      front('smile', '[wait=300]……四号是最贵的。就买一小包，放在我抽屉里。不许告诉他们。'),
      learn('budgeting', 2, { 好感: 5 }),
    ),
  ),
  '剩下的三杯，老板替你倒进了外带杯。',
  receive('latte'),
)
