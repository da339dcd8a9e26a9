import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Funcionario } from '@/cadastro/tipos'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { juntarLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type BaseDoPedido, buscasDoPedido, montarBaseDoPedido, type RegistrosDoPedido } from '../pedidos/baseDoPedido'

/** Nula até chegar tudo: com meia leitura, a tela mostraria um valor que o pedido não vai comprar. */
export function useBaseDoPedido(competencia: Mes): { base: BaseDoPedido | null; erro: string | null } {
  const baseLegal = useFonteDaBase()
  const dia = hoje()
  const { funcionarios: dasFichas, ...buscas } = buscasDoPedido(competencia)
  const fichas = useColecaoConferida<Funcionario>(dasFichas.colecao)
  const leituras = Object.entries(buscas).map(([nome, { colecao, filtros }]) => ({
    nome,
    // biome-ignore lint/correctness/useHookAtTopLevel: as buscas são sempre as mesmas, na mesma ordem
    ...useColecaoConferida(colecao, ...filtros.map(filtro => onde(...filtro))),
  }))
  const todas = [fichas, ...leituras]
  const { carregando, erro: falha } = juntarLeituras(...todas)
  const erro = falha ? mensagemDeErro(falha, 'ler os dados do mês') : (todas.find(l => l.semAcesso)?.semAcesso ?? null)
  const pronto = !erro && !carregando
  // À parte das fichas: gravar uma delas não obriga a refazer a conta de todas.
  // biome-ignore lint/correctness/useExhaustiveDependencies: uma dependência por busca
  const semFichas = useMemo(() => {
    const registros = { ...Object.fromEntries(leituras.map(({ nome, data }) => [nome, data])), funcionarios: [] }
    return pronto ? montarBaseDoPedido(registros as unknown as RegistrosDoPedido, dia, baseLegal) : null
  }, [pronto, dia, baseLegal, ...leituras.map(({ data }) => data)])
  const base = useMemo(() => semFichas && { ...semFichas, funcionarios: fichas.data }, [semFichas, fichas.data])
  return { base, erro }
}
