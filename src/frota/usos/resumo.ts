/*
 * Turns uses and fuelings into the summaries shown in lists and on paper. resumosDosUsos groups
 * the fuelings by car, gives each use the ones that fit its time span or were entered shortly
 * after the return, and adds the comparison of inspections and the notices. A set of ids shared
 * across the pass keeps a fueling from being counted twice, which makes the order of the uses
 * matter. The remaining functions read a finished summary and word it or add several up, keeping
 * 'not read', 'not known' and 'none' apart.
 */
import { paraMs } from '@/data/calendario/fuso'
import { quantidadeComNome } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { mesmaPessoa } from '../regras/frota'
import { comCasas, numeroBr } from '../regras/valores'
import { type ComparacaoDeVistorias, compararComAnterior } from '../regras/vistoria'
import type { Abastecimento, EstadoDoUso, UsoDoVeiculo, Vistoria } from '../tipos'
import { codigoCurto } from './textos'
import { quemOTrouxe } from './usos'

/**
 * The Record type makes the compiler demand a label whenever EstadoDoUso gains a state.
 */
export const ROTULOS_DO_USO: Readonly<Record<EstadoDoUso, string>> = {
  'em-uso': 'Em uso',
  'aguardando-baixa': 'Aguardando baixa',
  'baixa-dada': 'Baixa dada',
  'baixa-recusada': 'Baixa recusada',
  'sem-devolucao': 'Sem devolução',
}

/** Um uso, como as listas e os papéis o mostram. */
export interface ResumoDoUso {
  uso: UsoDoVeiculo
  codigo: string
  motorista: string
  /**
   * Oldest first. An empty list proves nothing by itself: check abastecimentosLidos and
   * sabeSeAbasteceu before saying there were none.
   */
  abastecimentos: Abastecimento[]
  /**
   * False when no fuelings were loaded, or when the use began before the period that was loaded.
   */
  abastecimentosLidos: boolean
  litros: number
  /** Nulo quando nenhum abastecimento diz quanto custou. */
  valorCentavos: number | null
  /**
   * True when at least one of the fuelings has no price above zero, which makes valorCentavos a
   * minimum.
   */
  valorIncompleto: boolean
  /**
   * Null unless both the checkout and the return exist.
   */
  comparacao: ComparacaoDeVistorias | null
  /** O que alguém tem de olhar. */
  avisos: string[]
}

/**
 * Limit for late entries, with both ends checked in lancadoDepoisDaVolta: the fueling must come
 * after the return and at most this many hours later.
 */
const HORAS_DEPOIS_DA_VOLTA = 12
const MS_POR_HORA = 3_600_000

/** Há quem devolva o carro e só depois lance o cupom: vale o que os km dizem que foi dentro do uso. */
function lancadoDepoisDaVolta({ retirada, devolucao }: UsoDoVeiculo, feito: Abastecimento, depoisDe: number): boolean {
  const levou = retirada ?? devolucao
  const saida = retirada?.km ?? null
  const volta = devolucao?.km ?? null
  // An unreadable date becomes NaN, which fails both comparisons below, so such a fueling is
  // refused.
  const atraso = (paraMs(feito.em) ?? Number.NaN) - depoisDe
  if (!devolucao || !levou || !mesmaPessoa(feito, levou)) return false
  // Without the three readings nothing shows that the fuel went into this trip, so time alone is
  // not enough.
  if (saida === null || volta === null || feito.km === null) return false
  // With a return at 20:00 and readings of 1000 and 1200, a fueling at 21:00 with 1190 km is
  // accepted, while 1201 km, or 14:00 the next day, is refused.
  return atraso > 0 && atraso <= HORAS_DEPOIS_DA_VOLTA * MS_POR_HORA && feito.km >= saida && feito.km <= volta
}

