/*
 * Shows the card of a contact once with every field filled and once with the fewest parts.
 */
import { Button } from '../../buttons/Button/Button';
import { IconButton } from '../../buttons/IconButton/IconButton';
import { ContactItemInfo } from './ContactItemInfo';

/**
 * With both an e-mail and further data there are two extra lines, the first one underlined. The
 * buttons stand in a column.
 */
export const Complete = () => (
  <div style={{ width: 340 }}>
    <ContactItemInfo
      contact={{
        name: 'Anna Maria Smith',
        number: '1001',
        status: 'registered',
        abbr: 'SALES',
        email: 'anna.smith@example.org',
        arbitraryData: 'Third floor, room 312',
      }}
      emailTitle="E-mail"
      arbitraryTitle="More"
      buttonsDirection="column"
      buttons={
        <>
          <Button raised icon="call">
            Call
          </Button>
          <Button icon="edit">Edit</Button>
        </>
      }
    />
  </div>
);

/**
 * The e-mail is the only extra line here, so it gets no underline. `buttonsDirection` is left out
 * and falls back to a row.
 */
export const Short = () => (
  <div style={{ width: 340 }}>
    <ContactItemInfo
      contact={{ name: 'Bo Berg', number: '1002', status: 'offline', email: 'bo@example.org' }}
      emailTitle="E-mail"
      buttons={<IconButton icon="call" title="Call" size="medium" />}
    />
  </div>
);
