import type { Colecoes } from '@nuvem/comum/colecoes'
import { ehDiaIso, type Periodo, somarDias } from '@/data/calendario/dias'
import { dentroDoPeriodo, paraISO, paraMs } from '@/data/calendario/fuso'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import type { DespesaDeCampo } from './tipos'

type Abastecimento = Colecoes['abastecimentos']
export type Gasto = Pick<DespesaDeCampo, 'id' | 'tipo' | 'porUid' | 'data' | 'valorCentavos'>

type Feito = { em: string; km: number | null }

export const HORAS_ENTRE_ABASTECIMENTOS = 6
const KM_QUE_JUSTIFICAM = 150
const MS_POR_HORA = 3_600_000

/** Nulo quando falta uma das leituras do painel; a menor do que a de antes foi mal lida. */
export const kmEntre = (de: number | null, ate: number | null): number | null =>
  de === null || ate === null ? null : Math.max(0, ate - de)

const andouPouco = (antes: Feito, depois: Feito): boolean => (kmEntre(antes.km, depois.km) ?? 0) < KM_QUE_JUSTIFICAM

/** O mesmo carro não precisaria dos dois. */
export function muitoProximos(antes: Feito, depois: Feito): boolean {
  const horas = ((paraMs(depois.em) ?? Number.NaN) - (paraMs(antes.em) ?? Number.NaN)) / MS_POR_HORA
  return horas >= 0 && horas < HORAS_ENTRE_ABASTECIMENTOS && andouPouco(antes, depois)
}

type NoCupom = Feito & { litros: number | null; valorCentavos: number | null }

/** Também o cupom de ontem lançado hoje, com a hora de agora: os mesmos litros pelo mesmo valor. */
function pareceRepetido(este: NoCupom, outro: NoCupom): boolean {
  const [antes, depois] = (paraMs(este.em) ?? 0) < (paraMs(outro.em) ?? 0) ? [este, outro] : [outro, este]
  const mesmoCupom = este.litros === outro.litros && este.valorCentavos === outro.valorCentavos
  return muitoProximos(antes, depois) || (mesmoCupom && andouPouco(antes, depois))
}

const DOIS_DIAS_MS = 2 * 86_400_000

/** Os instantes entre os quais outro abastecimento do mesmo carro pode ser este. */
export function emVoltaDe({ em }: Pick<Abastecimento, 'em'>): Periodo {
  const ms = paraMs(em) ?? 0
  return { de: paraISO(ms - DOIS_DIAS_MS), ate: paraISO(ms + DOIS_DIAS_MS) }
}

/** Da véspera ao dia seguinte: o cupom de ontem lança-se hoje. */
export const diasDoGasto = ({ tipo, data }: Gasto): Periodo =>
  tipo === 'combustivel' && ehDiaIso(data) ? { de: somarDias(data, -1), ate: somarDias(data, 1) } : { de: '', ate: '' }

/** Quem pode ter pedido o mesmo dinheiro: o abastecimento pode tê-lo lançado quem cuida da frota, e não quem o fez. */
export const quemOPediria = ({ porUid }: Gasto, este: Abastecimento | undefined): string[] => [
  ...new Set([porUid, ...(este?.participantes ?? [])]),
]

const comoSeReembolsa = (situacao: DespesaDeCampo['situacao']): string | null => {
  if (situacao === 'recusada' || situacao === 'cancelada') return null
  return situacao === 'aprovada' ? 'com o reembolso já aprovado' : 'que também espera reembolso'
}

/** Nulo quando o outro não custa nada à empresa: sem pedido, ou com ele recusado ou cancelado, não se paga duas vezes. */
function comoSePaga({ pagamento, despesaCampoId, pedidoDeReembolso }: Abastecimento): string | null {
  if (pagamento !== 'proprio') return 'pago pela empresa'
  const { situacao = 'pendente', reembolso } = pedidoDeReembolso ?? {}
  if (!despesaCampoId || reembolso?.cancelado) return null
  return reembolso?.pago ? 'já reembolsado' : comoSeReembolsa(situacao)
}

/**
 * O mesmo combustível lançado outra vez, na frota ou só como despesa, pela mesma pessoa ou por um colega. A despesa avulsa não
 * diz o carro: só a pessoa, o dia e o valor a ligam a um abastecimento.
 */
export function combustiveisRepetidos(
  gasto: Gasto,
  abastecimentos: readonly Abastecimento[],
  gastos: readonly DespesaDeCampo[],
): { id: string; texto: string }[] {
  const este = abastecimentos.find(um => um.despesaCampoId === gasto.id)
  const dias = diasDoGasto(gasto)
  const pediriam = quemOPediria(gasto, este)
  const entre = (quando: string, { de, ate }: Periodo) => quando >= de && quando <= ate
  const outros = abastecimentos.filter(outro =>
    este
      ? outro.id !== este.id &&
        outro.veiculoId === este.veiculoId &&
        entre(outro.em, emVoltaDe(este)) &&
        pareceRepetido(este, outro)
      : outro.participantes?.includes(gasto.porUid) &&
        outro.valorCentavos === gasto.valorCentavos &&
        dentroDoPeriodo(outro.em, dias),
  )
  const lancadosNaFrota = new Set(abastecimentos.map(({ despesaCampoId }) => despesaCampoId))
  const avulsos = gastos.filter(
    outro =>
      outro.id !== gasto.id &&
      pediriam.includes(outro.porUid) &&
      outro.tipo === gasto.tipo &&
      outro.valorCentavos === gasto.valorCentavos &&
      entre(outro.data, dias) &&
      !outro.reembolsoCancelado &&
      !lancadosNaFrota.has(outro.id),
  )
  return [
    ...outros.map(outro => ({
      id: outro.id,
      partes: [dataHoraBrAs(outro.em), outro.litros && `${quantidadeEmTexto(outro.litros)} L`],
      valor: outro.valorCentavos,
      por: outro.criadoPorNome,
      pago: comoSePaga(outro),
    })),
    ...avulsos.map(outro => ({
      id: outro.id,
      partes: [diaBr(outro.data), 'despesa de campo'],
      valor: outro.valorCentavos,
      por: outro.porNome,
      pago: comoSeReembolsa(outro.situacao),
    })),
  ].flatMap(({ id, partes, valor, por, pago }) => {
    const oQue = [...partes, formatarCentavos(valor ?? 0)].filter(Boolean).join(' · ')
    return pago ? { id, texto: `${oQue}, lançado por ${por}, ${pago}` } : []
  })
}
