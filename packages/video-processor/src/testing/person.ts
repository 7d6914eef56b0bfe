/**
 * Paints a head and shoulders from back to front with plain canvas shapes, each covering part of
 * the one before. Shades are flat colours or gradients lit from the upper left, and the small
 * helpers work in coordinates whose x is 0 at the middle of the picture.
 */
type Shade = CanvasGradient | string;

/** Somebody from the shoulders up, drawn well enough for a segmentation model to know a person. */
export function drawPerson(context: CanvasRenderingContext2D, width: number, height: number): void {
  context.save();
  // All figures below are for a picture 360 high, with the face in its middle.
  context.translate(width / 2, 0);
  // A picture 180 high is drawn at half size, whatever its width.
  context.scale(height / 360, height / 360);

  const fillEllipse = (x: number, y: number, width: number, height: number, shade: Shade) => {
    context.fillStyle = shade;
    context.beginPath();
    context.ellipse(x, y, width, height, 0, 0, Math.PI * 2);
    context.fill();
  };
  const drawLine = (shade: string, width: number, path: string) => {
    context.strokeStyle = shade;
    context.lineWidth = width;
    context.stroke(new Path2D(path));
  };
  const lightFromLeft = (y: number, radius: number, light: string, dark: string) => {
    // The inner circle sits a third of the radius up and to the left, which puts the light there.
    const gradient = context.createRadialGradient(-radius / 3, y - radius / 3, radius / 10, 0, y, radius * 1.15);
    gradient.addColorStop(0, light);
    gradient.addColorStop(1, dark);
    return gradient;
  };

  fillEllipse(0, 125, 66, 78, '#2c1d14');
  context.fillStyle = lightFromLeft(330, 170, '#3f5f9e', '#1c2b4d');
  context.fill(new Path2D('M -165 360 C -160 262 -90 250 -36 236 L 36 236 C 90 250 160 262 165 360 Z'));
  context.fillStyle = '#b9805f';
  context.fillRect(-27, 190, 54, 58);
  fillEllipse(0, 246, 27, 14, '#b9805f');

  fillEllipse(0, 140, 54, 70, lightFromLeft(140, 70, '#f0c3a2', '#b67c58'));
  context.fillStyle = '#2c1d14';
  context.fill(new Path2D('M -57 100 A 57 42 0 0 1 57 100 Q 10 80 -57 100'));
  // The sign mirrors each eye and its brow about the middle.
  for (const side of [-21, 21]) {
    fillEllipse(side, 134, 9.5, 5.5, '#f8f5f0');
    fillEllipse(side, 134, 5, 5, '#3b2a1c');
    drawLine('#2c1d14', 4, `M ${side - 12} 123 Q ${side} 114 ${side + 12} 123`);
  }
  drawLine('#9c6546', 3, 'M -3 138 Q -11 163 4 163');
  fillEllipse(0, 182, 18, 6, '#a8484a');
  // Without this a repeated call would scale on top of the last one, and the caller's own drawing
  // would shift too.
  context.restore();
}
