/*
 * Shows the accountant's batches as a table, 50 to a page, with each title linking to the
 * publications screen filtered by that batch. The status badge is exported so it can be used
 * outside the table with the same labels.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { LinkDaArea } from '../pecas/TelaDaCentral'
import type { LoteDoContador, SituacaoDoLote } from '../valores/tipos'

/**
 * Being a Record over the union, a new situation without a label and tone does not compile.
 */
const SITUACOES: Record<SituacaoDoLote, [rotulo: string, tom: Tom]> = {
  rascunho: ['Rascunho', 'neutro'],
  validado: ['Rascunho conferido', 'neutro'],
  aguardando_aprovacao: ['Esperando o administrador', 'atencao'],
  publicado: ['Publicado', 'ok'],
  desfeito: ['Desfeito', 'neutro'],
}

export function SeloDoLote({ lote: { situacao, motivoDaRecusa } }: { lote: LoteDoContador }) {
  // A batch sent back by the administrator is a `rascunho` again, so only the refusal reason tells
  // it from a fresh draft. Once it moves on to `validado` the normal label returns, even if the
  // reason is still stored.
  if (situacao === 'rascunho' && motivoDaRecusa) return <Selo tom="grave">Devolvido pelo administrador</Selo>
  const [rotulo, tom] = SITUACOES[situacao]
  return <Selo tom={tom}>{rotulo}</Selo>
}

const COLUNAS: Coluna<LoteDoContador>[] = [
  {
    key: 'titulo',
    header: 'Publicação',
    render: ({ id, titulo, justificativa }) => (
      <ComApoio apoio={[justificativa]}>
        <span className="whitespace-normal">
          <LinkDaArea tela="publicacoes" filtro={{ lote: id }}>
            {titulo}
          </LinkDaArea>
        </span>
      </ComApoio>
    ),
  },
  { key: 'situacao', header: 'Situação', render: lote => <SeloDoLote lote={lote} /> },
  { key: 'quando', header: 'Última mudança', render: ({ atualizadoEm }) => dataHoraBr(atualizadoEm) },
]

export const ListaDeLotes = ({ lotes }: { lotes: readonly LoteDoContador[] }) => (
  <DataTable columns={COLUNAS} data={lotes} getRowId={({ id }) => id} pageSize={50} />
)
