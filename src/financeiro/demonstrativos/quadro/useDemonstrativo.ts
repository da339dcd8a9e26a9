/*
 * Gathers everything a statement needs and builds it once all the readings are complete. The
 * filters are first reduced to the part that affects the figures; that part decides which periods
 * to read, then which months to estimate, and the results meet in `montarDemonstrativo`. Hooks run
 * on every render, so a reading that does not apply receives null instead of being skipped. Until
 * everything is loaded without error, the statement is null.
 */
import { useMemo } from 'react'
import { mesAnterior, somarDias } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { contadosDuasVezes } from '@/eventos/livros/contadosDuasVezes'
import { useTitulosDosEventos } from '@/eventos/livros/useTitulosDosEventos'
import { useOrcamentos } from '../../orcamento/useOrcamentos'
import { juntarTitulos } from '../../periodo/buscasDoPeriodo'
import { useTitulosDoPeriodo } from '../../periodo/useTitulosDoPeriodo'
import { MESES_DE_ATRASOS } from '../../projecao/buscasDaProjecao'
import { atrasoTipicoPorCliente } from '../../projecao/movimentos'
import { useEstimativas } from '../dre/useEstimativas'
import { contasDoSaldo } from '../motor/linhasDeSaldo'
import { montarDemonstrativo } from '../motor/montarDemonstrativo'
import { alcanceDoDemonstrativo, colunaDeComparacao } from '../motor/periodos'
import type { FiltrosDoDemonstrativo, RecorteDoDemonstrativo, TipoDeDemonstrativo } from '../motor/tipos'
import { inicioDosMovimentos } from '../saldos/saldosDasContas'
import { usePontosDeSaldo, useTransferenciasDesde } from '../saldos/usePontosDeSaldo'
import type { CadastrosDosRelatorios } from '../useCadastrosDosRelatorios'
import { mesesDosFiltros } from './filtros'

/** O mesmo objeto enquanto só muda o que se mostra: análises e níveis não refazem conta nenhuma. */
function useRecorte({ av, ah, orcado, nivel, zeros, ...recorte }: FiltrosDoDemonstrativo, empresaId: string) {
  // The JSON text serves as the memo key: filters rebuilt with equal values give the same text,
  // hence the same object, and the memos that depend on it hold. A new filter that only affects
  // display must be taken out in the parameter list above, or it will force a recalculation.
  const chave = JSON.stringify({ ...recorte, empresaId })
  return useMemo<RecorteDoDemonstrativo & { empresaId: string }>(() => JSON.parse(chave), [chave])
}

function useRegistros(tipo: TipoDeDemonstrativo, recorte: ReturnType<typeof useRecorte>) {
  const saldos = usePontosDeSaldo(tipo === 'dfc')
  const { contas, pontos } = saldos
  const peloCaixa = recorte.regime === 'caixa'
  const { de, ate } = alcanceDoDemonstrativo(recorte)
  // The DFC shows balances, so its movements may have to start before the period: the start is
  // worked out from the accounts, their balance points and the day before `de`.
  const desde = tipo === 'dfc' ? inicioDosMovimentos(contasDoSaldo(contas, recorte), pontos, somarDias(de, -1)) : de
  // Only accrual reads the comparison as a separate period; under cash this is null and the two
  // older readings below receive null.
  const comparacao = peloCaixa ? null : colunaDeComparacao(recorte)
  // Waits for the balances because `desde` is computed from them; reading earlier would fetch a
  // range based on incomplete accounts. Open titles are requested only when the mode goes beyond
  // what was realised.
  const doCaixa = saldos.carregando ? null : { de: desde, ate, caixa: true, abertos: recorte.modo !== 'realizado' }
  const doPeriodo = peloCaixa ? doCaixa : { de: recorte.de, ate }
  const daComparacao = comparacao && { de: comparacao.deDia, ate: comparacao.ateDia }
  const atuais = useTitulosDoPeriodo(doPeriodo)
  const antigos = useTitulosDoPeriodo(daComparacao)
  // Event titles for the period are requested by cash even under accrual, since the spread puts
  // `caixa: true` last.
  const dosEventos = useTitulosDosEventos(doPeriodo && { ...doPeriodo, caixa: true })
  const dosEventosAntigos = useTitulosDosEventos(daComparacao)
  const transferencias = useTransferenciasDesde(tipo === 'dfc' && doCaixa ? desde : null)
  // The same title can arrive through more than one of the four readings, so the lists are joined
  // by `juntarTitulos` rather than simply concatenated.
  const registros = useMemo(
    () => ({
      contas,
      pontos,
      transferencias: transferencias.data,
      faturas: juntarTitulos([atuais, antigos, dosEventos, dosEventosAntigos].map(({ faturas }) => faturas)),
      despesas: juntarTitulos([atuais, antigos, dosEventos, dosEventosAntigos].map(({ despesas }) => despesas)),
    }),
    [contas, pontos, transferencias.data, atuais, antigos, dosEventos, dosEventosAntigos],
  )
  const { empresaId } = recorte
  const avisosDosEventos = useMemo(
    () => [dosEventos.aviso ?? [], contadosDuasVezes(registros, empresaId)].flat(),
    [dosEventos.aviso, registros, empresaId],
  )
  return {
    registros,
    avisosDosEventos,
    ...estadoDasLeituras(saldos, atuais, antigos, transferencias, dosEventos, dosEventosAntigos),
  }
}

