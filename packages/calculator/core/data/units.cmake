# The unit catalogue's tables, checked and written as C++ when the data changes.
set(unit_tables ${CMAKE_CURRENT_BINARY_DIR}/generated/units)
file(MAKE_DIRECTORY ${unit_tables})

add_executable(make_unit_tables data/make_unit_tables.cc)
target_link_libraries(make_unit_tables PRIVATE calculator_basics)
target_compile_options(make_unit_tables PRIVATE -O0)  # it runs once

set(unit_data units.json unit_names.tsv)
list(TRANSFORM unit_data PREPEND ${CMAKE_CURRENT_SOURCE_DIR}/data/)
set(generated_files unit_identifiers.h units.inc unit_names.inc
  fiat_currencies.inc crypto_currencies.inc)
list(TRANSFORM generated_files PREPEND ${unit_tables}/)
add_custom_command(
  OUTPUT ${generated_files}
  COMMAND make_unit_tables ${CMAKE_CURRENT_SOURCE_DIR}/data ${unit_tables}
  DEPENDS make_unit_tables ${unit_data}
  COMMENT "Making the unit tables"
  VERBATIM)

target_sources(calculator_core PRIVATE ${generated_files})
