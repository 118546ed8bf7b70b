import { ownValue } from '@engine/base/records'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { isToolbarButtonComponent } from '../elements/toolbar-composition'
import { VisualUIBackgroundMask } from './background-mask/background-mask'
import { VisualUIImageButton } from './button/image-button'
import { TextButtonBody } from './button/text-button'
import { VisualUICGAlbum } from './cg-album/cg-album'
import { VisualUICGGallery } from './cg-gallery/cg-gallery'
import { VisualUIChoiceList } from './choice-list/choice-list'
import { VisualUIDataList } from './data-list/data-list'
import { VisualUIDialogueBox } from './dialogue-box/dialogue-box'
import { DialogueBackdropLayer, DialogueFrameLayer } from './dialogue-layers/frame'
import { VisualUIDialogueName } from './dialogue-layers/name'
import { VisualUIDialogueText } from './dialogue-layers/text'
import { DialogueWaitCursorLayer } from './dialogue-layers/wait-cursor'
import { VisualUIDialoguePortrait } from './dialogue-portrait/dialogue-portrait'
import { VisualUIFragmentGallery } from './fragment-gallery/fragment-gallery'
import { VisualUIGlossary } from './glossary/glossary'
import { GroupBody } from './group/group'
import { VisualUIHistoryList } from './history-list/history-list'
import { VisualUIImage } from './image/image'
import { VisualUIInput } from './input/input'
import { VisualUIInputDialog } from './input-dialog/input-dialog'
import { LineBody } from './line/line'
import { VisualUILoadingProgress } from './loading-progress/loading-progress'
import { VisualUIMessageBox } from './message-box/message-box'
import { VisualUIMusicGallery } from './music-gallery/music-gallery'
import { RectBody } from './rect/rect'
import { VisualUISaveGrid } from './save-grid/save-grid'
import { VisualUISelect } from './select/select'
import { VisualUISlider } from './slider/slider'
import { storyWidget } from './story-widget'
import { VisualUITabs } from './tabs/tabs'
import { TextBody } from './text/text'
import { VisualUICheckbox } from './toggle/checkbox'
import { VisualUISwitch } from './toggle/switch'
import { VisualUIToolbarButton } from './toolbar/composed/composed-toolbar'
import { VisualUIToolbar } from './toolbar/toolbar'
import type { Widget } from './widget'

/** The widget of each element type. */
const WIDGETS: Readonly<Record<string, Widget>> = {
  text: TextBody,
  rect: RectBody,
  line: LineBody,
  group: GroupBody,
  button: TextButtonBody,
  'background-mask': VisualUIBackgroundMask,

  image: VisualUIImage,
  select: VisualUISelect,
  switch: VisualUISwitch,
  slider: VisualUISlider,
  checkbox: VisualUICheckbox,
  input: VisualUIInput,
  tabs: VisualUITabs,

  toolbar: VisualUIToolbar,
  'toolbar-button': VisualUIToolbarButton,

  'save-grid': VisualUISaveGrid,
  'history-list': VisualUIHistoryList,
  'choice-list': VisualUIChoiceList,
  'input-dialog': VisualUIInputDialog,
  'loading-progress': VisualUILoadingProgress,
  'message-box': VisualUIMessageBox,

  'data-list': VisualUIDataList,
  glossary: VisualUIGlossary,
  'cg-gallery': VisualUICGGallery,
  'cg-album': VisualUICGAlbum,
  'music-gallery': VisualUIMusicGallery,
  'fragment-gallery': VisualUIFragmentGallery,

  // In a game the page of paragraphs draws itself, and wears this element's look.
  paragraph: storyWidget(() => null),
  'dialogue-box': storyWidget(VisualUIDialogueBox),
  'dialogue-frame': DialogueFrameLayer,
  'dialogue-wait-cursor': storyWidget(DialogueWaitCursorLayer),
  'dialogue-backdrop': DialogueBackdropLayer,
  'dialogue-text': storyWidget(VisualUIDialogueText),
  'dialogue-name': storyWidget(VisualUIDialogueName),
  'dialogue-portrait': storyWidget(VisualUIDialoguePortrait),
}

export function widgetFor(el: VisualUIElement): Widget | undefined {
  if (isToolbarButtonComponent(el)) return WIDGETS['toolbar-button']
  // An empty `image` counts: the author has yet to choose the picture.
  if (el.type === 'button' && typeof el.props?.image === 'string') return VisualUIImageButton
  return ownValue(WIDGETS, el.type)
}
