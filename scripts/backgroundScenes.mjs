// The scenes of the built-in video backgrounds. Each draws one frame of WIDTH by HEIGHT at a phase from 0 to 1, and
// whatever moves is back where it began at 1. `random` gives the same numbers in every frame.

const WIDTH = 1920;
const HEIGHT = 1080;

const TURN = 2 * Math.PI;

/**
 * Runs between -1 and 1 and repeats when `phase` grows by 1. So a scene closes its loop only if it
 * multiplies `phase` by whole numbers: `swing(phase * 3)` makes three turns. `offset` is a share
 * of a turn, and 0.25 begins at the peak.
 */
const swing = (phase, offset = 0) => Math.sin(TURN * (phase + offset));
/** Rises from 0 to 1 and falls again, for a thing that comes and goes. */
const lifeOf = (age) => Math.sin(Math.PI * age) ** 2;

function repeat(count, draw) {
  for (let index = 0; index < count; index += 1) draw(index);
}

/**
 * Spreads the colours evenly: three of them stop at 0, 0.5 and 1. It needs at least two, since one
 * alone would divide 0 by 0.
 */
function gradient(pen, top, bottom, colors) {
  const fill = pen.createLinearGradient(0, top, 0, bottom);
  colors.forEach((color, index) => fill.addColorStop(index / (colors.length - 1), color));
  return fill;
}

function box(pen, fill, x = 0, y = 0, width = WIDTH, height = HEIGHT) {
  pen.fillStyle = fill;
  pen.fillRect(x, y, width, height);
}

const sky = (pen, colors, bottom = HEIGHT) => box(pen, gradient(pen, 0, bottom, colors));

/** A soft spot of light. `rgb` is the three numbers of its colour. */
function glow(pen, x, y, radius, rgb, alpha, stretch = 1) {
  pen.save();
  // After this move and scaling, a circle of radius 1 becomes the wanted ellipse. Without the
  // `restore` at the end, whatever is drawn next would use these units too.
  pen.translate(x, y);
  pen.scale(radius * stretch, radius);
  const fill = pen.createRadialGradient(0, 0, 0, 0, 0, 1);
  // The centre gets `lifeOf(0.5)`, the full alpha, halfway out it is half of that, and at 1 it is
  // 0. So the corners of the square filled below stay invisible.
  for (const at of [0, 0.25, 0.5, 0.75, 1]) fill.addColorStop(at, `rgb(${rgb} / ${alpha * lifeOf((1 - at) / 2)})`);
  box(pen, fill, -1, -1, 2, 2);
  pen.restore();
}

/** Fills everything below the line that `heightAt` gives. */
function land(pen, fill, heightAt) {
  pen.beginPath();
  for (let x = 0; x <= WIDTH; x += 8) pen.lineTo(x, heightAt(x));
  pen.lineTo(WIDTH, HEIGHT);
  pen.lineTo(0, HEIGHT);
  pen.fillStyle = fill;
  pen.fill();
}

function hills(random, level, height, length = 330) {
  // The shifts are drawn once, here, so the returned function gives the same line at each call,
  // and trees and land can share it. The line strays from `level` by at most about 1.63 times
  // `height`.
  const waves = [1, 2.3, 5.1].map((rate) => ({ rate, shift: random() * TURN }));
  return (x) =>
    waves.reduce((y, { rate, shift }) => y + (height / rate) * Math.sin((x * rate) / length + shift), level);
}

function shape(pen, fill, ...corners) {
  pen.beginPath();
  for (const [x, y] of corners) pen.lineTo(x, y);
  pen.fillStyle = fill;
  pen.fill();
}

function fir(pen, x, foot, height, color) {
  // The tiers go from the tip down, each wider than the last. Tier 4 begins 0.36 of the height
  // above the foot and is 0.36 tall, so the tree ends exactly at `foot`.
  repeat(5, (tier) => {
    const top = foot - height * (1 - tier * 0.16);
    const bottom = top + height * (0.24 + tier * 0.03);
    const reach = height * (0.08 + tier * 0.045);
    shape(pen, color, [x, top], [x + reach, bottom], [x - reach, bottom]);
  });
}

