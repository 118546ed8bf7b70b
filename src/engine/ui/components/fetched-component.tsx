import { FetchedModule } from '@engine/base/fetched-module'
import { type ComponentType, lazy, type ReactNode, Suspense, useState } from 'react'

export type FetchedComponent<Props> = ((props: Props) => ReactNode) & {
  /** Once this has ended, the component draws at once. Where nobody called it, it shows when its code arrives. */
  fetchCode(): Promise<void>
}

interface Substitute<Props> {
  /** Shows while the code is on its way, and in place of what could not be fetched. */
  Component: ComponentType<Props>
  onFailure(error: unknown): void
}

/**
 * A component whose code is fetched when the first one shows. A failure without a substitute is thrown to the nearest
 * error boundary. `lazy` alone would remember it until the page is reloaded; here the next one to mount tries again.
 */
export function fetchedComponent<Props extends object>(
  importComponent: () => Promise<ComponentType<Props>>,
  substitute?: Substitute<Props>,
): FetchedComponent<Props> {
  const code = new FetchedModule(importComponent)
  async function load() {
    try {
      return { default: await code.fetch() }
    } catch (error) {
      if (!substitute) throw error
      substitute.onFailure(error)
      return { default: substitute.Component }
    }
  }
  const choose = () => code.peek() ?? lazy(load)
  const draw = (props: Props) => <FirstChoice choose={choose} Waiting={substitute?.Component} drawn={props} />
  return Object.assign(draw, {
    async fetchCode() {
      await code.fetch()
    },
  })
}

interface FirstChoiceProps<Props> {
  choose(): ComponentType<Props>
  Waiting?: ComponentType<Props>
  drawn: Props
}

/** Another component would start afresh, so a mounted one keeps what it began with. */
function FirstChoice<Props extends object>({ choose, Waiting, drawn }: FirstChoiceProps<Props>) {
  const [Shown] = useState(choose)
  return (
    <Suspense fallback={Waiting && <Waiting {...drawn} />}>
      <Shown {...drawn} />
    </Suspense>
  )
}
