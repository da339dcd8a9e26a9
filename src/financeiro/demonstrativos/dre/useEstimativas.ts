/*
 * Works out what the DRE adds to the recorded titles: estimated taxes, depreciation and the notice
 * about missing payroll. Several readings run side by side and are merged into one loading state;
 * the estimates come out only when all are ready. The period may be null, and the hooks are still
 * called in the same order, with the readings told to stay idle. The titles passed in must belong
 * to the same period, since they are used here without being cut by date.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { mesesEntre, type Periodo } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { recortarPorEmpresa } from '@/data/empresa/escopo'
import { ORIGEM_DO_INSS_DAS_DIARIAS } from '@/data/lancamentos/despesa'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { empresasSemFolha, mesesSemFolha } from '../../custoDaFolha/mesesSemFolha'
import { useDiariasEnviadas } from '../../custoDaFolha/useDiariasEnviadas'
import { useTemEquipe } from '../../custoDaFolha/useTemEquipe'
import { juntarTitulos } from '../../periodo/buscasDoPeriodo'
import { depreciacaoPorMes, despesasDaDepreciacao } from '../../projecao/depreciacao'
import { useBensQueDepreciam } from '../../projecao/useBensQueDepreciam'
import { useVeOGrupoInteiro } from '../../useVeOGrupoInteiro'
import type { CadastrosDosRelatorios } from '../useCadastrosDosRelatorios'
import { avisoSemFolha } from './avisoSemFolha'
import { type TitulosLidos, useTributosEstimados } from './useTributosEstimados'

/**
 * Caps the search for the earliest salaries. It is there to show that payroll was once recorded,
 * and from when, not to add salaries up.
 */
const PRIMEIROS_SALARIOS = 20

/** O que a DRE soma ao que está lançado. Os `titulos` têm de cobrir os meses; sem eles, nada se lê. */
export function useEstimativas(meses: Periodo | null, titulos: TitulosLidos, cadastros: CadastrosDosRelatorios) {
  // With no period both ends are undefined, which the check inside the memo turns into null
  // estimates.
  const { de, ate } = meses ?? {}
  const { despesas } = titulos
  const { empresaId, empresas, contratos, postos, listas } = cadastros
  // The invoices that come back from the tax estimate are used again below, in the check for
  // missing payroll.
  const { tributos, faturas, ...dosTributos } = useTributosEstimados(meses, titulos, {
    empresaId,
    empresas,
    contratos,
    postos,
    clientes: listas.cliente,
  })
  // Decides whose depreciation is counted: with the whole group in view, the company filter is
  // replaced by null further down.
  const grupoInteiro = useVeOGrupoInteiro()
  const { ativos, fechamentos, ...dosBens } = useBensQueDepreciam(!!meses)
  // Só falta folha a quem já lançou alguma, e a primeira pode ser de muito antes do período.
  const primeirasFolhas = useColecaoConferida(
    meses ? 'despesas' : semColecao,
    onde('categoriaId', '==', CATEGORIAS_DA_PONTE.salario),
    onde('origem', '!=', ORIGEM_DO_INSS_DAS_DIARIAS),
    ...(empresaId ? [onde('empresaId', '==', empresaId)] : []),
    ordenarPor('dataCompetencia'),
    limitar(PRIMEIROS_SALARIOS),
  )
  const { temEquipe, ...daEquipe } = useTemEquipe(!!meses)
  // Takes the expenses of the period as well, so its answer changes along with the titles passed
  // in.
  const { diarias, ...dasDiarias } = useDiariasEnviadas(despesas, meses)
  // The tax reading, the assets, the first salaries, the team and the day rates all have to arrive
  // before anything is calculated.
  const leitura = estadoDasLeituras(dosTributos, dosBens, primeirasFolhas, daEquipe, dasDiarias)
  const pronto = !leitura.carregando && !leitura.erro

  const estimativas = useMemo(() => {
    // Callers get null while loading, after an error or without a period, and must not read that
    // as estimates of zero.
    if (!pronto || !tributos || !de || !ate) return null
    const pedido = { despesas, empresaId, meses: mesesEntre(de, ate) }
    // The empresaId written after the spread replaces the one in pedido; placed before it, the
    // group view would be lost.
    const depreciacao = depreciacaoPorMes({
      ...pedido,
      ativos,
      fechamentos,
      empresaId: grupoInteiro ? null : empresaId,
    })
    // Here the expenses are widened with the earliest salaries, which may predate the period, so
    // that a company whose first payroll is older is not taken for one that never had any.
    // Depreciation keeps using the period's expenses alone.
    const daFolha = {
      ...pedido,
      empresas,
      despesas: juntarTitulos([despesas, primeirasFolhas.data]),
      diarias,
      hoje: hoje(),
    }
    // Invoices enter the payroll check only when temEquipe is true; otherwise an empty list goes
    // in. Depreciation leaves as expense titles, ready to be joined to the recorded ones, while
    // its notices are added to those of the taxes.
    return {
      tributos,
      depreciacao: despesasDaDepreciacao(depreciacao),
      avisos: [...tributos.avisos, ...depreciacao.avisos],
      semFolha: avisoSemFolha(
        mesesSemFolha({
          ...daFolha,
          faturas: temEquipe ? recortarPorEmpresa({ empresaId, faturas, despesas: [], contratos }).faturas : [],
        }),
        daFolha.hoje,
        empresasSemFolha(daFolha),
      ),
    }
  }, [
    pronto,
    tributos,
    de,
    ate,
    despesas,
    empresaId,
    grupoInteiro,
    empresas,
    contratos,
    faturas,
    ativos,
    fechamentos,
    primeirasFolhas.data,
    temEquipe,
    diarias,
  ])

  return { estimativas, ...leitura }
}
