/*
 * Asks the server for public transport routes and ranks them by what they would cost the person
 * per day. Each leg of a route is matched to a fare in the table and turned into a transport
 * voucher leg, whose daily cost already counts the integrations supplied. The request and the
 * ranking are separate steps: the first is asynchronous and may fail with a message for the
 * screen, the second works on routes already in hand.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { TrechoDeVt } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { lerFalha } from '@/sessao/erros/falha'
import type { ModoDeTransporte, TarifaVt } from '../tipos'
import { MODOS_DE_TRANSPORTE } from './cartoes'
import { custoDiaDaRota } from './cobrancas'
import type { Integracoes } from './integracoes'
import { ehNumero } from './regraDeDesconto'
import { acharTarifa } from './tarifas'
import { registrosDe, valorDoTrecho } from './valeTransporte'

export interface TrechoDaRota {
  modo: ModoDeTransporte
  /** Número ou nome da linha. */
  linha: string
  operadora: string
}

export interface RotaDeTransporte {
  trechos: TrechoDaRota[]
  /** De porta a porta. */
  duracaoMin: number
  caminhadaMin: number
}

export interface PedidoDeRota {
  origem: string
  destinoLat: number
  destinoLng: number
  chegadaISO: string
}

/** A mensagem é para a tela mostrar como está. */
export class RotaIndisponivelError extends Error {
  override name = 'RotaIndisponivelError'
}

/**
 * For these codes the phrase from the failure reaches the screen; with any other code it is
 * replaced by a general one.
 */
const COM_FRASE_PROPRIA = ['failed-precondition', 'resource-exhausted', 'invalid-argument', 'unavailable']

/**
 * The `import` is only a type and disappears on compilation, so the server module is not pulled
 * into the client.
 */
const chamar = noServidor<typeof import('../servidor/rotaTransporte.funcao')>('rotaTransporte')

export async function tracarRotaTransporte(
  pedido: PedidoDeRota,
  pedir: typeof chamar = chamar,
): Promise<{ rotas: RotaDeTransporte[]; ensaio?: boolean }> {
  try {
    // The `await` is what brings a rejection into this `catch`; returning the bare promise would
    // let the original error escape.
    return await pedir(pedido)
  } catch (erro) {
    const { codigo, frase } = lerFalha(erro)
    throw new RotaIndisponivelError(
      COM_FRASE_PROPRIA.includes(codigo)
        ? frase || 'Serviço de rotas indisponível.'
        : 'Não consegui traçar a rota — tente de novo.',
    )
  }
}

function trechosDaRota({ trechos }: Pick<RotaDeTransporte, 'trechos'>, tabela: readonly TarifaVt[]): TrechoDeVt[] {
  // One timestamp for the whole route, with the leg's index completing the id, since all legs are
  // created within the same instant.
  const agora = Date.now().toString(36)
  return trechos.map((trecho, i) => {
    const tarifa = acharTarifa(tabela, trecho.modo, trecho.operadora, trecho.linha)
    return {
      id: `vt-${agora}-${i}`,
      descricao: [trecho.linha, trecho.operadora].filter(Boolean).join(' — '),
      modo: trecho.modo,
      tarifaId: tarifa?.id ?? null,
      tarifaCentavos: tarifa ? valorDoTrecho({ tarifaId: tarifa.id, tarifaCentavos: 0 }, tabela) : 0,
      viagensDia: 2,
    }
  })
}

export interface RotaNaOrdem {
  rota: RotaDeTransporte
  /**
   * Position in the list received, kept because sorting changes the order; it is also the last
   * tie-breaker.
   */
  indice: number
  trechos: TrechoDeVt[]
  custoDiaCentavos: number
  /** Trechos ainda sem tarifa. */
  semTarifa: number
}

/**
 * An unknown duration goes last. A finite number is used because subtracting two infinities would
 * give NaN and spoil the comparison.
 */
const minutos = (valor: unknown): number => (ehNumero(valor) ? valor : Number.MAX_SAFE_INTEGER)

/** Primeiro as rotas que se sabe quanto custam, da mais barata por dia para a mais cara. */
export function ordenarRotas(
  rotas: readonly RotaDeTransporte[],
  tabela: readonly TarifaVt[],
  integracoes?: Integracoes,
): RotaNaOrdem[] {
  // Unpriced legs weigh before cost because they add nothing to it: a route at 500 with one leg
  // unpriced would look cheaper than a complete one at 1880, yet comes after it. Ties then go to
  // fewer legs, shorter duration and less walking.
  return registrosDe(rotas)
    .map((rota, indice): RotaNaOrdem => {
      const trechos = trechosDaRota(rota, tabela)
      // The negated comparison also catches NaN, besides zero.
      const semTarifa = trechos.filter(({ tarifaCentavos }) => !(tarifaCentavos > 0)).length
      return { rota, indice, trechos, semTarifa, custoDiaCentavos: custoDiaDaRota(trechos, tabela, integracoes) }
    })
    .sort(
      (a, b) =>
        a.semTarifa - b.semTarifa ||
        a.custoDiaCentavos - b.custoDiaCentavos ||
        a.trechos.length - b.trechos.length ||
        minutos(a.rota.duracaoMin) - minutos(b.rota.duracaoMin) ||
        minutos(a.rota.caminhadaMin) - minutos(b.rota.caminhadaMin) ||
        a.indice - b.indice,
    )
}

export const melhorRota = (...pedido: Parameters<typeof ordenarRotas>): RotaNaOrdem | null =>
  ordenarRotas(...pedido)[0] ?? null

/** "Ônibus 830 → Trem Japeri · ~75 min" */
export const descricaoDaRota = ({ trechos, duracaoMin }: RotaDeTransporte): string =>
  `${trechos.map(({ modo, linha }) => `${MODOS_DE_TRANSPORTE[modo] ?? ''} ${linha}`.trim()).join(' → ')}${ehNumero(duracaoMin) ? ` · ~${duracaoMin} min` : ''}`

const fimDeSemana = (dia: Dia): boolean => [0, 6].includes(diaDaSemana(dia))

/** O próximo dia de semana, na hora em que se entra: é quando o transporte é o de todo dia. */
export function instanteDeChegada(hoje: Dia, horaEntrada: string): string {
  // Starts from tomorrow, so today is never the answer; from a Friday it walks on to Monday.
  let dia = somarDias(hoje, 1)
  while (fimDeSemana(dia)) dia = somarDias(dia, 1)
  return paraISO(`${dia}T${horaEntrada}:00`)
}
