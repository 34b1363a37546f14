# SAMPLE_FOLDER: where Debian's python3-pydicom keeps the real DICOM files that tests and benchmarks read.
execute_process(COMMAND dpkg-query -L python3-pydicom OUTPUT_VARIABLE package_files COMMAND_ERROR_IS_FATAL ANY)
string(REGEX MATCH "/[^\n]*/pydicom/data" SAMPLE_FOLDER "${package_files}")
add_compile_definitions(SAMPLE_FOLDER="${SAMPLE_FOLDER}")
