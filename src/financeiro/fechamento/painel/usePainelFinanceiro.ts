import { useMemo } from 'react'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { type ControleDoFaturamento, lerFechamentoDoFaturamento } from '@/faturamento/fechamento/controle'
import { useParametrosDP } from '@/folha/parametros'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { useContas } from '../../contas/useContas'
import { useTemEquipe } from '../../custoDaFolha/useTemEquipe'
import { useOrcamentos } from '../../orcamento/useOrcamentos'
import { useTitulosDoPeriodo } from '../../periodo/useTitulosDoPeriodo'
import { useCentrosDeCusto } from '../../plano/useCentrosDeCusto'
import { usePlanoDeContas } from '../../plano/usePlanoDeContas'
import { useVeOGrupoInteiro } from '../../useVeOGrupoInteiro'
import type { PedidoDoPacote } from '../pacote/pacoteDoContador'
import { MESES_DO_PAINEL, numerosDoPainel } from './numerosDoPainel'

function useCadastros() {
  const plano = usePlanoDeContas()
  const centros = useCentrosDeCusto()
  const contas = useContas()
  const postos = useColecaoConferida('postos')
  const clientes = useColecaoConferida('clientes')
  const contratos = useColecaoConferida('contratos')
  const cadastros = useMemo(
    () => ({
      categorias: plano.categorias,
      centrosCusto: centros.centros,
      contas: contas.contas,
      postos: postos.data,
      clientes: clientes.data,
      contratos: contratos.data,
    }),
    [plano, centros, contas, postos.data, clientes.data, contratos.data],
  )
  return { cadastros, ...estadoDasLeituras(plano, centros, contas, postos, clientes, contratos) }
}

export function usePainelFinanceiro(mes: Mes) {
  const geradoPor = useAuth().ator?.nome
  const { empresaSelecionada: empresaId, empresasVisiveis } = useEmpresa()
  const { fechadoAte } = useParametrosDP().config
  const { cadastros, ...dosCadastros } = useCadastros()
  const titulos = useTitulosDoPeriodo({
    de: mesAnterior(mes, MESES_DO_PAINEL - 1),
    ate: mes,
    caixa: true,
    abertos: true,
  })
  const faturamento = useDoc<ControleDoFaturamento & { id: string }>('config', 'faturamento')
  const ativos = useColecaoConferida(useVeOGrupoInteiro() ? 'ativos' : semColecao)
  const orcamentos = useOrcamentos()
  const { temEquipe, ...daEquipe } = useTemEquipe()

  const hoje = diaDeHoje()
  const faturamentoFechadoAte = lerFechamentoDoFaturamento(faturamento.data).fechadoAte
  const pedido = useMemo(
    (): PedidoDoPacote => ({
      ...cadastros,
      faturas: titulos.faturas,
      despesas: titulos.despesas,
      competencia: mes,
      hoje,
      geradoPor,
      fechadoAte,
      faturamentoFechadoAte,
      empresaId,
      empresaNome: empresasVisiveis.find(({ id }) => id === empresaId)?.nome,
      empresasAtivas: empresasVisiveis.filter(({ ativo }) => ativo !== false).length,
    }),
    [cadastros, titulos, mes, hoje, geradoPor, fechadoAte, faturamentoFechadoAte, empresaId, empresasVisiveis],
  )
  return {
    pedido,
    numeros: useMemo(
      () => numerosDoPainel(pedido, ativos.data, orcamentos.data, temEquipe),
      [pedido, ativos.data, orcamentos.data, temEquipe],
    ),
    leitura: estadoDasLeituras(titulos, dosCadastros, faturamento, ativos, orcamentos, daEquipe),
  }
}
