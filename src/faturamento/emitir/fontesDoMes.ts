/*
 * Works out what a contract, a loose prevista or a measurement is worth in a month, and whether
 * something is still to be invoiced. Each source yields its forecast and deductions, plus a
 * `pendente` part while an invoice is lacking, with the reasons and alerts that go with it. The
 * functions read the same month context and write nothing. An existing prevista usually supplies
 * the amount and details of a contract's line, while a measurement brings its own.
 */
import { type Dia, type Mes, mesAnterior, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { faturaCancelada } from '@/data/empresa/faturas'
import { tudoOQueValeu } from '@/data/passado/passado'
import { formatarCentavos } from '@/data/texto/dinheiro'
import {
  type EncerramentoDeContrato,
  situacaoDoContrato,
  vigenciaPorAcertar,
  vigoraNoMes,
} from '../contratos/contratoSituacao'
import { idDaFaturaAutomatica } from '../contratos/faturamentoRecorrente'
import {
  diaDeCalendarioOuVazio,
  textoDoProRata,
  valorDoMesDoContrato,
  valoresQueTeveNoMes,
  valorReajustadoDoMes,
} from '../contratos/valorDoMes'
import { temOValorDoSeuAno } from '../contratos/valoresAceitos'
import { digitadoParaAMedicao, digitadoParaOMes } from '../fatura/digitadoParaOMes'
import { brutoDaFatura, recebimentosDaFatura } from '../fatura/dinheiroDaFatura'
import { faltaEmitir, pagaAntesDeEmitida } from '../fatura/situacaoDaFatura'
import { coberturaDosPostos, medidoPorPosto } from '../medir/coberturaDosPostos'
import { avisoDasEntradasDepois } from '../medir/entradasDepois'
import { corpoCongelado } from '../medir/faturaDaMedicao'
import { avisoDoContratoQueMudou } from '../medir/montarMedicao'
import type { Medicao } from '../medir/tipos'
import type { Contrato, Fatura } from '../tipos'
import type { ItemAFaturar } from './tipos'

export interface MesDoContrato {
  contrato: Contrato
  competencia: Mes
  hoje: Dia
  /** As faturas do contrato no mês, sem as canceladas e as adicionais. */
  vivas: readonly Fatura[]
  /** Por que o mês de depois da vigência espera por alguém. */
  porRenovar?: string | null
  /**
   * Cancelled invoices must be findable here, since `vivas` leaves them out and the cancellation
   * alerts depend on them.
   */
  faturaPorId: ReadonlyMap<string, Fatura>
  /** A última do mês que alguém cancelou. */
  cancelada?: Fatura
  jaFoiMedido: boolean
  prazoAtestoDias?: number
}

type MesNoContrato = Pick<MesDoContrato, 'contrato' | 'competencia' | 'hoje'>

/**
 * Lets a condition be written inline as `condition && 'text'`; a falsy value means there is
 * nothing to say.
 */
type Frase = string | false | null | undefined

/** O que vale alguma coisa num mês. Sem `pendente`, já foi faturada. */
export interface FonteDoMes extends Pick<ItemAFaturar, 'previstoCentavos' | 'glosaCentavos'> {
  pendente?: Pick<
    ItemAFaturar,
    | 'chave'
    | 'origem'
    | 'descricao'
    | 'brutoCentavos'
    | 'dias'
    | 'medicaoId'
    | 'faturaPrevistaId'
    | 'jaPaga'
    | 'reajusteAplicado'
  > &
    Partial<Pick<ItemAFaturar, 'postoIds' | 'dataVencimento'>> &
    Pick<Fatura, 'vencimentoPor'> & {
      /**
       * Both lists can hold falsy entries, so a reader has to skip those before showing or
       * counting them.
       */
      motivos: Frase[]
      alertas: Frase[]
      atesto?: string
      congelada?: Pick<Fatura, 'retencoes'>
      deducoesInss?: Fatura['deducoesInss']
      valorDoPosto?: ReadonlyMap<string, number>
    }
}

/**
 * An invoice without a number is listed as `prevista`: one numbered 12 and one unnumbered give
 * "(12, prevista)".
 */
const duplicidade = (vivas: readonly Fatura[]): string =>
  `duplicidade: o contrato já tem fatura viva neste mês (${vivas.map(fatura => fatura.numero || 'prevista').join(', ')})`

/** Sem o início da vigência, ou o dia em que acabou, não se sabe que meses cobrar: aparece só o último, para alguém consertar. */
function vigeNoMes({ contrato, competencia, hoje }: MesNoContrato): boolean {
  const temAsDatas = !!diaDeCalendarioOuVazio(contrato.vigenciaInicio) && !vigenciaPorAcertar(contrato, hoje)
  // The contract must be in force in either case. With today at 2025-04-10 and its dates
  // unsettled, it shows up in 2025-03 and in no other month.
  return vigoraNoMes(contrato, competencia) && (temAsDatas || competencia === mesAnterior(hoje.slice(0, 7)))
}

/** Venceu, e ninguém o renovou nem encerrou: o serviço talvez continue, e o último mês ficaria por cobrar sem uma palavra. */
export function mesPorRenovar(
  { contrato, competencia, hoje }: MesNoContrato,
  encerramentos: readonly EncerramentoDeContrato[],
): string | null {
  // Limited to the month just ended, so an expired contract doesn't reappear in each later month.
  // A month still in force is handled by the normal path.
  if (competencia !== mesAnterior(hoje.slice(0, 7)) || vigoraNoMes(contrato, competencia)) return null
  const { situacao, texto } = situacaoDoContrato(contrato, encerramentos, hoje)
  return situacao === 'vencido' ? texto : null
}

const outroValorAgora = (brutoCentavos: number, valorCentavos: number): string =>
  `a prevista é de ${formatarCentavos(brutoCentavos)}, e o contrato vale agora ${formatarCentavos(valorCentavos)} neste mês — confira antes de emitir`

export const FORA_DA_VIGENCIA = 'o contrato não vigora neste mês — confira se é para faturar'

/**
 * An end date still to be settled also makes `vigeNoMes` false for older months; the second test
 * keeps that from being reported as out of force.
 */
const foraDaVigencia = (mes: MesNoContrato): Frase =>
  !vigeNoMes(mes) && !vigenciaPorAcertar(mes.contrato, mes.hoje) && `há uma prevista, mas ${FORA_DA_VIGENCIA}`

/**
 * Depois de a prevista ser criada, o contrato acabou, ou passou a começar ou a terminar no meio do mês, ou renovou-se; ou se
 * reajustou com o mês dela fechado, e ela não o seguiu. A que alguém corrigiu à mão já não é a conta de nenhum dos dois.
 */
export function avisoDoContratoQueAPrevistaNaoSeguiu(mes: MesNoContrato, prevista: Fatura): Frase {
  const brutoCentavos = brutoDaFatura(prevista)
  const { valorCentavos, proRata } = valorDoMesDoContrato(mes.contrato, mes.competencia)
  // The full month's value, before any pro rata, is needed to recognise a prevista created before
  // the contract began or ended mid-month.
  const doMesInteiro = valorReajustadoDoMes(mes.contrato, mes.competencia).valorCentavos
  // If the full month is 300000 and the contract now gives 150000 pro rata, a prevista of 300000
  // is recognised as the old calculation.
  const eraDaVigencia = !!prevista.proRata || (!!proRata && brutoCentavos === doMesInteiro)
  // O valor escrito a valer de meses que passaram não deixa no mês o que ele valia, mas o contrato lembra-o.
  const valores = [
    ...valoresQueTeveNoMes(mes.contrato, mes.competencia),
    ...tudoOQueValeu(mes.contrato, 'valorMensalCentavos'),
  ]
  // A value the contract never had is taken as a manual correction and left alone. After a rise
  // from 100000 to 110000, a prevista of 100000 belongs to the contract, but one of 95000 does
  // not.
  const eraDoContrato = eraDaVigencia || valores.includes(brutoCentavos)
  const difere = brutoCentavos !== valorCentavos && !temOValorDoSeuAno(mes.contrato, mes.competencia, brutoCentavos)
  // Being out of force comes first and is reported whatever the amount, even for a manually
  // corrected prevista.
  return foraDaVigencia(mes) || (eraDoContrato && difere && outroValorAgora(brutoCentavos, valorCentavos))
}

/** A que estava excluída, ou num mês fechado, não viu o contrato passar a outra; também alguém a pode ter escolhido. */
export const avisoDeOutraEmpresa = (contrato: Contrato, { empresaId }: Fatura): Frase =>
  !!empresaId &&
  !!contrato.empresaId &&
  empresaId !== contrato.empresaId &&
  'a prevista sai por outra empresa do grupo, e não pela do contrato neste mês — confira antes de emitir'

/**
 * Starts with a semicolon because it is glued to the end of the cancellation alert. It is empty
 * when there is no cancelled invoice or the amounts match.
 */
const outroValorQueACancelada = (cancelada: Fatura | undefined, brutoCentavos: number): string =>
  cancelada && brutoDaFatura(cancelada) !== brutoCentavos
    ? `; valia ${formatarCentavos(brutoDaFatura(cancelada))}, e esta sai por ${formatarCentavos(brutoCentavos)}`
    : ''

export function fonteDoContrato(mes: MesDoContrato): FonteDoMes[] {
  const { contrato, competencia, vivas, cancelada } = mes
  // A live invoice keeps the month in the list even when the contract is no longer in force.
  if (!vivas.length && !vigeNoMes(mes) && !mes.porRenovar) return []
  const { valorCentavos, reajusteAplicado, proRata } = valorDoMesDoContrato(contrato, competencia)
  // The forecast follows the contract, not the prevista: with 110000 in the contract and 100000 in
  // the prevista, the month forecasts 110000 while 100000 is left to issue.
  const valores = { previstoCentavos: valorCentavos, glosaCentavos: 0 }
  const prevista = vivas.find(faltaEmitir)
  // Every live invoice has already been issued, so the month still counts its value but has
  // nothing pending.
  if (vivas.length && !prevista) return [valores]
  const brutoCentavos = prevista ? brutoDaFatura(prevista) : valorCentavos
  // The id is computed from contract and month, which finds the automatic invoice even after its
  // cancellation.
  const automatica = mes.faturaPorId.get(idDaFaturaAutomatica(contrato.id, competencia))
  // The pro rata must come from the same source as the amount, or the days shown would not explain
  // it.
  const emParte = prevista ? prevista.proRata : proRata
  // With no prevista, what was typed into the last cancelled invoice is carried over.
  const { postoId, deducoesInss } = prevista ?? digitadoParaOMes(cancelada)
  // The key's format is a contract with `emissaoDoPedido`, which splits it back into kind, id and
  // month. Vigência reasons apply only without a prevista; with one, they don't appear among
  // `motivos`. A prevista that already has receipts is passed on as `congelada`.
  const pendente: FonteDoMes['pendente'] = {
    chave: `contrato:${contrato.id}:${competencia}`,
    origem: 'contrato',
    descricao: prevista?.descricao || `Prestação de serviços — ${mesBr(competencia)}`,
    brutoCentavos,
    dias: emParte?.dias,
    reajusteAplicado,
    faturaPrevistaId: prevista?.id,
    jaPaga: !!prevista && pagaAntesDeEmitida(prevista),
    postoIds: postoId ? [postoId] : undefined,
    dataVencimento: prevista?.dataVencimento,
    vencimentoPor: prevista?.vencimentoPor,
    deducoesInss,
    congelada: prevista && recebimentosDaFatura(prevista).length ? prevista : undefined,
    motivos: [
      vivas.length > 1 && duplicidade(vivas),
      brutoCentavos <= 0 && 'o contrato não tem valor mensal válido',
      !prevista && vigenciaPorAcertar(contrato, mes.hoje),
      !prevista && mes.porRenovar,
      !prevista &&
        !diaDeCalendarioOuVazio(contrato.vigenciaInicio) &&
        'a data de início da vigência está vazia ou ilegível',
    ],
    alertas: [
      emParte && textoDoProRata(emParte),
      prevista?.origem === 'recorrencia' &&
        brutoCentavos !== valorCentavos &&
        !temOValorDoSeuAno(contrato, competencia, brutoCentavos) &&
        outroValorAgora(brutoCentavos, valorCentavos),
      automatica &&
        faturaCancelada(automatica) &&
        `a fatura automática deste mês foi CANCELADA — confira se é para faturar${outroValorQueACancelada(cancelada, brutoCentavos)}`,
      mes.jaFoiMedido && 'este contrato costuma ser faturado por MEDIÇÃO, e o mês não tem uma',
      !prevista &&
        contrato.faturamento?.automatico === false &&
        'o faturamento automático está desligado neste contrato',
    ],
  }
  return [{ ...valores, pendente }]
}

/** Uma prevista que não é o mês do contrato: falta emiti-la, mas ela não entra no que o mês vale. */
export const fonteDaAvulsa = (prevista: Fatura): Required<FonteDoMes> => ({
  previstoCentavos: 0,
  glosaCentavos: 0,
  pendente: {
    chave: `fatura:${prevista.id}`,
    origem: 'avulsa',
    descricao: prevista.descricao || 'Avulsa',
    brutoCentavos: brutoDaFatura(prevista),
    faturaPrevistaId: prevista.id,
    jaPaga: pagaAntesDeEmitida(prevista),
    postoIds: prevista.postoId ? [prevista.postoId] : undefined,
    dataVencimento: prevista.dataVencimento,
    deducoesInss: prevista.deducoesInss,
    congelada: recebimentosDaFatura(prevista).length ? prevista : undefined,
    motivos: [brutoDaFatura(prevista) <= 0 && 'a prevista está sem valor'],
    alertas: [],
  },
})

function atestoVencido({ atesto }: Medicao, { prazoAtestoDias, hoje }: MesDoContrato): Frase {
  const enviado = diaNoFuso(atesto?.enviadoEm)
  // The deadline stops mattering once the client attests or reports a divergence. A deadline of
  // zero or none turns the warning off.
  if (!enviado || !prazoAtestoDias || atesto?.atestadoEm || atesto?.divergencia) return null
  const limite = somarDias(enviado, prazoAtestoDias)
  // The last day still counts as in time: sent on 2025-03-10 with 5 days, the limit is 2025-03-15
  // and the warning starts on the 16th.
  return hoje > limite && `o cliente passou do prazo de atesto (${diaBr(limite)})`
}

export function fonteDaMedicao(medicao: Medicao, mes: MesDoContrato): FonteDoMes {
  const aberta = medicao.status === 'Aberta'
  // A closed measurement uses its frozen values; an open one is calculated from its posts. A
  // closed one without frozen values is calculated too, so it still shows an amount, but it gets a
  // reason below.
  const medido = (!aberta && medicao.valores) || coberturaDosPostos(medicao)
  // Both deductions add up to one figure: 5000 from posts and 2000 from IMR give 7000.
  const valores = {
    previstoCentavos: medido.brutoCentavos,
    glosaCentavos: medido.descontoPostoCentavos + medido.glosaImrCentavos,
  }
  const gerada = mes.faturaPorId.get(medicao.faturaGeradaId ?? '')
  // A cancelled invoice doesn't settle the measurement: it becomes pending again with an alert. A
  // reference to an invoice that isn't found also stays pending, with a reason.
  if (gerada && !faturaCancelada(gerada)) return valores
  const prevista = mes.vivas.find(faltaEmitir)
  const { deducoesInss } = digitadoParaAMedicao(prevista, mes.cancelada)
  // An open measurement has no frozen body, so its due date stays undefined as well.
  const congelada = aberta ? undefined : corpoCongelado(medicao, deducoesInss)
  // Previstas are left out because this invoice takes their place; counting them would report a
  // duplicate in the normal case.
  const emitidas = mes.vivas.filter(uma => !faltaEmitir(uma))
  // The amount to invoice is the net one, after deductions, although the field is called
  // `brutoCentavos`. The key has the same three parts as the contract's, with the measurement's id
  // in the middle.
  const pendente: FonteDoMes['pendente'] = {
    chave: `medicao:${medicao.id}:${mes.competencia}`,
    origem: 'medicao',
    medicaoId: medicao.id,
    descricao: `Prestação de serviços — medição de ${mes.competencia}`,
    brutoCentavos: medido.liquidoCentavos,
    postoIds: medicao.postos.map(({ postoId }) => postoId),
    valorDoPosto: medidoPorPosto(medicao),
    faturaPrevistaId: prevista?.id,
    atesto: medicao.atesto?.atestadoEm,
    congelada,
    deducoesInss,
    dataVencimento: congelada?.dataVencimento,
    vencimentoPor: congelada?.vencimentoPor,
    motivos: [
      aberta && 'medição parada: ainda está aberta — feche-a para faturar',
      !aberta && !medicao.valores && 'a medição está fechada sem valores congelados',
      !aberta && medido.liquidoCentavos <= 0 && 'a medição fechou sem valor a faturar',
      !!medicao.faturaGeradaId && !gerada && 'a medição aponta para uma fatura que não existe',
      emitidas.length > 0 && duplicidade(emitidas),
    ],
    alertas: [
      avisoDoContratoQueMudou(medicao, mes.contrato),
      avisoDasEntradasDepois(medicao),
      !!(gerada || medicao.faturasCanceladas?.length) && 'a fatura anterior desta medição foi CANCELADA',
      prevista &&
        brutoDaFatura(prevista) !== medido.liquidoCentavos &&
        'há uma fatura PREVISTA pelo valor cheio, que a da medição vai substituir',
      atestoVencido(medicao, mes),
      !!medicao.atesto?.divergencia && !medicao.atesto.atestadoEm && 'o cliente apontou divergência na medição',
    ],
  }
  return { ...valores, pendente }
}
