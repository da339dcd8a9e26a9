/*
 * Shows the analysed rows of the spreadsheet in a table with what will happen to each one. The
 * rows come in already judged, so the columns only format them; the one piece of state is whether
 * the list is cut short or shown whole.
 */
import { TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { type LinhaDaImportacao, SITUACOES_DA_LINHA } from './analisarLinhas'

const A_VISTA = 12

const COLUNAS: readonly Coluna<LinhaDaImportacao>[] = [
  { key: 'numero', header: 'Linha', align: 'right', accessor: ({ numero }) => numero },
  {
    key: 'equipamento',
    header: 'Equipamento',
    cede: { peso: 1, minimoPx: 160 },
    // A refused row carries quantidade 0, so it shows no badge; an accepted one gets it from 2
    // units up.
    render: ({ categoria, quantidade, marca, modelo, serie }) => (
      <ComApoio apoio={[[marca, modelo, serie].filter(Boolean).join(' · ')]}>
        {categoria || <i>sem tipo</i>} {quantidade > 1 && <Selo semPonto>×{quantidade}</Selo>}
      </ComApoio>
    ),
  },
  {
    key: 'destino',
    header: 'Onde entra',
    cede: { peso: 1, minimoPx: 120 },
    // Refused rows have a destino filled in too, but nothing will be placed there, hence the dash.
    render: ({ situacao, destino }) => (situacao === 'criar' ? destino.nome : '—'),
  },
  {
    key: 'situacao',
    header: 'O que acontece',
    // An accepted row can carry a motivo too, when its place was not recognised; the text then
    // shows without the warning icon.
    render: ({ situacao, motivo }) => (
      <ComApoio apoio={[motivo && <span className="block max-w-md">{motivo}</span>]}>
        <span className="inline-flex items-center gap-1.5">
          {situacao !== 'criar' && <TriangleAlert aria-hidden size={14} className="text-amber-600" />}
          {SITUACOES_DA_LINHA[situacao]}
        </span>
      </ComApoio>
    ),
  },
]

export function TabelaDasLinhas({ linhas }: { linhas: readonly LinhaDaImportacao[] }) {
  const [todas, setTodas] = useState(false)
  return (
    <div className="flex flex-col gap-2">
      <DataTable
        columns={COLUNAS}
        data={todas ? linhas : linhas.slice(0, A_VISTA)}
        getRowId={({ numero }) => String(numero)}
        pageSize={100}
      />
      {linhas.length > A_VISTA && (
        <Botao variante="fantasma" className="self-start" aria-expanded={todas} onClick={() => setTodas(!todas)}>
          {todas ? `Mostrar só as ${A_VISTA} primeiras` : `Ver as ${linhas.length} linhas`}
        </Botao>
      )}
    </div>
  )
}
