/*
 * Builds the table of notes shared by the views that list them. The column definitions keep the
 * raw value in accessor and the displayed text in render. Names come through the functions
 * received in nomes, so the table reads no collection itself.
 */
import { diaBr, mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import type { NotaFiscalServico as Nota } from '../tipos'
import type { NomesDasNotas } from './filtrosDasNotas'
import { SeloDaSituacaoDaNota } from './SeloDaSituacaoDaNota'

export interface PropsDasNotas {
  notas: readonly Nota[]
  nomes: NomesDasNotas
  /**
   * Receives the id of the invoice, not of the note.
   */
  aoAbrir: (faturaId: string) => void
}

const emReais = (key: 'servicoCentavos' | 'liquidoCentavos', header: string): Coluna<Nota> => ({
  key,
  header,
  align: 'right',
  sortable: true,
  // Raw cents, so that ordering follows the amount: as text, 1.000,00 would come before 200,00.
  accessor: ({ valores }) => valores[key],
  render: ({ valores }) => formatarCentavos(valores[key]),
})

function colunas({ nomeDoCliente, nomeDaEmpresa }: NomesDasNotas): Coluna<Nota>[] {
  // The name written in the note comes first, because the client's record may have changed since.
  // The same function gives the value and the text, so order and display agree.
  const tomador = (nota: Nota) => nota.tomador.nome || nomeDoCliente(nota.clienteId) || '—'
  return [
    {
      key: 'tomador',
      header: 'Tomador',
      sortable: true,
      cede: { peso: 1, minimoPx: 200 },
      accessor: tomador,
      // Missing parts are dropped before joining, so the dot appears only between two existing
      // ones.
      render: nota => (
        <ComApoio apoio={[[nota.servico.itemLc116, nota.servico.municipioPrestacaoNome].filter(Boolean).join(' · ')]}>
          <b className="font-semibold" title={tomador(nota)}>
            {tomador(nota)}
          </b>
        </ComApoio>
      ),
    },
    {
      key: 'numero',
      header: 'NFS-e',
      sortable: true,
      // Converted to a number so that 10 comes after 9. A note still without a number counts as 0
      // and stays together with the others like it.
      accessor: ({ numeroNfse }) => Number(numeroNfse ?? 0),
      render: nota => <ComApoio apoio={[`DPS\u00a0${nota.numeroDps}`]}>{nota.numeroNfse ?? '—'}</ComApoio>,
    },
    {
      key: 'empresa',
      header: 'Empresa',
      cede: { peso: 4, minimoPx: 110 },
      accessor: ({ empresaId }) => nomeDaEmpresa(empresaId),
    },
    {
      key: 'competencia',
      header: 'Competência',
      sortable: true,
      accessor: nota => nota.competencia,
      // The creation day goes in the supporting line, since the competência may be of another
      // month.
      render: nota => <ComApoio apoio={[`criada\u00a0${diaBr(nota.criadaEm)}`]}>{mesBr(nota.competencia)}</ComApoio>,
    },
    emReais('servicoCentavos', 'Valor'),
    emReais('liquidoCentavos', 'Líquido'),
    {
      key: 'situacao',
      header: 'Situação',
      render: nota => (
        <div className="sm:min-w-48">
          <SeloDaSituacaoDaNota {...nota} />
        </div>
      ),
    },
  ]
}

/**
 * Rows are identified by the note but open the invoice: two notes of the same invoice are separate
 * rows leading to the same drawer.
 */
export const TabelaDeNotas = ({ notas, nomes, aoAbrir, vazia }: PropsDasNotas & { vazia: string }) => (
  <DataTable
    noEndereco
    columns={colunas(nomes)}
    data={notas}
    getRowId={({ id }) => id}
    aoAbrir={({ faturaId }) => aoAbrir(faturaId)}
    emptyMessage={vazia}
  />
)
