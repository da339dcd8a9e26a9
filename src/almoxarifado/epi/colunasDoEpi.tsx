/*
 * Defines the fixed columns of the people table, one row per person with their post, deliveries,
 * overdue exchanges and material still held. Where a column has both an accessor and a render, the
 * accessor supplies the raw value for sorting and the render supplies what is seen, so the two can
 * differ. A person may have no ficha at all, and the columns that depend on it fall back to zero,
 * a dash or an undefined date instead of failing.
 */
import { pluralizar } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
import { dataDoAlmox } from '../itens/textosDoItem'
import { formatarQuantidade } from '../saldos/quantidades'
import type { PessoaDoEpi } from './pessoasDoEpi'

/**
 * Only "Desligado" gets the grave tone; another non-empty foraDoAtivo, such as "Férias", is
 * neutral, and an empty one draws no badge.
 */
const Pessoa = ({ nome, matricula, foraDoAtivo, freelancer }: PessoaDoEpi) => (
  <span className="flex min-w-0 items-center gap-2">
    <Avatar nome={nome} tamanho={28} />
    <span className="min-w-0">
      <span className="flex flex-wrap items-center gap-1.5">
        <span className="truncate text-slate-900">{nome}</span>
        {freelancer && <Selo>Por diária</Selo>}
        {foraDoAtivo && <Selo tom={foraDoAtivo === 'Desligado' ? 'grave' : 'neutro'}>{foraDoAtivo}</Selo>}
      </span>
      <span className="block text-xs font-normal text-slate-600">
        {matricula ? `Matrícula ${matricula}` : 'sem matrícula'}
      </span>
    </span>
  </span>
)

/**
 * Tries the current post first, then the one recorded on the last delivery, marked with an
 * asterisk and explained in the tooltip, and last the notice that there is no posting.
 */
function Posto({ postoNome, postoDaEntrega }: PessoaDoEpi) {
  if (postoNome) return postoNome
  return postoDaEntrega ? (
    <span title={`${seNaoTemPosto('Sem lotação ativa')}: posto gravado na última entrega`}>{postoDaEntrega} *</span>
  ) : (
    <span className="text-slate-500">{seNaoTemPosto('sem lotação')}</span>
  )
}

function Trocas({ ficha }: PessoaDoEpi) {
  // A person without a ficha is treated like one with nothing overdue. The date after "desde" is
  // taken from the first entry, so the phrase depends on the list arriving with the earliest
  // exchange first.
  const vencidas = ficha?.trocasVencidas ?? []
  if (!vencidas.length) return '—'
  return (
    <span className="text-amber-800">
      {pluralizar(vencidas.length, 'item', 'itens')} · desde {dataDoAlmox(vencidas[0]?.proximaTroca)}
    </span>
  )
}

export const COLUNAS_DO_EPI: readonly Coluna<PessoaDoEpi>[] = [
  { key: 'nome', header: 'Pessoa', sortable: true, accessor: ({ nome }) => nome, render: Pessoa },
  {
    key: 'cargo',
    header: 'Função',
    ocultarNoCartao: true,
    cede: { peso: 2, minimoPx: 80 },
    render: ({ cargo }) => cargo || '—',
  },
  {
    key: 'posto',
    header: 'Posto',
    sortable: true,
    cede: { peso: 2, minimoPx: 80 },
    // Sorting uses the current post only; a post borrowed from the last delivery is displayed but
    // does not count in the order.
    accessor: ({ postoNome }) => postoNome,
    render: Posto,
  },
  {
    key: 'linhas',
    ocultarNoCartao: true,
    header: 'Entregas',
    align: 'right',
    sortable: true,
    accessor: ({ ficha }) => ficha?.linhas.length ?? 0,
    // The amber zero marks a person with no ficha. A ficha that exists with an empty list gives a
    // plain 0, because ?? replaces only null and undefined.
    render: ({ ficha }) => ficha?.linhas.length ?? <span className="text-amber-800">0</span>,
  },
  {
    key: 'ultima',
    header: 'Última entrega',
    sortable: true,
    accessor: ({ ficha }) => ficha?.ultimaEntrega,
    render: ({ ficha }) => dataDoAlmox(ficha?.ultimaEntrega),
  },
  {
    key: 'trocas',
    header: 'Trocas vencidas',
    sortable: true,
    accessor: ({ ficha }) => ficha?.trocasVencidas.length ?? 0,
    render: Trocas,
  },
  {
    key: 'comEla',
    header: 'Com ela',
    align: 'right',
    sortable: true,
    accessor: ({ comEla }) => comEla,
    // A zero balance is falsy and becomes a dash. Otherwise either flag turns the quantity red,
    // and the supporting text names whichever applies, or both.
    render: ({ comEla, atrasada, comCaVencido }) =>
      comEla ? (
        <span className={atrasada || comCaVencido ? 'text-red-700' : undefined}>
          <ComApoio apoio={[atrasada && 'devolução atrasada', comCaVencido && 'CA vencido']}>
            {formatarQuantidade(comEla)}
          </ComApoio>
        </span>
      ) : (
        '—'
      ),
  },
]
