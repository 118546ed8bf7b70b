/*
 * Builds the last chapter from three fragments: a receipt scene that frames two endings. It opens
 * the chapter, branches on the courage gathered in the earlier chapters, and holds the closing
 * steps that clear away what an ending leaves behind before the story returns to its entry. Both
 * endings finish through the same helper, which shows the ending's name as floating text and hints
 * at the other one. Since the endings supply the receipt with their ids, they are declared before
 * it.
 */
import { aside, block, closeBox, fragment, heading, leave, line, NIGHT, pause, scene, when } from './blocks.mjs'
import { grandmother, keeper, me, SHOUTED, standing, voiced } from './cast.mjs'
import { sea, theme } from './soundtrack.mjs'

const NAME = '第四章 回执'
/**
 * The usual sides, as on the cape; the receipt scene and the second ending use them throughout.
 */
const tang = standing('tang', 'left-edge')
const mio = standing('mio', 'right-edge')
/**
 * For the first ending, where the two come back on swapped sides. Both have left the stage by
 * then, so no stepsHere is needed: each returns with a spoken line that carries its own entry
 * motion.
 */
const mioOnLeft = standing('mio', 'left')
const tangOnRight = standing('tang', 'right-edge')

/** The night's, which would go on flying over the sunset. */
const fireflies = { effectId: 'fireflies', mode: 'hide' }

/**
 * @param {string} name
 * @param {string} hint How the other ending is reached.
 */
const farewell = (name, hint) => [
  closeBox(),
  pause(800),
  {
    ...line('floatingText', name, {
      floatingTextId: 'ending',
      infinite: 'true',
      recordHistory: 'true',
      position: '(50%,34%)',
      fontSize: 108,
      fontWeight: 700,
      letterSpacing: 12,
      color: '#fff3d6',
      textShadow: '0 4px 28px rgba(20, 12, 48, 0.8)',
      animIn: 'fade,blur',
      inDuration: 1200,
    }),
  },
  aside(`全文完。${hint}[br]再往下翻，就回到标题画面。`),
]

/**
 * Played when courage is at least 2. The stage and the text box are emptied before the lamp lights
 * up, so nothing covers it. The extra flash is made of scene changes alone: lit, dark over 700 ms,
 * a count to three, then lit again over a quicker 250 ms. The music rises from the receipt's 35 to
 * 60 while the sea sinks from 60 to 35. The farewell is spread because it returns a list of steps.
 */
const oneMoreFlash = fragment(
  'one-more-flash',
  '结局：多闪一下',
  '今天我说了好几句本来不敢说的话。[br]原来这跟爬台阶一样，会爬顺的。',
  me('顾爷爷，灯还能再亮一次吗？[wait=400]收件人答复了，可寄件人还没收到。'),
  keeper('通知上说，九点以后不得作航标使用。'),
  tang('calm', '不作航标。挂号信有回执，这是邮政业务。[wait=300][expression=laugh]出了事，找我们局长。'),
  mio('smile', '备用发电机里还有油。爷爷上个礼拜加的，他说是手滑。'),
  leave('mio', 'slide'),
  tang.looks('calm'),
  when(
    'calledHome',
    ['我拨了视频电话。[br]外婆坐得笔直，头发梳过了，还换了一件出门才穿的衣裳。', grandmother('我说了我不困。')],
    [
      '我拨了视频电话。说好已经睡了的人，一秒钟就接了。',
      me('外婆，刚才我骗了你，信是现在才送到的。[br]有回执，要你本人签收。'),
    ],
  ),
  grandmother('黑咕隆咚的，看什么？[wait=400]……哎呀，我厨房里好像还烧着水。'),
  me('没有水。外婆，这回别拉帘子。'),
  leave('tang', 'fade'),
  '我把手机举过头顶。塔底下，发电机咳嗽了两声。',
  closeBox(),
  pause(900),
  scene('lighthouse-lit', 'fade-to-white', 1800),
  theme.fadeTo(60),
  sea.fadeTo(35),
  pause(1200),
  mioOnLeft('smile', '你看，灯亮了。', { ...voiced('voice/light.wav'), entryMotionPreset: 'float' }),
  '光越过草坡，越过海湾，在邮局楼上那扇窗户上，停了一停。',
  scene('lighthouse', 'crossfade', 700),
  '一，[wait=600]二，[wait=600]三。[wait]没有等满十二秒——',
  scene('lighthouse-lit', 'crossfade', 250),
  '它又闪了一下。',
  '手机里很安静。[br]外婆的脸凑得太近，屏幕上只剩一只眼睛，亮晶晶的。',
  grandmother('……看见了。'),
  grandmother('顾长明！你晚了四十六年！'),
  keeper('我是准点的！是你们邮局晚了！', SHOUTED),
  '两个人隔着一根铜管和一部手机吵了起来，[br]从那年的报纸，一直吵到彼此的膝盖。',
  tangOnRight('laugh', '〇四一七，妥投！[wait=300]{{name}}，你胳膊还撑得住吗？', { entryMotionPreset: 'pop' }),
  mioOnLeft('smile', '日志我来写吧。二十一时二十分，灯多闪一次。原因……'),
  keeper('写“故意的”。'),
  leave('all', 'dissolve'),
  closeBox(),
  block('particle', fireflies),
  scene('station', 'crossfade', 1200),
  '第二年夏天，我又坐了九个小时的车。[br]邮局里多了一台电风扇，只对着猫吹。',
  '访客簿上添了一行很端正的钢笔字。[br]阿棠那句“欢迎回来”，这一次没有说错。',
  ...farewell('结局一 · 多闪一下', '要是少说两句心里话，这一夜会是另一个样子。'),
)

