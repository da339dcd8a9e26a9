import { acertarPeloServidor, agoraEmMs } from '@/data/calendario/fuso'
import { guardarNoAparelho, lerDoAparelho } from './guardados'

/** O cabeçalho só diz os segundos, e a rede demora: abaixo disto, a diferença é da medida. */
const MENOR_DESVIO_MS = 15_000
const PRAZO_MS = 10_000
const MAIOR_DIFERENCA_MS = 5 * 60_000
const CHAVE_DO_PISO = 'tarvo.horaConferida'
const CHAVE_DO_DESVIO = 'tarvo.desvioDaHora'

export interface MedidaDaHora {
  /** A hora do servidor menos a do aparelho; zero quando batem. */
  desvioMs: number
  conferida: boolean
  /** Por que não se conferiu. */
  falha: string | null
}

let medindo: Promise<MedidaDaHora> | undefined
/** A hora do servidor em que `performance.now()` valia zero: ninguém acerta esse contador à mão. */
let origem: number | undefined

/** Uma hora por que o aparelho certamente já passou. Fica guardada para a carga que abrir sem rede. */
function atualizarPiso(): number {
  if (origem === undefined) return Number(lerDoAparelho(CHAVE_DO_PISO)) || 0
  const piso = Math.round(origem + performance.now())
  guardarNoAparelho(CHAVE_DO_PISO, String(piso))
  return piso
}

/** Recarregado sem rede, o aparelho continua tão errado quanto estava; se a conta o leva ao passado, alguém já o acertou. */
function desvioGuardado(): number {
  const desvioMs = Number(lerDoAparelho(CHAVE_DO_DESVIO)) || 0
  return Date.now() + desvioMs < atualizarPiso() - MAIOR_DIFERENCA_MS ? 0 : desvioMs
}

let medida: MedidaDaHora = { desvioMs: desvioGuardado(), conferida: false, falha: null }
acertarPeloServidor(medida.desvioMs)

async function medir(): Promise<MedidaDaHora> {
  const ida = Date.now()
  try {
    const { headers } = await fetch(`/?hora=${ida}`, {
      method: 'HEAD',
      cache: 'no-store',
      signal: AbortSignal.timeout(PRAZO_MS),
    })
    const doServidor = Date.parse(headers.get('date') ?? '')
    if (Number.isNaN(doServidor)) return { ...medida, falha: 'sem_cabecalho_date' }
    origem = doServidor - performance.now()
    atualizarPiso()
    const volta = Date.now()
    const desvio = Math.round(doServidor + (volta - ida) / 2 - volta)
    const desvioMs = Math.abs(desvio) > MENOR_DESVIO_MS ? desvio : 0
    guardarNoAparelho(CHAVE_DO_DESVIO, desvioMs ? String(desvioMs) : null)
    return { desvioMs, conferida: true, falha: null }
  } catch (erro) {
    return { ...medida, falha: (erro as Error | null)?.name || 'erro_de_rede' }
  }
}

/** Compara a hora do aparelho com a do servidor, uma vez por carga da página. Nunca falha. */
export function conferirRelogio(): Promise<MedidaDaHora> {
  medindo ??= medir().then(nova => {
    medida = nova
    acertarPeloServidor(nova.desvioMs)
    return nova
  })
  return medindo
}

/** Que horas são no servidor: o piso acerta também o aparelho atrasado de segundos, que `agoraEmMs` deixa como está. */
export const agoraNoServidor = (): number => Math.max(agoraEmMs(), atualizarPiso())

/** A hora com que se bate o ponto. `NaN` no aparelho que voltou no tempo: ficou sem bateria, ou alguém o atrasou. */
export function agoraDoRelogio(): number {
  const agora = agoraEmMs()
  return agora < atualizarPiso() - MAIOR_DIFERENCA_MS ? Number.NaN : agora
}

/** Um tablet fica semanas sem recarregar: o que ligou antes da rede, ou cuja hora alguém mudou, mede de novo. */
export async function reconferirRelogio(): Promise<void> {
  const { falha } = await conferirRelogio()
  if (!falha && Math.abs(agoraEmMs() - atualizarPiso()) <= MENOR_DESVIO_MS) return
  medindo = undefined
  await conferirRelogio()
}
