/*
 * Writes one cell for each year of the picker's current page through `renderPicker`.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { renderPicker } from "./grid";
import { YEARS_PER_PAGE } from "./yearPages";
import type YearPicker from "./YearPicker";

const YearPickerRenderer = {
  render(rm: RenderWriter, picker: YearPicker): void {
    const selected = picker.getYear();
    // Counted from the page start, since the selected year may be on another page.
    const years = Array.from({ length: YEARS_PER_PAGE }, (_, index) => picker._iPageStart + index);
    const cells = years.map((year) => ({
      id: `${picker.getId()}-y${year}`,
      text: year,
      isSelected: year === selected,
    }));
    renderPicker(rm, picker, "qelUiCalYear", cells);
  },
};

export default YearPickerRenderer;
