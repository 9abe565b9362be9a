# cmake -DPROGRAM=abc2midi -DNOTATION=FILE.abc -DOUTPUT=FILE.mid -P ReadNotation.cmake
# abc2midi only prints errors: it ends well after any notation.
execute_process(COMMAND ${PROGRAM} ${NOTATION} -o ${OUTPUT} -silent
    OUTPUT_VARIABLE messages ERROR_VARIABLE messages RESULT_VARIABLE result)
if(NOT result EQUAL 0 OR messages MATCHES "Error")
    message(FATAL_ERROR "${NOTATION}:\n${messages}")
elseif(messages)
    message("${NOTATION}:\n${messages}")
endif()
