import './platform/stand-ins';
import './styles/tokens.css';
import './styles/base.css';
import { startApp } from './start';

startApp(document.getElementById('app')!);
