# The gazetteer's tables, checked and joined when the data changes.
set(place_tables ${CMAKE_CURRENT_BINARY_DIR}/generated/places)
file(MAKE_DIRECTORY ${place_tables})
add_executable(make_place_tables data/make_place_tables.cc)
target_link_libraries(make_place_tables PRIVATE calculator_basics)
target_compile_options(make_place_tables PRIVATE -O0)  # it runs once

set(place_data ${CMAKE_CURRENT_SOURCE_DIR}/data/places)
file(GLOB place_records CONFIGURE_DEPENDS ${place_data}/*.json)
add_custom_command(OUTPUT ${place_tables}/places.inc ${place_tables}/place_names.inc
  COMMAND make_place_tables ${place_data} ${place_tables}
  DEPENDS make_place_tables ${place_records}
  COMMENT "Making the place tables"
  VERBATIM)
target_sources(calculator_core PRIVATE ${place_tables}/places.inc ${place_tables}/place_names.inc)
