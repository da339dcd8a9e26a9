/*
 * Lists the transmission batches of a period for the company in view and offers the same rows as a
 * CSV. The hook reads by period, Lotes narrows the result by company, and both the table and the
 * download take that narrowed list, so they agree on what is shown.
 */
import type { Periodo } from '@/data/calendario/dias'
import { dataHoraBr } from '@/data/calendario/textos'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useLotesDoEsocial } from '../../eventos/useLotesDoEsocial'
import type { LoteEsocial } from '../../tipos'
import { situacoesDoLote } from '../../vocabulario'
import { SeloDoAmbiente } from '../pecas'
import type { PropsDaAba } from '../useCentral'
import { BaixarPlanilha } from './BaixarPlanilha'
import { csvDeLotes, respostaDoLote } from './planilhas'

/**
 * Indexed by the numeric grupo of the batch; the spreadsheet writes the number itself instead of
 * these names.
 */
const GRUPOS = { 1: 'Tabelas', 2: 'Não periódicos', 3: 'Periódicos' }

const COLUNAS: readonly Coluna<LoteEsocial>[] = [
  { key: 'criadoEm', header: 'Criado em', render: lote => dataHoraBr(lote.criadoEm) },
  { key: 'grupo', header: 'Grupo', render: lote => GRUPOS[lote.grupo] },
  { key: 'eventos', header: 'Eventos', align: 'right', render: lote => lote.eventos.length },
  {
    key: 'situacao',
    header: 'Situação',
    // Colour and label come from one entry, keyed by the batch's situacao.
    render: ({ situacao }) => <Selo tom={situacoesDoLote[situacao].tom}>{situacoesDoLote[situacao].rotulo}</Selo>,
  },
  { key: 'ambiente', header: 'Ambiente', render: lote => <SeloDoAmbiente ambiente={lote.ambiente} /> },
  { key: 'protocolo', header: 'Protocolo', cede: { peso: 1, minimoPx: 120 }, render: lote => lote.protocolo || '—' },
  {
    key: 'resposta',
    header: 'Resposta',
    cede: { peso: 2, minimoPx: 120 },
    // Without a resposta the helper gives an empty string, which becomes a dash here and stays
    // blank in the CSV.
    render: lote => respostaDoLote(lote) || '—',
  },
]

export function Lotes({ central, periodo }: PropsDaAba & { periodo: Periodo }) {
  const { data, carregando, erro } = useLotesDoEsocial(periodo)
  // The company is not part of the hook's arguments, so without this filter batches of other
  // companies could be listed and exported.
  const lotes = data.filter(({ empresaId }) => empresaId === central.empresa.id)
  if (erro) return <ErroComTentar mensagem="Não foi possível ler os lotes." />
  if (carregando) return <Esqueleto linhas={6} altura="h-10" />
  return (
    <>
      <DataTable
        noEndereco
        columns={COLUNAS}
        data={lotes}
        getRowId={({ id }) => id}
        emptyMessage="Nenhum lote neste período."
      />
      <div>
        <BaixarPlanilha nome="lotes" vazia={!lotes.length} csv={() => csvDeLotes(lotes, central.nomeDaEmpresa)} />
      </div>
    </>
  )
}
