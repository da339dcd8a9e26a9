/*
 * Gathers the open invoices and expenses from the regular books and from events, keeps those of
 * the panel's company, and splits them by due date. The result has one side to pay and one to
 * receive, with a single loading and error state for all the reads behind them.
 */
import { useMemo } from 'react'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { empresaDaFatura } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useTitulosDosEventos } from '@/eventos/livros/useTitulosDosEventos'
import { useTitulosDoPeriodo } from '@/financeiro/periodo/useTitulosDoPeriodo'
import { fluxoDasContasAPagar, fluxoDasFaturas } from '@/financeiro/projecao/movimentos'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { semAsPrevistasAtrasadas, separarPorVencimento } from './lancamentos'

/** Que títulos estes cartões contam, para o rodapé. */
export const TODOS_OS_ABERTOS = 'tudo o que está em aberto, de qualquer época'

/** O que está em aberto a pagar e a receber, da empresa do painel, separado pelo vencimento. */
export function useLancamentosDoCaixa() {
  const painel = usePainel()
  const { hoje, empresaDoRecorte, contratos } = painel
  // The year and month of the ISO day: 2026-03-10 gives 2026-03.
  const mes = hoje.slice(0, 7)
  const titulos = useTitulosDoPeriodo({ de: mes, ate: mes, abertos: true })
  const dosEventos = useTitulosDosEventos({ de: mes, ate: mes, abertos: true })
  const { carregando, erro } = estadoDasLeituras(titulos, dosEventos, leituraDosCadastros(painel))
  const { faturas, despesas } = useMemo(() => {
    // An invoice's company is resolved with the help of its contract, hence the map; while
    // contracts are null it is empty.
    const contratosPorId = mapaPorId(contratos ?? [])
    return {
      faturas: titulos.faturas
        .concat(dosEventos.faturas)
        .filter(f => passaNaEmpresa(empresaDaFatura(f, contratosPorId), empresaDoRecorte)),
      despesas: titulos.despesas
        .concat(dosEventos.despesas)
        .filter(({ empresaId }) => passaNaEmpresa(empresaId, empresaDoRecorte)),
    }
  }, [titulos, dosEventos, contratos, empresaDoRecorte])
  // Forecast invoices past their day are removed before the split, or they would count as overdue.
  // The faturas returned alongside still include them.
  return useMemo(
    () => ({
      carregando,
      erro,
      faturas,
      pagar: separarPorVencimento(fluxoDasContasAPagar(despesas, hoje), hoje),
      receber: separarPorVencimento(fluxoDasFaturas(semAsPrevistasAtrasadas(faturas, hoje), hoje), hoje),
    }),
    [carregando, erro, faturas, despesas, hoje],
  )
}
