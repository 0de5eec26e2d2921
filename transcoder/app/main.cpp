#include "transcoder/app/main_app.h"

int main(int argc, char** argv) { return transcoder::CMainApp().InitInstance({argv + 1, argv + argc}); }
