/*
 * Shows the state of a batch before it is saved: a sentence with the counts, then a table with one
 * row per batch line. One number from situacaoDe picks the badge of a line and its place in the
 * table, so refused lines come first, repeated ones next and ready ones last.
 */
import { useMemo } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { Dito } from '@/data/ui/avisos/Dito'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { resumoDoLancamento } from '../textos'
import type { LinhaDoLote, ResultadoDoLote } from './marcarRepetidos'

/**
 * The position before sorting serves as the row id, since linha is absent on lines copied from the
 * previous month.
 */
type Linha = LinhaDoLote & { lugar: number }

/**
 * situacaoDe returns an index into this list and the sort uses the same index, so reordering the
 * entries means changing both.
 */
const SITUACOES = [
  { rotulo: 'Recusada', tom: 'grave' },
  { rotulo: 'Repetida', tom: 'atencao' },
  { rotulo: 'Pronta', tom: 'ok' },
] as const

/**
 * Without a corpo the line is refused (0), whatever repetido says.
 */
const situacaoDe = ({ corpo, repetido }: LinhaDoLote) => (corpo ? (repetido ? 1 : 2) : 0)

const COLUNAS: Coluna<Linha>[] = [
  {
    key: 'pessoa',
    header: 'Pessoa',
    render: ({ pessoa, linha }) => <ComApoio apoio={[linha && `linha ${linha}`]}>{pessoa.nome}</ComApoio>,
  },
  {
    key: 'lancamento',
    header: 'Lançamento',
    render: ({ corpo, erro }) => (
      <div className="whitespace-normal">
        {corpo ? (
          <ComApoio apoio={[corpo.descricao]}>{resumoDoLancamento(corpo)}</ComApoio>
        ) : (
          <span className="text-red-700">{erro}</span>
        )}
      </div>
    ),
  },
  {
    key: 'situacao',
    header: 'Situação',
    render: linha => <Selo tom={SITUACOES[situacaoDe(linha)].tom}>{SITUACOES[situacaoDe(linha)].rotulo}</Selo>,
  },
]

export function ConferenciaDoLote({ lote: { linhas, prontos, repetidos, recusados } }: { lote: ResultadoDoLote }) {
  // O que pede atenção vem na primeira página.
  const emOrdem = useMemo(
    () => linhas.map((linha, lugar) => ({ ...linha, lugar })).sort((a, b) => situacaoDe(a) - situacaoDe(b)),
    [linhas],
  )
  return (
    <>
      <Dito className="text-sm font-medium text-slate-800">
        {quantidadeComNome(prontos, 'linha pronta', 'linhas prontas')}
        {repetidos > 0 && ` (${quantidadeComNome(repetidos, 'repetida', 'repetidas')})`}
        {recusados > 0 && ` · ${quantidadeComNome(recusados, 'recusada', 'recusadas')}`}
      </Dito>
      <DataTable columns={COLUNAS} data={emOrdem} getRowId={({ lugar }) => String(lugar)} />
    </>
  )
}
