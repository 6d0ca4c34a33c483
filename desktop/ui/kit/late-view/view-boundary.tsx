import { Component, type ReactNode } from "react";

interface ViewBoundaryProps {
  fallback: ReactNode;
  children: ReactNode;
}

/** What fails while it is drawn takes no more than its own place. It is tried again only under another key. */
export class ViewBoundary extends Component<ViewBoundaryProps> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render(): ReactNode {
    return this.state.hasFailed ? this.props.fallback : this.props.children;
  }
}
