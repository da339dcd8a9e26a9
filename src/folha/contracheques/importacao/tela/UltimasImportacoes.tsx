/*
 * Lists the five most recent payslip imports, newest first by importadoEm, as a table. The column
 * definitions turn each stored record into display text, and the component only runs the query and
 * hands over the rows.
 */
import { limitar, ordenarPor } from '@nuvem/cliente/banco'
import { dataHoraBr, mesBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { COLECAO_IMPORTACOES, type ImportacaoGuardada, TIPOS_DE_IMPORTACAO } from '../tipos'

const COLUNAS: Coluna<ImportacaoGuardada>[] = [
  {
    key: 'quando',
    header: 'Últimas importações',
    render: feita => <ComApoio apoio={[`por ${feita.importadoPor}`]}>{dataHoraBr(feita.importadoEm)}</ComApoio>,
  },
  {
    key: 'oQue',
    header: 'O quê',
    // Several months are joined in one cell under a single label, with the file names as the
    // supporting line below.
    render: ({ arquivos, tipoDaImportacao, competencias }) => (
      <ComApoio apoio={[arquivos.join(', ')]}>
        {TIPOS_DE_IMPORTACAO[tipoDaImportacao].rotulo} de {competencias.map(mesBr).join(', ')}
      </ComApoio>
    ),
  },
  { key: 'novos', header: 'Novos', align: 'right', render: ({ resumo }) => resumo.novos },
  {
    key: 'mudaram',
    header: 'Mudaram',
    align: 'right',
    // Two counters share this cell: mudaram 3 and soIdentificacao 2 show as 5.
    render: ({ resumo }) => resumo.mudaram + resumo.soIdentificacao,
  },
  { key: 'fora', header: 'De fora', align: 'right', render: ({ resumo }) => resumo.foraDoArquivo },
]

export function UltimasImportacoes() {
  const { data } = useCollection<ImportacaoGuardada>(COLECAO_IMPORTACOES, ordenarPor('importadoEm', 'desc'), limitar(5))
  // With no rows this yields false, which React renders as nothing, so no empty table appears.
  return data.length > 0 && <DataTable columns={COLUNAS} data={data} getRowId={({ id }) => id} />
}
