# Sends the file ORMIDA_ZPL_PATH unchanged to the printer ORMIDA_PRINTER_NAME and watches the job to its end.
# Success is one line of JSON. A failure is its text on standard error and exit code 1.
# The script travels Base64-encoded on the command line, which holds about 12,000 characters of it.
$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'

$rawPrinterSource = @'
using System;
using System.Runtime.InteropServices;

public class RawPrinter
{
    [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
    struct DOC_INFO_1
    {
        public string DocumentName;
        public string OutputFile;
        public string DataType;
    }

    [DllImport("winspool.drv", EntryPoint = "OpenPrinterW", CharSet = CharSet.Unicode, SetLastError = true)]
    static extern bool OpenPrinter(string name, out IntPtr printer, IntPtr defaults);

    [DllImport("winspool.drv", EntryPoint = "StartDocPrinterW", CharSet = CharSet.Unicode, SetLastError = true)]
    static extern int StartDocPrinter(IntPtr printer, int level, ref DOC_INFO_1 document);

    [DllImport("winspool.drv", SetLastError = true)]
    static extern bool StartPagePrinter(IntPtr printer);

    [DllImport("winspool.drv", SetLastError = true)]
    static extern bool WritePrinter(IntPtr printer, byte[] bytes, int count, out int written);

    [DllImport("winspool.drv", SetLastError = true)]
    static extern bool EndPagePrinter(IntPtr printer);

    [DllImport("winspool.drv", SetLastError = true)]
    static extern bool EndDocPrinter(IntPtr printer);

    [DllImport("winspool.drv", SetLastError = true)]
    static extern bool ClosePrinter(IntPtr printer);

    public int JobId, ExpectedBytes, WrittenBytes;
    public bool Opened, DocumentStarted, PageStarted, Written, PageEnded, DocumentEnded, Closed;

    public void Send(string printerName, byte[] bytes, bool usePage)
    {
        ExpectedBytes = bytes.Length;
        IntPtr printer;
        Opened = Check("OpenPrinter", OpenPrinter(printerName, out printer, IntPtr.Zero));
        try
        {
            Write(printer, bytes, usePage);
        }
        finally
        {
            Close(printer);
        }
    }

    void Write(IntPtr printer, byte[] bytes, bool usePage)
    {
        DOC_INFO_1 document = new DOC_INFO_1();
        document.DocumentName = "Ormida Barcode Labels";
        document.OutputFile = null;
        document.DataType = "RAW";
        JobId = StartDocPrinter(printer, 1, ref document);
        DocumentStarted = Check("StartDocPrinter", JobId != 0);
        if (usePage) PageStarted = Check("StartPagePrinter", StartPagePrinter(printer));

        Written = Check("WritePrinter", WritePrinter(printer, bytes, bytes.Length, out WrittenBytes));
        if (WrittenBytes != ExpectedBytes)
        {
            throw new Exception("WritePrinter incomplete. Expected=" + ExpectedBytes + " Written=" + WrittenBytes);
        }
    }

    // Each closing call is made even when the one before it failed.
    void Close(IntPtr printer)
    {
        try
        {
            if (PageStarted) PageEnded = Check("EndPagePrinter", EndPagePrinter(printer));
        }
        finally
        {
            try
            {
                if (DocumentStarted) DocumentEnded = Check("EndDocPrinter", EndDocPrinter(printer));
            }
            finally
            {
                Closed = Check("ClosePrinter", ClosePrinter(printer));
            }
        }
    }

    static bool Check(string function, bool succeeded)
    {
        if (succeeded) return true;
        int lastError = Marshal.GetLastWin32Error();
        throw new Exception(function + " failed. GetLastError=" + lastError);
    }
}
'@

# Answers the job's final status. A job that is gone from the queue, or cannot be read there, has printed.
function Wait-PrintJob([string] $printerName, [int] $jobId) {
    $watch = [Diagnostics.Stopwatch]::StartNew()
    do {
        $job = $null
        try { $job = Get-PrintJob -PrinterName $printerName -ID $jobId -ErrorAction Stop } catch { }
        if ($null -eq $job) { return 'Removed' }

        $status = [string] $job.JobStatus
        if ($status -match 'Error|Offline|PaperOut|Blocked') {
            throw "Windows print job $jobId failed with status $status"
        }
        # A printer that keeps its documents never removes the job. Windows calls it "Complete" or "Printed".
        if ($status -match 'Complete|Printed') { return $status }
        Start-Sleep -Milliseconds 200
    } while ($watch.Elapsed.TotalSeconds -lt 45)
    throw "Windows print job $jobId did not complete within 45 seconds."
}

try {
    [Console]::OutputEncoding = New-Object Text.UTF8Encoding $false

    $printerName = $env:ORMIDA_PRINTER_NAME
    $printer = Get-CimInstance Win32_Printer | Where-Object { $_.Name -ceq $printerName } | Select-Object -First 1
    if ($null -eq $printer) { throw 'Configured Windows printer was not found.' }
    # A job for such a printer would only wait in the queue, and print when nobody expects it.
    if ($printer.WorkOffline -or $printer.PrinterStatus -eq 7 -or $printer.DetectedErrorState -eq 9) {
        throw 'The printer is offline.'
    }
    if ($printer.ExtendedPrinterStatus -eq 8 -or ($printer.PrinterState -band 1)) { throw 'The printer is paused.' }

    Add-Type -TypeDefinition $rawPrinterSource
    $bytes = [IO.File]::ReadAllBytes($env:ORMIDA_ZPL_PATH)
    $digest = [Security.Cryptography.SHA256]::Create().ComputeHash($bytes)

    $duration = [Diagnostics.Stopwatch]::StartNew()
    $send = New-Object RawPrinter
    $send.Send($printerName, $bytes, ($env:ORMIDA_USE_PAGE_LIFECYCLE -ne 'false'))
    $finalStatus = Wait-PrintJob $printerName $send.JobId

    $answer = @{
        success        = $true
        jobId          = $send.JobId
        expectedBytes  = $send.ExpectedBytes
        writtenBytes   = $send.WrittenBytes
        openPrinter    = $send.Opened
        startDoc       = $send.DocumentStarted
        startPage      = $send.PageStarted
        writePrinter   = $send.Written
        endPage        = $send.PageEnded
        endDoc         = $send.DocumentEnded
        closePrinter   = $send.Closed
        jobComplete    = $true
        finalJobStatus = [string] $finalStatus
        bufferHash     = [BitConverter]::ToString($digest).Replace('-', '').ToLowerInvariant()
        durationMs     = [int] [Math]::Round($duration.Elapsed.TotalMilliseconds)
    }
    [Console]::Out.WriteLine((ConvertTo-Json -InputObject $answer -Compress))
    exit 0
} catch {
    [Console]::Error.WriteLine($_.Exception.GetBaseException().Message)
    exit 1
}
