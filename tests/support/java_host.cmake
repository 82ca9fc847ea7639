# What support/players/movie_player.h needs: a JVM, and the tests' own Java host, which loads the engine from
# the test program itself. The program therefore exports the functions that Java calls.

find_library(JVM_LIBRARY jvm PATHS ${JNI_INCLUDE_DIR}/../lib/server NO_DEFAULT_PATH REQUIRED)
include(UseJava)
add_jar(ketu_test_host SOURCES ${CMAKE_CURRENT_LIST_DIR}/TestHost.java INCLUDE_JARS ketu_jar)
get_target_property(host_classes ketu_jar JAR_FILE)
get_target_property(test_classes ketu_test_host JAR_FILE)

target_include_directories(ketu_test_support PUBLIC ${JNI_INCLUDE_DIRS})
target_compile_definitions(ketu_test_support PRIVATE
    KETU_TEST_CLASSES="${test_classes}:${host_classes}"
    KETU_DESKTOP_LIBRARIES="$<TARGET_FILE_DIR:jnigraphics>")
target_link_libraries(ketu_test_support INTERFACE
    -Wl,--push-state,--as-needed ${JVM_LIBRARY} -Wl,--pop-state)
target_link_options(ketu_test_support INTERFACE -rdynamic)
add_dependencies(ketu_test_support ketu_test_host jnigraphics)
