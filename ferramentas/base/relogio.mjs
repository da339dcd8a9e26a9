import { getEnvironmentData, isMainThread, setEnvironmentData } from 'node:worker_threads'

// Um arquivo de testes carrega este outra vez, na mesma linha e já com o relógio trocado.
const DE_VERDADE = Symbol.for('relógio de verdade')
export const agoraDeVerdade = Date[DE_VERDADE] ?? Date.now
// Numa memória comum: as linhas de trabalho marcam a mesma hora que o servidor que as abriu.
const DAS_LINHAS = 'relogio'
/** Quanto se adianta, e desde quando. */
const deslocamento = getEnvironmentData(DAS_LINHAS) ?? new Float64Array(new SharedArrayBuffer(16))
/** A 20, passa-se tudo como numa máquina vinte vezes mais lenta; a 0.02, muita coisa cabe no mesmo milésimo de segundo. */
const RITMO = Number(process.env.RITMO_DO_RELOGIO || 1)
let trocado = DE_VERDADE in Date

function trocarRelogio() {
  if (trocado) return
  trocado = true
  const DataNativa = Date
  DataNativa[DE_VERDADE] = agoraDeVerdade
  DataNativa.now = () => deslocamento[0] + Math.floor(deslocamento[1] + (agoraDeVerdade() - deslocamento[1]) * RITMO)
  // Uma classe custa o mesmo que a nativa; um `Proxy` deixaria cada data várias vezes mais cara, e as medidas com ela.
  globalThis.Date = class extends DataNativa {
    constructor(...partes) {
      if (partes.length) super(...partes)
      else super(DataNativa.now())
    }

    /** As que vêm de outra linha, ou de antes da troca, também são datas. */
    static [Symbol.hasInstance](valor) {
      return valor instanceof DataNativa
    }
  }
}

export function deslocarRelogio(ms) {
  deslocamento[0] = ms
  deslocamento[1] = agoraDeVerdade()
  setEnvironmentData(DAS_LINHAS, deslocamento)
  trocarRelogio()
}

if (!isMainThread && deslocamento[0]) trocarRelogio()
