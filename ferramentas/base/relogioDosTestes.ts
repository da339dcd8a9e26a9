import { instanteDe } from './momento'
import { agoraDeVerdade, deslocarRelogio } from './relogio.mjs'

/**
 * Uma manhã de trabalho como as outras, em que começa cada arquivo: pelo relógio da máquina, o que hoje passa falharia quando a
 * meia-noite viesse a meio, no fim de um mês ou daqui a um ano.
 */
const DE_COSTUME = '2027-01-04 10:00'

deslocarRelogio(instanteDe(process.env.AGORA || DE_COSTUME) - agoraDeVerdade())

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
