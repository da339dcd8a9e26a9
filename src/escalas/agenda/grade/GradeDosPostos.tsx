/*
 * Draws the agenda as a grid with one row per post and one square per day, and a legend below for
 * the marks on the squares. The outer component gives the rows to a long list, which identifies
 * them by post id, and looks up the client's name in the agenda. The row then turns its cells into
 * squares and ties a click to the post and day to be opened.
 */
import { memo } from 'react'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { celulaPassaNoFiltro, type FiltroDaAgenda } from '../filtroDaAgenda'
import type { LugarNaAgenda } from '../gravarTurnos'
import type { LinhaDoQuadro } from '../quadro'
import type { Agenda } from '../useAgenda'
import { Grade, LinhaDaGrade } from './Grade'
import { QuadradoDaCelula } from './QuadradoDaCelula'

interface PropsDaLinha {
  linha: LinhaDoQuadro
  cliente: string
  filtro: FiltroDaAgenda
  aoAbrir: (lugar: LugarNaAgenda) => void
}

/**
 * memo skips a row while linha, cliente, filtro and aoAbrir keep their identity, so a caller that
 * builds a new filter or handler at every render redraws the rows.
 */
const LinhaDoPosto = memo(({ linha: { posto, celulas }, cliente, filtro, aoAbrir }: PropsDaLinha) => (
  <LinhaDaGrade nome={posto.nome} apoio={cliente}>
    {celulas.map(celula => (
      <QuadradoDaCelula
        key={celula.data}
        celula={celula}
        posto={posto.nome}
        foraDoFiltro={!celulaPassaNoFiltro(celula, filtro)}
        aoAbrir={() => aoAbrir({ postoId: posto.id, data: celula.data })}
      />
    ))}
  </LinhaDaGrade>
))

interface Props extends Pick<PropsDaLinha, 'filtro' | 'aoAbrir'> {
  agenda: Agenda
  linhas: readonly LinhaDoQuadro[]
}

/**
 * resto carries filtro and aoAbrir untouched to the row; the client goes down as plain text, which
 * memo compares by value.
 */
export const GradeDosPostos = ({ agenda, linhas, ...resto }: Props) => (
  <Grade titulo="Postos" dias={agenda.dias} hoje={agenda.hoje}>
    <ListaLonga itens={linhas} idDe={({ posto }) => posto.id} alturaDoItem={49}>
      {linha => (
        <LinhaDoPosto
          linha={linha}
          cliente={agenda.clienteDe.get(linha.posto.clienteId)?.nome ?? 'Sem cliente'}
          {...resto}
        />
      )}
    </ListaLonga>
    <p className="flex flex-wrap gap-x-4 gap-y-1 px-3 py-2 text-xs text-slate-600">
      <span>O número são as vagas a cobrir.</span>
      <span className="flex items-center gap-1.5">
        <span className="size-3 rounded-sm border border-dashed border-slate-500" /> falta publicar
      </span>
      <span className="flex items-center gap-1.5">
        <span className="size-1.5 rounded-full bg-red-600" /> alguém não apareceu
      </span>
      <span className="flex items-center gap-1.5">
        <span className="size-1.5 rounded-full bg-indigo-500" /> feriado
      </span>
    </p>
  </Grade>
)
