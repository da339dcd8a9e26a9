/*
 * Estimates one month of payroll for a group of people from what is known in advance. Each person
 * goes through the ordinary payroll calculation, fed with holidays, leave and standing entries,
 * and the results are reduced to a fixed set of amounts in centavos. Those partial results are
 * then added up, and the same sum also serves to join estimates made in separate batches. A person
 * whose calculation fails adds no money, just a name to the list of those ignored.
 */
import type { Ferias } from '@/afastamentos/tipos'
import type { EncargosDaEmpresa } from '@/cadastro/empresas/encargos'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import type { RiscoComNome } from '@/escalas/postos/riscoDoPosto'
import type { PeriodoZerado } from '@/escalas/tipos'
import { remuneracaoMensal } from '@/folha/adicionais/remuneracaoContratual'
import { calcularFolhaDaPessoa } from '@/folha/calculo/calcularFolhaDaPessoa'
import { recibosDeFeriasDoMes } from '@/folha/ferias/recibosDoMes'
import { lancamentosPorPessoa } from '@/folha/lancamentos/lancamentosDoMes'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { efeitoDaEscalaZeradaNoSalario } from '@/folha/salario/escalaZeradaSalario'
import { periodosDeFeriasDe } from '@/ponto/frequencia/frequenciaDaPessoa'

const NADA_ESTIMADO = {
  pessoas: 0,
  liquidoCentavos: 0,
  fgtsCentavos: 0,
  inssPatronalCentavos: 0,
  /** INSS e IRRF, também os das férias. */
  retidoDoEmpregadoCentavos: 0,
  inssDoEmpregadoCentavos: 0,
  /** O salário-maternidade, que a guia devolve. */
  maternidadeCentavos: 0,
  vtCentavos: 0,
  vrCentavos: 0,
  vtBrutoCentavos: 0,
  vrBrutoCentavos: 0,
  descontoBeneficiosCentavos: 0,
  provisoesCentavos: 0,
}
/**
 * The list of amounts to sum comes from the zeroed object, so a new numeric field added there is
 * summed without further changes. Anything not numeric must stay out of it.
 */
const PARCELAS = Object.keys(NADA_ESTIMADO) as (keyof typeof NADA_ESTIMADO)[]

export type EstimativaDaFolha = typeof NADA_ESTIMADO & {
  competencia: Mes
  ignorados: string[]
  patronalEstimado: string[]
}

export interface FontesDaEstimativa {
  config: ParametrosDoDp
  encargosDe: (pessoa: Funcionario) => EncargosDaEmpresa
  feriasDaPessoa?: (id: string) => readonly Ferias[]
  licencasDaPessoa?: (id: string) => readonly PeriodoZerado[]
  lancamentosDaPessoa?: (id: string) => readonly LancamentoDaPrevia[]
  riscoDoPosto?: (pessoa: Funcionario) => RiscoComNome | null
}

export function somarEstimativas(competencia: Mes, partes: readonly Partial<EstimativaDaFolha>[]): EstimativaDaFolha {
  const somas = { ...NADA_ESTIMADO }
  // Amounts missing from a part count as zero, which is how a failed person, carrying just
  // `ignorados`, fits into the same sum without being counted in `pessoas`.
  for (const parte of partes) for (const parcela of PARCELAS) somas[parcela] += parte[parcela] ?? 0
  // Reasons for an estimated employer charge are shown once each, while ignored names are kept as
  // they come.
  return {
    ...somas,
    competencia,
    ignorados: partes.flatMap(({ ignorados = [] }) => ignorados),
    patronalEstimado: [...new Set(partes.flatMap(({ patronalEstimado = [] }) => patronalEstimado))],
  }
}

