/*
 * Builds the column list for a table of event invoices, mixing stored fields with values worked
 * out at render time. The balance and the situation come from the helpers in ./fatura, so the
 * caller's hoje decides what counts as overdue and the list must be rebuilt when the day changes.
 * Row actions and the notes about individual nights are also supplied by the caller; nothing here
 * loads or changes an invoice.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import type { FaturaDeEvento } from '../tiposDaNoite'
import { type SituacaoDaFaturaDeEvento, saldoDaFaturaDeEvento, situacaoDaFatura } from './fatura'

const SITUACOES: Readonly<Record<SituacaoDaFaturaDeEvento, { nome: string; tom: Tom }>> = {
  emitida: { nome: 'A vencer', tom: 'info' },
  vencida: { nome: 'Vencida', tom: 'grave' },
  paga: { nome: 'Paga', tom: 'ok' },
  rascunho: { nome: 'Rascunho', tom: 'neutro' },
  cancelada: { nome: 'Cancelada', tom: 'neutro' },
}

export const colunasDasFaturas = (
  hoje: Dia,
  acoesDa: (fatura: FaturaDeEvento) => AcaoDoMenu[],
  /** De `noitesForaDaFatura`. */
  foraDaFatura: ReadonlyMap<string, string>,
): Coluna<FaturaDeEvento>[] => [
  { key: 'numero', header: 'Fatura', sortable: true, render: ({ numero }) => <b>{numero}</b> },
  { key: 'clienteNome', header: 'Contratante', sortable: true, render: ({ clienteNome }) => clienteNome },
  {
    key: 'periodoDe',
    header: 'Noites',
    cede: { peso: 1, minimoPx: 240 },
    // Each event id with a note gives one amber line under the cell, unless the invoice is
    // cancelled; the other ids yield false, which React does not draw. Three nights read as the
    // count and the range, a single one as just its date.
    render: ({ periodoDe, periodoAte, eventoIds, status }) => (
      <ComApoio
        apoio={eventoIds.map(
          id =>
            status !== 'cancelada' &&
            foraDaFatura.has(id) && <span className="text-amber-800">{foraDaFatura.get(id)}</span>,
        )}
      >
        {eventoIds.length > 1 ? `${eventoIds.length}, de ${diaBr(periodoDe)} a ${diaBr(periodoAte)}` : diaBr(periodoDe)}
      </ComApoio>
    ),
  },
  {
    key: 'dataVencimento',
    header: 'Vencimento',
    sortable: true,
    render: ({ dataVencimento }) => diaBr(dataVencimento),
  },
  {
    key: 'totalCentavos',
    header: 'Total',
    align: 'right',
    sortable: true,
    render: ({ totalCentavos }) => formatarCentavos(totalCentavos),
  },
  {
    key: 'saldo',
    header: 'A receber',
    align: 'right',
    accessor: saldoDaFaturaDeEvento,
    // An overdue invoice is still stored as emitida, so it shows its balance. The other statuses
    // get a dash, though the accessor gives 0 for them.
    render: fatura => (fatura.status === 'emitida' ? formatarCentavos(saldoDaFaturaDeEvento(fatura)) : '—'),
  },
  {
    key: 'status',
    header: 'Situação',
    // Vencida is never stored: it is derived from the due date, and an invoice due today is still
    // A vencer.
    accessor: fatura => situacaoDaFatura(fatura, hoje),
    render: fatura => {
      const { nome, tom } = SITUACOES[situacaoDaFatura(fatura, hoje)]
      return (
        <span className="flex flex-wrap gap-1">
          <Selo tom={tom}>{nome}</Selo>
          {fatura.semAceite && fatura.status !== 'cancelada' && <Selo tom="atencao">sem aceite</Selo>}
        </span>
      )
    },
  },
  {
    key: 'acoes',
    header: '',
    align: 'right',
    render: fatura => (
      <MenuDeAcoes rotulo="Ações" rotuloAcessivel={`Ações da fatura ${fatura.numero}`} itens={acoesDa(fatura)} />
    ),
  },
]
