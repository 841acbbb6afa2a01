/*
 * Checks that user input on bound controls reaches a shared JSON model. The first test works
 * through a form control by control and compares the whole model once at the end, so a single
 * wrong binding fails it. The second puts draggable controls inside a carousel, which must keep
 * its page while they are dragged.
 */
import { expect, it } from "vitest";
import Item from "../../src/core/items/Item";
import Carousel from "../../src/m/carousel/Carousel";
import CheckBox from "../../src/m/checkbox/CheckBox";
import VBox from "../../src/m/flexBox/VBox";
import RadioButton from "../../src/m/radio/RadioButton";
import RadioButtonGroup from "../../src/m/radio/RadioButtonGroup";
import RatingIndicator from "../../src/m/rating/RatingIndicator";
import SegmentedButton from "../../src/m/segmentedButton/SegmentedButton";
import SegmentedButtonItem from "../../src/m/segmentedButton/SegmentedButtonItem";
import ActionSelect from "../../src/m/select/ActionSelect";
import Slider from "../../src/m/slider/Slider";
import Switch from "../../src/m/switch/Switch";
import JSONModel from "../../src/model/json/JSONModel";
import { recordEvents } from "../support/events";
import { click, keys, mouse } from "../support/input";
import { render } from "../support/stage";

/**
 * Key and text are equal, so an expected key such as "c" can be read off the screen.
 */
const CHOICES = ["a", "b", "c", "d"].map((key) => ({ key, text: key }));

it("a model follows each control of a form", async () => {
  const model = new JSONModel({ agreed: false, size: 0, view: "a", stars: 0, action: "a" });
  const checkBox = new CheckBox({ text: "Agreed", selected: "{/agreed}" });
  const radios = new RadioButtonGroup({
    columns: 2,
    selectedIndex: "{/size}",
    buttons: CHOICES.map(({ text }) => new RadioButton({ text })),
  });
  const segments = new SegmentedButton({
    selectedKey: "{/view}",
    items: CHOICES.map((choice) => new SegmentedButtonItem(choice)),
  });
  const rating = new RatingIndicator({ value: "{/stars}" });
  const select = new ActionSelect({ selectedKey: "{/action}", items: CHOICES.map((choice) => new Item(choice)) });
  render(new VBox({ models: model, items: [checkBox, radios, segments, rating, select] }));

  await click(checkBox);
  // Tab moves on from the check box to the radio buttons. In two columns, ArrowDown goes from
  // index 0 to 2 and ArrowRight from 2 to 3, hence the size of 3.
  await keys("{Tab}{ArrowDown}{ArrowRight}");
  await click(segments.getButtons()[2]);
  await mouse.drag(rating, { x: 100 });
  select.focus();
  await keys("d");
  expect(model.getData()).toEqual({ agreed: true, size: 3, view: "c", stars: 5, action: "d" });
});

it("a slider and a switch take their drags from the carousel around them", async () => {
  const model = new JSONModel({ volume: 50, on: true });
  // The slider's enabled state and the switch share /on, so the slider has to be dragged before
  // the switch is turned off.
  const slider = new Slider({ width: "232px", value: "{/volume}", enabled: "{/on}" });
  const toggle = new Switch({ state: "{/on}" });
  const pages = [new VBox({ alignItems: "Center", items: [slider, toggle] }), new VBox()];
  const turns = recordEvents(
    render(new Carousel({ models: model, pages, width: "400px", height: "200px" })),
    "pageChanged",
  );

  // Moving 80 pixels left takes the volume from 50 to 10, which is two pixels a unit.
  await mouse.drag(slider, { x: -80 });
  await mouse.drag(toggle, { x: -150 });
  await expect.poll(() => model.getData()).toEqual({ volume: 10, on: false });
  // An empty list of turns shows that neither drag changed the page.
  expect([turns, slider.getEnabled()]).toEqual([[], false]);
});