function useAtrasosTipicos({ regime, modo, atraso }: RecorteDoDemonstrativo, hoje: string) {
  const mes = hoje.slice(0, 7)
  // Typical delays matter only to a cash forecast with the delay option on; otherwise null is
  // passed and no history is requested.
  const usa = regime === 'caixa' && modo !== 'realizado' && atraso
  const lidas = useTitulosDoPeriodo(usa ? { de: mesAnterior(mes, MESES_DE_ATRASOS), ate: mes, soFaturas: true } : null)
  return { ...lidas, atrasos: useMemo(() => atrasoTipicoPorCliente(lidas.faturas), [lidas.faturas]) }
}

export function useDemonstrativo(
  tipo: TipoDeDemonstrativo,
  filtros: FiltrosDoDemonstrativo,
  cadastros: CadastrosDosRelatorios,
) {
  const { empresaId, contratos, postos, categorias, nomeDe } = cadastros
  const hoje = diaDeHoje()
  const recorte = useRecorte(filtros, empresaId)
  const { registros, avisosDosEventos, ...leitura } = useRegistros(tipo, recorte)
  const orcamentos = useOrcamentos()
  const tipicos = useAtrasosTipicos(recorte, hoje)
  const estima = recorte.regime === 'competencia'
  // Estimates exist only under accrual; under cash the months and the comparison are both null.
  const comparacao = estima ? colunaDeComparacao(recorte) : null
  const meses = mesesDosFiltros(recorte)
  const doPeriodo = useEstimativas(estima ? meses : null, registros, cadastros)
  // Os meses que a comparação divide com o período já foram estimados nele.
  const soDaComparacao =
    comparacao && mesesDosFiltros({ de: comparacao.deDia, ate: [comparacao.ateDia, mesAnterior(meses.de)].sort()[0]! })
  // Example: the period starts in 2025-04 and the comparison runs from 2025-02-01 to 2025-04-30.
  // The earlier of '2025-04-30' and '2025-03' is '2025-03', so only 2025-02 and 2025-03 are
  // estimated here and April's taxes and depreciation are not added twice.
  const deAntes = useEstimativas(soDaComparacao, registros, cadastros)
  const { carregando, erro } = estadoDasLeituras(cadastros, leitura, orcamentos, tipicos, doPeriodo, deAntes)

  const pronto = !carregando && !erro
  // `hoje` is text and compares by value, so it does not break the memo until the day turns. Every
  // input used inside has to appear in the dependency list, or the statement would keep old
  // figures.
  const demonstrativo = useMemo(() => {
    if (!pronto) return null
    const atuais = doPeriodo.estimativas
    const antigas = deAntes.estimativas
    const montado = montarDemonstrativo(tipo, recorte, orcamentos.data, hoje, {
      ...registros,
      contratos,
      postos,
      categorias,
      nomeDe,
      atrasos: tipicos.atrasos,
      tributos: [atuais, antigas].flatMap(uma => uma?.tributos.itens ?? []),
      depreciacao: [atuais, antigas].flatMap(uma => uma?.depreciacao ?? []),
    })
    return {
      ...montado,
      avisos: [atuais?.semFolha || [], avisosDosEventos, montado.avisos, atuais?.avisos ?? []].flat(),
    }
  }, [
    pronto,
    tipo,
    recorte,
    orcamentos.data,
    hoje,
    registros,
    avisosDosEventos,
    contratos,
    postos,
    categorias,
    nomeDe,
    tipicos.atrasos,
    doPeriodo.estimativas,
    deAntes.estimativas,
  ])

  return { demonstrativo, registros, carregando, erro, semFolha: doPeriodo.estimativas?.semFolha }
}
