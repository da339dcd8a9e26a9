import { instanteDe } from './momento'
import { agoraDeVerdade, deslocarRelogio } from './relogio.mjs'

deslocarRelogio(instanteDe(process.env.AGORA!) - agoraDeVerdade())
