/*
 * Builds the second chapter from two fragments. The counter scene carries the story and reaches
 * the phone call only through one option of its last choice; the stamping of the letter follows
 * whichever option was taken. It reads toldTruth from the first chapter and sets snack, calledHome
 * and perhaps courage for those to come.
 */
import { call, choice, closeBox, fragment, heading, leave, option, scene, set, when } from './blocks.mjs'
import { grandmother, me, standing } from './cast.mjs'
import { door, sea } from './soundtrack.mjs'

/**
 * Shared by the heading shown on screen and the chapter's name in the manifest, so that they stay
 * alike.
 */
const NAME = '第二章 〇四一七'
const tang = standing('tang', 'right-edge')

/**
 * Has to be declared above the counter, which passes it to call() while it is being built; a const
 * further down would throw a ReferenceError. The call itself changes no variable: the option that
 * leads here sets calledHome and courage beforehand.
 */
const phoneCall = fragment(
  'phone-call',
  '给外婆的电话',
  '只响了半声，她就接了。',
  grandmother('我在看电视，没等你电话。什么事？'),
  me('信还没送到。外婆，灯塔今晚九点就熄了，以后不亮了。'),
  '那头安静了很久。我没听见电视的声音。',
  grandmother('……那么亮的东西，[wait=400]说不要就不要了。'),
  grandmother('台阶有两百一十四级，第九十级是松的，你踩边上。[br][wait=400]我今天不困，晚点睡。'),
)

/**
 * Both food options set snack, because later chapters print {{snack}} in their lines and its
 * default is empty. Phoning home adds 1 to courage, so a traveller who was honest on the platform
 * leaves with 2, while one who lied there and phones leaves with 1. Both branches on toldTruth end
 * with a laugh, hence the return to a calm look after them.
 */
const counter = fragment(
  'counter',
  '柜台',
  // A load replays no earlier chapter of the schedule, so each sets its scene and volumes and leaves nobody on stage.
  sea.fadeTo(12),
  door(),
  scene('post-office', 'barn-door', 1100),
  heading(NAME),
  '邮局只有一间屋，闻起来是浆糊和晒过的麻袋。[br]一只橘猫睡在窗台上，睡得很有资历。',
  tang.enters('calm', 'rise'),
  tang('calm', '那是局长。别吵它，它今天已经开过会了。'),
  '她从柜台底下拖出一本比猫还厚的登记簿，一翻就翻到了那一页。',
  tang('calm', '望潮邮局，开门六十八年，收寄挂号信九万三千封，[br]送到了九万两千九百九十九封。'),
  me('差的那一封……'),
  tang(
    'calm',
    '〇四一七。就因为它，我们四十六年没评上“无积压先进单位”。[br][wait=300][expression=surprised]奖品是一台电风扇！',
  ),
  tang('calm', '你看这一行。寄件人，沈秋禾。[br]收寄人，沈秋禾。投递员，[wait=500]还是沈秋禾。'),
  when(
    'toldTruth',
    [me('她自己写，自己收，自己送？'), tang('laugh', '全程不到两公里。你外婆把它送了四十六年。')],
    [me('……其实，她是我外婆。'), tang('laugh', '我知道。[br]你在访客簿上写字，收笔也往上翘，跟这本子里一模一样。')],
  ),
  tang.looks('calm'),
  '那一行后面贴着一长条纸，折了好几折，是投递记录。',
  '[i]三月二日，风大，未投。[wait=300]三月三日，收件人在刷漆，未投。[br][wait=300]三月四日，收件人对我笑，未投。[/i]',
  '一共三十天。最后一行写着：[br][i]三月三十一日，星期二。投递员明日调离。[/i]',
  tang('calm', '那三十天，灯塔的报纸一份都没少。[br]那封信，她每天背上去，再原样背下来。'),
  me('后来呢？'),
  tang('calm', '后来她去了省城，信也跟着去了。那时候的局长还是个人，[br]他说，没退回就不算死信，这一页谁也不许销。'),
  tang('calm', '他退休的时候交代给我师傅，我师傅又交代给我。[br][wait=300][expression=laugh]我本来都打算交代给猫了。'),
  tang.looks('calm'),
  '窗外，灯塔的光转过来，把满墙的信格挨个摸了一遍，又转开去。',
  tang('calm', '她当年就住这间屋的楼上。窗户正对着它。'),
  '我认识的外婆，买一把葱都敢跟人吵到底。[br]我想不出她也有不敢的事。',
  '这时候，我的肚子很不合时宜地叫了一声。局长的耳朵动了动。',
  tang('laugh', '炉子上有吃的，挑一样带着。山上风大。'),
  choice(
    option('拿两个烤红薯', set('snack', '烤红薯'), '我吃了一个，另一个揣进口袋。口袋里像住进了一只小动物。'),
    option(
      '灌一壶鱼丸汤',
      set('snack', '鱼丸汤'),
      '我喝了一碗，剩下的灌进保温壶。[br]局长睁开一只眼，记住了我的长相。',
    ),
  ),
  tang.looks('calm'),
  '手机震了一下。是外婆，只有三个字：[wait=400][color=#f3c878]寄了吗[/color]。',
  '往上翻，还有四条“对方撤回了一条消息”。',
  choice(
    option('打过去，告诉她灯塔的事', set('calledHome', true), set('courage', 1, '+='), call(phoneCall)),
    option(
      '回一句“寄了”，别让她难过',
      set('calledHome', false),
      '屏幕上的“对方正在输入”亮了很久，最后只来了一个字：[br][wait=500]“哦。”',
      '又过了一会儿：“那我睡了。”',
      '现在才七点半。',
    ),
  ),
  '阿棠把邮戳的日期拨到今天，哈了一口气，双手按下去。',
  '[size=60][shake=2]咚。[/shake][/size]',
  me('八分钱，现在还够吗？'),
  tang('calm', '差一块一毛二，我垫了。[wait=300][expression=laugh]电风扇到了算我的。'),
  tang('laugh', '走吧，{{name}}。〇四一七号，第三十一次投递。'),
  leave('tang', 'fade'),
  closeBox(),
  door(),
)

/** @type {import('./blocks.mjs').Chapter} */
export const postOffice = { id: 'post-office', name: NAME, fragments: [counter, phoneCall] }
