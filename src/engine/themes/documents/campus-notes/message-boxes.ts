/*
 * Builds two dialogs, one that asks for confirmation and one that only informs, from a single
 * function that turns a short description into page edits. Frame, veil, title and text positions
 * are shared, while wording, title width, close button and lower buttons come from the caller.
 * Whether a cancel button exists follows from the button edits passed in.
 */
import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ElementEdit } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { campusPicture, closeButton, INK, PALETTE, PAPER_BUTTON, VEIL, writing } from './look'

const TITLE_COLOR = '#f8ead1'

interface MessageBox {
  name: string
  title: string
  message: string
  /**
   * The title's left edge stays at 571, so the width also moves its centred text: 469 centres it
   * at 805.5, 444 at 793.
   */
  titleWidth: number
  /**
   * Its `at` is measured inside 'message-content', where the button is placed, and not on the
   * stage.
   */
  close: Parameters<typeof closeButton>[0]
  /**
   * Keyed by element id. Leaving out 'message-cancel' removes that button from the dialog.
   */
  buttons: Readonly<Record<string, ElementEdit>>
}

/**
 * The template's own close button is dropped because `closeButton` supplies another. `buttons` is
 * spread last, so an entry there replaces an edit above it that has the same id.
 */
const messageBox = ({ name, title, message, titleWidth, close, buttons }: MessageBox): ThemePageDesign => ({
  name,
  firstTemplateId: 'mtxhmjxd-310',
  drop: ['message-eyebrow', 'message-close', ...('message-cancel' in buttons ? [] : ['message-cancel'])],
  place: [{ into: 'message-content', elements: [closeButton(close)] }],
  change: {
    'message-box-mask': VEIL,
    'message-box-standard': {
      rect: rectOf([167, 139, 1587, 803]),
      style: {
        color: PALETTE.text,
        fill: 'rgba(251, 244, 232, 0)',
        borderColor: PALETTE.accent,
        borderWidth: 0,
        radius: 0,
      },
      props: { title, message },
    },
    'message-content': { rect: { w: 1587, h: 803 } },
    'message-background': {
      rect: { w: 1587, h: 803 },
      props: { asset: campusPicture('confirmation-dialog-frame.png') },
    },
    'message-title-icon': { rect: rectOf([523, 125, 48, 48]), style: { fontSize: 28, color: PALETTE.surface } },
    'message-title': {
      rect: rectOf([571, 99, titleWidth, 101]),
      style: writing({ size: 45, color: TITLE_COLOR, spacing: 1, align: 'center' }),
    },
    'message-message': {
      rect: rectOf([319, 249, 940, 76]),
      style: writing({ size: 37, color: '#151d26', spacing: 1, align: 'center' }),
    },
    'message-description': {
      rect: rectOf([319, 332, 940, 48]),
      style: writing({ size: 28, color: '#7890a2', spacing: 1 }),
    },
    ...buttons,
  },
})

export const confirmBox = messageBox({
  name: '确认消息 · 放课后纪事',
  title: '确认操作',
  message: '要返回标题画面吗？未保存的进度将会丢失。',
  titleWidth: 469,
  close: { id: 'button-mu2deyim-750', at: [1298, 94] },
  buttons: {
    'message-cancel': { rect: rectOf([373, 478, 376, 94]), style: PAPER_BUTTON },
    'message-confirm': {
      rect: rectOf([828, 478, 376, 94]),
      style: { ...PAPER_BUTTON, color: INK.red, borderColor: 'rgba(193,75,66,.62)', borderWidth: 0 },
    },
  },
})

/**
 * With no 'message-cancel' key here, the cancel button is dropped and the confirm button stands
 * alone.
 */
export const alertBox = messageBox({
  name: '提示消息 · 放课后纪事',
  title: '温馨提示',
  message: '记录已经写入学生手册。',
  titleWidth: 444,
  close: { id: 'button-mu2dfbh7-1291', at: [1310, 85] },
  buttons: {
    'message-confirm': {
      rect: rectOf([588, 478, 376, 94]),
      style: { ...PAPER_BUTTON, color: TITLE_COLOR, fill: INK.navy, borderColor: INK.navy, borderWidth: 0 },
    },
  },
})
