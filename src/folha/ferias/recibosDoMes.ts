/*
 * Turns vacation records into the receipts that a given month has to show. Each record goes
 * through reciboNoMes, which drops it when it has no period or no day in the month, then takes the
 * values stored with a paid vacation or has estimar work them out from the person's data.
 * recibosDeFeriasDoMes runs this over a person's list and sorts the result by start, then by id.
 * reciboPagoAntes uses the same path for money paid in a month before the vacation starts, with no
 * person's data, so it can only answer from stored values.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { Ferias } from '@/afastamentos/tipos'
import { descontosDosMesesSemSalario } from '@/beneficios/perfis/descontosDoMes'
import type { PerfilBeneficio } from '@/beneficios/tipos'
import {
  diasForaDoPrazo,
  diasPorCompetencia,
  periodoDasFerias,
  prazoLegalDePagamentoDasFerias,
} from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { diasEntre, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import type { Calendario } from '@/data/calendario/feriados'
import type { ReciboDeFeriasDoMes } from '../calculo/tipos'
import { fichaDoIrrf } from '../tabelas/deducoesDaFicha'
import { memoriaDosValoresCongelados, reciboDeFerias, valoresCongeladosDasFerias } from './recibo'

/** Só serve às férias ainda não pagas: as pagas trazem os seus valores. */
export interface PessoaDasFerias extends Calendario {
  /**
   * Used twice by estimar: it enters the calculation with the rest of the person and is also
   * handed on its own to valoresCongeladosDasFerias.
   */
  remuneracaoBaseCentavos: number
  funcionario: Funcionario
  perfis: readonly PerfilBeneficio[]
  patPorEmpresa?: Readonly<Record<string, boolean>>
}

interface ContaDaEstimativa {
  pessoa: PessoaDasFerias
  baseLegal: BaseParaCalculo
}

/**
 * Builds the receipt from the current data and converts it to the same shape as the stored values,
 * so reciboNoMes can treat both alike. In the input object later spreads win: a field of pessoa
 * replaces one of the same name in ferias, and the explicit fields at the end replace both. The
 * average of variable pay is taken as zero.
 */
function estimar(ferias: Ferias, { pessoa, baseLegal }: ContaDaEstimativa) {
  const { remuneracaoBaseCentavos, funcionario, perfis, patPorEmpresa } = pessoa
  const recibo = reciboDeFerias(
    {
      ...ferias,
      ...pessoa,
      ...fichaDoIrrf(funcionario),
      mediaVariaveisCentavos: 0,
      diasEmDobro: diasForaDoPrazo(ferias),
      inicioISO: ferias.inicio,
      pagamentoISO: ferias.pagoEm,
      descontos: descontosDosMesesSemSalario(funcionario, ferias.inicio, ferias.fim, perfis, patPorEmpresa),
    },
    baseLegal,
  )
  return { valores: valoresCongeladosDasFerias(recibo, remuneracaoBaseCentavos, 0), memoria: recibo.calculo.memoria }
}

type ReciboQueTocaOMes = ReciboDeFeriasDoMes & { comecaNoMes: boolean }

/**
 * With conta null there is no way to estimate, so the answer is null unless the record is paid and
 * carries its values.
 */
