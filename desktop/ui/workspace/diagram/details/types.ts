/** A part of a node's configuration: source as a text, anything else as JSON. */
export interface DiagramStaticDetail {
  title: string;
  value: unknown;
  defaultOpen?: boolean;
}
