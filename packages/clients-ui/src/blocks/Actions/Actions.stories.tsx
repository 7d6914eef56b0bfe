/*
 * Shows two buttons in `Actions` under different directions and spacings.
 */
import { Button } from '../../buttons/Button/Button';
import { Actions, ActionsItem, type ActionsProps } from './Actions';

/**
 * The full width leaves free space in the row, without which alignment and spacing between the
 * items would hardly show.
 */
const Example = (props: ActionsProps) => (
  <div style={{ width: '100%' }}>
    <Actions {...props}>
      <ActionsItem>
        <Button>Cancel</Button>
      </ActionsItem>
      <ActionsItem>
        <Button raised>Save</Button>
      </ActionsItem>
    </Actions>
  </div>
);

export const Row = () => <Example />;
export const ToTheRight = () => <Example toRight spacing="dense" />;
export const Apart = () => <Example spacing="spaceBetween" />;
export const Column = () => <Example direction="column" />;