function estimarPessoa(pessoa: Funcionario, competencia: Mes, fontes: FontesDaEstimativa, baseLegal: BaseParaCalculo) {
  const { config } = fontes
  const ferias = fontes.feriasDaPessoa?.(pessoa.id) ?? []
  const postoRisco = fontes.riscoDoPosto?.(pessoa) ?? null
  const [lancamentos, { empresaId }] = [fontes.lancamentosDaPessoa?.(pessoa.id) ?? [], pessoa]
  // Called for the month and for the one after it, but the pay is read on the 15th of the month
  // being estimated in both cases.
  function recibosDe(mes: Mes) {
    if (!ferias.length) return []
    const quem = { ficha: pessoa, ajustes: config, riscoDoPosto: postoRisco, lancamentos, empresaId }
    const { centavos: remuneracaoBaseCentavos } = remuneracaoMensal(quem, `${competencia}-15`, baseLegal)
    const { perfis, patPorEmpresa, feriadosExtras } = config
    const dela = { remuneracaoBaseCentavos, funcionario: pessoa }
    return recibosDeFeriasDoMes(ferias, mes, { ...dela, perfis, patPorEmpresa, feriadosExtras }, baseLegal).recibos
  }
  // Holidays starting on 1 August with payment due by 30 July come from the second call and put
  // their IRRF in July. A receipt not flagged as starting in its month is left out.
  const feriasDaCompetencia = recibosDe(competencia)
  // O IRRF das férias é do mês em que o recibo se paga, que pode ser o anterior ao gozo.
  const irrfDasFerias = [...feriasDaCompetencia, ...recibosDe(proximaCompetencia(competencia))]
    .filter(({ comecaNoMes, pagarAte }) => comecaNoMes && pagarAte.startsWith(competencia))
    .reduce((soma, { irrfCentavos }) => soma + irrfCentavos, 0)
  const licencas = fontes.licencasDaPessoa?.(pessoa.id) ?? []
  // Days away are not predicted: just leave already registered, marked holidays and a known
  // departure change the salary.
  const afastamento = efeitoDaEscalaZeradaNoSalario({
    competencia,
    periodos: licencas,
    fatos: [],
    desligamento: dataDaSaida(pessoa),
    ferias: periodosDeFeriasDe(ferias).map(({ inicio, fim }) => ({ de: inicio, ate: fim })),
  })
  const opcoes = {
    competencia,
    postoRisco,
    feriasDaCompetencia,
    afastamento,
    lancamentos: lancamentosPorPessoa(lancamentos, competencia, empresaId).get(pessoa.id),
    encargos: fontes.encargosDe(pessoa),
  }
  // No fortnightly payment is informed, so the net comes out before any advance; whoever projects
  // the payday has to subtract it.
  const r = calcularFolhaDaPessoa(pessoa, config, { ...opcoes, quinzenalPago: { centavos: 0, pct: 0 } }, baseLegal)
  // Includes the INSS withheld on holiday receipts. With 20000 plus 5000 of INSS, 10000 of monthly
  // IRRF and 3000 from holidays, the total withheld is 38000, and subtracting the 25000 gives back
  // the 13000 of IRRF.
  const inss = r.inss + (r.ferias?.inssRetidoCentavos ?? 0)
  // The employer charge leaves out the part on maternity pay, and the maternity amount itself
  // travels separately for the guide to deduct. Gross VT and VR are the company's cost plus the
  // employee's discount.
  return {
    pessoas: 1,
    liquidoCentavos: r.liquido,
    fgtsCentavos: r.fgts,
    inssPatronalCentavos: r.inssPatronal - (r.maternidade?.inssPatronal ?? 0),
    maternidadeCentavos: r.maternidade?.centavos ?? 0,
    retidoDoEmpregadoCentavos: inss + r.irrf + irrfDasFerias,
    inssDoEmpregadoCentavos: inss,
    vtCentavos: r.custoVTEmpresa,
    vtBrutoCentavos: r.custoVTEmpresa + r.descontoVT,
    vrCentavos: r.custoVREmpresa,
    vrBrutoCentavos: r.custoVREmpresa + r.descontoVR,
    descontoBeneficiosCentavos: r.descontoVT + r.descontoVR,
    provisoesCentavos: r.provisoes,
    patronalEstimado: r.inssPatronalEstimado ? [r.inssPatronalEstimado] : [],
  }
}

/** A folha de um mês em que nada acontece além das férias marcadas, dos afastamentos que já se sabem e do que todo mês se lança. */
export function estimarFolhaDoMes(
  pessoas: readonly Funcionario[],
  competencia: Mes,
  fontes: FontesDaEstimativa,
  baseLegal: BaseParaCalculo,
): EstimativaDaFolha {
  // Freelancers are left out before calculating, so they are neither counted nor listed as
  // ignored.
  const partes = pessoas
    .filter(pessoa => !ehFreelancer(pessoa))
    .map(pessoa => {
      try {
        return estimarPessoa(pessoa, competencia, fontes, baseLegal)
      } catch {
        // One incomplete record must not bring down the whole month; the id stands in when there
        // is no name.
        return { ignorados: [pessoa.nome || pessoa.id] }
      }
    })
  return somarEstimativas(competencia, partes)
}
