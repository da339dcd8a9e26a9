/*
 * Lists the settled months of the companies in view, newest first, each with its totals, who
 * settled it and whether it still holds. The fixed columns sit outside the component; the status
 * column is added inside because it depends on the problemaDe received.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { rotuloDaCompetencia, valorComSinal } from '../../contaCorrente/textos'
import type { ApuracaoBeneficio } from '../../contaCorrente/tipos'
import { colunaDeDinheiro } from './pecas'

/**
 * The money columns share one builder; the difference passes its own formatter so that the sign is
 * shown, unlike the bought and realised amounts.
 */
const COLUNAS: Coluna<ApuracaoBeneficio>[] = [
  { key: 'mes', header: 'Mês', render: a => `${rotuloDaCompetencia(a.competencia)} · v${a.versao}` },
  { key: 'empresa', header: 'Empresa', accessor: a => a.empresaNome, cede: { peso: 1, minimoPx: 140 } },
  { key: 'pessoas', header: 'Pessoas', align: 'right', accessor: a => a.totais.pessoas },
  colunaDeDinheiro('Comprado', a => a.totais.previstoCentavos),
  colunaDeDinheiro('Realizado', a => a.totais.realizadoCentavos),
  colunaDeDinheiro('Diferença', a => a.totais.diferencaCentavos, valorComSinal),
  {
    key: 'quem',
    header: 'Apurado por',
    render: a => <ComApoio apoio={[dataHoraBr(a.apuradoEm), a.motivo]}>{a.apuradoPorNome}</ComApoio>,
  },
]

interface Props {
  apuracoes: readonly ApuracaoBeneficio[]
  /**
   * Any text counts as a problem. Null, undefined or an empty string reads as up to date.
   */
  problemaDe: (apuracao: ApuracaoBeneficio) => string | null | undefined
}

/**
 * Rows are sorted into a new array, as the prop is read-only and shared with the other tabs.
 * Within a month, where the first comparison gives zero, the company name decides.
 */
export const MesesApurados = ({ apuracoes, problemaDe }: Props) => (
  <DataTable
    columns={[
      ...COLUNAS,
      {
        key: 'situacao',
        header: 'Situação',
        render: a => (problemaDe(a) ? <Selo tom="atencao">Desatualizada</Selo> : <Selo tom="ok">Em dia</Selo>),
      },
    ]}
    data={apuracoes.toSorted(
      (a, b) => b.competencia.localeCompare(a.competencia) || compararTexto(a.empresaNome, b.empresaNome),
    )}
    getRowId={({ id }) => id}
    emptyMessage="Nenhum mês apurado ainda."
  />
)
