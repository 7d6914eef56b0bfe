/*
 * Shows the building blocks of a form together in a column of 420 pixels, and the captions that
 * stand in for an empty list.
 */
import { Field } from '../../fields/Field/Field';
import { CaptionBlock, CaptionHint, NoSearchMatches } from '../../text/CaptionBlock/CaptionBlock';
import { FieldBoxSection, FieldPair, Section, TwoColumns } from './Section';

/**
 * Covers a titled section with a filled and an empty field, then two untitled boxes, of which only
 * the first asks for space above and below.
 */
export const Form = () => (
  <div style={{ width: 420 }}>
    <Section isBackground title="Conference">
      <Field label="Name" value="Weekly meeting" />
      <Field label="Place" />
      <CaptionHint>Shown to everybody who is invited</CaptionHint>
    </Section>
    <FieldBoxSection top bottom>
      <TwoColumns
        leftContent={<Field label="From" value="10:30" />}
        rightContent={<Field label="To" value="11:15" />}
      />
    </FieldBoxSection>
    <FieldBoxSection>
      <FieldPair leftField={<Field label="Number" value="1001" />} rightField={<span>of 12</span>} />
    </FieldBoxSection>
  </div>
);

export const Captions = () => (
  <div style={{ width: 420 }}>
    <CaptionBlock>No contacts</CaptionBlock>
    <NoSearchMatches />
  </div>
);
