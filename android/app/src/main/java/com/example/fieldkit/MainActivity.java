package com.example.fieldkit;

import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {}
