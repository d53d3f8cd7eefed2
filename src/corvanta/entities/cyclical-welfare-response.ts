import { entity, one, text, whileOffered } from '../../lib/entity';

/** A resident's answer to "How are you feeling?". */
export const CyclicalWelfareResponse = entity({
  fields: {
    response: text(),
    student_id: one('Corvanta.Student', { required: whileOffered('Corvanta') }),
  },
  access: { read: ['propertyStaff', 'ofResident'], write: { ofResident: 'all' } },
  admin: { toldApartBy: ['student_id', 'created'] },
});
