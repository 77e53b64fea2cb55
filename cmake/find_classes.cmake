# Gives a library the lists of its classes, enumerations and script bindings, as a function that returns them all:
#     find_classes(client ClientClasses "${CMAKE_CURRENT_SOURCE_DIR}" "" world entity)
# FOLDERS hold the rooms and are separated by ":", as include paths are. WRITTEN are sources among them that the
# build writes itself. Details: find_classes.py.
function(find_classes target function folders written)
  set(script ${CMAKE_SOURCE_DIR}/cmake/find_classes.py)
  set(output ${CMAKE_CURRENT_BINARY_DIR}/${target}_classes)
  string(REPLACE ":" ";" roots "${folders}")
  set(lists ${output}/all.cpp)
  foreach(room ${ARGN})
    string(REPLACE "/" "_" name ${room})
    list(APPEND lists ${output}/${name}.cpp)
    foreach(root ${roots})
      if(NOT root MATCHES "^${CMAKE_BINARY_DIR}")
        file(GLOB_RECURSE found CONFIGURE_DEPENDS ${root}/${room}/*.h ${root}/${room}/*.cpp)
        list(APPEND sources ${found})
      endif()
    endforeach()
  endforeach()
  # Changes when a file has gone, of which the command would not hear.
  file(CONFIGURE OUTPUT ${output}/sources.txt CONTENT "${sources}")
  add_custom_command(OUTPUT ${lists}
    COMMAND Python3::Interpreter ${script} ${function} ${output} "${folders}" ${ARGN}
    DEPENDS ${script} ${output}/sources.txt ${sources} ${written}
    COMMENT "Finding the classes of ${target}")
  target_sources(${target} PRIVATE ${lists})
  unite_written(${target} ${lists})
  write_early(${target}_classes ${lists})
endfunction()

# Has the build write sources before the libraries that their target links: what stands in a target without any, too,
# waits for none.
function(write_early name)
  add_custom_target(${name} DEPENDS ${ARGN})
endfunction()

# The folders in a folder, for rooms that should find themselves.
function(list_rooms folder result)
  file(GLOB entries LIST_DIRECTORIES true RELATIVE ${folder} CONFIGURE_DEPENDS ${folder}/*)
  foreach(entry ${entries})
    if(IS_DIRECTORY ${folder}/${entry})
      list(APPEND rooms ${entry})
    endif()
  endforeach()
  set(${result} ${rooms} PARENT_SCOPE)
endfunction()
