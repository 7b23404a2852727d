# data/NAME.tsv becomes rows of C++ that stand in an array's braces:
#   #include "tables/NAME.inc"
set(tables airline_codes colors consumer_prices currency_names densities elements)

set(table_rows ${CMAKE_CURRENT_BINARY_DIR}/generated/tables)
file(MAKE_DIRECTORY ${table_rows})
add_executable(generate_table data/generate_table.cc)
foreach(name ${tables})
  set(table ${CMAKE_CURRENT_SOURCE_DIR}/data/${name}.tsv)
  add_custom_command(OUTPUT ${table_rows}/${name}.inc
    COMMAND generate_table ${table} ${table_rows}/${name}.inc
    DEPENDS generate_table ${table} VERBATIM)
  target_sources(calculator_core PRIVATE ${table_rows}/${name}.inc)
endforeach()