function forest(pen, random, ground, count, height, color) {
  // The trees stand 12 units below the ground line, so the land has to be filled after them to
  // cover their feet.
  repeat(count, () => {
    const x = random() * WIDTH;
    fir(pen, x, ground(x) + 12, height * (0.6 + random() * 0.5), color);
  });
}

function snowfall(pen, phase, random, count) {
  repeat(count, () => {
    // A flake jumps back to its start when `age` wraps from 1 to 0, but `lifeOf` is 0 at both
    // ends, so nobody sees it. A larger `near` makes it both bigger and faster: it falls 130 to
    // 300 units.
    const [x, y, near, age] = [random() * WIDTH, random() * HEIGHT - 120, random(), (phase + random()) % 1];
    glow(pen, x + 16 * swing(age, near), y + age * (130 + near * 170), 5 + near * 8, '255 255 255', lifeOf(age));
  });
}

/**
 * Makes a scene out of three colours. Only the last wave of 14 units depends on `phase`; the slope
 * and the wave of 90 stand still. The bands are mostly transparent, so they show through one
 * another.
 */
const ribbons = (colors, light, shade) => (pen, phase, random) => {
  sky(pen, colors);
  glow(pen, 380, 120, 900, light, 0.3);
  repeat(6, (index) => {
    const [level, shift] = [260 + index * 150, random()];
    const fill = gradient(pen, level - 260, level + 420, [`rgb(${light} / 0.26)`, `rgb(${shade} / 0.3)`]);
    land(
      pen,
      fill,
      (x) => level - (x - 960) * 0.14 + 90 * swing(x / 2100, shift) + 14 * swing(phase, x / 1500 + shift),
    );
  });
};

function fireplace(pen, phase, random) {
  // The hearth stands to one side, where nobody sits in front of it.
  const hearth = 1480;
  box(pen, '#21130e');
  // Bricks of 192 by 76 lie 200 by 84 apart, which leaves joints of 8. Odd rows start 100 further
  // left, half a brick's step, and eleven bricks still reach past the right edge.
  repeat(12 * 11, (index) => {
    const row = Math.floor(index / 11);
    const color = `hsl(${14 + random() * 8} 36% ${15 + random() * 5}%)`;
    box(pen, color, (index % 11) * 200 - (row % 2) * 100, row * 84, 192, 76);
  });
  box(pen, '#24150d', 0, 980);
  box(pen, '#54402f', hearth - 350, 440, 700, 560);
  box(pen, '#38210f', hearth - 390, 400, 780, 48);
  pen.beginPath();
  pen.roundRect(hearth - 270, 530, 540, 450, [150, 150, 0, 0]);
  pen.fillStyle = '#0d0604';
  pen.fill();

  // Adds the colours of overlapping lights, so the fire grows brighter where the flames are dense.
  // The mode stays set on the pen, so it has to go back to `source-over` before the logs, or they
  // would be added as light instead of covering it.
  pen.globalCompositeOperation = 'lighter';
  glow(pen, hearth, 860, 1100, '255 110 30', 0.24);
  glow(pen, hearth, 880, 300, '255 90 10', 0.4 + 0.04 * swing(phase * 3));
  repeat(90, () => {
    // The factor 2 lets each flame rise twice in a loop. It has to be whole, or the flames would
    // jump where the phase starts again.
    const [side, age] = [random() * 2 - 1, (phase * 2 + random()) % 1];
    const x = hearth + side * 170 * (1 - age * 0.55) + 12 * swing(age, side);
    const y = 930 - age * (300 - Math.abs(side) * 150);
    // The square root moves the brightest moment to an age of 0.25, so a flame glows most near the
    // bottom and fades slowly while it climbs and shrinks from 100 to 45.
    glow(pen, x, y, 100 - age * 55, `255 ${150 - age * 100} 20`, 0.42 * lifeOf(Math.sqrt(age)), 0.42);
  });
  repeat(16, () => {
    const [side, age] = [random() * 2 - 1, (phase + random()) % 1];
    glow(pen, hearth + side * 160 + 18 * swing(age, side), 880 - age * 310, 6, '255 190 80', lifeOf(age));
  });
  pen.globalCompositeOperation = 'source-over';

  pen.lineCap = 'round';
  pen.lineWidth = 44;
  pen.strokeStyle = '#261107';
  for (const side of [-1, 1]) pen.stroke(new Path2D(`M${hearth + side * 190} 958L${hearth - side * 110} 922`));
}

