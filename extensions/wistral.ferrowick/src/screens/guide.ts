/*
 * Opens the guide as a modal of the project's own and resolves once its close button or a
 * right-click closes it.
 */
import type { EngineSDKContext } from '@qev-studio/sdk'
import { 可视化界面 } from './documents'
import { closeOnClick } from './elements'
import { 等待可视化界面 } from './modal'

export const 显示游玩指南 = (context: EngineSDKContext): Promise<void> =>
  等待可视化界面(context, 可视化界面.游玩指南, (document) => closeOnClick(document, 'guide-close'), {
    工程界面: true,
    closeOnContextMenu: true,
  })
