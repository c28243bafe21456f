@echo off
rem The operator's commands of the shop's cloud service, run by the installed application in place of Node.
setlocal
set ELECTRON_RUN_AS_NODE=1
"%~dp0Ormida ERP.exe" "%~dp0resources\app\dist\electron\cli.js" %*
exit /b %errorlevel%
