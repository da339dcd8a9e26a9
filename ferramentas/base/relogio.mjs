import { getEnvironmentData, isMainThread, setEnvironmentData } from 'node:worker_threads'

const agoraDeVerdade = Date.now
// Numa memória comum: as linhas de trabalho marcam a mesma hora que o servidor que as abriu.
const DAS_LINHAS = 'relogio'
const deslocamento = getEnvironmentData(DAS_LINHAS) ?? new Float64Array(new SharedArrayBuffer(8))
let trocado = false

function trocarRelogio() {
  if (trocado) return
  trocado = true
  Date.now = () => agoraDeVerdade() + deslocamento[0]
  globalThis.Date = new Proxy(Date, {
    construct: (Data, partes, classe) => Reflect.construct(Data, partes.length ? partes : [Date.now()], classe),
  })
}

export function deslocarRelogio(ms) {
  deslocamento[0] = ms
  setEnvironmentData(DAS_LINHAS, deslocamento)
  trocarRelogio()
}

if (!isMainThread && deslocamento[0]) trocarRelogio()
