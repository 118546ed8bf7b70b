import { fake } from '@engine/testing/fakes/fake'
import { mount } from '@engine/testing/rigs/mount'
import type { EngineSDKContext, ExtensionView, SettingsAPI } from '@qev-studio/sdk'
import { ExtensionContextProvider } from '../../../../sdk/screen-contexts'

/** A context with these members, over settings that a project has stored. */
export function fakeContext(
  members: Partial<EngineSDKContext>,
  stored: Record<string, unknown> = {},
): EngineSDKContext {
  const settings = fake<SettingsAPI>({ get: (key) => stored[key], useValue: (key) => [stored[key], () => {}] })
  return fake({ settings, ...members })
}

/** Draws what a class's `render` returned. */
export function drawView(view: ExtensionView, context: EngineSDKContext) {
  const page = mount(
    <ExtensionContextProvider value={context}>
      <view.component {...view.props} />
    </ExtensionContextProvider>,
  )
  const all = (selector: string) => [...page.host.querySelectorAll<HTMLElement>(selector)]
  return {
    ...page,
    all,
    texts: (selector: string) => all(selector).map(({ textContent }) => textContent),
    /** Finds a button by its accessible label or by the end of its text. */
    button(name: string): HTMLElement {
      const found = all('button').find(
        (button) => button.getAttribute('aria-label') === name || button.textContent.endsWith(name),
      )
      if (!found) throw new Error(`No button is called ${name}`)
      return found
    },
  }
}
