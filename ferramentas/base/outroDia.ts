import { instanteDe } from './momento'
import { deslocarRelogio } from './relogio.mjs'

deslocarRelogio(instanteDe(process.env.AGORA!) - Date.now())
