/*
 * Shows the tab bar with shared content, collapsed with horizontal filters, and filled from a
 * model. The first two scenes draw their filters from one helper and differ in the design they
 * hand it. The third creates its tabs through a binding factory instead.
 */
import IconTabBar from "../../../src/m/iconTabBar/IconTabBar";
import IconTabFilter from "../../../src/m/iconTabBar/IconTabFilter";
import IconTabSeparator from "../../../src/m/iconTabBar/IconTabSeparator";
import Text from "../../../src/m/text/Text";
import JSONModel from "../../../src/model/json/JSONModel";
import type { GalleryPage } from "../scenes";

/**
 * Builds new filters on each call, so the two bars that use them never hold the same control.
 */
const steps = (design: "Horizontal" | "Vertical") => [
  new IconTabFilter({ key: "open", text: "Open", count: "12", icon: "qel-icon://cart", design }),
  new IconTabSeparator({ icon: "qel-icon://slim-arrow-right" }),
  new IconTabFilter({ key: "late", text: "Late", count: "3", icon: "qel-icon://alert", iconColor: "Critical", design }),
  new IconTabFilter({
    key: "done",
    text: "Done",
    count: "128",
    icon: "qel-icon://accept",
    iconColor: "Positive",
    design,
  }),
  new IconTabFilter({ key: "lost", text: "Lost", icon: "qel-icon://decline", enabled: false, design }),
];

export default {
  Filters: () =>
    new IconTabBar({
      selectedKey: "open",
      items: [
        new IconTabFilter({ key: "all", text: "Orders", count: "143", showAll: true }),
        new IconTabSeparator(),
        ...steps("Vertical"),
      ],
      content: new Text({ text: "All filters share this content." }),
    }),

  "Horizontal, collapsed": () => new IconTabBar({ expanded: false, items: steps("Horizontal") }),

  "Twenty bound tabs": () =>
    new IconTabBar({
      upperCase: true,
      items: {
        path: "/",
        // The factory runs per bound row, and the braces are resolved against that row: index 0
        // gives a tab "Week 1" with the content "2 deliveries", index 19 gives "Week 20" with "21
        // deliveries".
        factory: (id: string) =>
          new IconTabFilter(id, { key: "{name}", text: "{name}", content: new Text({ text: "{plan}" }) }),
      },
    }).setModel(
      new JSONModel(Array.from({ length: 20 }, (_, i) => ({ name: `Week ${i + 1}`, plan: `${i + 2} deliveries` }))),
    ),
} satisfies GalleryPage;
