/*
 * Declares the screen for image overlays and the two story methods that show and hide them. The
 * methods hand over to the layer functions, which keep the overlays in a store and open this
 * screen, so `render` has no props to pass.
 */
import { Extension, extension, method } from '@qev-studio/sdk'
import { hideImageOverlay, IMAGE_OVERLAY_UI_ID, restoreImageOverlay, showImageOverlay } from './layer'
import { SHOW_IMAGE_LAYOUT, SHOW_IMAGE_SCHEMA } from './options/schema'
import { ImageOverlayStackView } from './view/overlay-view'
import { ensureOverlayStyle } from './view/styles'

export { default as manifest } from '../extension.json'

ensureOverlayStyle()

@extension({ id: IMAGE_OVERLAY_UI_ID, label: '图片浮层' })
export class ImageOverlay extends Extension {
  /**
   * A load or a skip shows only an overlay that is not modal and has a hold time of 0.
   */
  static showImage = method({
    id: 'show-image',
    title: '显示图片',
    description:
      '在游戏画面叠加一张图片。非模态图片可以同时显示多张；停留时间设为 0 时会随剧情持续显示并在读档时恢复，直到点击关闭或执行「隐藏图片」。模态图片会独占浮层并阻塞剧情和底层操作。开启图集模式后最多依次展示 20 张：点击切到下一张（非模态只认点在图片上的点击），停留时间表示每张停多久，最后一张结束后才关闭。',
    schema: SHOW_IMAGE_SCHEMA,
    inspectorLayout: SHOW_IMAGE_LAYOUT,
    run: showImageOverlay,
    runImmediately: restoreImageOverlay,
    skip: restoreImageOverlay,
  })

  static hideImage = method({
    id: 'hide-image',
    title: '隐藏图片',
    description: '隐藏当前全部图片浮层，并清除持续显示状态；读档或快进重放到这里时同样保持隐藏。',
    run: hideImageOverlay,
    runImmediately: hideImageOverlay,
    skip: hideImageOverlay,
  })

  override render() {
    return { component: ImageOverlayStackView, props: {} }
  }
}
