-- For use in the insert that needs the number. Others who want one of the same kind in the firm wait from then until the
-- transaction ends: so there are no gaps and no doubles.
create function next_number(of_firm uuid, of_kind text) returns integer language sql as $$
  insert into firm_numbers (firm_id, kind, last_number) values (of_firm, of_kind, 1)
  on conflict (firm_id, kind) do update set last_number = firm_numbers.last_number + 1
  returning last_number
$$;
