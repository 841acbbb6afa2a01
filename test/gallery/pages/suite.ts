/*
 * Shows task circles in their colours, vertical progress at four percentages and a quick view of a
 * contact. The quick view is assembled from the inside out: items, then the content holding them,
 * then the view.
 */
import { TaskCircleColor } from "../../../src/suite/enums";
import TaskCircle from "../../../src/suite/indicators/TaskCircle";
import VerticalProgressIndicator from "../../../src/suite/indicators/VerticalProgressIndicator";
import { QvContent, QvItem } from "../../../src/suite/quickView/attributeList";
import QuickView from "../../../src/suite/quickView/standIns/QuickView";
import type { GalleryPage } from "../scenes";

/**
 * Task circle values grow with the colour's position: index 0 gives 4, index 1 gives 4 + 32 = 36.
 */
export default {
  "Task circles": () => Object.values(TaskCircleColor).map((color, i) => new TaskCircle({ color, value: 4 + 32 * i })),

  "Vertical progress": () => [0, 33, 75, 100].map((percentage) => new VerticalProgressIndicator({ percentage })),

  "Quick view": () => {
    // Only the phone entry has a link; the office entry is a plain label and value.
    const items = [
      new QvItem({ label: "Phone", value: "555 0142", link: "tel:5550142" }),
      new QvItem({ label: "Office", value: "Building 3, room 12" }),
    ];
    const content = new QvContent({ items });
    return new QuickView({ type: "Employee", firstTitle: "Kim Lee", icon: "qel-icon://employee", content });
  },
} satisfies GalleryPage;
