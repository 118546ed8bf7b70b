/*
 * Declares the toolbar with its on/off setting and its view, and on registration starts one
 * `ToolbarKeeper` per application, which opens and closes the slot from then on.
 */
import { type EngineSDKContext, Extension, extension, settings } from '@qev-studio/sdk'
import { ToolbarView } from '../unopened-views/views'
import { ToolbarKeeper } from './toolbar-keeper'

/** Two keepers in one engine would each act on their own idea of the slot's state. */
const registeredToolbarEngines = new WeakSet<object>()

@extension({ id: 'toolbar', label: '工具栏', exposeUI: false, autonomous: true })
export class Toolbar extends Extension {
  /**
   * The default agrees with the keeper, which also takes an unset value as on.
   */
  static override settings = settings((field) => ({ showToolbar: field.boolean('显示对话工具栏').default(true) }))

  static override onRegister(context: EngineSDKContext): void {
    const { application } = context.getHost()
    if (registeredToolbarEngines.has(application)) return
    if (application) registeredToolbarEngines.add(application)
    new ToolbarKeeper(context).start()
  }

  override render() {
    return { component: ToolbarView, props: {} }
  }
}
