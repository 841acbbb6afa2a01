/*
 * Turns the twelve month names into cells and has `renderPicker` write them.
 */
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { renderPicker } from "./grid";
import type MonthPicker from "./MonthPicker";

const MonthPickerRenderer = {
  render(rm: RenderWriter, picker: MonthPicker): void {
    const data = picker._getLocaleData();
    // Until the names are measured the wide ones are written, because `_checkNamesLength` measures
    // what the cells hold. Abbreviated names carry the wide name as label.
    const wideNamesFit = picker._bLongMonth || !picker._bNamesLengthChecked;
    const cells = data.getMonthsStandAlone("wide").map((name, month) => ({
      id: `${picker.getId()}-m${month}`,
      text: wideNamesFit ? name : data.getMonthsStandAlone("abbreviated")[month],
      label: wideNamesFit ? undefined : name,
      isSelected: month === picker.getMonth(),
    }));
    renderPicker(rm, picker, "qelUiCalMonth", cells);
  },
};

export default MonthPickerRenderer;
