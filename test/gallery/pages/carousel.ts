/*
 * Shows a looping carousel of pictures, and one whose pages hold a form and a text, with the page
 * indicator above them.
 */
import Button from "../../../src/m/button/Button";
import Carousel from "../../../src/m/carousel/Carousel";
import VBox from "../../../src/m/flexBox/VBox";
import Image from "../../../src/m/image/Image";
import Input from "../../../src/m/input/Input";
import Text from "../../../src/m/text/Text";
import { picture } from "../pictures";
import type { GalleryPage } from "../scenes";

/**
 * Four hues tell the pages apart at a glance. The pictures share one size, 480 by 270.
 */
const pictures = () => [20, 150, 210, 280].map((hue) => new Image({ src: picture(hue, 480, 270) }));

const form = () =>
  new VBox({ items: [new Input({ placeholder: "Your name", tooltip: "Your name" }), new Button({ text: "Join" })] });

export default {
  "Pictures in a loop": () => new Carousel({ height: "14rem", loop: true, pages: pictures() }),

  "A form, with the indicator on top": () =>
    new Carousel({ height: "9rem", pageIndicatorPlacement: "Top", pages: [form(), new Text({ text: "Thank you." })] }),
} satisfies GalleryPage;
