/*
 * Shows the open points of the registry as a table, or a notice when there are none; the list is
 * derived from `tela` and recalculated when that object changes.
 */
import { useMemo } from 'react'
import { Selo } from '@/data/ui/avisos/Selo'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Vazio } from '@/data/ui/pagina/Vazio'
import type { Cadastros } from '../cadastros'
import { TextoCorrido } from '../pecas'
import { type Pendencia, pendenciasDoCadastro } from './pendencias'

const COLUNAS: Coluna<Pendencia>[] = [
  { key: 'assunto', header: 'Assunto', render: ({ assunto }) => <Selo tom="atencao">{assunto}</Selo> },
  { key: 'texto', header: 'O que conferir', render: ({ texto }) => <TextoCorrido>{texto}</TextoCorrido> },
  { key: 'pessoas', header: 'Pessoas', align: 'right', render: ({ pessoas }) => pessoas ?? '—' },
]

export function AbaDePendencias({ tela }: { tela: Cadastros }) {
  const pendencias = useMemo(() => pendenciasDoCadastro(tela), [tela])
  // A pendência has no id of its own, so its position serves as one. `indexOf` compares by
  // reference, which works because the rows are the very objects of this memoised array.
  return pendencias.length ? (
    <DataTable columns={COLUNAS} data={pendencias} getRowId={pendencia => String(pendencias.indexOf(pendencia))} />
  ) : (
    <Vazio titulo="Nada pendente" dica="O que a régua não souber decidir aparece aqui." />
  )
}