function reciboNoMes(registro: Ferias, competencia: Mes, conta: ContaDaEstimativa | null): ReciboQueTocaOMes | null {
  const periodo = periodoDasFerias(registro)
  if (!periodo) return null
  const { inicio, fim } = periodo
  // A vacation that crosses a month boundary has one part per month; the part found here later
  // supplies diasNoMes, while diasGozados stays that of the whole vacation.
  const noMes = diasPorCompetencia(inicio, fim).find(parte => parte.competencia === competencia)
  if (!noMes) return null

  // Because of ||, a stored 0 also falls back to the period. The + 1 counts both ends: a
  // difference of 29 days gives 30. If diasEntre yields nothing, the result is 1.
  const diasGozados = registro.diasGozados || (diasEntre(inicio, fim) ?? 0) + 1
  const diasAbono = registro.diasAbono || 0
  const pago = registro.status === 'Paga'
  // A paid record without stored values leaves this undefined and is estimated like an unpaid one,
  // so a receipt can have pago true and estimativa true together.
  const congelados = pago ? registro.valores : undefined
  // The estimate receives the period and days resolved above in place of the record's own, so it
  // is worked out on the same dates that decided whether the month is touched.
  const calculado = congelados
    ? { valores: congelados, memoria: memoriaDosValoresCongelados(congelados, diasGozados, diasAbono) }
    : conta && estimar({ ...registro, inicio, fim, diasGozados }, conta)
  if (!calculado) return null
  const { valores, memoria } = calculado
  // The INSS share of this month alone; when the values have no entry for the month, both INSS
  // fields of the month come out as 0.
  const parte = valores.porCompetencia.find(outra => outra.competencia === competencia)
  const { feriasCentavos, tercoCentavos, abonoCentavos, dobraCentavos, adiantamento13Centavos, brutoCentavos } = valores
  const {
    remuneracaoBaseCentavos,
    inssCentavos,
    irrfCentavos,
    liquidoCentavos,
    descontos = [],
    descontosQueNaoCouberam,
  } = valores
  return {
    feriasId: registro.id,
    inicio,
    fim,
    pago,
    diasGozados,
    diasAbono,
    memoria,
    feriasCentavos,
    tercoCentavos,
    abonoCentavos,
    dobraCentavos,
    adiantamento13Centavos,
    brutoCentavos,
    remuneracaoBaseCentavos,
    inssCentavos,
    irrfCentavos,
    liquidoCentavos,
    descontos,
    // Os recibos mais antigos, sem o dia da conta, mandavam lançar à mão o que não coube.
    ...((!congelados || congelados.calculadoEm) && descontosQueNaoCouberam?.length && { descontosQueNaoCouberam }),
    comecaNoMes: inicio.startsWith(competencia),
    pagarAte: prazoLegalDePagamentoDasFerias(inicio, conta?.pessoa),
    pagoEm: (pago && registro.pagoEm) || null,
    ...(congelados?.calculadoEm && { calculadoEm: congelados.calculadoEm }),
    ...(congelados?.salarioCentavos && { salarioCentavos: congelados.salarioCentavos }),
    ...(congelados?.mediaVariaveisCentavos && { mediaVariaveisCentavos: congelados.mediaVariaveisCentavos }),
    ...(congelados?.mediaDepoisCentavos && { mediaDepoisCentavos: congelados.mediaDepoisCentavos }),
    estimativa: !congelados,
    diasNoMes: noMes.dias,
    baseInssNoMesCentavos: parte?.baseInssCentavos ?? 0,
    inssNoMesCentavos: parte?.inssCentavos ?? 0,
  }
}

/** Os recibos das férias de uma pessoa que têm algum dia no mês, pela ordem em que começam. */
export const recibosDeFeriasDoMes = (
  ferias: readonly Ferias[],
  competencia: Mes,
  pessoa: PessoaDasFerias,
  baseLegal: BaseParaCalculo,
): { recibos: ReciboQueTocaOMes[] } => ({
  recibos: ferias
    .flatMap(registro => reciboNoMes(registro, competencia, { pessoa, baseLegal }) ?? [])
    .sort((a, b) => a.inicio.localeCompare(b.inicio) || a.feriasId.localeCompare(b.feriasId)),
})

/** As que se pagaram no mês e só começam depois dele. */
export const filtrosDasPagasAntes = (mes: Mes): Filtro[] => [
  ['inicio', '>', ultimoDiaDoMes(mes)],
  ['pagoEm', '>=', `${mes}-01`],
  ['pagoEm', '<=', ultimoDiaDoMes(mes)],
]

/** O recibo que a folha do mês não tem: as férias ainda não começaram, e o dinheiro já saiu. */
export function reciboPagoAntes(registro: Ferias, mes: Mes): ReciboDeFeriasDoMes | null {
  // Year-first text compares in calendar order. For a vacation starting in March and paid in
  // February, asking for February passes both tests, and the receipt is looked up in March, the
  // month that holds its first day; declaradoEm then records February.
  const doInicio = registro.inicio.slice(0, 7)
  const recibo = registro.pagoEm?.startsWith(mes) && doInicio > mes ? reciboNoMes(registro, doInicio, null) : null
  return recibo && { ...recibo, declaradoEm: mes }
}
