import Device from "../../kit/Device";

const FULL_TURN = 2 * Math.PI;
const ARC_LENGTH = 1.25 * Math.PI;
/** A minute holds a whole number of turns, so the arc does not jump when the seconds start again. */
const TURNS_PER_SECOND = 0.9;

/** Draws the arc as it stands at this moment, at the size at which the canvas is shown. */
export function drawArc(canvas: HTMLCanvasElement, pageColor: string): void {
  const context = canvas.getContext("2d");
  if (!context) return;
  if (canvas.width !== canvas.clientWidth) canvas.width = canvas.clientWidth;
  if (canvas.height !== canvas.clientHeight) canvas.height = canvas.clientHeight;

  const { width, height } = canvas;
  const [x, y] = [Math.round(width / 2), Math.round(height / 2)];
  const lineWidth = Math.round(width / 10) * 2;
  const stroke = (from: number, length: number, color: string, thickness: number) => {
    context.strokeStyle = color;
    context.lineWidth = thickness;
    context.beginPath();
    context.arc(x, y, Math.round(0.7 * x), from, from + length, false);
    context.stroke();
  };

  const now = new Date();
  const seconds = now.getSeconds() + now.getMilliseconds() / 1000;
  context.clearRect(0, 0, width, height);
  if (leavesTracesOnOldAndroid()) stroke(0, FULL_TURN, pageColor, lineWidth + 2);
  stroke(TURNS_PER_SECOND * FULL_TURN * seconds, ARC_LENGTH, getComputedStyle(canvas).color, lineWidth);
}

/** Detects Android 4.1's own browser, where the former frame stays in sight after clearing and has to be painted over. */
function leavesTracesOnOldAndroid(): boolean {
  return Boolean(Device.os.android) && Device.os.version === 4.1 && !Device.browser.chrome;
}