/** Do mais antigo ao mais novo. */
function abastecimentosDoUso<A extends Abastecimento>(
  uso: UsoDoVeiculo,
  abastecimentos: readonly A[],
  agora: number,
): A[] {
  const de = paraMs(uso.retirada?.em)
  // The end is the return, or the present while the car is out. A use in another state with no
  // return has no known end, and the null makes the list empty instead of collecting later trips.
  const ate = uso.devolucao ? paraMs(uso.devolucao.em) : uso.estado === 'em-uso' ? agora : null
  if (de === null || ate === null) return []
  // The plate decides just when the use has no vehicle id.
  const doCarro = ({ veiculoId, placa }: A) => (uso.veiculoId ? veiculoId === uso.veiculoId : placa === uso.placa)
  const noUso = (feito: A) => {
    const em = paraMs(feito.em)
    return em !== null && ((em >= de && em <= ate) || lancadoDepoisDaVolta(uso, feito, ate))
  }
  // filter creates a new array, so the sort does not disturb the list shared by the other uses of
  // the car.
  return abastecimentos
    .filter(feito => doCarro(feito) && noUso(feito))
    .sort((a, b) => (paraMs(a.em) ?? 0) - (paraMs(b.em) ?? 0))
}

/** O carro como saiu: das partes que a retirada não conferiu, vale o que já se sabia. */
export const comoSaiu = (retirada: Vistoria): Vistoria => ({
  ...retirada,
  partes: { ...retirada.comparadaCom?.partes, ...retirada.partes },
})

/**
 * Compares against the merged state from comoSaiu, so damage known before the checkout is not put
 * down to this trip.
 */
const comparacaoDoUso = ({ retirada, devolucao }: UsoDoVeiculo): ComparacaoDeVistorias | null =>
  retirada && devolucao && compararComAnterior(comoSaiu(retirada), devolucao)

function avisosDoUso(
  uso: UsoDoVeiculo,
  comparacao: ComparacaoDeVistorias | null,
  usos: readonly UsoDoVeiculo[],
): string[] {
  const { retirada, devolucao, retiradaForaDaLista, estado } = uso
  // Needs the whole list of uses, not just this one, to find out whether someone else brought the
  // car back.
  const trouxe = quemOTrouxe(uso, usos)
  const avisos = [
    trouxe && `Quem o devolveu foi ${trouxe.nome || 'outra pessoa'}: confira com quem estava.`,
    retirada?.foraDeOrdem === 'retirada-com-carro-em-uso' && 'Saiu com o carro ainda em uso com outra pessoa.',
    !retirada && !retiradaForaDaLista && 'Devolvido sem que ninguém tivesse registrado a saída.',
    estado === 'sem-devolucao' && 'Ninguém registrou a volta.',
    comparacao?.kmVoltou && 'O km da volta está menor que o da saída.',
    comparacao?.itensQueSumiram.length && 'Voltou com item obrigatório faltando.',
    ...(retirada?.paraConferir ?? []),
    ...(devolucao?.paraConferir ?? []),
  ]
  // The conditions above leave false, undefined, null or a length of 0 when they do not apply.
  // Testing for strings removes them all and leaves the texts.
  return avisos.filter(aviso => typeof aviso === 'string')
}

/**
 * `usos` vem do mais novo ao mais velho: o que se abasteceu logo depois de uma volta pode caber também no uso seguinte, e
 * conta só nele. Nulos, os abastecimentos ainda não se leram; `lidosDesde` diz de quando são os que se leram.
 */
