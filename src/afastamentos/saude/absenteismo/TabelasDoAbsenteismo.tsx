/*
 * Shows the absence figures on screen as two tables: the cuts of one calculation, switched by a
 * segmented control, and the Bradford rows of the last 12 months. Both receive finished results
 * through props and only choose columns and formats. The sole state is the title of the chosen
 * cut, from which the rows are found again on each render.
 */
import { useState } from 'react'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { type LinhaDeBradford, TITULO_DO_BRADFORD } from './bradford'
import type { Absenteismo, Recorte } from './calcularAbsenteismo'
import { indiceEmTexto, recortesDoAbsenteismo } from './papelDoAbsenteismo'

/**
 * The accessor hands over the raw number and render only formats it, so 1234 is displayed as 1.234
 * while the column's value stays numeric.
 */
const numero = <L,>(header: string, accessor: (linha: L) => number): Coluna<L> => ({
  key: header,
  header,
  accessor,
  align: 'right',
  sortable: true,
  render: linha => accessor(linha).toLocaleString('pt-BR'),
})

/**
 * Índice replaces the default render because its raw value runs from 0 to 1: 0.3 has to read
 * 30,0%, not 0,3.
 */
const DO_RECORTE: Coluna<Recorte>[] = [
  { key: 'nome', header: 'Recorte', accessor: ({ nome }) => nome },
  numero('Dias previstos', ({ previstos }) => previstos),
  numero('Dias perdidos', ({ ausentes }) => ausentes),
  { ...numero<Recorte>('Saúde', ({ porTipo }) => porTipo.saude), ocultarNoCartao: true },
  { ...numero<Recorte>('Faltas', ({ porTipo }) => porTipo.falta), ocultarNoCartao: true },
  { ...numero<Recorte>('Lei', ({ porTipo }) => porTipo.lei), ocultarNoCartao: true },
  { ...numero<Recorte>('Outros', ({ porTipo }) => porTipo.outro), ocultarNoCartao: true },
  { ...numero<Recorte>('Índice', ({ indice }) => indice), render: linha => <b>{indiceEmTexto(linha)}</b> },
]

export function TabelaDosRecortes({ resultado }: { resultado: Absenteismo }) {
  const recortes = recortesDoAbsenteismo(resultado)
  const [escolhido, setEscolhido] = useState('')
  // A chosen title can vanish when resultado changes, since the client cut exists only when there
  // are client rows; the first cut then takes over. The assertion holds because the month cut is
  // present in the list even when it has no rows.
  const [titulo, linhas] = recortes.find(([nome]) => nome === escolhido) ?? recortes[0]!
  // Keying the table by title makes React mount a fresh one when the cut changes, so state held
  // inside the table does not pass from one cut to the next.
  return (
    <section className="flex flex-col gap-2">
      <Segmentos rotulo="Recorte" valor={titulo} opcoes={recortes.map(([nome]) => nome)} aoMudar={setEscolhido} />
      <DataTable
        key={titulo}
        columns={DO_RECORTE}
        data={linhas}
        getRowId={({ id }) => id}
        pageSize={13}
        emptyMessage="A escala não previa nenhum dia de trabalho neste período."
      />
    </section>
  )
}

const DO_BRADFORD: Coluna<LinhaDeBradford>[] = [
  { key: 'nome', header: 'Pessoa', sortable: true, accessor: ({ nome }) => nome },
  numero('Episódios', ({ episodios }) => episodios),
  numero('Dias', ({ dias }) => dias),
  numero('Fator', ({ fator }) => fator),
  { key: 'faixa', header: 'Faixa', accessor: ({ faixa }) => faixa },
]

/**
 * Rows are identified by employee id, so two people with the same name remain distinct.
 */
export const TabelaDoBradford = ({ linhas }: { linhas: readonly LinhaDeBradford[] }) => (
  <section className="flex flex-col gap-2">
    <div>
      <h3 className="text-sm font-semibold text-slate-900">{TITULO_DO_BRADFORD}</h3>
      <p className="text-xs text-slate-600">
        Episódios × episódios × dias, de saúde e de falta: muitas ausências curtas pesam mais do que uma longa.
      </p>
    </div>
    <DataTable
      columns={DO_BRADFORD}
      data={linhas}
      getRowId={({ funcionarioId }) => funcionarioId}
      pageSize={10}
      emptyMessage="Ninguém faltou nem trouxe atestado nos últimos 12 meses."
    />
  </section>
)
