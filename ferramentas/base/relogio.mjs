import { getEnvironmentData, isMainThread, setEnvironmentData } from 'node:worker_threads'

// Um arquivo de testes carrega este outra vez, na mesma linha e já com o relógio trocado.
const DE_VERDADE = Symbol.for('relógio de verdade')
export const agoraDeVerdade = Date[DE_VERDADE] ?? Date.now
// Numa memória comum: as linhas de trabalho marcam a mesma hora que o servidor que as abriu.
const DAS_LINHAS = 'relogio'
const deslocamento = getEnvironmentData(DAS_LINHAS) ?? new Float64Array(new SharedArrayBuffer(8))
let trocado = DE_VERDADE in Date

function trocarRelogio() {
  if (trocado) return
  trocado = true
  const DataNativa = Date
  DataNativa[DE_VERDADE] = agoraDeVerdade
  DataNativa.now = () => agoraDeVerdade() + deslocamento[0]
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
  setEnvironmentData(DAS_LINHAS, deslocamento)
  trocarRelogio()
}

if (!isMainThread && deslocamento[0]) trocarRelogio()
