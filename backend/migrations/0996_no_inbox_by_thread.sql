-- By itself: beside the new index, it would keep everybody from reading messages until that is built.
drop index inbox_by_thread;
