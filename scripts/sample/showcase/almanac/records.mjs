import { mediaPath } from '../media.mjs'

/** @type {(scene: string) => string} */
const whole = (scene) => mediaPath(`${scene}.webp`)

/** @type {(file: string) => string} A layer that fills its picture. */
const layer = (file) => `thumbnails/scenes/${file}.webp`

/** @type {[category: string, ...entries: [title: string, subtitle: string, image: string, body: string][]][]} */
const CATEGORIES = [
  [
    '地方',
    [
      '海边车站',
      '末班车十点开',
      whole('station'),
      '只有一个站台。末班车开走以后，站长会把灯一盏一盏关掉，最后一盏留给晚到的人。',
    ],
    ['站台的屋檐', '雨天最热闹', layer('station-sky'), '屋檐下挂着一排铁皮风铃。起风之前，它们会先响三声。'],
    ['邮局', '门口有一只猫', layer('post-office-room'), '镇上唯一的邮局。寄不出去的信都收在后屋，按季节排好。'],
    [
      '邮局柜台',
      '窗口高得有点不讲理',
      whole('post-office'),
      '柜台比别处高出一截。据说第一任局长个子很高，后来谁也没想过要锯短它。',
    ],
    [
      '邮局后屋',
      '',
      layer('post-office-room'),
      `${'旧信、旧地图，和一把会晃的椅子。架子上的信按季节排好，春天的靠窗，冬天的靠着炉子。阿棠说，坐下来读一封，天就黑了；读完一格，就又过了一年。'.repeat(10)}\n\n最底下那一封没有写名字。`,
    ],
    [
      '灯塔',
      '每十二秒一转',
      whole('lighthouse-lit'),
      '光每十二秒扫过一次海面。守灯的顾爷爷说，快一秒慢一秒，船都会知道。',
    ],
    ['灯塔下的草坡', '风总是朝着海吹', whole('lighthouse'), '草一直是斜的。躺下来听，能听见塔里的齿轮声。'],
    ['海崖', '小心脚下', layer('lighthouse-sky'), '栏杆是后来才装的。再往前一步，就只剩海了。'],
  ],
  [
    '物件',
    ['末班车票', '单程', '', '票根上印着明天的日期。检票员看了看，什么也没说。'],
    ['灯塔的钥匙', '在邮局', '', '铜的，比看上去重。钥匙齿缺了一个，可它还是能开门。'],
    ['缺角的邮戳', '', '', '盖出来的圆总是少一角。老人们凭这一角认得出是镇上寄出的信。'],
    ['海蓝色信封', '没有写地址', '', '信封里只有一张空白的纸。对着光看，能看见压痕。'],
    ['铁皮风铃', '三声一组', '', '顾爷爷用罐头盖子敲的。每一片的音都差一点点。'],
    ['煤油灯', '备用', '', '停电的晚上，塔顶亮的就是它。'],
  ],
  [
    '人物',
    ['澪', '在等一封信', 'thumbnails/mio/smile-face.webp', '说话前总要先想一会儿。想好了，又常常只说一半。'],
    ['阿棠', '邮局的临时工', 'thumbnails/tang/laugh-face.webp', '认得镇上每一只猫，记不住任何一个门牌号。'],
    ['顾爷爷', '守灯人', '', '守了四十年灯塔，没坐过一次船。'],
    ['外婆', '只在信里出现', '', '她的字很小，一页纸能写完一整个夏天。'],
    ['站长', '', '', '制服上的第二颗扣子是后来缝的，颜色深了一点。'],
    ['收信人', '名字被雨水洇开了', '', '谁都可能是。'],
  ],
]

/** What the player knows from the start. */
const KNOWN = '地方'

/** Twenty records for a table of the project. */
export const RECORDS = CATEGORIES.flatMap(([category, ...entries]) =>
  entries.map(([title, subtitle, image, body]) => ({
    category,
    title,
    subtitle,
    image,
    body,
    unlocked: category === KNOWN,
  })),
).map((record, index) => ({ id: `entry-${index + 1}`, ...record }))
