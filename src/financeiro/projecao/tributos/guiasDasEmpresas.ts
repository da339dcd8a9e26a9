/*
 * Estimates the tax guides of each company from its invoices, respecting the regime the company
 * had in each month. Invoices get their competence month and company, are grouped by company, and
 * then by stretches of equal regime, each of which is projected separately. More months are read
 * than were asked for, because quarterly taxes need them; interessa carries the requested range to
 * the calculation. Invoices with no company are only counted in a warning.
 */
import { cnaeDaEmpresa } from '@/cadastro/empresas/cnaeDaEmpresa'
import type { Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import type { DiasDosTributos } from '@/data/calendario/vencimentos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { empresaDaFatura } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { naData } from '@/data/passado/passado'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { familiaDoCnae } from '@/faturamento/tributos/familias'
import { CATEGORIA_DOS_TRIBUTOS } from '../../plano/planoDeContas'
import { mesesJaLancados } from '../mesesJaLancados'
import { ultimoMesDoTrimestre } from './guiasFederais'
import { projetarTributos } from './projetarTributos'
import type { GuiaProjetada, IssPorMunicipio } from './tipos'

/** As competências cujas faturas é preciso ler: o IRPJ de um trimestre depende do que se faturou desde janeiro. */
export const janelaDosTributos = (de: Mes, ate: Mes): { de: Mes; ate: Mes } => ({
  de: `${de.slice(0, 4)}-01`,
  ate: ultimoMesDoTrimestre(ate.slice(0, 7)),
})

export interface RegistrosDosTributos {
  faturas: readonly Fatura[]
  despesas: readonly Despesa[]
  empresas: readonly Empresa[]
  contratos: readonly Contrato[]
  /**
   * Limits the result to one company; null or absent means all those found in the invoices.
   */
  empresaId?: string | null
  /** As empresas são só as que a pessoa alcança: pode haver outras. */
  soUmaParte?: boolean
  issPorMunicipio?: IssPorMunicipio
  dias?: DiasDosTributos
}

interface GuiasDaEmpresa {
  empresaId: string
  nome: string
  /**
   * False if the regime is missing in at least one stretch with invoices, even when other
   * stretches produced guides.
   */
  temRegime: boolean
  guias: GuiaProjetada[]
  avisos: string[]
  /**
   * Months with tax already entered as an expense. They are only reported here; the guides of
   * those months are still in guias, and the caller decides what to drop.
   */
  lancados: ReadonlySet<Mes>
}

/** O que a empresa era no mês da fatura: quem mudou de regime deve cada mês pelo que valia nele. */
const empresaNaCompetencia = (deHoje: Empresa | undefined, competencia: Mes) =>
  deHoje && naData(deHoje, `${competencia}-01`)

/**
 * An unknown company gives an undefined regime and a null family, which leads to no guides instead
 * of an error.
 */
function regimeNoMes(deHoje: Empresa | undefined, { competencia }: { competencia: Mes }) {
  const empresa = empresaNaCompetencia(deHoje, competencia)
  return { regime: empresa?.regimeTributario, familia: empresa ? familiaDoCnae(cnaeDaEmpresa(empresa)) : null }
}

/** Os meses de um trimestre do presumido somam-se, mude o CNAE ou não: a atividade só conta no real. */
const chaveDoRegime = ({ regime, familia }: ReturnType<typeof regimeNoMes>): string =>
  regime === 'real' ? `${regime}|${familia}` : (regime ?? '')

/** Cada empresa tem o regime dela; a fatura que não é de nenhuma fica de fora, e é contada. */
export function guiasDasEmpresas(registros: RegistrosDosTributos, de: Mes, ate: Mes, baseLegal?: BaseParaCalculo) {
  const empresas = mapaPorId(registros.empresas)
  const contratos = mapaPorId(registros.contratos)
  // Says whether an expense without a company can be attributed to the single one known. When the
  // list is only part of the companies, a length of 1 proves nothing, so the answer is false.
  const soHaUma = !registros.soUmaParte && registros.empresas.length === 1
  // A request from 2025-05 to 2025-07 reads invoices from 2025-01 to 2025-09, while interessa
  // accepts only May to July.
  const janela = janelaDosTributos(de, ate)
  const interessa = (mes: Mes) => mes >= de && mes <= ate
  // Competence and company are worked out once and override the invoice's own fields, so the
  // groupings below all use the same values.
  const situadas = registros.faturas
    .map(fatura => ({
      ...fatura,
      competencia: competenciaDaFatura(fatura),
      empresaId: empresaDaFatura(fatura, contratos),
    }))
    .filter(({ competencia }) => competencia >= janela.de && competencia <= janela.ate)
  const porEmpresa = agruparPor(situadas, ({ empresaId }) => empresaId)
  // Returning an empty array inside flatMap drops the contract, so the set keeps just the ids of
  // those with the federal-body withholding.
  const contratosOrgaoFederal = new Set(
    registros.contratos.flatMap(({ id, retencoes }) => (retencoes?.orgaoFederal ? id : [])),
  )

  // Relies on being called with a key of porEmpresa: the group of invoices is read without a test
  // for absence.
  function daEmpresa(empresaId: string): GuiasDaEmpresa {
    const empresa = empresas.get(empresaId)
    const ehDela = (despesa: Despesa) => (despesa.empresaId ? despesa.empresaId === empresaId : soHaUma)
    const lancados = mesesJaLancados(registros.despesas.filter(ehDela), CATEGORIA_DOS_TRIBUTOS)
    const comum = { empresaId, nome: empresa?.nome || empresaId, lancados }
    const aliquotas = (competencia: Mes) => empresaNaCompetencia(empresa, competencia) ?? {}
    const porMes = agruparPor(porEmpresa.get(empresaId)!, ({ competencia }) => competencia)
    // Groups whole months by regime, looking at the first invoice only, since the regime depends
    // on the month and not on the invoice. January to March on presumido and April to June on real
    // give two stretches. Equal keys join even when the months are not adjacent.
    const meses = agruparPor([...porMes.values()], ([fatura]) => chaveDoRegime(regimeNoMes(empresa, fatura!)))
    const trechos = [...meses.values()].map(doRegime => doRegime.flat())
    // A stretch without a regime yields nothing, which leaves projecoes shorter than trechos.
    // temRegime below depends on that difference: three stretches and two projections make it
    // false.
    const projecoes = trechos.flatMap(faturas => {
      const { regime, familia } = regimeNoMes(empresa, faturas[0]!)
      if (!regime) return []
      // The order of the spreads matters: empresaId replaces the filter that came in registros,
      // and faturas, added in the call, replaces the full list with the invoices of this stretch.
      const pedido = { ...registros, empresaId, regime, familia, aliquotas, contratosOrgaoFederal, interessa }
      return projetarTributos({ ...pedido, faturas }, baseLegal)
    })
    // Stretches can repeat the same warning, so duplicates go before the company name is put in
    // front.
    const avisos = new Set(projecoes.flatMap(projecao => projecao.avisos))
    return {
      ...comum,
      temRegime: projecoes.length === trechos.length,
      guias: projecoes.flatMap(({ guias }) => guias),
      avisos: [...avisos].map(aviso => `${comum.nome}: ${aviso}`),
    }
  }

  // Counts only the requested months. Invoices read just to complete the year or the quarter would
  // inflate the number.
  const semEmpresa = porEmpresa.get('')?.filter(({ competencia }) => interessa(competencia)).length
  const avisos = semEmpresa
    ? [
        `${semEmpresa} fatura(s) sem empresa definida: o tributo delas não foi estimado (cada empresa tem o regime dela). Informe a empresa na fatura ou no contrato.`,
      ]
    : []
  // The empty key is the group without a company, already covered by the warning, and has no
  // regime to apply. Sorting makes the result independent of the order of the invoices.
  const ids = [...porEmpresa.keys()].filter(id => id && (!registros.empresaId || id === registros.empresaId))
  return { porEmpresa: ids.sort().map(daEmpresa), avisos }
}
