import './platform/stand-ins';
import { startApp } from './start';

startApp(document.getElementById('app')!);
