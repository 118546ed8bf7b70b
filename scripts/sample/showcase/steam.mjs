import { aside, block, closeBox, fragment, heading, scene } from '../story/blocks.mjs'

/** @import { BlockProps } from '@engine/types/chapter' */

const LETTERS = 'letters'

/** @type {(action: string, props?: BlockProps) => import('@engine/types/chapter').ChapterBlock} */
const steamAction = (action, props) => block('steamAction', { action, ...props })

const stamp = () =>
  block('callExtensionFunction', {
    target: 'example.postmark/stamp',
    paramsJson: JSON.stringify({ variable: 'postmarks' }),
  })

/** @type {import('./exhibits.mjs').Exhibit} Outside the desktop shell, nothing of this reaches Steam. */
export const steam = {
  chapter: {
    id: 'steam',
    name: 'Steam',
    fragments: [
      fragment(
        'steam',
        'Steam',
        scene('post-office', 'cut', 0),
        heading('Steam'),
        aside('只有桌面端连得上 Steam。在别处这一章照样播完，数字都是零'),
        steamAction('presence.set', { name: 'status', value: '在邮局寄信' }),
        '把信投进邮筒，就解锁成就「第一封信」。',
        block('unlockSteamAchievement', { apiName: 'FIRST_LETTER' }),
        steamAction('stat.add', { name: LETTERS, value: '1' }),
        steamAction('stat.get', { name: LETTERS, resultVariable: 'lettersSent' }),
        '咚的一声。寄出的信一共有 {{lettersSent}} 封。',
        aside('现在存档再读档：成就不会再解锁一次，信也不会多一封'),
        '邮戳由扩展来盖。',
        stamp(),
        '{{postmarks}}盖满三枚，就解锁成就「常客」。',
        steamAction('screenshot', { value: '在邮局' }),
        '刚才还拍了一张 Steam 截图。',
        steamAction('presence.clear'),
        closeBox(),
      ),
    ],
  },
  variables: [
    { name: 'lettersSent', type: 'number', defaultValue: 0 },
    { name: 'postmarks', type: 'string', defaultValue: '' },
  ],
  extensionIds: ['example.postmark'],
}
