import { PortsBinding } from './PortsBinding';

/** Keeps a store tied to the newest ports that it was given. */
export class PortsConnection<Ports> {
  private wanted?: { ports: Ports };
  private binding?: PortsBinding;
  private isUpdating = false;

  constructor(private readonly bind: (ports: Ports, binding: PortsBinding) => void) {}

  /** The ports take the place of earlier ones, whose effects stop first. */
  connect(ports: Ports): void {
    this.update({ ports });
  }

  disconnect(): void {
    this.update(undefined);
  }

  /** A port that is just being bound may ask for other ones itself. Then its own binding stops halfway. */
  private update(wanted: { ports: Ports } | undefined): void {
    this.wanted = wanted;
    const { binding } = this;
    this.binding = undefined;
    binding?.end();
    if (this.isUpdating) return;
    this.isUpdating = true;
    try {
      let bound: typeof wanted;
      while (this.wanted && this.wanted !== bound) {
        const { ports } = (bound = this.wanted);
        this.binding = new PortsBinding();
        this.binding.begin((begun) => this.bind(ports, begun));
      }
    } finally {
      this.isUpdating = false;
    }
  }
}
