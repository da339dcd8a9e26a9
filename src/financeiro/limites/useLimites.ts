/*
 * Loads the spending limits and gathers, for one period, what evaluating them needs: titles, chart
 * of accounts, contracts, purchases and lookup tables of names. The warnings hook chains the
 * reads: limits first, then the stretch of time the given expenses call for, then the data of that
 * stretch, which becomes warnings per limit. Each stage starts empty and reruns as the one before
 * it arrives, so callers should look at `carregando` before trusting an absence of warnings.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import type { Despesa } from '@/data/lancamentos/despesa'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { Contrato } from '@/faturamento/tipos'
import type { Compra } from '../comprar/tipos'
import type { PostoDaMargem } from '../margens/movimentoDoPeriodo'
import { useTitulosDoPeriodo } from '../periodo/useTitulosDoPeriodo'
import { usePlanoDeContas } from '../plano/usePlanoDeContas'
import { nomesPorId } from './alvos'
import { avisosDePagamentoPorLimite, oQueLerParaOsAvisos } from './avisosDePagamentoPorLimite'
import { COMPRAS_QUE_COMPROMETEM } from './consumo'
import { type DadosDosLimites, type DocumentoDosLimites, type LimiteDeGasto, pedeAprovacao } from './tipos'

type ComNome = { id: string; nome?: string }

/**
 * One shared array, so `limites` keeps the same reference between renders while the document has
 * no list; a fresh `[]` each time would rerun every memo that depends on it.
 */
const NENHUM: LimiteDeGasto[] = []

export const gravarLimite = noServidor<typeof import('./servidor/gravarLimite.funcao')>('gravarLimite')

export function useLimites() {
  const { data, carregando: lendo, erro } = useDoc<DocumentoDosLimites>('financeiro_config', 'limites')
  return { limites: data?.limites ?? NENHUM, carregando: lendo, erro }
}

/** Tudo de que a avaliação precisa, com os títulos destes meses; sem período, não lê nada. */
export function useDadosDosLimites(limites: readonly LimiteDeGasto[], periodo: Periodo | null) {
  // Hooks must run in the same order on every render, so the condition goes into the collection
  // passed to them and not around the calls.
  const se = (colecao: string) => (periodo ? colecao : semColecao)
  const titulos = useTitulosDoPeriodo(periodo)
  const plano = usePlanoDeContas()
  const postos = useCollection<PostoDaMargem>(se('postos'))
  const clientes = useCollection<ComNome>(se('clientes'))
  const centros = useCollection<ComNome>(se('centros_custo'))
  const contratos = useCollection<Contrato>(se('contratos'))
  const compras = useCollection<Compra>(se('compras'), onde('estado', 'in', COMPRAS_QUE_COMPROMETEM))
  // Taken out of their wrappers so that the memo depends on the lists themselves, not on the
  // objects that carry them.
  const { faturas, despesas } = titulos
  const { categorias } = plano
  const hoje = diaDeHoje()
  const dados = useMemo(
    () =>
      ({
        limites,
        hoje,
        faturas,
        despesas,
        categorias,
        postos: postos.data,
        contratos: contratos.data,
        compras: compras.data,
        nomeDoPosto: nomesPorId(postos.data),
        nomeDoCliente: nomesPorId(clientes.data),
        nomeDoSetor: nomesPorId(centros.data),
      }) satisfies DadosDosLimites,
    [
      limites,
      hoje,
      faturas,
      despesas,
      categorias,
      postos.data,
      clientes.data,
      centros.data,
      contratos.data,
      compras.data,
    ],
  )
  return { dados, ...estadoDasLeituras(titulos, plano, postos, clientes, centros, contratos, compras) }
}

/** Só para mostrar: ao pagar e ao aprovar, o servidor refaz a conta com o grupo inteiro. */
export function useAvisosDosLimites(despesas: readonly Despesa[]) {
  const { limites, carregando: lendoLimites } = useLimites()
  const { categorias } = usePlanoDeContas()
  // `some` is false on an empty list, so postos are not asked for while the limits load, nor when
  // no limit calls for approval.
  const { data: postos, carregando: lendo } = useCollection<PostoDaMargem>(
    limites.some(pedeAprovacao) ? 'postos' : semColecao,
  )
  const aLer = useMemo(
    () => oQueLerParaOsAvisos({ limites, despesas, postos, categorias }),
    [limites, despesas, postos, categorias],
  )
  // A null `aLer` passes straight through as "no period", which turns the conditional reads off.
  const { dados, carregando } = useDadosDosLimites(limites, aLer)
  const porLimite = useMemo(() => avisosDePagamentoPorLimite(dados), [dados])
  return { porLimite, carregando: lendoLimites || lendo || carregando }
}
