// For the first page of a fleet, which loads nothing else of its administration.

