/** A stream with a still picture, for tests and stories. It lives as long as the page. */
export function createTestPicture(hue = 210): MediaStream {
  const canvas = document.createElement('canvas');
  canvas.width = 640;
  canvas.height = 360;
  const context = canvas.getContext('2d')!;
  const ground = context.createLinearGradient(0, 0, 640, 360);
  ground.addColorStop(0, `hsl(${hue} 45% 40%)`);
  ground.addColorStop(1, `hsl(${hue + 40} 45% 60%)`);
  const person = new Path2D();
  person.arc(320, 150, 60, 0, 2 * Math.PI);
  person.moveTo(190, 360);
  person.arc(320, 360, 130, Math.PI, 2 * Math.PI);
  const draw = () => {
    context.fillStyle = ground;
    context.fillRect(0, 0, 640, 360);
    context.fillStyle = `hsl(${hue} 30% 85%)`;
    context.fill(person);
  };
  draw();
  // Only a canvas that is drawn on sends pictures.
  setInterval(draw, 100);
  return canvas.captureStream();
}
