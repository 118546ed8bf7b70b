// The pages that ask the player something: the input dialog and the message box.
import type { MessageMode } from '@engine/types/system-slots'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { SPRING_BOOK_QUESTION } from '../../document/message-variants'
import { visualUISubTemplateKind } from '../../document/template-markers'
import { upgradeDefaultVisualUISubTemplateAppearance } from '../../templates/upgrade/upgrade'
import { appendMissingSpringBookSubTemplates } from './complete-widget'
import { applyElementPatches, type ElementPatches, rect, text } from './elements'
import { ICON_FONT, PAPER_SERIF } from './fonts'
import { createSpringBookVisualUISubTemplateContainer } from './sub-templates'

/**
 * Both ids serve twice, as a patch key and as the test for the element whose sub-templates are
 * completed, so the two uses must stay equal.
 */
const INPUT_ID = 'input-dialog-standard'
const MESSAGE_ID = 'message-box-standard'

const INPUT_PATCHES: ElementPatches = {
  'input-dialog-mask': {
    style: { fill: 'rgba(35,42,52,.62)', backdropBlur: 10, customCss: 'background: rgba(35,42,52,.62);' },
  },
  [INPUT_ID]: {
    rect: { x: 248, y: 176, w: 1424, h: 729 },
    style: {
      fill: 'transparent',
      color: '#3f494f',
      borderColor: '#e77c69',
      borderWidth: 0,
      radius: 0,
      fontSize: 28,
      fontFamily: PAPER_SERIF,
    },
    props: {
      title: '你的名字',
      description: '故事中的大家该怎样称呼你？',
      label: '玩家姓名',
      placeholder: '请输入姓名',
      confirmText: '确认',
      cancelText: '取消',
      maxLength: 12,
      requiredText: '姓名不能为空',
      dismissible: true,
    },
  },
}

/**
 * The patches depend on the asset folder through the path of the shell image, so they are built
 * for each call. Keys that SPRING_BOOK_QUESTION carries win over the title and message written
 * before it, and lose to the two props after it.
 */
function messagePatches(assetFolder: string): ElementPatches {
  return {
    'message-box-mask': {
      style: {
        fill: 'rgba(42,45,53,.2)',
        backdropBlur: 1,
        customCss:
          'background: radial-gradient(circle at 50% 43%, rgba(54,61,70,.26), rgba(37,42,50,.6) 75%), rgba(42,45,53,.2) !important;',
      },
    },
    [MESSAGE_ID]: {
      rect: { x: 124, y: 70, w: 1672, h: 941 },
      style: {
        fill: 'transparent',
        color: '#3f464b',
        borderColor: '#ee8172',
        borderWidth: 0,
        radius: 0,
        fontSize: 28,
        fontFamily: PAPER_SERIF,
      },
      props: {
        title: '确认操作',
        message: '要返回标题画面吗？未保存的进度将会丢失。',
        ...SPRING_BOOK_QUESTION,
        dismissible: true,
        backgroundImage: `${assetFolder}/confirmation-dialog-shell.png`,
      },
    },
  }
}

/**
 * A keycap and its key text are separate elements with the same rect, [775, 924, 78, 38] for
 * ENTER, so moving one means moving the other. Each label starts 23 after its keycap ends: 775 +
 * 78 + 23 = 876 and 1001 + 78 + 23 = 1102.
 */
const KEYCAP_STYLE = {
  fill: 'transparent',
  borderColor: 'rgba(255,250,244,.82)',
  borderWidth: 1,
  radius: 6,
  opacity: 100,
}
const HINT_STYLE = { color: 'rgba(255,250,244,.91)', textAlign: 'center', opacity: 100 }
const KEY_STYLE = { ...HINT_STYLE, fontFamily: ICON_FONT, fontSize: 18, letterSpacing: 2 }
const LABEL_STYLE = { ...HINT_STYLE, fontSize: 22, letterSpacing: 3 }

/** Drawn at the foot of the sheet. The message box answers to the keys itself. */
const KEY_HINTS: readonly VisualUIElement[] = [
  rect('spring-book-message-enter-keycap', '确认键帽', [775, 924, 78, 38], KEYCAP_STYLE),
  text('spring-book-message-enter-label', '确认操作提示', 'ENTER', [775, 924, 78, 38], KEY_STYLE),
  text('spring-book-message-enter-label-text', '确认操作文字', '确认', [876, 924, 50, 38], LABEL_STYLE),
  rect('spring-book-message-key-divider', '快捷键分隔线', [962, 927, 1, 33], {
    fill: 'rgba(255,255,255,.28)',
    opacity: 100,
  }),
  rect('spring-book-message-escape-keycap', '取消键帽', [1001, 924, 78, 38], KEYCAP_STYLE),
  text('spring-book-message-escape-label', '取消键提示', 'ESC', [1001, 924, 78, 38], KEY_STYLE),
  text('spring-book-message-escape-label-text', '取消操作文字', '取消', [1102, 924, 50, 38], LABEL_STYLE),
]
/**
 * Serves to take out the hints that an earlier run stored, so that applying the design again
 * leaves one set and not two.
 */
const KEY_HINT_IDS = new Set(KEY_HINTS.map(({ id }) => id))

/**
 * No asset folder is taken here, so a container that gets added is built with the default folder.
 * The patch sets no children, so the templates already stored in the dialog reach the completion
 * step.
 */
export function springBookInput(document: VisualUIDocument): VisualUIDocument {
  const elements = applyElementPatches(document.elements, INPUT_PATCHES).map((element) =>
    element.id === INPUT_ID ? appendMissingSpringBookSubTemplates(element, 'input-dialog', ['input-content']) : element,
  )
  return { ...document, elements }
}

export function springBookMessage(document: VisualUIDocument, assetFolder: string): VisualUIDocument {
  // Patching comes first because withMessageContent reads the mode from the patched props.
  const elements = applyElementPatches(document.elements, messagePatches(assetFolder))
    .filter(({ id }) => !KEY_HINT_IDS.has(id))
    .map((element) => (element.id === MESSAGE_ID ? withMessageContent(element, assetFolder) : element))
  // The hints go last to be drawn over the box, whose rect runs from y 70 to 1011 and so covers
  // their place at y 924.
  return { ...document, elements: [...elements, ...KEY_HINTS] }
}

/**
 * Builds a content container if the box has none, and otherwise refreshes a copy of each one it
 * has. Children of other kinds pass through untouched.
 */
function withMessageContent(box: VisualUIElement, assetFolder: string): VisualUIElement {
  const kind = 'message-content'
  // A mode other than 'confirm', or none at all, counts as 'alert'. Builder and upgrade get the
  // same value, so both work for the same variant.
  const messageMode: MessageMode = box.props?.mode === 'confirm' ? 'confirm' : 'alert'
  const stored = box.children ?? []
  if (!stored.some((child) => visualUISubTemplateKind(child) === kind)) {
    const content = createSpringBookVisualUISubTemplateContainer('message-box', kind, assetFolder, { messageMode })
    return { ...box, children: [...stored, content] }
  }
  const children = stored.map((child) => {
    if (visualUISubTemplateKind(child) !== kind) return child
    // The upgrade replaces fields of the container and of its parts, and edits nothing inside them.
    const content = { ...child, children: child.children?.map((part) => ({ ...part })) }
    // Called for its effect on the copy, which is then returned. Passing the stored child would
    // alter the document that the caller still holds.
    upgradeDefaultVisualUISubTemplateAppearance(content, 'message-box', kind, 'spring-book', { messageMode })
    return content
  })
  return { ...box, children }
}
