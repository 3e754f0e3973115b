-- The ICAI's minimum recommended scale of fees of February 2020, in its order. Amounts are the least that it recommends
-- in cities of class A, B and C; what has none is charged by complexity and the time spent.
insert into global_rate_cards
  (position, section, subsection, name, category, is_time_based, amount_a, amount_b, amount_c, rate_text)
select row_number() over (), section, subsection, name, category, amount_a is null, amount_a, amount_b, amount_c, rate_text
from (values
  ('Deeds & agreements', null, 'Partnership deed', 'OTHER', 15000, 10000, 8000, null),
  ('Deeds & agreements', null, 'Partnership deed with tax advice', 'OTHER', 20000, 15000, 10000, null),
  ('Deeds & agreements', null, 'Change of a partnership deed', 'OTHER', 12000, 9000, 6000, null),
  ('Deeds & agreements', null, 'Filing with the Registrar of Firms', 'OTHER', 7000, 5000, 3000, 'per form'),
  ('Deeds & agreements', null, 'Joint development or joint venture agreement', 'OTHER', 12000, 9000, 6000, null),
  ('Deeds & agreements', null, 'Power of attorney, will or gift deed', 'OTHER', 5000, 4000, 3000, null),

  ('Income Tax', 'Individuals & HUFs', 'Return with salary and other sources', 'INCOME_TAX', 8000, 6000, 4000, null),
  ('Income Tax', 'Individuals & HUFs', 'Return with up to 10 sales of securities', 'INCOME_TAX', 11000, 8000, 5000, null),
  ('Income Tax', 'Individuals & HUFs', 'Return with more than 10 sales of securities', 'INCOME_TAX', 17000, 12000, 8000, null),
  ('Income Tax', 'Individuals & HUFs', 'Return with the sale of property', 'INCOME_TAX', 32000, 22000, 15000, null),
  ('Income Tax', 'Individuals & HUFs', 'Return with balance sheet and capital account', 'INCOME_TAX', 12000, 9000, 6000, null),
  ('Income Tax', 'Individuals & HUFs', 'Statement of a minor’s income', 'INCOME_TAX', 8000, 6000, 4000, null),
  ('Income Tax', 'Firms & companies', 'Return of a partnership firm or proprietor', 'INCOME_TAX', 15000, 10000, 8000, null),
  ('Income Tax', 'Firms & companies', 'Return of a private company', 'INCOME_TAX', 25000, 18000, 12000, null),
  ('Income Tax', 'Firms & companies', 'Return of a defunct private company', 'INCOME_TAX', 12000, 9000, 6000, null),
  ('Income Tax', 'Firms & companies', 'Return of a public company', 'INCOME_TAX', 65000, 45000, 30000, null),
  ('Income Tax', 'Assessments & appeals', 'Scrutiny assessment', 'INCOME_TAX', 32000, 22000, 15000, null),
  ('Income Tax', 'Assessments & appeals', 'Scrutiny assessment of a company', 'INCOME_TAX', null, null, null, null),
  ('Income Tax', 'Assessments & appeals', 'Appearance before the authorities', 'INCOME_TAX', 10000, 7000, 5000, 'per visit'),
  ('Income Tax', 'Assessments & appeals', 'Rectification, refund or appeal effect', 'INCOME_TAX', 7000, 5000, 3000, 'per visit'),
  ('Income Tax', 'Assessments & appeals', 'First appeal', 'INCOME_TAX', 32000, 22000, 15000, null),
  ('Income Tax', 'Assessments & appeals', 'Second appeal, before the Tribunal', 'INCOME_TAX', 65000, 45000, 30000, null),

  ('TDS', null, 'TDS or TCS return with up to 5 entries', 'TDS', 4000, 3000, 2000, 'per form'),
  ('TDS', null, 'TDS or TCS return with more than 5 entries', 'TDS', 9000, 7000, 5000, 'per form'),
  ('TDS', null, 'Review of TDS compliance', 'TDS', 25000, 18000, 12000, null),

  ('GST', null, 'GST registration', 'GST', null, null, null, null),
  ('GST', null, 'GST return', 'GST', null, null, null, null),
  ('GST', null, 'GST annual return', 'GST', null, null, null, null),
  ('GST', null, 'GST refund', 'GST', null, null, null, null),
  ('GST', null, 'Reply to a GST notice', 'NOTICE', null, null, null, null),
  ('GST', null, 'Advice on GST', 'GST', null, null, null, null),

  ('Company law & LLP', null, 'Incorporation of a private company or LLP', 'MCA', null, null, null, null),
  ('Company law & LLP', null, 'Incorporation of a public company', 'MCA', null, null, null, null),
  ('Company law & LLP', null, 'Annual filing with the Registrar', 'MCA', null, null, null, null),
  ('Company law & LLP', null, 'Other filing with the Registrar', 'MCA', null, null, null, null),
  ('Company law & LLP', null, 'Minutes, registers and secretarial work', 'MCA', null, null, null, null),

  ('Trusts & societies', null, 'Registration of a trust or society', 'OTHER', null, null, null, null),
  ('Trusts & societies', null, 'Exemption certificate under section 80G', 'INCOME_TAX', null, null, null, null),
  ('Trusts & societies', null, 'FCRA registration', 'OTHER', null, null, null, null),

  ('Audit', null, 'Tax audit', 'INCOME_TAX', 40000, 30000, 22000, null),
  ('Audit', null, 'Audit of a private company with a turnover up to ₹2 crore', 'MCA', 50000, 35000, 25000, null),
  ('Audit', null, 'Audit of a medium-sized company', 'MCA', 80000, 55000, 35000, null),
  ('Audit', null, 'Audit of a large company', 'MCA', null, null, null, null),
  ('Audit', null, 'Transfer pricing audit', 'INCOME_TAX', null, null, null, null),
  ('Audit', 'By the day', 'Work of a principal', 'OTHER', 18000, 12000, 8000, 'per day'),
  ('Audit', 'By the day', 'Work of a qualified assistant', 'OTHER', 10000, 7000, 5000, 'per day'),
  ('Audit', 'By the day', 'Work of a semi-qualified assistant', 'OTHER', 5000, 4000, 3000, 'per day'),
  ('Audit', 'By the day', 'Work of another assistant', 'OTHER', 3000, 2000, 1000, 'per day')
) as scale (section, subsection, name, category, amount_a, amount_b, amount_c, rate_text);
