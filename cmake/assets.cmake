# What the client reads while it runs: it lies in data/ beside the program, once it is installed as in the build folder.
# Icons and brand pictures are in the application module.
set(window_icon ${PROJECT_SOURCE_DIR}/app/assets/brand/app_icon.png)
set(assets emoji images keyboard models sounds)
list(TRANSFORM assets PREPEND ${PROJECT_SOURCE_DIR}/app/assets/)

# Links to all of it, for the programs in a folder.
function(link_data folder)
  file(REMOVE_RECURSE ${folder}/data)
  file(MAKE_DIRECTORY ${folder}/data/assets)
  file(CREATE_LINK ${window_icon} ${folder}/data/app_icon.png SYMBOLIC)
  foreach(asset ${assets})
    cmake_path(GET asset FILENAME name)
    file(CREATE_LINK ${asset} ${folder}/data/assets/${name} SYMBOLIC)
  endforeach()
endfunction()
