import { choice, closeBox, option } from '../../../story/blocks.mjs'
import { learn, receive, visit } from '../calls.mjs'
import { ena, makoto, me } from '../cast.mjs'

const front = makoto('center')
const left = makoto('left')
const right = ena('right')

export const returnedEndings = visit(
  'returned-endings',
  '被退回的结局',
  'archive',
  ['makoto'],
  '旧书馆三楼有一架谁也不借的书。架子上贴着纸条：[wait=400]“读者退回，理由：结局不喜欢。”',
  front.enters('surprised', 'fade'),
  front('surprised', '制作人！快来，这里有六十二个没人要的结局！'),
  front('calm', '这本，侦探最后发现凶手是出版社。这本，两个人终于见面了，[wait=400]书就少了最后一页。'),
  me('你在替我们的游戏挑一个？'),
  front('calm', '我在替它们挑一个。都写完了，总该有个去处。'),
  '她抽出一本，掸了掸灰，书名是《末班车上的人》。',
  front('calm', '主角走到车站，故事就停了。要是你写，下一页是什么？'),
  closeBox(),
  choice(
    option(
      '“车来了，她没上。”',
      front('surprised', '没上？[wait=400]那她留下来干什么？'),
      me('等下一个迟到的人。'),
      front('smile', '……你等一下，这句我要抄下来。抄两遍，一遍给游戏，一遍给我。'),
      learn('writing', 2, { 好感: 4 }),
    ),
    option(
      '“车上已经坐满了读者。”',
      front('smile', '哈！然后每个人都想改结局，吵到终点站！'),
      front('calm', '这个能做成多周目。[wait=300]影缝会杀了我的。'),
      learn('writing', 1, { 进度: 1, 好感: 3 }),
    ),
    option(
      '“空白。让玩家自己写。”',
      front('calm', '制作人，你知道我最怕什么吗？'),
      me('空白？'),
      front('smile', '对。[wait=300]不过今天有你在，没那么怕。'),
      learn('writing', 3, { 好感: 2 }),
    ),
  ),
  '下楼时，馆长往你怀里塞了一捆用麻绳扎好的旧刊，说是“买结局送的”。',
  receive('old-journals'),
)

export const secondCup = visit(
  'second-cup',
  '第二杯半价',
  'coffee',
  ['makoto', 'ena'],
  '栗窗靠窗的位子上，真琴竖着耳朵，笔尖贴着纸，一动不动。',
  left.enters('calm', 'fade'),
  left('calm', '嘘。后面那桌在分手。[wait=400]台词太好了，我一个字都没改。'),
  right.enters('surprised', 'slide'),
  right('surprised', '真琴。你从早上坐到现在，一共点了七杯。'),
  left('smile', '第二杯半价！'),
  right('calm', '所以是五杯半的钱。再加一块蛋糕，等于我们一天的电费。'),
  '惠娜把账单放在桌子正中间。两个人一起看向你。',
  closeBox(),
  choice(
    option(
      '“记成采风经费。”',
      right('calm', '采风经费要有成果。'),
      left('smile', '有！“我不是不爱你了，我是不想再假装爱吃香菜了。”'),
      right('surprised', '……[wait=500]批了。'),
      learn('writing', 2, { 进度: 1, 好感: 2 }),
    ),
    option(
      '“我请。你们都坐下。”',
      '惠娜犹豫了一下，把计算器翻过来扣在桌上。',
      right('smile', '那我要栗子拿铁。大杯的。[wait=300]从来没点过大杯。'),
      left('smile', '制作人，这句也好，我也记下来了。'),
      learn('budgeting', 1, { 好感: 3 }),
    ),
  ),
  '后面那桌没有分成。他们点了第二杯，半价。',
  receive('latte'),
)

export const ducksAsAudience = visit(
  'ducks-as-audience',
  '写给鸭子的对白',
  'riverside',
  ['makoto'],
  '河边的长椅上，真琴捧着剧本，正对着一排鸭子朗读。',
  front.enters('calm', 'fade'),
  front('calm', '“我等了你一百年。”[wait=500]……看，走了两只。'),
  me('它们是不是饿了？'),
  front('surprised', '不可能，开场白它们听得好好的！是这句太假了！'),
  front('calm', '人会客气，鸭子不会。[wait=300]哪句不好，它们掉头就走。'),
  '剩下的四只鸭子齐刷刷地看着你。',
  closeBox(),
  choice(
    option(
      '接过剧本，念下一句',
      '“其实……我今天早上才开始等的。”',
      '一只鸭子“嘎”了一声。走掉的两只游了回来。',
      front('smile', '笑了！它笑了！就用这句！'),
      learn('writing', 2, { 进度: 1, 好感: 4 }),
    ),
    option(
      '掰一块面包，放在剧本上',
      '六只鸭子围了上来，把第十二页吃掉了。',
      front('surprised', '第十二页……[wait=500]本来就该删！它们怎么知道的！'),
      learn('writing', 3, { 好感: 3 }),
    ),
  ),
  '你们把剩下的剧本念完了。散场的时候，一只鸭子没有走，像是在等片尾。',
)
