const PLATFORM_CLASSES: Partial<Record<NodeJS.Platform, string>> = {
  darwin: "platform-darwin",
  win32: "platform-windows",
};

/** Says on the document what it runs on, for style sheets and whatever else looks different there. */
export function markPlatform(): void {
  const platform = window.orvantaDesktop?.platform;
  document.documentElement.dataset["platform"] = platform ?? "unknown";
  if (!platform) return;
  document.body.classList.add("platform-desktop", PLATFORM_CLASSES[platform] ?? "platform-linux");
}
