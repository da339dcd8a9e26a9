/*
 * Gives the accountant a filtered, paged list of a company's requests and opens one of them in its
 * place. SolicitacoesDoContador holds which request is open and switches between ListaDePedidos
 * and PaginaDoPedido. Filters come from the URL: situation or turn narrows the query, while the
 * search text works only on rows already loaded. The open request is read on its own by id.
 */
import { onde } from '@nuvem/cliente/banco'
import { ArrowLeft } from 'lucide-react'
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { textoCasa } from '@/data/ui/listas/busca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useArea } from '../entrar/area'
import { BarraDeFiltros } from '../pecas/BarraDeFiltros'
import type { DefinicaoDeFiltro, Filtros } from '../pecas/filtros'
import { useDocDaCentral, useListaPaginada } from '../pecas/leituras'
import { RodapeDaLista } from '../pecas/RodapeDaLista'
import { TelaDaCentral, VazioDaCentral } from '../pecas/TelaDaCentral'
import { useFiltrosDaUrl } from '../pecas/useFiltrosDaUrl'
import { PaginaDoPedido } from './PaginaDoPedido'
import { SeloDoPedido } from './SeloDoPedido'
import {
  nomeDoPedido,
  SITUACOES_DA_SOLICITACAO,
  SITUACOES_DA_VEZ,
  SOLICITACOES,
  type SolicitacaoDeAjuste,
  vezDaSolicitacao,
} from './solicitacao'

const AJUDA =
  'Quem trabalha no cliente não muda os valores de que você cuida: pede por aqui. Aceitar abre um rascunho, e publicá-lo resolve o pedido.'

const DEFINICOES: DefinicaoDeFiltro[] = [
  { chave: 'situacao', rotulo: 'Situação', opcoes: SITUACOES_DA_SOLICITACAO },
  {
    chave: 'vez',
    rotulo: 'De quem é a vez',
    todas: 'De todos',
    opcoes: { contador: 'Do contador', quem_pediu: 'De quem pediu' },
  },
]

/**
 * Gives at most one restriction: an exact situation beats the turn, and a turn becomes an 'in'
 * over its situations. Any other value of vez adds no restriction.
 */
function restricoesDe({ situacao, vez }: Filtros) {
  if (situacao) return [onde('situacao', '==', situacao)]
  return vez === 'contador' || vez === 'quem_pediu' ? [onde('situacao', 'in', SITUACOES_DA_VEZ[vez])] : []
}

const colunas = (abrir: (id: string) => void): Coluna<SolicitacaoDeAjuste>[] => [
  {
    key: 'rotulo',
    header: 'Informação',
    sortable: true,
    accessor: nomeDoPedido,
    render: pedido => <ComApoio apoio={[pedido.tela]}>{nomeDoPedido(pedido)}</ComApoio>,
  },
  { key: 'vez', header: 'De quem é a vez', render: pedido => <SeloDoPedido pedido={pedido} quemLe="contador" /> },
  { key: 'quem', header: 'Pedido por', accessor: ({ pedidoPorNome }) => pedidoPorNome },
  { key: 'quando', header: 'Quando', render: ({ criadaEm }) => dataHoraBr(criadaEm) },
  {
    key: 'acoes',
    header: '',
    align: 'right',
    render: pedido => (
      <Botao
        variante="escritorio"
        aria-label={`Abrir o pedido ${nomeDoPedido(pedido)}`}
        onClick={() => abrir(pedido.id)}
      >
        Abrir
      </Botao>
    ),
  },
]

function ListaDePedidos({ abrir }: { abrir: (id: string) => void }) {
  const { orgId, empresaId, vinculo } = useArea()
  const daUrl = useFiltrosDaUrl('solicitacoes', vinculo.empresas)
  const { situacao, vez, busca = '' } = daUrl.filtros
  // busca is left out of chave since it changes no restriction; only the two filters that shape
  // the query are in it.
  const lista = useListaPaginada<SolicitacaoDeAjuste>(SOLICITACOES, orgId, empresaId, {
    pagina: 50,
    filtros: restricoesDe(daUrl.filtros),
    chave: `${situacao} ${vez}`,
    ordem: ['criadaEm', 'desc'],
  })
  const { dados, carregando, erro } = lista
  // The turn is tested again because the query drops it when situacao is set. With situacao
  // 'aguardando_quem_pediu' and vez 'contador', the query brings the waiting requests and this
  // filter removes them all.
  const linhas = dados.filter(
    um =>
      (!vez || vezDaSolicitacao(um.situacao) === vez) && textoCasa(busca, nomeDoPedido(um), um.pedidoPorNome, um.tela),
  )
  // Judged on dados, not on linhas, so a search with no match keeps the table and its empty
  // message. An empty result with a filter on also shows the table; with no filter it gives the
  // “Nenhum pedido de ajuste” notice instead.
  const temLista = dados.length > 0 || (!carregando && !erro && !!(situacao || vez))
  return (
    <TelaDaCentral tela="solicitacoes" erro={erro} ajuda={AJUDA}>
      <BarraDeFiltros {...daUrl} definicoes={DEFINICOES} tela="solicitacoes" placeholder="Buscar pedido" />
      {temLista && (
        <DataTable
          noEndereco
          columns={colunas(abrir)}
          data={linhas}
          pageSize={50}
          emptyMessage="Nenhum pedido com estes filtros."
          getRowId={({ id }) => id}
        />
      )}
      {!temLista && carregando && <Esqueleto linhas={4} altura="h-12" />}
      {!temLista && !carregando && !erro && (
        <VazioDaCentral titulo="Nenhum pedido de ajuste">
          Quando alguém do cliente achar que um valor está errado, o pedido chega aqui.
        </VazioDaCentral>
      )}
      <RodapeDaLista lista={lista} buscando={!!busca} />
    </TelaDaCentral>
  )
}

export function SolicitacoesDoContador() {
  const { orgId, empresaId } = useArea()
  const [aberto, setAberto] = useState<{ id: string; empresaId: string } | null>(null)
  // The company is stored with the id, so switching company closes the request instead of showing
  // one that belongs to the other company.
  const id = aberto?.empresaId === empresaId ? aberto.id : null
  // Lido à parte: respondido, o pedido sai da lista filtrada.
  const { dado: pedido, erro } = useDocDaCentral<SolicitacaoDeAjuste>(orgId, SOLICITACOES, id)
  // This return comes after useDocDaCentral because hooks must run in the same order on each
  // render; while the list is showing, that hook simply gets a null id.
  if (!id) return <ListaDePedidos abrir={id => setAberto({ id, empresaId })} />
  return (
    <TelaDaCentral tela="solicitacoes" erro={erro}>
      <Botao
        variante="fantasma"
        className="self-start"
        icone={<ArrowLeft aria-hidden size={16} />}
        onClick={() => setAberto(null)}
      >
        Voltar à lista
      </Botao>
      {pedido ? <PaginaDoPedido pedido={pedido} /> : !erro && <Esqueleto altura="h-40" />}
    </TelaDaCentral>
  )
}
