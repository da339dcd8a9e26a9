/*
 * Shows the people of the month with search, filters and totals, as a table or in groups. The
 * controls read `recorte` and send changes through `recortar`, while filtering, grouping and
 * totals work on a deferred copy, so typing does not wait for them. While `somando` is true,
 * counts, totals and groups are held back, and the table shows whoever has already arrived.
 */
import { useDeferredValue, useMemo } from 'react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { colunasDaPrevia } from './colunas'
import { ListaAgrupada } from './ListaAgrupada'
import type { LinhaDaPrevia } from './linhasDaPrevia'
import {
  AGRUPAMENTOS,
  agruparPessoas,
  type FiltrosDaPrevia,
  filtrarLinhas,
  type NomesDaPrevia,
  opcoesDosFiltros,
  resumoDosFiltros,
  SEM_FILTROS,
  totaisDe,
} from './recorte'

export const ID_DA_LISTA = 'lista-da-previa'

export interface Recorte extends FiltrosDaPrevia {
  /**
   * Either the plain list or a key of `AGRUPAMENTOS`; a new grouping there also demands a label in
   * `VISOES`, or the types do not pass.
   */
  visao: 'lista' | keyof typeof AGRUPAMENTOS
}

export const VISOES: Readonly<Record<Recorte['visao'], string>> = {
  lista: 'Lista',
  posto: 'Por posto',
  cliente: 'Por cliente',
  cargo: 'Por cargo',
}

interface Props {
  linhas: readonly LinhaDaPrevia[]
  /** Ainda chegam pessoas: nada do que se conta ou soma vale para todas. */
  somando: boolean
  nomes: NomesDaPrevia
  recorte: Recorte
  /**
   * Receives only the fields that change, so whoever supplies it has to merge them into the
   * current `recorte`.
   */
  recortar: (mudanca: Partial<Recorte>) => void
  aoAbrir: (linha: LinhaDaPrevia) => void
  /** Quantas são de cada empresa, se há mais de uma. */
  porEmpresa: string | null
}

export function ListaDaPrevia({ linhas, somando, nomes, recorte, recortar, aoAbrir, porEmpresa }: Props) {
  // The options come from all the rows, not from the filtered ones, so choosing one post does not
  // remove the others from the filter.
  const opcoes = useMemo(() => opcoesDosFiltros(linhas, nomes), [linhas, nomes])
  const colunas = useMemo(() => colunasDaPrevia(nomes), [nomes])
  const aplicado = useDeferredValue(recorte)
  const visiveis = useMemo(() => filtrarLinhas(linhas, aplicado), [linhas, aplicado])
  // The view also comes from the deferred copy, so it changes together with the rows. It is the
  // `key` of the grouped list as well: passing from posts to clients remounts it and forgets which
  // groups were open.
  const { visao } = aplicado
  // The list view skips the grouping. In the others the groups are made from the filtered rows, so
  // their subtotals cover only the people in view.
  const grupos = useMemo(
    () => (visao === 'lista' ? [] : agruparPessoas(visiveis, AGRUPAMENTOS[visao], nomes)),
    [visiveis, visao, nomes],
  )
  const totais = useMemo(() => totaisDe(visiveis), [visiveis])
  // Uses the deferred filters, as the totals do, so the sentence does not name a new filter beside
  // the sums of the previous one.
  const resumo = resumoDosFiltros(aplicado, opcoes)
  // The value shown is that of `recorte`, not of the deferred copy, so the control reflects the
  // choice at once even if the rows take longer.
  const filtro = (rotulo: string, campo: keyof FiltrosDaPrevia, lista: readonly OpcaoDeFiltro[], todos = 'Todos') => ({
    rotulo,
    todos,
    opcoes: lista,
    ordenar: false,
    valor: recorte[campo],
    aoMudar: (valor: string) => recortar({ [campo]: valor }),
  })
  return (
    <section id={ID_DA_LISTA} aria-label="Pessoas do mês" className="min-w-0 scroll-mt-4 space-y-3">
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={recorte.busca}
            aoMudar={busca => recortar({ busca })}
            placeholder="Nome, matrícula, cargo ou posto"
          />
        }
        filtros={[
          filtro('Posto', 'postoId', opcoes.postos),
          filtro('Cliente', 'clienteId', opcoes.clientes),
          filtro('Empresa', 'empresaId', opcoes.empresas, 'Todas'),
          filtro('Função', 'funcao', opcoes.funcoes, 'Todas'),
          filtro('Situação', 'situacao', opcoes.situacoes, 'Todas'),
        ]}
        {...(!somando && { mostrando: visiveis.length, total: linhas.length })}
        nomeDoItem={['pessoa', 'pessoas']}
        aoLimpar={() => recortar(SEM_FILTROS)}
      />
      {resumo && somando && <p className="text-sm text-slate-600">{resumo}: somando…</p>}
      {resumo && !somando && (
        <p className="text-sm text-slate-600 tabular-nums">
          {resumo}: líquido de <b>{formatarCentavos(totais.liquido)}</b>, custo de{' '}
          <b>{formatarCentavos(totais.custo)}</b>
        </p>
      )}
      {visao === 'lista' ? (
        <DataTable
          noEndereco
          columns={colunas}
          data={visiveis}
          getRowId={({ func }) => func.id}
          aoAbrir={aoAbrir}
          emptyMessage={
            somando
              ? 'Ninguém até aqui: a conta de todos ainda não acabou.'
              : linhas.length
                ? 'Ninguém neste recorte.'
                : 'Ninguém na folha deste mês.'
          }
        />
      ) : somando ? (
        <Esqueleto linhas={8} altura="h-14" />
      ) : (
        <ListaAgrupada key={visao} grupos={grupos} rotulo={AGRUPAMENTOS[visao].rotulo} aoAbrir={aoAbrir} />
      )}
      {porEmpresa && <p className="text-xs text-slate-600">{porEmpresa}</p>}
    </section>
  )
}
