/*
 * Exports an icon and its menu as two objects on the session bus, and announces them to whichever
 * tray owns the watcher's name. The handle is returned at once while the connection is still being
 * made, so both sides share the connection and a flag that tells whether the icon is still wanted.
 * Calls from the tray end in the callbacks of the options, and the menu is read from there at each
 * request. Objects and name must be in place before the announcement, because the tray may read
 * them as soon as it hears of them.
 */
import path from "node:path";
import type { MessageBus } from "@jellybrick/dbus-next";
import type { ShellTray, ShellTrayOptions } from "../shell.ts";

const ITEM_PATH = "/StatusNotifierItem";
const MENU_PATH = "/StatusNotifierItem/Menu";
const WATCHER = "org.kde.StatusNotifierWatcher";

/** Puts the icon into the desktop's tray over the message bus, as the freedesktop rules describe it. */
export function createLinuxTray(options: ShellTrayOptions): ShellTray {
  let bus: MessageBus | undefined;
  let isDestroyed = false;
  void showTray(options)
    .then((connected) => {
      bus = connected;
      // If `destroy` ran during connecting, it found no bus to close, so the late connection is
      // closed here.
      if (isDestroyed) bus.disconnect();
    })
    .catch(() => {
      // A desktop without a message bus or a tray shows no icon; the application works on.
    });
  return {
    async destroy() {
      isDestroyed = true;
      // Closing the connection also gives up the bus name, by which the tray learns that the icon
      // is gone.
      bus?.disconnect();
    },
  };
}

async function showTray(options: ShellTrayOptions): Promise<MessageBus> {
  // Loaded only when a tray is asked for; if loading fails, that ends in the caller's `catch` like
  // a missing bus.
  const { connectBus } = await import("./linux-bus.ts");
  const dbus = await import("@jellybrick/dbus-next");
  const bus = await connectBus("session");
  const { Interface } = dbus.interface;
  const { Variant } = dbus;
  /** The library's constructor hides what `configureMembers` has set behind empty fields. */
  const uncover = <Item extends InstanceType<typeof Interface>>(item: Item): Item => {
    delete item.$properties;
    delete item.$methods;
    delete item.$signals;
    return item;
  };

  class TrayItem extends Interface {
    Category = "ApplicationStatus";
    Id = options.tooltip;
    Title = options.tooltip;
    Status = "Active";
    /**
     * The tray looks up a name within a folder: "/icons/orvanta.png" becomes the folder "/icons"
     * and the name "orvanta".
     */
    IconThemePath = path.dirname(options.icon);
    IconName = path.basename(options.icon, ".png");
    /**
     * Icon name, icon pixels, title and text, in the order of the signature `(sa(iiay)ss)`; only
     * the title is filled.
     */
    ToolTip = ["", [], options.tooltip, ""];
    ItemIsMenu = false;
    Menu = MENU_PATH;
    Activate() {
      options.onClick();
    }
    SecondaryActivate() {
      options.onClick();
    }
  }
  /** A new record each time: the library writes the member's name into it. */
  const readable = (signature: string) => ({ signature, access: "read" as const });
  TrayItem.configureMembers({
    properties: {
      Category: readable("s"),
      Id: readable("s"),
      Title: readable("s"),
      Status: readable("s"),
      IconThemePath: readable("s"),
      IconName: readable("s"),
      ToolTip: readable("(sa(iiay)ss)"),
      ItemIsMenu: readable("b"),
      Menu: readable("o"),
    },
    methods: {
      Activate: { inSignature: "ii" },
      SecondaryActivate: { inSignature: "ii" },
    },
  });

  /** An entry's number on the bus is its place in the menu, counted from 1; 0 is the menu itself. */
  const readProperties = (id: number) => {
    // Number 1 finds entry 0. Number 0 looks at index -1 and finds nothing, as does a number
    // beyond the end, and both are described as a submenu.
    const entry = options.menu[id - 1];
    if (!entry) return { "children-display": new Variant("s", "submenu") };
    // In a menu label a single underscore marks the access key, so "a_b" is sent as "a__b" to
    // appear unchanged.
    return entry === "separator"
      ? { type: new Variant("s", "separator") }
      : { label: new Variant("s", entry.label.replaceAll("_", "__")) };
  };
  const choose = (id: number, event: string) => {
    const entry = options.menu[id - 1];
    // Trays also report events such as hovering, which must not count as a press.
    if (event === "clicked" && entry && entry !== "separator") entry.onClick();
  };

  class TrayMenu extends Interface {
    Version = 3;
    Status = "normal";
    GetLayout(parent: number) {
      // No entry has a submenu, so a parent other than 0 has no children.
      const entries = parent === 0 ? options.menu : [];
      const children = entries.map(
        (_, index) => new Variant("(ia{sv}av)", [index + 1, readProperties(index + 1), []]),
      );
      // Two values as the signature says: a revision that stays 1, and the layout. For one entry
      // and a separator, the children of 0 are numbered 1 and 2.
      return [1, [parent, readProperties(parent), children]];
    }
    GetGroupProperties(ids: number[]) {
      const all = options.menu.map((_, index) => index + 1);
      // An empty list of numbers asks for all entries.
      return (ids.length > 0 ? ids : all).map((id) => [id, readProperties(id)]);
    }
    Event(id: number, event: string) {
      choose(id, event);
    }
    EventGroup(events: [number, string][]) {
      for (const [id, event] of events) choose(id, event);
      return [];
    }
    AboutToShow() {
      // Tells the tray that the layout it has needn't be fetched again.
      return false;
    }
  }
  TrayMenu.configureMembers({
    properties: { Version: readable("u"), Status: readable("s") },
    methods: {
      GetLayout: { inSignature: "iias", outSignature: "u(ia{sv}av)" },
      GetGroupProperties: { inSignature: "aias", outSignature: "a(ia{sv})" },
      Event: { inSignature: "isvu" },
      EventGroup: { inSignature: "a(isvu)", outSignature: "ai" },
      AboutToShow: { inSignature: "i", outSignature: "b" },
    },
  });

  // The process number keeps the names of several running applications apart.
  const name = `org.kde.StatusNotifierItem-${process.pid}-1`;
  bus.export(ITEM_PATH, uncover(new TrayItem("org.kde.StatusNotifierItem")));
  bus.export(MENU_PATH, uncover(new TrayMenu("com.canonical.dbusmenu")));
  await bus.requestName(name, 0);
  const register = () => {
    const message = new dbus.Message({
      destination: WATCHER,
      path: "/StatusNotifierWatcher",
      interface: WATCHER,
      member: "RegisterStatusNotifierItem",
      signature: "s",
      body: [name],
    });
    bus.call(message).catch(() => {
      // There is no tray at the moment.
    });
  };
  // The tray may start after the application does, and start again later.
  const names = await bus.getProxyObject("org.freedesktop.DBus", "/org/freedesktop/DBus");
  names
    .getInterface("org.freedesktop.DBus")
    .on("NameOwnerChanged", (changed: string, _before: string, owner: string) => {
      // The owner is empty when the tray goes away, and then there is nobody to register with.
      if (changed === WATCHER && owner) register();
    });
  // Serves a tray that is already running. It comes after the listener is attached, so that a tray
  // starting in between isn't missed; at worst it is told twice.
  register();
  return bus;
}
