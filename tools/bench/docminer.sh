# How long the text of documents takes, beside the tools that Debian has for each format.
install_missing
install_docminer
install_packages docx2txt odt2txt poppler-utils r-doc-pdf zip
build release docminer
exec node tools/bench/docminer.js
