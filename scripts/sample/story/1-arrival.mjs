/*
 * Builds the first chapter as data: a single fragment whose steps stand in the order of play, from
 * the title screen through the meeting on the platform to the walk into town. It collects the
 * first answers the later chapters depend on. The traveller's name comes from an input card, and
 * one choice sets toldTruth and may raise courage.
 */
import { aside, block, choice, closeBox, fragment, leave, option, scene, set } from './blocks.mjs'
import { me, SHOUTED, standing, voiced } from './cast.mjs'
import { sea, theme } from './soundtrack.mjs'

/**
 * These three handles place the same character, so only one of them fits the stage at a time. Each
 * move below goes through stepsHere before the new handle speaks, and the single leave('tang') at
 * the end serves them all.
 */
const tang = standing('tang', 'center')
const tangAside = standing('tang', 'left-edge')
const tangClose = standing('tang', 'center', 'near')

/**
 * The input card has to come before the first line that prints {{name}}, whose default is empty.
 * Both options set toldTruth outright, so the result does not hang on an earlier value; only the
 * honest one adds to courage, taking it from 0 to 1. Either option can leave her laughing, which
 * is why her look is set back to calm right after the choice.
 */
const platform = fragment(
  'platform',
  '站台',
  // A cut, which the story waits for: the title's picture is there before its entries, and no fade holds them up.
  scene('station', 'cut', 0, { mouseParallaxEnabled: 'true', mouseParallaxAmplitude: '1.5' }),
  theme.play(55),
  block('showExtensionUI', { target: 'slot:internal.system.title', modal: true }),
  sea.play(45),
  '末班车把我放在望潮镇，就头也不回地开走了。[br][color=#9fb4dc]（点击画面，或按空格键、回车键继续）[/color]',
  '站台上有一条长椅，一盏路灯，和一整片正在落日的海。[br]下车的只有我一个。',
  '我摸了摸外套的内袋。[wait=400]信还在。这一路我摸了大概四十次。',
  '今天早上，外婆从饼干盒最底下把它翻出来，说：[br]“你顺路帮我寄一下。”',
  '顺路。[wait=500]九个小时，换了三趟车。',
  tang.enters('calm', 'slide'),
  tang('laugh', '你好，欢迎回来！', voiced('voice/welcome.wav')),
  me('……我是第一次来。'),
  tang('surprised', '第一次？[wait=400]对不起，说顺嘴了。在这站下车的，一般都是回来的。'),
  tang('calm', '我叫阿棠，镇上的邮递员。[br]兼分拣员，兼柜员，兼站长不在时候的站长。'),
  tang('calm', '来，登记一下。不是规定，[wait=300][expression=laugh]是这本访客簿今年还没开过张。'),
  closeBox(),
  // The card would cover her face.
  tangAside.stepsHere('calm'),
  block('playerInput', {
    variable: 'name',
    title: '望潮镇访客簿',
    description: '今年的第一行，留给你。',
    label: '你的名字',
    placeholder: '比如：小满',
    confirmText: '写好了',
    requiredText: '阿棠还举着笔等你呢',
    maxLength: 8,
  }),
  tang.stepsHere('calm'),
  tang('laugh', '{{name}}。好，今年的游客量比去年翻了……[wait=400]去年是零，翻不了。'),
  me('请问，去灯塔怎么走？我有一封信要送。'),
  tang('surprised', '信？[wait=300]纸的？[wait=300]不是账单？'),
  tangClose.stepsHere('surprised'),
  '我刚把信掏出来，她的帽檐就差点撞上我的鼻子。',
  '信封黄得像一片烤过的馒头。上面是很端正的钢笔字：[br][color=#f3c878]本镇 灯塔 顾长明同志 收[/color]',
  tangClose('calm', '八分的邮票，没盖戳。挂号签是我们局的，编号〇四一……'),
  tangClose('surprised', '〇四一七？！', SHOUTED),
  tangAside.stepsHere('surprised'),
  '她倒退了三步，扶住长椅，像是看见一位失踪多年的亲戚。',
  aside(
    '前面有岔路。趁现在按 F5 悄悄存个档，后悔了就按 F9。[br]手机上点下面的「快存」和「快读」；横过来，字会大一些。',
  ),
  tangAside('calm', '……咳。{{name}}，这封信是谁给你的？'),
  '外婆送我出门时还有一句：“人家要是问起，别说是我。”',
  choice(
    option(
      '“是我外婆。她叫沈秋禾。”',
      set('toldTruth', true),
      set('courage', 1, '+='),
      tangAside('surprised', '沈秋禾？[wait=400]那个台风天把邮包顶在头上蹚过河的沈秋禾？'),
      me('她现在下楼拿个快递都要叫我。'),
      tangAside('laugh', '她的照片就挂在我工位对面！[br]我每回想偷懒，都得先把椅子转过去。'),
      '对不起，外婆。不过你在这儿好像挺有名的。',
    ),
    option(
      '“旧书里夹着的，我捡到的。”',
      set('toldTruth', false),
      tangAside('calm', '捡到一封信，就坐了九个小时的车。'),
      me('我……比较热心。'),
      tangAside('calm', '嗯。[wait=500][expression=laugh]你热心的时候，耳朵会红。'),
      '她没再追问，只是又看了一眼信封上的字。',
    ),
  ),
  tangAside.looks('calm'),
  '她抬手指了指海湾对面。[br]岬角上立着一座小小的塔，像蛋糕上最后一支蜡烛。',
  tangAside('calm', '你来得真够巧的。再晚一天，这个地址就没有了。'),
  tangAside('calm', '现在的船都看卫星。上面来了通知，[color=#f3c878]今晚九点[/color]，灯塔熄灯。'),
  me('熄到什么时候？'),
  tangAside('calm', '通知上没写“到”。'),
  '海风把访客簿翻过去好几页，每一页都是空的。',
  tangAside('laugh', '所以快走吧，先跟我回局里。[br]没盖戳的信，只能算一张有心事的纸。'),
  leave('tang', 'slide'),
  closeBox(),
)

/** @type {import('./blocks.mjs').Chapter} */
export const arrival = { id: 'arrival', name: '第一章 末班车', fragments: [platform] }
