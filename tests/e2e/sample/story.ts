// Landmarks of the sample story: a part of each line, enough to know it by.
export const LINES = {
  first: '末班车把我放在望潮镇',
  second: '站台上有一条长椅',
  third: '我摸了摸外套的内袋',
  beforeTang: '换了三趟车',
  voiced: '你好，欢迎回来',
  afterVoiced: '我是第一次来',
  tangIntroduced: '我叫阿棠',
  named: '今年的游客量',
  beforeFirstChoice: '别说是我',
  endOfChapterOne: '一张有心事的纸',
  chapterTwo: '第二章',
  postOffice: '邮局只有一间屋',
  tangInPostOffice: '那是局长',
  truthRemembered: '她自己写，自己收',
  onThePhone: '灯塔今晚九点就熄了',
  callRemembered: '第九十级果然是松的',
}

export const OPTIONS = {
  truth: '是我外婆',
  lie: '旧书里夹着的',
  sweetPotato: '烤红薯',
  soup: '鱼丸汤',
  call: '打过去',
  text: '回一句',
  shout: '喊出外婆的名字',
  rules: '按规矩来',
  speak: '她是不敢看',
  keepQuiet: '外婆的心事',
}

/**
 * BRAVE and SHY answer the same five choices in story order, so equal positions belong together:
 * truth against lie, sweetPotato against soup, down to speak against keepQuiet. A new choice needs
 * an entry at the same place in both.
 */
export const BRAVE = [OPTIONS.truth, OPTIONS.sweetPotato, OPTIONS.call, OPTIONS.shout, OPTIONS.speak]
export const SHY = [OPTIONS.lie, OPTIONS.soup, OPTIONS.text, OPTIONS.rules, OPTIONS.keepQuiet]

export const PLAYER_NAME = '小满'

/**
 * Paths as the player requests them, used to replace a file or to find it in the log.
 */
export const FILES = {
  chapterTwo: 'assets/chapters/post-office.json',
  music: 'assets/bgm/theme.wav',
  sea: 'assets/se/sea.wav',
  voice: 'assets/voice/welcome.wav',
}
