import { Component, type ErrorInfo, type ReactNode } from 'react'

interface Props {
  children?: ReactNode
  onError?(error: unknown, info: ErrorInfo): void
}

/** Keeps an extension screen that fails to render from taking the rest of the page with it. */
export class UIExtensionRuntimeErrorBoundary extends Component<Props, { hasFailed: boolean }> {
  override state = { hasFailed: false }

  static getDerivedStateFromError() {
    return { hasFailed: true }
  }

  override componentDidCatch(error: unknown, info: ErrorInfo): void {
    this.props.onError?.(error, info)
  }

  override render(): ReactNode {
    return this.state.hasFailed ? null : this.props.children
  }
}
