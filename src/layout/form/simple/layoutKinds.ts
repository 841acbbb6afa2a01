import { load } from "../../../kit/load";
import type { SimpleFormLayout } from "../../enums";
import type FormLayout from "../FormLayout";

interface LayoutKind {
  /** The class of the layout data that counts on labels and fields. */
  fieldData: "qel.ui.layout.ResponsiveFlowLayoutData" | "qel.ui.layout.form.GridElementData" | "qel.ui.layout.GridData";
  /** Creates the layout. Its classes are loaded only now, so that a page fetches only the kinds that it uses. */
  createLayout(id: string): FormLayout;
}

export const LAYOUT_KINDS: Record<SimpleFormLayout, LayoutKind> = {
  ResponsiveLayout: {
    fieldData: "qel.ui.layout.ResponsiveFlowLayoutData",
    createLayout: (id) => new (load("qel/ui/layout/form/ResponsiveLayout"))(id),
  },
  GridLayout: {
    fieldData: "qel.ui.layout.form.GridElementData",
    createLayout(id) {
      load("qel/ui/layout/form/GridContainerData");
      load("qel/ui/layout/form/GridElementData");
      return new (load("qel/ui/layout/form/GridLayout"))(id);
    },
  },
  ResponsiveGridLayout: {
    fieldData: "qel.ui.layout.GridData",
    createLayout: (id) => new (load("qel/ui/layout/form/ResponsiveGridLayout"))(id),
  },
};