/**
 * Played when courage is 0 or 1. Everyone leaves before the night passes, so both characters make
 * a fresh entrance at the station. Like the other ending, this one hides the fireflies itself
 * before the sunset appears, since the receipt scene does not do it for them. Its branch on
 * calledHome settles the lie told in the second chapter: only a traveller who claimed the letter
 * was sent has to own up here.
 */
const ordinaryMail = fragment(
  'ordinary-mail',
  '结局：顺路',
  '我望着黑下去的塔顶，有一句话在嘴里转了好几圈，[br]到底没有说出来。这大概是遗传。',
  keeper('澪，把笔吊上来。[wait=400]还有纸。[wait=400]多拿几张。'),
  leave('all', 'fade'),
  '那一夜灯塔没有再亮。[br]只有塔顶一点手电的光，晃晃悠悠，一直到天明。',
  closeBox(),
  block('particle', fireflies),
  scene('station', 'page-turn', 1500, { transitionDirection: 'right-to-left' }),
  theme.fadeTo(55),
  sea.fadeTo(40),
  '我在邮局的长椅上睡了一觉，又等了一个白天。[br]回去的车只有黄昏这一班。',
  '夕阳正落在灯塔的玻璃上。远远看去，它好像还亮着。',
  tang.enters('calm', 'fade'),
  tang('laugh', '先进单位的申请我寄出去了。局长亲自按的爪印。'),
  mio.enters('calm', 'slide'),
  mio('calm', '等一下……[wait=400]赶上了。爷爷的回信。[br]他写废了十九张纸，最后剩下一行。'),
  me('写了什么？'),
  mio('smile', '我没看。[wait=500]不过他问过我，“窗帘”的“帘”怎么写。'),
  tang('calm', '走邮局的话，三天就到。'),
  mio('smile', '爷爷说，他对邮局有一点看法。他问{{name}}顺不顺路。'),
  tang('surprised', '就那一封！九万三千封里就那一封！', SHOUTED),
  tang.looks('calm'),
  '我接过信。信封是新的，有一点机油味，还有一点{{snack}}味。',
  me('顺路。'),
  mio('sad', '昨晚没有灯，我一直睡不着。[br][wait=500][expression=smile]所以，我大概也会开始写信。你会回吗？'),
  me('会。写完当天就寄。'),
  leave('all', 'fade'),
  when(
    'calledHome',
    ['车开了。外婆发来消息：“第九十级修了没有？”[br]我回：“没有。有你一封信。”'],
    ['车开了。我给外婆发消息：[br]“昨天说寄了，是骗你的。现在真的寄到了，还有回信。”'],
  ),
  '“对方正在输入”亮了又灭，灭了又亮。[br]我数了数，差不多十二秒一次。',
  '我摸了摸外套的内袋。[wait=400]信还在。这一封，今晚就送到。',
  ...farewell('结局二 · 顺路', '要是多说两句心里话，灯也许还会再亮一次。'),
)

/**
 * Courage grows by at most 1 in each of the first three chapters. Honesty and the phone call make
 * 2 and lead to the extra flash; honesty alone makes 1 and leads to the ordinary mail. The steps
 * after the branch serve both endings. The floating title is set to stay indefinitely, so it has
 * to be hidden here, under the same id "ending" that the farewell gives it. The curtain closes
 * before returnToEntry, so the jump back to the beginning happens out of sight.
 */
const receipt = fragment(
  'receipt',
  '回执',
  scene('lighthouse', 'crossfade', 300),
  theme.fadeTo(35),
  sea.fadeTo(60),
  heading(NAME),
  tang.enters('calm', 'fade'),
  mio.enters('calm', 'fade'),
  '阿棠把签收单放进吊篮。[br]它再下来的时候，上面多了三个很用力的字。',
  tang('calm', '签收了。照理说，到这儿就算送完了。'),
  block('if', { expression: 'courage >= 2', thenFragmentId: oneMoreFlash.id, elseFragmentId: ordinaryMail.id }),
  closeBox(),
  theme.stop(),
  sea.stop(),
  block('hideFloatingText', { floatingTextId: 'ending' }),
  // The page has this colour too while the story begins anew.
  block('curtain', { op: 'close', duration: 1500, color: NIGHT }),
  block('returnToEntry'),
)

/** @type {import('./blocks.mjs').Chapter} */
export const reply = { id: 'reply', name: NAME, fragments: [receipt, oneMoreFlash, ordinaryMail] }
