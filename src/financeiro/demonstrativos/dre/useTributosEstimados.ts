/*
 * Estimates the taxes owed on what was invoiced in a span of months. The caller brings the
 * invoices and expenses of the span; the hook itself reads the invoices around it that the tax
 * window also needs, plus the fiscal settings. Both invoice lists are merged first, and the
 * estimate runs only when no read is pending or failed. With `meses` null the two extra ranges are
 * null as well and `tributos` stays null.
 */
import { useMemo } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { type Mes, mesAnterior, type Periodo, proximaCompetencia } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useTitulosDosEventos } from '@/eventos/livros/useTitulosDosEventos'
import { useServicosFiscais } from '@/faturamento/fiscal/useServicosFiscais'
import type { Fatura } from '@/faturamento/tipos'
import { useAuth } from '@/sessao/contexto'
import { soVeParteDoGasto } from '../../limites/avisosDePagamentoPorLimite'
import { juntarTitulos } from '../../periodo/buscasDoPeriodo'
import { useTitulosDoPeriodo } from '../../periodo/useTitulosDoPeriodo'
import { janelaDosTributos, type RegistrosDosTributos } from '../../projecao/tributos/guiasDasEmpresas'
import { issPeloMunicipioDoPosto } from '../../projecao/tributos/guiasDoIss'
import { tributosEstimados } from '../../projecao/tributos/tributosEstimados'

export interface TitulosLidos {
  faturas: readonly Fatura[]
  despesas: readonly Despesa[]
}

type Cadastros = Pick<RegistrosDosTributos, 'empresaId' | 'empresas' | 'contratos'> &
  Pick<Parameters<typeof issPeloMunicipioDoPosto>[0], 'postos' | 'clientes'>

/** As faturas que os tributos destes meses pedem a mais: o começo do ano e o fim do trimestre. */
function useFaturasEmVolta(meses: Periodo | null) {
  const janela = meses && janelaDosTributos(meses.de, meses.ate)
  // A range that ends before it starts means there is nothing extra to read. If the window and the
  // span both start in 2024-01, the range before would go from 2024-01 to 2023-12, so it becomes
  // null.
  const ler = (de: Mes, ate: Mes) => (de <= ate ? { de, ate, soFaturas: true } : null)
  const [doComeco, doFim] = [
    janela && ler(janela.de, mesAnterior(meses.de)),
    janela && ler(proximaCompetencia(meses.ate), janela.ate),
  ]
  // The hooks run even for a null range, because React needs the same hooks in the same order on
  // each render.
  const antes = useTitulosDoPeriodo(doComeco)
  const depois = useTitulosDoPeriodo(doFim)
  const eventosAntes = useTitulosDosEventos(doComeco)
  const eventosDepois = useTitulosDosEventos(doFim)
  const faturas = useMemo(
    () => juntarTitulos([antes, depois, eventosAntes, eventosDepois].map(({ faturas }) => faturas)),
    [antes, depois, eventosAntes, eventosDepois],
  )
  return { faturas, ...estadoDasLeituras(antes, depois, eventosAntes, eventosDepois) }
}

/** Os que se devem pelo que se faturou nestes meses, que os `titulos` têm de cobrir; sem eles, nada se lê. */
export function useTributosEstimados(
  meses: Periodo | null,
  { faturas: doPeriodo, despesas }: TitulosLidos,
  { empresaId, empresas, contratos, postos, clientes }: Cadastros,
) {
  const { de, ate } = meses ?? {}
  const baseLegal = useFonteDaBase()
  const { config, carregando: lendoOIss, ilegivel } = useServicosFiscais()
  const { faturas: outras, ...emVolta } = useFaturasEmVolta(meses)
  const faturas = useMemo(() => juntarTitulos([doPeriodo, outras]), [doPeriodo, outras])
  const { ator } = useAuth()
  const soUmaParte = !!ator && soVeParteDoGasto(ator)
  const fiscal = { carregando: lendoOIss, erro: ilegivel ? 'A configuração fiscal não pôde ser lida.' : null }
  // The fiscal settings count only when there are months to estimate; without them, their loading
  // or failure would show up in a caller that asked for nothing.
  const leitura = estadoDasLeituras(emVolta, ...(meses ? [fiscal] : []))
  const pronto = !leitura.carregando && !leitura.erro
  const tributos = useMemo(() => {
    if (!pronto || !de || !ate) return null
    const issPorMunicipio = issPeloMunicipioDoPosto({ postos, contratos, clientes, config })
    return tributosEstimados(
      { faturas, despesas, empresas, contratos, de, ate, empresaId, soUmaParte, issPorMunicipio },
      baseLegal,
    )
  }, [
    pronto,
    de,
    ate,
    faturas,
    despesas,
    empresas,
    contratos,
    postos,
    clientes,
    config,
    empresaId,
    soUmaParte,
    baseLegal,
  ])
  // These are the merged invoices, which can reach outside `meses`; whoever sums them by month has
  // to filter first.
  return { tributos, faturas, ...leitura }
}