export function resumosDosUsos(
  usos: readonly UsoDoVeiculo[],
  abastecimentos: readonly Abastecimento[] | null,
  agora: number,
  lidosDesde = '',
): ResumoDoUso[] {
  // Serves both for grouping the fuelings and for looking up a use, so the two sides meet on the
  // same key.
  const carroDe = ({ veiculoId, placa }: { veiculoId: string; placa: string }) => veiculoId || placa
  const porCarro = agruparPor(abastecimentos ?? [], carroDe)
  // Lives outside the map so that what one use takes is seen by the next one, which is older.
  const contados = new Set<string>()
  return usos.map(uso => {
    const saiuEm = uso.retiradaForaDaLista ? '' : uso.retirada?.em || uso.ultimoEm
    // The dates are compared as text, so both must be written in the same sortable format. A use
    // that left at 10:00 counts as unread when reading began at 12:00 that day, because its
    // earlier fuelings could be missing.
    const abastecimentosLidos = abastecimentos !== null && saiuEm >= lidosDesde
    const doCarro = abastecimentosLidos ? (porCarro.get(carroDe(uso)) ?? []) : []
    // Uses are visited newest first. A fueling at 21:00 that fits both a trip begun at 20:30 and
    // the late entries of one ended at 20:00 is already marked when the older trip comes up.
    const doUso = abastecimentosDoUso(uso, doCarro, agora).filter(({ id }) => !contados.has(id))
    for (const { id } of doUso) contados.add(id)
    // A price of 0 is treated like a missing one, so it makes the total incomplete instead of
    // adding a free fueling.
    const comValor = doUso.filter(({ valorCentavos }) => (valorCentavos ?? 0) > 0)
    const comparacao = comparacaoDoUso(uso)
    return {
      uso,
      codigo: codigoCurto(uso.id),
      motorista: uso.retirada?.motoristaNome || uso.devolucao?.motoristaNome || '—',
      abastecimentos: doUso,
      abastecimentosLidos,
      litros: comCasas(
        somaDe(doUso, ({ litros }) => litros ?? 0),
        2,
      ),
      valorCentavos: comValor.length ? somaDe(comValor, ({ valorCentavos }) => valorCentavos!) : null,
      valorIncompleto: comValor.length < doUso.length,
      comparacao,
      avisos: avisosDoUso(uso, comparacao, usos),
    }
  })
}

/** Sem a saída, ou sem a volta, não se sabe que abastecimentos são do uso. */
export const sabeSeAbasteceu = ({ uso, abastecimentosLidos }: ResumoDoUso): boolean =>
  abastecimentosLidos && !!uso.retirada && uso.estado !== 'sem-devolucao'

/**
 * Just the three fields the text needs, so that a single summary and the totals of a report can
 * both be passed.
 */
type Combustivel = Pick<ResumoDoUso, 'litros' | 'valorCentavos' | 'valorIncompleto'>

/** "40 L · ao menos R$ 240,00". */
export function litrosEValor({ litros, valorCentavos, valorIncompleto }: Combustivel): string {
  // Null means no price is known; a partial sum gets 'ao menos'. With prices of 60,00 and none,
  // the text is 'ao menos R$ 60,00'.
  const valor =
    valorCentavos === null
      ? 'valor não informado'
      : `${valorIncompleto ? 'ao menos ' : ''}${formatarCentavos(valorCentavos)}`
  return [litros > 0 && `${numeroBr(litros, 2)} L`, valor].filter(Boolean).join(' · ')
}

/**
 * The order of the tests matters: an unread use also fails sabeSeAbasteceu, and both cases have an
 * empty list that the third test would report as no fueling.
 */
export function resumoDosAbastecimentos(resumo: ResumoDoUso): string {
  const { abastecimentos, abastecimentosLidos } = resumo
  if (!abastecimentosLidos) return 'Abastecimentos ainda não lidos'
  if (!sabeSeAbasteceu(resumo)) return 'Não se sabe se abasteceu'
  if (!abastecimentos.length) return 'Não abasteceu'
  return `Abasteceu ${quantidadeComNome(abastecimentos.length, 'vez', 'vezes')} · ${litrosEValor(resumo)}`
}

/**
 * Unknown distances, durations and prices add 0, so these sums are minimums when something is
 * missing. A valorCentavos of 0 cannot be told apart from having no prices, and whoever prints it
 * has to deal with that.
 */
export function totaisDosUsos(resumos: readonly ResumoDoUso[]) {
  const noEstado = (estado: EstadoDoUso) => resumos.filter(({ uso }) => uso.estado === estado).length
  return {
    usos: resumos.length,
    km: somaDe(resumos, ({ uso }) => uso.kmRodado ?? 0),
    minutos: somaDe(resumos, ({ uso }) => uso.minutos ?? 0),
    abastecimentos: somaDe(resumos, ({ abastecimentos }) => abastecimentos.length),
    litros: comCasas(
      somaDe(resumos, ({ litros }) => litros),
      2,
    ),
    valorCentavos: somaDe(resumos, ({ valorCentavos }) => valorCentavos ?? 0),
    avariasNovas: somaDe(resumos, ({ comparacao }) => comparacao?.novas.length ?? 0),
    emUso: noEstado('em-uso'),
    aguardandoBaixa: noEstado('aguardando-baixa'),
  }
}
