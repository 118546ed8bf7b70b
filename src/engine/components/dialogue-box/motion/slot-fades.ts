import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSlotType } from '@engine/types/slots'
import { playElementFade } from '../../slots/element-fade'

/** Shows and hides the box through the customisation slots, for styles that bring no motion of their own. */
export class SlotFades {
  private boxElements: readonly HTMLElement[] = []
  private readonly supplementalElements = new Set<HTMLElement>()

  constructor(private readonly engine: QEVEngine) {}

  setBoxElements(elements: readonly HTMLElement[]): void {
    this.boxElements = elements
  }

  addElement(element: HTMLElement, isShown: boolean): () => void {
    element.style.opacity = isShown ? '1' : '0'
    this.supplementalElements.add(element)
    return () => void this.supplementalElements.delete(element)
  }

  show(animated: boolean): void {
    for (const element of this.elements) {
      void playElementFade(this.engine, QEVSlotType.ShowDialogueBox, element, animated)
    }
  }

  async hide(animated: boolean): Promise<void> {
    await Promise.all(
      this.elements.map((element) => playElementFade(this.engine, QEVSlotType.DestroyDialogueBox, element, animated)),
    )
  }

  /** Ends the fades where the other kind of motion takes over, or hands back. */
  cutTo(isShown: boolean): void {
    for (const element of this.elements) {
      this.slots.cancelHTMLElementAnimationForReplacement(element)
      element.style.opacity = isShown ? '1' : '0'
    }
  }

  private get elements(): HTMLElement[] {
    return [...this.boxElements, ...this.supplementalElements]
  }

  private get slots() {
    return this.engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
  }
}
