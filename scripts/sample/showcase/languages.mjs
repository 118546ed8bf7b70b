import { assetId } from '../manifest.mjs'
import { makeLine } from '../sounds/lines.mjs'
import { encodeWav } from '../sounds/wav.mjs'
import { block, closeBox, fragment, heading, leave, scene } from '../story/blocks.mjs'
import { standing, voiced } from '../story/cast.mjs'
import { element, page, text } from './screens/page.mjs'

const mio = standing('mio', 'center')

const CHINESE = 'zh-CN'
const ENGLISH = 'en'

/** The demo has recorded the Chinese voices. */
const LINES = [
  { id: 'languages-hello', text: '你好，欢迎回来。', voice: 'voice/welcome.wav', english: 'Hello again.' },
  { id: 'languages-light', text: '你看，灯亮了。', voice: 'voice/light.wav', english: 'Look, a light.' },
].map((line) => ({ ...line, englishVoice: line.voice.replace('.wav', '-en.wav') }))

const SELECT = { fontSize: 26, radius: 8 }

const choosing = page('语言', [
  text('text-label', '文字', [400, 300, 340, 60]),
  element('text-language', 'select', [780, 300, 380, 60], { props: { bind: 'gameLanguage' }, style: SELECT }),
  text('voice-label', '配音', [400, 440, 340, 60]),
  element('voice-language', 'select', [780, 440, 380, 60], { props: { bind: 'voiceLanguage' }, style: SELECT }),
])

/** @type {import('./exhibits.mjs').Exhibit} Lines that have a text and a voice in each of two languages. */
export const languages = {
  chapter: {
    id: 'languages',
    name: '两种语言',
    fragments: [
      fragment(
        'languages',
        '两种语言',
        scene('lighthouse-lit', 'cover', 600),
        heading('两种语言'),
        '下面两句话有中文和英文，配音也是。先选语言。',
        block('showExtensionUI', { target: 'ui:languages', modal: true }),
        mio.enters('calm', 'fade'),
        ...LINES.map(({ id, text, voice }) => ({ ...mio('calm', text, voiced(voice)), id })),
        '以后想换语言，设置页里也有这两项。',
        leave('mio', 'fade'),
        closeBox(),
      ),
    ],
  },
  assets: Object.fromEntries(LINES.map(({ englishVoice: file }) => [assetId(file), { file, type: 'audio' }])),
  extendMeta: (meta) => ({
    ...meta,
    localization: {
      sourceLocale: CHINESE,
      defaultLocale: CHINESE,
      languages: [
        { code: CHINESE, name: '中文' },
        { code: ENGLISH, name: 'English' },
      ],
      catalogs: { [ENGLISH]: Object.fromEntries(LINES.map(({ id, english }) => [id, { text: english }])) },
      voiceTable: Object.fromEntries(
        LINES.map(({ voice, englishVoice }) => [assetId(voice), { [ENGLISH]: assetId(englishVoice) }]),
      ),
    },
  }),
  files: {
    'ui/languages.json': choosing,
    ...Object.fromEntries(
      LINES.map(({ english, englishVoice }) => [
        `assets/${englishVoice}`,
        encodeWav(makeLine(english.toLowerCase().replace(/\W+/g, ' '))),
      ]),
    ),
  },
}