function fog(pen, phase, random) {
  sky(pen, ['#aebfc8', '#ece9e0'], 600);
  glow(pen, 1480, 250, 420, '255 248 226', 0.7);
  // Goes from the farthest ridge to the nearest, since each covers part of the one before. Towards
  // the front the trees become fewer, 90 down to 30, and taller, 60 up to 225.
  ['#b4c2c6', '#92a6ac', '#68828a', '#3b565c'].forEach((color, depth) => {
    const level = 500 + depth * 165;
    const ground = hills(random, level, 46);
    forest(pen, random, ground, 90 - depth * 20, 60 + depth * 55, color);
    land(pen, color, ground);
    repeat(9, () => {
      const [x, y, age] = [random() * WIDTH, level + random() * 90, (phase + random()) % 1];
      glow(pen, x + age * 110, y, 130, '232 236 236', 0.3 * lifeOf(age), 4);
    });
    glow(pen, 960, level + 110, 150, '226 232 232', 0.45, 12);
  });
}

function space(pen, phase, random) {
  sky(pen, ['#050718', '#111338']);
  repeat(14, (index) => {
    const rgb = ['96 70 190', '40 110 190', '170 70 150'][index % 3];
    glow(pen, index * 150, 860 - index * 52 + random() * 160, 260 + random() * 200, rgb, 0.17, 1.4);
  });
  repeat(420, () => glow(pen, random() * WIDTH, random() * HEIGHT, 2 + random() * 2.5, '220 228 255', random()));
  repeat(70, () => {
    // Stays between 0.24 and 1, so a star shrinks and dims but doesn't go out. The random offset
    // keeps the stars from blinking together.
    const twinkle = 0.62 + 0.38 * swing(phase, random());
    glow(pen, random() * WIDTH, random() * HEIGHT, (5 + random() * 6) * twinkle, '255 250 235', twinkle);
  });
  glow(pen, 1640, 860, 340, '90 160 255', 0.55);
  // The centre of this light lies up and to the left of the disc's own centre, which leaves the
  // lower right side dark. The glow drawn before it remains visible only around the disc.
  const daylight = pen.createRadialGradient(1540, 750, 10, 1600, 820, 270);
  daylight.addColorStop(0, '#8cc4ee');
  daylight.addColorStop(1, '#0b1436');
  pen.beginPath();
  pen.arc(1640, 860, 210, 0, TURN);
  pen.fillStyle = daylight;
  pen.fill();
}

function beach(pen, phase, random) {
  sky(pen, ['#529fdc', '#dceff6'], 500);
  glow(pen, 330, 150, 300, '255 252 230', 0.9);
  repeat(16, () => glow(pen, random() * WIDTH, 150 + random() * 260, 44, '255 255 255', 0.45, 5));
  land(pen, gradient(pen, 820, HEIGHT, ['#cdb78c', '#f1e1bb']), () => 800);

  // The water moves in and out by 26 units with `phase`, and `x / 5200` delays that along the
  // shore by about a third of a turn. The sand is filled from 800 down beforehand, so it shows
  // wherever the water draws back.
  const shore = (x) => 880 + x * 0.03 + 16 * swing(x / 760) + 26 * swing(phase, x / 5200);
  const water = new Path2D(`M${WIDTH} 500H0`);
  // Gets the same shore points as `water` but not its upper edge, so the strokes follow the
  // waterline alone.
  const foam = new Path2D();
  for (let x = 0; x <= WIDTH; x += 8) for (const path of [water, foam]) path.lineTo(x, shore(x));
  pen.fillStyle = gradient(pen, 500, 960, ['#1c6ea4', '#2aa6bd', '#a2e0d4']);
  pen.fill(water);
  pen.strokeStyle = 'rgb(255 255 255 / 0.3)';
  // The strokes lie on top of one another: the outer rim is covered once at 0.3, the middle three
  // times, which adds up to about 0.66.
  for (const width of [34, 20, 10]) {
    pen.lineWidth = width;
    pen.stroke(foam);
  }
  repeat(60, () => {
    const [x, near, age] = [random() * WIDTH, random(), (phase + random()) % 1];
    glow(pen, x, 515 + near * 280 + age * near * 44, 3 + near * 8, '255 255 255', 0.5 * lifeOf(age), 20);
  });
}

