import { aside, block, closeBox, fragment, heading, leave, scene } from '../story/blocks.mjs'
import { standing } from '../story/cast.mjs'
import { mediaFiles, mediaPath } from './media.mjs'

/** @import { BlockProps, ChapterBlock } from '@engine/types/chapter' */

/** @type {(videoId: string, name: string, props: BlockProps) => ChapterBlock} */
const video = (videoId, name, props) => block('video', { videoId, uri: mediaPath(`${name}.webm`), ...props })

/** @type {(videoId: string) => ChapterBlock} */
const stop = (videoId) => block('stopVideo', { videoId, fadeOutDuration: '600' })

/** @type {import('./exhibits.mjs').Exhibit} Videos that cover the stage, blend with it and replace each other. */
export const film = {
  chapter: {
    id: 'film',
    name: '影片',
    fragments: [
      fragment(
        'film',
        '影片',
        scene('lighthouse', 'cover', 600),
        heading('影片'),
        closeBox(),
        video('opening', 'opening', { layer: 'overlay', waitForFinished: 'true', fadeInDuration: '400' }),
        stop('opening'),
        '片头放完，剧情才继续。',
        standing('tang', 'left-edge').enters('calm', 'fade'),
        video('weather', 'rain', { mode: 'mixed', layer: 'foreground', loop: 'true', fadeInDuration: '600' }),
        '这场雨是一段黑底的影片，叠在场景和人物上。',
        aside('影片的声音跟随总音量和静音'),
        video('weather', 'opening', { loop: 'true', fadeInDuration: '800' }),
        '同名的影片有了画面才接替上一段，中间没有黑屏。',
        stop('weather'),
        leave('tang', 'fade'),
        scene('station', 'cover', 600),
        closeBox(),
      ),
    ],
  },
  files: mediaFiles('opening.webm', 'rain.webm'),
}
