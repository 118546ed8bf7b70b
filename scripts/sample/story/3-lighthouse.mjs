/*
 * Builds the third chapter from two fragments. The cape scene runs up to the moment the lamp goes
 * out, calls the letter to be read aloud, and then goes on with the logbook and the last choice.
 * Earlier answers shape it: calledHome varies the climb, toldTruth governs one option, and snack
 * is printed in the lines. The chapter's own mark on the state is the final point of courage.
 */
import {
  block,
  call,
  choice,
  closeBox,
  fragment,
  heading,
  leave,
  option,
  optionIf,
  pause,
  scene,
  set,
  when,
} from './blocks.mjs'
import { keeper, me, SHOUTED, standing } from './cast.mjs'
import { sea, theme } from './soundtrack.mjs'

const NAME = '第三章 十二秒'
/**
 * The two share the slope from opposite edges, which leaves the middle to the lighthouse and the
 * text.
 */
const tang = standing('tang', 'left-edge')
const mio = standing('mio', 'right-edge')
/**
 * The same character as above, moved inward and nearer for the reading. Whoever uses this handle
 * has to bring her back to the right edge afterwards, as the cape scene does with mio.stepsHere.
 */
const mioReading = standing('mio', 'left', 'near')

/**
 * Tang leaves first, because the reader takes over the left side where she stood. The camera does
 * not wait for its 1.5 s zoom, so the text can begin while it moves; resetCamera at the end undoes
 * the 1.12 zoom, which would otherwise carry over into the scene that called. The fragment ends
 * with Tang gone and Mio still close by, and the caller restores both.
 */
const letter = fragment(
  'letter',
  '信',
  leave('tang', 'fade'),
  mioReading.stepsHere('calm'),
  block('camera', { zoom: 1.12, duration: 1500, easing: 'easeInOut', waitForComplete: 'false' }),
  '阿棠退到一边，替她打着手电。信纸只有一张，折痕已经快断了。',
  mioReading('calm', '[color=#f3c878]“顾长明同志：[br]你的灯每十二秒照一次我的窗户，严重影响了我的休息。”[/color]'),
  mioReading(
    'calm',
    '[color=#f3c878]“后来有一回我去县里开会，夜里没有它，[wait=400][expression=smile]我一宿没睡着。”[/color]',
  ),
  mioReading('calm', '[color=#f3c878]“组织上要调我去省城，四月一日走。我还没有想好。”[/color]'),
  mioReading(
    'calm',
    '[color=#f3c878]“你要是觉得我不该走，头天晚上九点，就让灯[b]多闪一下[/b]。[br]我会看着的。”[/color]',
  ),
  mioReading('sad', '[color=#f3c878]“此致，敬礼。沈秋禾。”[/color][wait=600]……没有了。'),
  block('resetCamera', { resetMode: 'animated', duration: 1200 }),
)

/**
 * The first choice only varies the talk: its options set no variable and meet again at the
 * keeper's next line. The last one can add 1 to courage, so a traveller who lied on the platform
 * but phoned home arrives with 1 and may still leave with 2. The theme stops before the lamp goes
 * out and returns only for the keeper's confession, which keeps the dark scene and the letter free
 * of music. The fireflies started here are not hidden in this chapter; the next one does that by
 * the same effectId.
 */
