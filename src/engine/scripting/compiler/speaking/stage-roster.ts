import { isPositive } from '@engine/base/numbers'
import type { CharacterShowData, CharacterVisibilityData } from '@engine/types/character'

/** Who stands on the stage, as far as one block list knows. */
export class StageRoster {
  private readonly shown = new Set<string>()
  /** Shown by a line before any rule was installed. The first rule decides whether they count. */
  private readonly pending = new Set<string>()
  private readonly temporarilyHidden = new Set<string>()
  private readonly cameraDepths = new Map<string, number>()
  /** A pose's depth outlasts later shows, and wins over the depth of their placement. */
  private readonly posedDepths = new Map<string, number>()
  private readonly memories = [this.shown, this.pending, this.temporarilyHidden, this.cameraDepths, this.posedDepths]

  /** In the order of their first appearance, without those hidden for a while. */
  get visibleIds(): string[] {
    return [...this.shown].filter((id) => !this.temporarilyHidden.has(id))
  }

  get knownIds(): string[] {
    return [...this.shown]
  }

  has(id: string): boolean {
    return this.shown.has(id)
  }

  isTemporarilyHidden(id: string): boolean {
    return this.temporarilyHidden.has(id)
  }

  cameraDepthOf(id: string): number | undefined {
    return this.posedDepths.get(id) ?? this.cameraDepths.get(id)
  }

  show(id: string): void {
    this.shown.add(id)
    this.temporarilyHidden.delete(id)
  }

  addPending(id: string): void {
    if (!this.shown.has(id)) this.pending.add(id)
  }

  admitPending(): void {
    for (const id of this.pending) this.shown.add(id)
    this.dropPending()
  }

  dropPending(): void {
    this.pending.clear()
  }

  setVisibility({ id, visible }: CharacterVisibilityData): void {
    if (!id) return
    if (visible) this.temporarilyHidden.delete(id)
    else this.temporarilyHidden.add(id)
  }

  rememberCameraDepth(
    id: string,
    { realCameraDepth, pose }: Pick<CharacterShowData, 'realCameraDepth' | 'pose'>,
  ): void {
    if (isPositive(realCameraDepth)) this.cameraDepths.set(id, realCameraDepth)
    if (isPositive(pose?.depth)) this.posedDepths.set(id, pose.depth)
  }

  forget(id: string): void {
    for (const known of this.memories) known.delete(id)
  }

  forgetAll(): void {
    for (const known of this.memories) known.clear()
  }
}
