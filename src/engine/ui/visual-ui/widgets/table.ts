/*
 * Maps each element type to the component that draws it, and can load ahead those whose code is
 * split off. Some widgets are imported directly, while others are wrapped in `fetchedComponent`
 * and bring their module by dynamic import. `widgetFor` makes the choice, putting a few rules
 * about toolbars and buttons before the table, and `fetchWidgets` relies on the same choice to
 * find what a page needs. A new special case belongs in `widgetFor`, or the code fetched could
 * differ from the code drawn.
 */
import { isObject, ownValue } from '@engine/base/records'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type FetchedComponent, fetchedComponent } from '@engine/ui/components/fetched-component'
import type { VisualUIElementType } from '../elements/catalogue'
import { isComposedToolbar, isToolbarButtonComponent } from '../elements/toolbar-composition'
import { VisualUIBackgroundMask } from './background-mask/background-mask'
import { VisualUIImageButton } from './button/image-button'
import { TextButtonBody } from './button/text-button'
import { VisualUIDialogueBox } from './dialogue-box/dialogue-box'
import { DialogueBackdropLayer, DialogueFrameLayer } from './dialogue-layers/frame'
import { VisualUIDialogueName } from './dialogue-layers/name'
import { VisualUIDialogueText } from './dialogue-layers/text'
import { DialogueWaitCursorLayer } from './dialogue-layers/wait-cursor'
import { VisualUIDialoguePortrait } from './dialogue-portrait/dialogue-portrait'
import { GroupBody } from './group/group'
import { VisualUIImage } from './image/image'
import { LineBody } from './line/line'
import { VisualUILoadingProgress } from './loading-progress/loading-progress'
import { RectBody } from './rect/rect'
import { storyWidget } from './story-widget'
import { TextBody } from './text/text'
import { VisualUIToolbarButton, VisualUIToolbarComposed } from './toolbar/composed/composed-toolbar'
import type { Widget, WidgetProps } from './widget'

/** Draws a toolbar of the older format, which is described by its props alone. */
const LegacyToolbar = fetchedComponent(
  async () => (await import('./toolbar/legacy/legacy-toolbar')).LegacyVisualUIToolbar,
)

/**
 * The six controls share this import, and a module is loaded only once, so fetching one control
 * brings the code of all six.
 */
const importControls = () => import('./settings-controls')

/** The widget of each element type. Undefined: the element stands in a template, and the widget around it draws it. */
const WIDGETS: Readonly<Record<VisualUIElementType, Widget | undefined>> = {
  text: TextBody,
  rect: RectBody,
  line: LineBody,
  group: GroupBody,
  button: TextButtonBody,
  'background-mask': VisualUIBackgroundMask,

  image: VisualUIImage,
  select: fetchedComponent(async () => (await importControls()).VisualUISelect),
  switch: fetchedComponent(async () => (await importControls()).VisualUISwitch),
  slider: fetchedComponent(async () => (await importControls()).VisualUISlider),
  checkbox: fetchedComponent(async () => (await importControls()).VisualUICheckbox),
  input: fetchedComponent(async () => (await importControls()).VisualUIInput),
  tabs: fetchedComponent(async () => (await importControls()).VisualUITabs),

  toolbar: VisualUIToolbarComposed,
  'toolbar-button': VisualUIToolbarButton,

  'save-grid': fetchedComponent(async () => (await import('./save-grid/save-grid')).VisualUISaveGrid),
  'history-list': fetchedComponent(async () => (await import('./history-list/history-list')).VisualUIHistoryList),
  'choice-list': fetchedComponent(async () => (await import('./choice-list/choice-list')).VisualUIChoiceList),
  'choice-item': undefined,
  'choice-indicator': undefined,
  'choice-number': undefined,
  'choice-text': undefined,
  'input-dialog': fetchedComponent(async () => (await import('./input-dialog/input-dialog')).VisualUIInputDialog),
  'loading-progress': VisualUILoadingProgress,
  'message-box': fetchedComponent(async () => (await import('./message-box/message-box')).VisualUIMessageBox),

  'data-list': fetchedComponent(async () => (await import('./data-list/data-list')).VisualUIDataList),
  glossary: fetchedComponent(async () => (await import('./glossary/glossary')).VisualUIGlossary),
  'cg-gallery': fetchedComponent(async () => (await import('./cg-gallery/cg-gallery')).VisualUICGGallery),
  'cg-album': fetchedComponent(async () => (await import('./cg-album/cg-album')).VisualUICGAlbum),
  'music-gallery': fetchedComponent(async () => (await import('./music-gallery/music-gallery')).VisualUIMusicGallery),
  'fragment-gallery': fetchedComponent(
    async () => (await import('./fragment-gallery/fragment-gallery')).VisualUIFragmentGallery,
  ),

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

/** The code of each is fetched with the first page that has one, if not before. */
export const FETCHED_WIDGETS = [LegacyToolbar, ...Object.values(WIDGETS)]
  .filter((widget) => widget !== undefined)
  .filter(isFetched)

/**
 * The order matters: the special cases come before the table, which knows nothing but types. The
 * result is undefined for a type that the widget around it draws from a template, such as
 * `choice-text`.
 */
export function widgetFor(el: VisualUIElement): Widget | undefined {
  if (isToolbarButtonComponent(el)) return WIDGETS['toolbar-button']
  // The table's `toolbar` entry serves composed toolbars only. The older component has no entry of
  // its own, which is why `FETCHED_WIDGETS` adds it by hand.
  if (el.type === 'toolbar' && !isComposedToolbar(el)) return LegacyToolbar
  // An empty `image` counts: the author has yet to choose the picture.
  if (el.type === 'button' && typeof el.props?.image === 'string') return VisualUIImageButton
  return ownValue(WIDGETS, el.type)
}

/** Fetches what the elements need to be drawn at once, those inside their templates included. */
export async function fetchWidgets(elements: readonly VisualUIElement[]): Promise<void> {
  // A set, as elements of one type can share a component: ten sliders ask for one fetch.
  const wanted = new Set<FetchedComponent<WidgetProps>>()
  // Walks into every object value, arrays included, so elements inside a template are found
  // however deep in the props they sit. Visited objects are not remembered, so the data must be
  // free of cycles, or the walk would not end.
  function visit(value: object): void {
    const widget = isElement(value) ? widgetFor(value) : undefined
    // Directly imported widgets need no fetch, but the walk still goes on below them, since their
    // props may hold elements that do.
    if (widget && isFetched(widget)) wanted.add(widget)
    for (const inner of Object.values(value)) if (isObject(inner)) visit(inner)
  }
  visit(elements)
  // The fetches run side by side, and the promise is rejected as soon as one of them fails. With
  // nothing to fetch it simply resolves.
  await Promise.all([...wanted].map((widget) => widget.fetchCode()))
}

/**
 * Tells an element from other nested data by its shape, so an object with a `type` but no `rect`
 * is not taken for one. The type is not compared with the catalogue, hence an unknown one gets as
 * far as `widgetFor`.
 */
function isElement(value: object): value is VisualUIElement {
  return 'type' in value && 'rect' in value && typeof value.type === 'string'
}

/**
 * The mark is `fetchCode` on the component itself. A wrapper hides it: `storyWidget` returns a
 * plain function, so a fetched component inside one would be missed by `fetchWidgets` and
 * `FETCHED_WIDGETS` alike. This has to stay a hoisted function declaration, as that list calls it
 * while the module is still loading.
 */
function isFetched(widget: Widget): widget is FetchedComponent<WidgetProps> {
  return 'fetchCode' in widget
}
