# Writes the state of the printer ORMIDA_PRINTER_NAME as JSON.
$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'

$printerName = $env:ORMIDA_PRINTER_NAME
$printer = Get-CimInstance Win32_Printer | Where-Object { $_.Name -ceq $printerName } | Select-Object -First 1

if ($null -eq $printer) {
    $state = @{ exists = $false; workOffline = $true; printerStatus = 0; detectedErrorState = 0 }
} else {
    $state = @{
        exists             = $true
        workOffline        = [bool] $printer.WorkOffline
        printerStatus      = [int] $printer.PrinterStatus
        detectedErrorState = [int] $printer.DetectedErrorState
    }
}
[Console]::Out.WriteLine((ConvertTo-Json -InputObject $state -Compress))
