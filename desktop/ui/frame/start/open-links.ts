/**
 * Opens links that lead out of the window, however they are pressed. With the middle button, Ctrl or Shift they would
 * go to a tab or a window of their own: here there is none, and the browser says nothing of where it would lead.
 */
export function openLinks(): void {
  document.addEventListener("click", openLink);
  document.addEventListener("auxclick", openLink);
}

function openLink(event: MouseEvent): void {
  const link = (event.target as Element).closest<HTMLAnchorElement>("a[target=_blank]");
  if (!link || event.defaultPrevented || event.button > 1) return;
  event.preventDefault();
  window.open(link.href, "_blank", "noopener,noreferrer");
}
