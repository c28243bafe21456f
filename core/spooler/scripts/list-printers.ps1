# Writes the names of the installed printers as JSON.
$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'
[Console]::OutputEncoding = New-Object Text.UTF8Encoding $false

$names = @(Get-CimInstance Win32_Printer | ForEach-Object { [string] $_.Name })
[Console]::Out.WriteLine((ConvertTo-Json -InputObject $names -Compress))
