import type { RuntimeExecutionContext } from '@engine/types/scripting'
import { getRuntimeExecutionContext } from '../frames/execution-context'
import { outermostAside } from '../frames/fragment-aside'
import type { RuntimeState } from '../state'

/** Where the story last waited for the player. Once it is over, a save names this place. */
export class LastStop {
  private stop: { cursor: number; context: RuntimeExecutionContext } | undefined

  constructor(private readonly state: RuntimeState) {}

  get cursor(): number | undefined {
    return this.stop?.cursor
  }

  get frames() {
    return this.stop?.context.frames ?? []
  }

  storyWaits(): void {
    const { state } = this
    // No load would call an aside again.
    if (outermostAside(state)) return
    this.stop = { cursor: state.mainList.cursor, context: getRuntimeExecutionContext(state) }
  }

  reset(): void {
    this.stop = undefined
  }
}