function winter(pen, phase, random) {
  sky(pen, ['#7897bb', '#dbe4ee'], 700);
  [
    ['#a3b7cd', '#cdd9e8'],
    ['#6f8ca6', '#dfe8f2'],
    ['#35566a', '#f3f7fb'],
  ].forEach(([trees, snow], depth) => {
    const ground = hills(random, 620 + depth * 150, 34);
    forest(pen, random, ground, 60 - depth * 24, 110 + depth * 130, trees);
    land(pen, snow, ground);
  });
  snowfall(pen, phase, random, 110);
}

function winterVacation(pen, phase, random) {
  sky(pen, ['#1c2a5c', '#6a67a3', '#f0b29a'], 720);
  for (const [x, top] of [
    [900, 380],
    [330, 250],
    [1500, 290],
  ]) {
    // Both faces of a mountain share these points, so the light and the dark side meet without a
    // gap.
    const ridge = [
      [x, top],
      [x + 50, top + 170],
      [x - 20, top + 300],
      [x + 110, 900],
    ];
    shape(pen, gradient(pen, top, 850, ['#f6dfe0', '#7581b4']), ...ridge, [x - 720, 900]);
    shape(pen, gradient(pen, top, 850, ['#9a9fcc', '#4d5a92']), ...ridge, [x + 720, 900]);
  }
  const ground = hills(random, 850, 16);
  forest(pen, random, ground, 46, 170, '#22335a');
  land(pen, gradient(pen, 800, HEIGHT, ['#b4bfe2', '#dde3f5']), ground);

  box(pen, '#4b2f25', 1420, 790, 300, 150);
  box(pen, '#3a2620', 1650, 680, 34, 80);
  shape(pen, '#f2f4fc', [1570, 660], [1765, 805], [1375, 805]);
  shape(pen, '#573629', [1570, 696], [1720, 807], [1420, 807]);
  for (const x of [1460, 1620]) {
    glow(pen, x + 30, 860, 130, '255 190 90', 0.45);
    box(pen, '#ffd98a', x, 830, 60, 56);
  }
  repeat(10, (index) => {
    // Ten puffs a tenth of a loop apart make an unbroken column: at phase 0.8 the puff with index
    // 3 is at age 0.1. They start at 1667, the middle of the chimney.
    const age = (phase + index / 10) % 1;
    glow(pen, 1667 + age * 60, 675 - age * 150, 20 + age * 44, '225 225 240', 0.3 * lifeOf(age));
  });
  snowfall(pen, phase, random, 70);
}

/**
 * The keys are the ids that `drawFrame` looks up.
 */
export const scenes = {
  abstractionGray: ribbons(['#9a9fa6', '#565b63'], '240 242 245', '44 47 54'),
  abstractionBlue: ribbons(['#2569c4', '#0b2460'], '130 205 255', '8 26 92'),
  fireplace,
  fog,
  space,
  ocean_beach: beach,
  winter,
  winter_vacation: winterVacation,
};

/** Fills the canvas with one frame. A canvas of another shape shows the middle. */
export function drawFrame(canvas, id, phase) {
  const pen = canvas.getContext('2d');
  // Only the height sets the scale. A canvas of 1080 by 1080 gets scale 1 and a shift of -420, so
  // 420 units are cut off at either side.
  const scale = canvas.height / HEIGHT;
  // Starts again at every frame, which gives each thing the same numbers each time. So a scene
  // must call `random` equally often and in the same order at any phase, or everything drawn after
  // the difference would jump.
  let seed = 20_011;
  const random = () => (seed = (seed * 48_271) % 2_147_483_647) / 2_147_483_647;
  pen.setTransform(scale, 0, 0, scale, (canvas.width - WIDTH * scale) / 2, 0);
  scenes[id](pen, phase, random);
}
