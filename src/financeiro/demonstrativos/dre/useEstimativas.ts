import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { type Mes, mesAnterior, mesesEntre, type Periodo, proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { recortarPorEmpresa } from '@/data/empresa/escopo'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useServicosFiscais } from '@/faturamento/fiscal/useServicosFiscais'
import type { Fatura } from '@/faturamento/tipos'
import { useTitulosDosEventos } from '@/noites/livros/useTitulosDosEventos'
import { useAuth } from '@/sessao/contexto'
import { CATEGORIAS_DA_PONTE } from '../../custoDaFolha/categorias'
import { empresasSemFolha, mesesSemFolha } from '../../custoDaFolha/mesesSemFolha'
import { useDiariasEnviadas } from '../../custoDaFolha/useDiariasEnviadas'
import { useTemEquipe } from '../../custoDaFolha/useTemEquipe'
import { type Despesa, ORIGEM_DO_INSS_DAS_DIARIAS } from '../../despesa'
import { soVeParteDoGasto } from '../../limites/avisosDePagamentoPorLimite'
import { juntarTitulos } from '../../periodo/buscasDoPeriodo'
import { useTitulosDoPeriodo } from '../../periodo/useTitulosDoPeriodo'
import { depreciacaoPorMes, despesasDaDepreciacao } from '../../projecao/depreciacao'
import { janelaDosTributos } from '../../projecao/tributos/guiasDasEmpresas'
import { issPeloMunicipioDoPosto } from '../../projecao/tributos/guiasDoIss'
import { tributosEstimados } from '../../projecao/tributos/tributosEstimados'
import { useBensQueDepreciam } from '../../projecao/useBensQueDepreciam'
import { useVeOGrupoInteiro } from '../../useVeOGrupoInteiro'
import type { CadastrosDosRelatorios } from '../useCadastrosDosRelatorios'
import { avisoSemFolha } from './avisoSemFolha'

const PRIMEIROS_SALARIOS = 20

interface TitulosLidos {
  faturas: readonly Fatura[]
  despesas: readonly Despesa[]
}

/** As faturas que os tributos destes meses pedem a mais: o começo do ano e o fim do trimestre. */
function useFaturasEmVolta(meses: Periodo | null) {
  const janela = meses && janelaDosTributos(meses.de, meses.ate)
  const ler = (de: Mes, ate: Mes) => (de <= ate ? { de, ate, soFaturas: true } : null)
  const [doComeco, doFim] = [
    janela && ler(janela.de, mesAnterior(meses.de)),
    janela && ler(proximaCompetencia(meses.ate), janela.ate),
  ]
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

/** O que a DRE soma ao que está lançado. Os `titulos` têm de cobrir os meses; sem eles, nada se lê. */
export function useEstimativas(
  meses: Periodo | null,
  { faturas: doPeriodo, despesas }: TitulosLidos,
  cadastros: CadastrosDosRelatorios,
) {
  const { de, ate } = meses ?? {}
  const { empresaId, empresas, contratos, postos } = cadastros
  const clientes = cadastros.listas.cliente
  const baseLegal = useFonteDaBase()
  const { config, carregando: lendoOIss, ilegivel } = useServicosFiscais()
  const { faturas: outras, ...emVolta } = useFaturasEmVolta(meses)
  const faturas = useMemo(() => juntarTitulos([doPeriodo, outras]), [doPeriodo, outras])
  const { ator } = useAuth()
  const soUmaParte = !!ator && soVeParteDoGasto(ator)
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
  const { diarias, ...dasDiarias } = useDiariasEnviadas(despesas, meses)
  const fiscal = { carregando: lendoOIss, erro: ilegivel ? 'A configuração fiscal não pôde ser lida.' : null }
  const leitura = estadoDasLeituras(emVolta, dosBens, primeirasFolhas, daEquipe, dasDiarias, ...(meses ? [fiscal] : []))
  const pronto = !leitura.carregando && !leitura.erro

  const estimativas = useMemo(() => {
    if (!pronto || !de || !ate) return null
    const pedido = { despesas, empresaId, meses: mesesEntre(de, ate) }
    const depreciacao = depreciacaoPorMes({
      ...pedido,
      ativos,
      fechamentos,
      empresaId: grupoInteiro ? null : empresaId,
    })
    const issPorMunicipio = issPeloMunicipioDoPosto({ postos, contratos, clientes, config })
    const tributos = tributosEstimados(
      { faturas, despesas, empresas, contratos, de, ate, empresaId, soUmaParte, issPorMunicipio },
      baseLegal,
    )
    const daFolha = {
      ...pedido,
      empresas,
      despesas: juntarTitulos([despesas, primeirasFolhas.data]),
      diarias,
      hoje: hoje(),
    }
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
    de,
    ate,
    despesas,
    empresaId,
    grupoInteiro,
    soUmaParte,
    empresas,
    contratos,
    postos,
    clientes,
    config,
    baseLegal,
    faturas,
    ativos,
    fechamentos,
    primeirasFolhas.data,
    temEquipe,
    diarias,
  ])

  return { estimativas, ...leitura }
}