const cape = fragment(
  'cape',
  '岬角',
  sea.fadeTo(60),
  scene('lighthouse-lit', 'iris', 1600, { transitionCenterX: 62, transitionCenterY: 22, transitionSoftness: 12 }),
  heading(NAME),
  when(
    'calledHome',
    ['两百一十四级台阶。[br]第九十级果然是松的，四十六年了，谁也没修。'],
    ['两百一十四级台阶。[br]第九十级是松的，我差点连人带{{snack}}一起寄回山下。'],
  ),
  '爬到顶，天已经黑透了。[br]一道光从头顶扫过去，慢得像在抚平什么东西。',
  // With two of them on the slope, the one who speaks stands out.
  block('portraitStyleRule', {
    performanceStateVersion: 1,
    stateSpeaking: 'custom',
    speakingBrightness: 1,
    inactiveSaturation: 0.82,
    stateCrossfade: 'set',
  }),
  mio.enters('calm', 'dissolve'),
  mio('calm', '……十，十一，十二。[wait=400]你们好。[br]今天不开放参观，明天起也不开放。'),
  me('你在数什么？'),
  mio('calm', '灯。每座灯塔都有自己的数法，[br]船上的人数一数，就知道自己到了哪儿。'),
  mio('smile', '我们是十二秒闪一次。爷爷说，这就是它的名字。[br]它一整夜都在做自我介绍。'),
  tang.enters('laugh', 'pop'),
  tang('laugh', '[rt=líng]澪[/rt]，这是{{name}}，今年的全部游客。你爷爷呢？有他的挂号信！'),
  tang.looks('calm'),
  mio('sad', '在塔顶。中午就把门反锁了，饭也没吃。他把透镜擦了四遍。'),
  mio('calm', '有话对着这根铜管说。他听得见，只是不一定承认。'),
  keeper('不收！又是通知！我已经被通知过了！', SHOUTED),
  '铜管嗡嗡地响。我看了一眼手机：八点五十一分。',
  choice(
    optionIf(
      'toldTruth',
      '对着铜管，喊出外婆的名字',
      me('顾爷爷！是沈秋禾寄来的！', SHOUTED),
      '这个名字今天说第二遍，已经顺口多了。',
      '管子里“当”的一声，像是扳手掉在了地上。',
    ),
    option(
      '先把{{snack}}吊上去',
      '澪把它放进吊篮。[br]绳子吱吱呀呀地升上去，过了一会儿，篮子空着下来了。',
      keeper('……邮局炉子上的{{snack}}。从前有个送报纸的，老给我捎这个。'),
      tang('calm', '顾爷爷，信就是那个送报纸的写的。'),
    ),
    option(
      '请阿棠按规矩来',
      tang('calm', '顾长明同志，挂号信拒收的，[br]退回寄件人沈秋禾，并注明“本人不要”。'),
      keeper('谁说不要了！', SHOUTED),
    ),
  ),
  keeper('……澪，你替我念。我眼睛不行了。[wait=400]等一下，等我把这一班值完。'),
  '我们在草坡上等着。海上只有一条小船，慢吞吞地往港里挪。',
  tang('calm', '是老周的船。[br]他去年就装了卫星导航，今晚特意关了，说要再让灯领一回。'),
  mio('calm', '我数数是跟灯学的。[br]上小学第一天，老师问十二后面是几，[wait=400][expression=smile]我说是“亮”。'),
  me('熄灯以后，你们怎么办？'),
  mio('calm', '爷爷搬到山下去。我九月去念海事学校，学的就是那些卫星。'),
  mio('sad', '我一直没敢告诉他。结果他早知道了，连被子都替我晒好了。'),
  '小船绕过礁石，拉了一声汽笛。[br]之后谁也没有说话，我们陪他数完了最后几个十二秒。',
  theme.stop(),
  leave('all', 'fade'),
  closeBox(),
  pause(1200),
  // The lamp goes out behind the curtain, and the first fireflies show once it is dark.
  block('curtain', { op: 'close', duration: 900 }),
  scene('lighthouse', 'cut', 0),
  block('particle', { effectId: 'fireflies', preset: 'FIREFLY', textureUri: 'images/firefly.webp' }),
  pause(600),
  block('curtain', { op: 'open', duration: 1800 }),
  '九点整。[wait=700]没有什么声音，只是星星一下子多了起来。',
  tang.enters('calm', 'fade'),
  mio.enters('sad', 'fade'),
  mio('sad', '我从生下来就没见过这里这么黑。[wait=500]……爷爷，我念了。'),
  call(letter),
  mio.stepsHere('sad'),
  tang.enters('calm', 'fade'),
  '铜管里很久没有动静。[br]然后，吊篮慢慢地降下来，里面是一本旧值班日志。',
  mio('calm', '爷爷守了五十年灯，只出过一次差错，背了个处分。[br]我问过好多回，他都说是飞蛾。'),
  mio('calm', '夹着书签的这页……三月三十一日，星期二，晴。[br][wait=400]二十一时整，灯多闪一次。'),
  mio('sad', '原因一栏写的是：[wait=700]“手滑。”'),
  tang('surprised', '可是信没送到啊！他根本不知道——'),
  keeper('不知道。[wait=400]我就是听说她第二天要走。我又不能离岗，又不会说话。'),
  tang.looks('calm'),
  keeper('我只有这么一盏灯。'),
  theme.play(35),
  keeper('她那扇窗，那天晚上拉着帘子。我想，那就是答复了。'),
  '我知道那道帘子是怎么回事。外婆看球赛，一到点球就躲进厨房。',
  choice(
    option(
      '“她不是不想看，她是不敢看。”',
      set('courage', 1, '+='),
      me('那封信，她背着上来过三十次。[br]她到现在睡觉都要留一盏灯，还嫌它不会转。'),
      '铜管里传来一声很怪的响动。我过了一会儿才听出来，他在笑。',
      mio('smile', '……我上次听见这个声音，还是小学。'),
    ),
    option(
      '这是外婆的心事，我不该替她说',
      '话到了嘴边，我又把它折好，放了回去。',
      keeper('后来我遇上了澪的奶奶，过得很好。她呢，过得好不好？'),
      me('挺好的。嗓门很大。'),
      keeper('那就对了。'),
    ),
  ),
  leave('all', 'fade'),
  closeBox(),
)

/** @type {import('./blocks.mjs').Chapter} */
export const lighthouse = { id: 'lighthouse', name: NAME, fragments: [cape, letter] }
