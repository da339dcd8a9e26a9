import type { Escrita } from '@nuvem/comum/escrita'
import { acertarPeloServidor, agoraEmMs } from '@/data/calendario/fuso'
import {
  acertarAConta,
  acertarHoras,
  acharAHora,
  comAHoraCerta,
  HORA_POR_CONFERIR,
  type HoraDoAparelho,
  MAIOR_DIFERENCA_MS,
  seguirAHora,
  semHora,
} from '@/data/offline/horaPerdida'
import { guardarNoAparelho, lerDoAparelho } from './guardados'

/** O cabeçalho só diz os segundos, e a rede demora: abaixo disto, a diferença é da medida. */
const MENOR_DESVIO_MS = 15_000
const PRAZO_MS = 10_000
/** A hora que vem com outra mensagem pode ter esperado por ela. */
const MAIOR_DEMORA_DO_CANAL_MS = 60_000
const CHAVE_DO_PISO = 'tarvo.horaConferida'
const CHAVE_DA_HORA = 'tarvo.hora'

export interface MedidaDaHora {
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

function lerHora(): HoraDoAparelho {
  try {
    return { ...HORA_POR_CONFERIR, ...JSON.parse(lerDoAparelho(CHAVE_DA_HORA) ?? '{}') }
  } catch {
    return HORA_POR_CONFERIR
  }
}

function guardarHora(hora: HoraDoAparelho): void {
  guardarNoAparelho(CHAVE_DA_HORA, JSON.stringify(hora))
  acertarPeloServidor(hora.desvioMs)
}

/** Recarregado sem rede, o aparelho continua tão errado quanto estava, a não ser que alguém o tenha acertado. */
export const seguirRelogio = (): void => guardarHora(seguirAHora(lerHora(), Date.now(), atualizarPiso()))
seguirRelogio()

/** Voltou no tempo, e ainda ninguém disse que horas são: as dele são aproximadas. */
export const perdeuAHora = (): boolean => lerHora().perdidaDesde !== undefined

/**
 * O que esperava neste aparelho vai sair: o que se escreveu sem se saber a hora vai com a certa, se o servidor a disse. Nulo quando
 * não há nada por acertar.
 */
export function acertarOQueEspera(doServidor: number | undefined, uid: string): ((escrita: Escrita) => Escrita) | null {
  seguirRelogio()
  if (doServidor !== undefined) {
    const desvio = doServidor - Date.now()
    const mudou = Math.abs(desvio - lerHora().desvioMs) > MAIOR_DEMORA_DO_CANAL_MS
    if (mudou) guardarHora(acharAHora(lerHora(), Date.now(), desvio))
    if (origem === undefined) guardarNoAparelho(CHAVE_DO_PISO, String(doServidor))
  }
  const [porAcertar, hora] = acertarAConta(lerHora(), uid)
  guardarHora(hora)
  return porAcertar.length ? escrita => comAHoraCerta(escrita, porAcertar) : null
}

/** O que esperou fora da fila das gravações, para se mandar: no aparelho fica como estava, ou acertava-se duas vezes. */
export const comHorasCertas = <T>(guardado: T): T => acertarHoras(guardado, semHora(lerHora()))

let medida: MedidaDaHora = { conferida: false, falha: null }

async function medir(): Promise<MedidaDaHora> {
  seguirRelogio()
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
    guardarHora(acharAHora(lerHora(), volta, Math.abs(desvio) > MENOR_DESVIO_MS ? desvio : 0))
    return { conferida: true, falha: null }
  } catch (erro) {
    return { ...medida, falha: (erro as Error | null)?.name || 'erro_de_rede' }
  }
}

/** Compara a hora do aparelho com a do servidor, uma vez por carga da página. Nunca falha. */
export function conferirRelogio(): Promise<MedidaDaHora> {
  medindo ??= medir().then(nova => {
    medida = nova
    return nova
  })
  return medindo
}

/** Que horas são no servidor: o piso acerta também o aparelho atrasado de segundos, que `agoraEmMs` deixa como está. */
export const agoraNoServidor = (): number => Math.max(agoraEmMs(), atualizarPiso())

/** A hora com que se bate o ponto. `NaN` no aparelho que voltou no tempo: ficou sem bateria, ou alguém o atrasou. */
export function agoraDoRelogio(): number {
  const agora = agoraEmMs()
  return perdeuAHora() || agora < atualizarPiso() - MAIOR_DIFERENCA_MS ? Number.NaN : agora
}

/** Um tablet fica semanas sem recarregar: o que ligou antes da rede, ou cuja hora alguém mudou, mede de novo. */
export async function reconferirRelogio(): Promise<void> {
  const { falha } = await conferirRelogio()
  if (!falha && Math.abs(agoraEmMs() - atualizarPiso()) <= MENOR_DESVIO_MS) return
  medindo = undefined
  await conferirRelogio()
}
