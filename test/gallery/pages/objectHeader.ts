/*
 * Shows the object header in its classic, condensed and responsive forms. The scenes spread the
 * same basic settings and then add or replace some, so differences between them come from the
 * lines that follow the spread. The responsive one also carries a tab bar in its header container.
 */
import IconTabBar from "../../../src/m/iconTabBar/IconTabBar";
import IconTabFilter from "../../../src/m/iconTabBar/IconTabFilter";
import ObjectAttribute from "../../../src/m/object/ObjectAttribute";
import ObjectStatus from "../../../src/m/object/ObjectStatus";
import ObjectHeader from "../../../src/m/objectHeader/ObjectHeader";
import ProgressIndicator from "../../../src/m/progressIndicator/ProgressIndicator";
import Text from "../../../src/m/text/Text";
import { picture } from "../pictures";
import type { GalleryPage } from "../scenes";

/**
 * A function and not a constant, because the settings contain controls: each header needs
 * attributes and a status of its own.
 */
const chair = () => ({
  title: "Swivel chair",
  intro: "Office furniture",
  number: "349.00",
  numberUnit: "EUR",
  attributes: [
    new ObjectAttribute({ title: "Material", text: "Oak and wool" }),
    new ObjectAttribute({ title: "Supplier", text: "Northwood", active: true }),
  ],
  firstStatus: new ObjectStatus({ text: "In stock", state: "Success" }),
});

/**
 * Holds only plain values, so this object can be shared between headers without harm.
 */
const marked = { showMarkers: true, markFavorite: true, markFlagged: true };

export default {
  Classic: () =>
    new ObjectHeader({
      ...chair(),
      ...marked,
      icon: picture(),
      titleActive: true,
      showTitleSelector: true,
      statuses: new ProgressIndicator({ percentValue: 60, displayValue: "60%", tooltip: "Reserved" }),
    }),

  // Keys after the spread win over those of chair(), so their order matters. In the responsive
  // scene below, for instance, the number "349.00" gives way to "1,234,567.00" while the unit
  // "EUR" stays.
  Condensed: () => new ObjectHeader({ ...chair(), intro: "", condensed: true, numberState: "Error" }),

  "Responsive, with tabs": () =>
    new ObjectHeader({
      ...chair(),
      ...marked,
      responsive: true,
      title: "Swivel chair with armrests, a headrest and castors for hard floors",
      number: "1,234,567.00",
      icon: "qel-icon://cart",
      iconActive: true,
      introActive: true,
      showTitleSelector: true,
      headerContainer: new IconTabBar({
        items: [
          new IconTabFilter({ key: "info", text: "Details" }),
          new IconTabFilter({ key: "log", text: "History" }),
        ],
        content: new Text({ text: "Delivered assembled." }),
      }),
    }),

  "Full screen": () => new ObjectHeader({ ...chair(), responsive: true, fullScreenOptimized: true }),
} satisfies GalleryPage;
