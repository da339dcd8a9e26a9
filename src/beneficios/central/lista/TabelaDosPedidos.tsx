/*
 * Draws the orders as a table with deadline, state and next step, and opens an order through its
 * link. Rows are passed on in the order received, and a group heading is decided by comparing each
 * order with the previous one. The caller must therefore supply the list already sorted by group.
 * Deadlines are worked out against today's date at render time.
 */
import { useNavigate } from 'react-router'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { ChipDoEstadoDoPedido } from '../../pedidos/ChipDoEstadoDoPedido'
import { contaTravada, proximoPasso, ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import { nomeDoTipoDoPedido } from '../../pedidos/pedidoAvulso'
import { type SituacaoDoPrazo, situacaoDoPrazo } from '../../pedidos/prazos'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'
import { linkDoPedido } from '../enderecos'
import { GRUPOS_DOS_PEDIDOS, grupoDoPedido } from './filtros'

/**
 * Situations left out of this map are not errors: Prazo gives them a neutral label with the credit
 * date.
 */
const PRAZOS: Partial<Record<SituacaoDoPrazo, [Tom, string]>> = {
  perto: ['atencao', 'Prazo perto'],
  vencido: ['grave', 'Prazo vencido'],
  atrasou: ['grave', 'Creditado com atraso'],
  cumprido: ['ok', 'No prazo'],
}

function Prazo({ pedido }: { pedido: CabecalhoDoPedido }) {
  const { situacao, texto } = situacaoDoPrazo(pedido, hoje())
  // This has to come before the lookup, or an order without a deadline would fall into the default
  // label and announce a credit date.
  if (situacao === 'sem-prazo') return '—'
  const [tom, rotulo] = PRAZOS[situacao] ?? ['neutro', `Crédito até ${diaBr(pedido.datas?.creditoEfetivo)}`]
  return (
    <Selo tom={tom} title={texto}>
      {rotulo}
    </Selo>
  )
}

const COLUNAS: Coluna<CabecalhoDoPedido>[] = [
  {
    key: 'pedido',
    header: 'Pedido',
    render: pedido => (
      <ComApoio apoio={[pedido.empresaNome, nomeDoTipoDoPedido(pedido), pedido.envio?.numeroOperadora]}>
        {ROTULOS_DOS_BENEFICIOS[pedido.beneficio]} · {pedido.operadoraNome}
      </ComApoio>
    ),
  },
  { key: 'mes', header: 'Mês', render: ({ competencia }) => mesBr(competencia) },
  { key: 'pessoas', header: 'Pessoas', align: 'right', render: ({ totais }) => totais.pessoas },
  { key: 'total', header: 'Total', align: 'right', render: ({ totais }) => formatarCentavos(totais.totalCentavos) },
  { key: 'estado', header: 'Estado', render: pedido => <ChipDoEstadoDoPedido pedido={pedido} /> },
  { key: 'prazo', header: 'Prazo', render: pedido => <Prazo pedido={pedido} /> },
  {
    key: 'passo',
    header: 'Próximo passo',
    // The step depends on the deadline as well as the state, so the situation is computed again
    // here. A locked account turns the text red.
    render: pedido => (
      <p
        className={`max-w-80 min-w-44 text-xs whitespace-normal ${contaTravada(pedido) ? 'text-red-700' : 'text-slate-600'}`}
      >
        {proximoPasso(pedido, situacaoDoPrazo(pedido, hoje()).situacao)}
      </p>
    ),
  },
]

/**
 * A heading appears on the first row and wherever the group changes: preparo, preparo, andamento
 * gives headings on rows one and three. Unsorted orders would repeat the same heading.
 */
export function TabelaDosPedidos({ pedidos }: { pedidos: readonly CabecalhoDoPedido[] }) {
  const navegar = useNavigate()
  return (
    <DataTable
      noEndereco
      columns={COLUNAS}
      data={pedidos}
      getRowId={({ id }) => id}
      aoAbrir={({ id }) => navegar(linkDoPedido(id))}
      tituloDoGrupo={(pedido, anterior) =>
        anterior && grupoDoPedido(anterior) === grupoDoPedido(pedido) ? null : GRUPOS_DOS_PEDIDOS[grupoDoPedido(pedido)]
      }
      emptyMessage='Nenhum pedido aqui. Limpe os filtros, ou monte um em "Novo pedido".'
    />
  )
}
