/*
 * Lists the company's rubricas as the government holds them. The S-1010 events are read by code,
 * `rubricasNoGoverno` reduces them to one row per rubrica and validity, and the table shows those
 * rows.
 */
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { rubricasNoGoverno } from './retratoNoGoverno'
import { useEventosBaixados } from './useEventosBaixados'

/**
 * A code outside this list is shown as it came, and a missing one as a dash.
 */
const TIPOS: Partial<Record<string, string>> = { 1: 'Provento', 2: 'Desconto', 3: 'Informativa' }

const COLUNAS: readonly Coluna<ReturnType<typeof rubricasNoGoverno>[number]>[] = [
  { key: 'codRubr', header: 'Código', render: r => r.codRubr },
  {
    key: 'dscRubr',
    header: 'Descrição',
    // Excluded rubricas stay in the list, marked, rather than vanishing.
    render: r => (
      <>
        {r.dscRubr || '—'} {r.operacao === 'exclusao' && <span className="text-red-700">(excluída)</span>}
      </>
    ),
  },
  { key: 'natRubr', header: 'Natureza', render: r => r.natRubr || '—' },
  { key: 'tpRubr', header: 'Tipo', render: ({ tpRubr = '' }) => TIPOS[tpRubr] ?? (tpRubr || '—') },
  {
    key: 'incidencias',
    header: 'INSS · IR · FGTS',
    // Keeps three places even with gaps: 11, nothing and 00 read "11 · — · 00".
    render: r => [r.codIncCP, r.codIncIRRF, r.codIncFGTS].map(codigo => codigo || '—').join(' · '),
  },
]

export function RubricasTrazidas({ empresaId }: { empresaId: string }) {
  const { data, carregando, erro } = useEventosBaixados(empresaId, 'codigo', 'S-1010')
  const rubricas = rubricasNoGoverno(data)
  if (erro) return <ErroComTentar mensagem="Não foi possível ler as rubricas trazidas." />
  // Loading comes first, so "none yet" is said only once the reading has ended.
  if (carregando || !rubricas.length)
    return <MensagemVazia message={carregando ? 'Carregando…' : 'Nenhuma rubrica trazida ainda.'} />
  return <DataTable columns={COLUNAS} data={rubricas} getRowId={({ id }) => id} />
}
