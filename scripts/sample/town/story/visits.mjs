import { visit } from './calls.mjs'

/** @type {[place: string, name: string, ...lines: string[]][]} */
const QUIET_PLACES = [
  [
    'archive',
    '旧书馆',
    '今天没有约谁。你在靠窗的桌边翻完半本旧杂志。',
    '最后一页的读者来信写着：[wait=400]“下一期什么时候出？”落款是三十年前。',
  ],
  ['arcade', '模型展馆', '小火车准点从你脚边开过。站台上的木头乘客，少了一位。', '它坐在爆米花桶里，看上去很满意。'],
  [
    'riverside',
    '河岸步道',
    '你沿着栏杆走了一会儿。运橘子的船慢慢开过去，船夫朝你挥了挥帽子。',
    '回头一看，栏杆上放着一只橘子。',
  ],
  ['atelier', '美术教室', '教室里没有人。石膏像的头上多了一顶贝雷帽。', '你把它扶正了。[wait=400]好像听见一声“谢谢”。'],
  [
    'market',
    '商业街',
    '你在包子铺前排了十分钟队，轮到你时，卖完了。',
    '老板看了看你，从蒸笼最底下摸出一个：“这个长得丑，送你。”',
  ],
  ['coffee', '栗窗', '老板不在。柜台上留着一张字条：“自己倒，随便给。”', '你倒了半杯，给了一整杯的钱。'],
  ['coffee', '栗窗 · 2', '你坐下来，打开本子，写了一行字，又划掉了。', '窗外一颗栗子“啪”地落在桌沿上，像一个句号。'],
  ['company', '岚渡科技', '大厅里安安静静。那辆浅蓝色的跑车又停歪了一点。', '前台小声说：“按钮今天休息。”'],
]

/** @type {import('../../story/blocks.mjs').Chapter} The game finds these by name when nothing happens at a place. */
export const visits = {
  id: 'quiet-visits',
  name: '空场事件',
  fragments: QUIET_PLACES.map(([place, name, ...lines], index) =>
    visit(`quiet-${index + 1}`, `空场 · ${name}`, place, [], ...lines),
  ),
}
