/*
 * Draws the event table from rows that arrive already filtered, and reports the opened row through
 * aoAbrir. It holds no state: the caller decides the rows and whether the ambiente column is worth
 * showing, which Eventos turns off once a single ambiente is filtered.
 */
import { dataHoraBr, mesBr } from '@/data/calendario/textos'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import type { EventoEsocial } from '../../tipos'
import { rotuloDoEvento } from '../../vocabulario'
import { mensagemDoGoverno } from '../frases'
import { SeloDoAmbiente, SeloDoEvento } from '../pecas'

/**
 * Long text is cut to one line to keep the row height, with the whole of it in the title
 * attribute.
 */
const cortado = (texto: string | undefined) => (
  <span title={texto} className="block max-w-72 truncate">
    {texto || '—'}
  </span>
)

const COLUNAS: readonly Coluna<EventoEsocial>[] = [
  {
    key: 'codigo',
    header: 'Evento',
    sortable: true,
    // The version appears from 2 upwards: versao 2 adds " v2", while 1 or a missing one adds
    // nothing.
    render: ({ codigo, versao = 1 }) => `${rotuloDoEvento(codigo)}${versao > 1 ? ` v${versao}` : ''}`,
  },
  { key: 'rotulo', header: 'Nome', sortable: true, cede: { peso: 1, minimoPx: 130 }, render: e => cortado(e.rotulo) },
  {
    key: 'competencia',
    header: 'Competência',
    sortable: true,
    // Falls back to the raw value when mesBr gives nothing, then to a dash.
    render: e => mesBr(e.competencia) || e.competencia || '—',
  },
  { key: 'situacao', header: 'Situação', sortable: true, render: e => <SeloDoEvento evento={e} /> },
  { key: 'ambiente', header: 'Ambiente', render: e => <SeloDoAmbiente ambiente={e.ambiente} /> },
  { key: 'resposta', header: 'Resposta', cede: { peso: 3, minimoPx: 90 }, render: e => cortado(mensagemDoGoverno(e)) },
  { key: 'recibo', header: 'Recibo', cede: { peso: 1, minimoPx: 110 }, render: e => cortado(e.recibo) },
  { key: 'criadoEm', header: 'Criado em', sortable: true, align: 'right', render: e => dataHoraBr(e.criadoEm) },
]
/**
 * Built once with the module, so the table receives the same array on each render.
 */
const SEM_O_AMBIENTE = COLUNAS.filter(({ key }) => key !== 'ambiente')

interface Props {
  eventos: readonly EventoEsocial[]
  comAmbiente: boolean
  aoAbrir: (evento: EventoEsocial) => void
}

export const TabelaDeEventos = ({ eventos, comAmbiente, aoAbrir }: Props) => (
  <DataTable
    noEndereco
    columns={comAmbiente ? COLUNAS : SEM_O_AMBIENTE}
    data={eventos}
    getRowId={({ id }) => id}
    aoAbrir={aoAbrir}
    emptyMessage="Nenhum evento aqui. Mude o período ou os filtros."
  />
)
