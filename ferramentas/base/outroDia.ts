import { instanteDe } from './momento'
import { agoraDeVerdade, deslocarRelogio } from './relogio.mjs'

deslocarRelogio(instanteDe(process.env.AGORA!) - agoraDeVerdade())

// Quem acaba de fingir uma hora repõe a data nativa, que não sabe do outro dia: o resto do processo ficaria com dois relógios.
const deslocada = Date
const nativa = Object.getPrototypeOf(deslocada)
let emUso = deslocada
Object.defineProperty(globalThis, 'Date', {
  configurable: true,
  get: () => emUso,
  set: (nova: DateConstructor) => {
    emUso = nova === nativa ? deslocada : nova
  },
})
