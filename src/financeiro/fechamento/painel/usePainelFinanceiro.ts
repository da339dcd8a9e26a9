/*
 * Collects everything the financial panel needs and returns the request, the computed numbers and
 * the combined reading state. Registers, titles, events, nights, assets, budgets and daily rates
 * are read by separate hooks and merged into one memoized request. That request feeds the tax
 * estimate, and both then feed numerosDoPainel. The memos matter because the numbers are
 * recomputed whenever the identity of one of their inputs changes.
 */
import { useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { useNoitesPorAcertar } from '@/eventos/livros/useNoitesPorAcertar'
import { useTitulosDosEventos } from '@/eventos/livros/useTitulosDosEventos'
import { type ControleDoFaturamento, lerFechamentoDoFaturamento } from '@/faturamento/fechamento/controle'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { limitesDe, veTodosOsLocais } from '@/sessao/permissoes/limites'
import { useContas } from '../../contas/useContas'
import { useDiariasEnviadas } from '../../custoDaFolha/useDiariasEnviadas'
import { useTemEquipe } from '../../custoDaFolha/useTemEquipe'
import { useTributosEstimados } from '../../demonstrativos/dre/useTributosEstimados'
import { useOrcamentos } from '../../orcamento/useOrcamentos'
import { recorteDaEmpresa } from '../../papeis/recorteDaEmpresa'
import { useTitulosDoPeriodo } from '../../periodo/useTitulosDoPeriodo'
import { useCentrosDeCusto } from '../../plano/useCentrosDeCusto'
import { usePlanoDeContas } from '../../plano/usePlanoDeContas'
import { useBensQueDepreciam } from '../../projecao/useBensQueDepreciam'
import type { PedidoDoPacote } from '../pacote/pacoteDoContador'
import { MESES_DO_PAINEL, numerosDoPainel } from './numerosDoPainel'

/**
 * Joins eight register readings into one object plus one state. The object is memoized because it
 * is a dependency of the request: a new one on each render would rebuild the request and all the
 * numbers.
 */
function useCadastros() {
  const plano = usePlanoDeContas()
  const centros = useCentrosDeCusto()
  const contas = useContas()
  const postos = useColecaoConferida('postos')
  const clientes = useColecaoConferida('clientes')
  const contratantes = useColecaoConferida('eventos_clientes')
  const contratos = useColecaoConferida('contratos')
  const empresas = useColecaoConferida('empresas')
  const cadastros = useMemo(
    () => ({
      categorias: plano.categorias,
      centrosCusto: centros.centros,
      contas: contas.contas,
      postos: postos.data,
      // Quem contrata noites de evento tem um cadastro só dele.
      clientes: [...contratantes.data, ...clientes.data],
      contratos: contratos.data,
      empresas: empresas.data,
    }),
    [plano, centros, contas, postos.data, contratantes.data, clientes.data, contratos.data, empresas.data],
  )
  return {
    cadastros,
    ...estadoDasLeituras(plano, centros, contas, postos, contratantes, clientes, contratos, empresas),
  }
}

export function usePainelFinanceiro(mes: Mes) {
  const { ator } = useAuth()
  const geradoPor = ator?.nome
  const { empresaSelecionada: empresaId, empresasVisiveis } = useEmpresa()
  const { fechadoAte } = useParametrosDP().config
  const { cadastros, ...dosCadastros } = useCadastros()
  // The selected month is itself one of the six, hence the minus one: for 2025-06 the period
  // starts in 2025-01. It has to cover the same months that numerosDoPainel goes through.
  const periodo = { de: mesAnterior(mes, MESES_DO_PAINEL - 1), ate: mes, caixa: true, abertos: true }
  const titulos = useTitulosDoPeriodo(periodo)
  const dosEventos = useTitulosDosEventos(periodo)
  const faturamento = useDoc<ControleDoFaturamento & { id: string }>('config', 'faturamento')
  const { ativos, fechamentos, ...dosBens } = useBensQueDepreciam()
  // Asked for the selected month alone, unlike the titles, which span the whole period.
  const dasNoites = useNoitesPorAcertar(mes, mes)
  // Sem elas, o painel vale na mesma, e o fechamento diz que não as conferiu.
  const noites = dasNoites.erro ? null : dasNoites.noites
  const orcamentos = useOrcamentos()
  const { temEquipe, ...daEquipe } = useTemEquipe()
  // Depends on the expenses already loaded, so it has to come after the titles.
  const { diarias, ...dasDiarias } = useDiariasEnviadas(titulos.despesas, periodo)

  // Full view needs access to all locations and, besides that, either a chosen company or no
  // company limit. Someone limited to e1 with no company chosen therefore gets a recorte; after
  // choosing one, the company filter already does the narrowing. While there is no ator yet, no
  // recorte is built.
  const veTudo = !ator || (veTodosOsLocais(ator) && (!!empresaId || !limitesDe(ator).empresas.length))
  const recorte = veTudo ? undefined : recorteDaEmpresa(ator, empresaId, empresasVisiveis)
  // Read again on each render, but it is a string, so the memo below is rebuilt when the day
  // changes and not on every render.
  const hoje = diaDeHoje()
  const faturamentoFechadoAte = lerFechamentoDoFaturamento(faturamento.data).fechadoAte
  // Titles from events are appended to the ordinary ones, so everything downstream sees a single
  // list of each kind. Every value used inside must also be in the dependency list, or the numbers
  // would go on showing an earlier month or company.
  const pedido = useMemo(
    (): PedidoDoPacote => ({
      ...cadastros,
      faturas: titulos.faturas.concat(dosEventos.faturas),
      despesas: titulos.despesas.concat(dosEventos.despesas),
      competencia: mes,
      hoje,
      diarias,
      geradoPor,
      fechadoAte,
      faturamentoFechadoAte,
      noites,
      empresaId,
      empresaNome: empresasVisiveis.find(({ id }) => id === empresaId)?.nome,
      recorte,
    }),
    [
      cadastros,
      titulos,
      dosEventos,
      mes,
      hoje,
      diarias,
      geradoPor,
      fechadoAte,
      faturamentoFechadoAte,
      noites,
      empresaId,
      recorte,
      empresasVisiveis,
    ],
  )
  // The estimate covers the selected month and not the six, matching the single result it is
  // subtracted from.
  const { tributos, ...dosTributos } = useTributosEstimados({ de: mes, ate: mes }, pedido, { ...cadastros, empresaId })
  // Nights and taxes pass on their loading but have their error set to null: the panel waits for
  // them, yet a failure there does not bring down the other cards. The events' notice goes out
  // separately, as semOsEventos.
  return {
    pedido,
    semOsEventos: dosEventos.aviso,
    numeros: useMemo(
      () => numerosDoPainel(pedido, { ativos, fechamentos, orcamentos: orcamentos.data, temEquipe, tributos }),
      [pedido, ativos, fechamentos, orcamentos.data, temEquipe, tributos],
    ),
    leitura: estadoDasLeituras(
      titulos,
      dosEventos,
      { carregando: dasNoites.carregando, erro: null },
      { carregando: dosTributos.carregando, erro: null },
      dosCadastros,
      faturamento,
      dosBens,
      orcamentos,
      daEquipe,
      dasDiarias,
    ),
  }
}
