/*
 * Holds the editing state of the job table and derives from it what the screen shows. Saved jobs
 * and local edits are merged into one set of rows, each row is evaluated against its salary
 * floors, and the filter and search then pick the visible ones. Edits pass through a single
 * updater, while filter, search and touched rows live in a separate state.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useCallback, useMemo, useState } from 'react'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { pisosDoCargo } from '../cargos/salariosDosCargos'
import type { Cargo } from '../tipos'
import {
  abrirCargos,
  acompanharCargos,
  cargosMudaram,
  type EdicaoDosCargos,
  type LinhaDeCargo,
} from './edicaoDosCargos'
import { contagemDosFiltros, type FiltroDoCargo, filtrosDoCargo, situacaoDoPiso } from './situacaoDoPiso'

interface Recorte {
  filtro: FiltroDoCargo
  busca: string
  /** Linhas mexidas desde que o filtro foi posto: a que deixa de servir não some debaixo de quem está digitando. */
  mexidas: ReadonlySet<string>
}

const SEM_RECORTE: Recorte = { filtro: 'todos', busca: '', mexidas: new Set() }

/** A tabela de cargos em edição: o que está guardado, o que mudou aqui e o que aparece com os filtros. */
export function useCargosDaTela(guardados: readonly Cargo[], convencoes: readonly ConvencaoDaBiblioteca[]) {
  // Null means nothing was edited here, so the rows come straight from the saved jobs and the
  // table counts as unchanged.
  const [editada, setEditada] = useState<EdicaoDosCargos | null>(null)
  const [recorte, setRecorte] = useState(SEM_RECORTE)
  const edicao = useMemo(
    () => (editada ? acompanharCargos(editada, guardados) : abrirCargos(guardados)),
    [editada, guardados],
  )
  const { linhas } = edicao

  const editar = useCallback(
    (mudar: (linhas: readonly LinhaDeCargo[]) => readonly LinhaDeCargo[]) =>
      setEditada(antes => {
        // Repeats the merge inside the updater, because two edits in the same render must build on
        // each other rather than on the rows last drawn.
        const atual = antes ? acompanharCargos(antes, guardados) : abrirCargos(guardados)
        return { ...atual, linhas: mudar(atual.linhas) }
      }),
    [guardados],
  )

  const mudarCargo = useCallback(
    (id: string, mudanca: Partial<Cargo>) => {
      editar(atuais => atuais.map(l => (l.id === id ? { ...l, cargo: { ...l.cargo, ...mudanca } } : l)))
      // Returning the same object for a row already marked avoids a new state at each keystroke.
      setRecorte(r => (r.mexidas.has(id) ? r : { ...r, mexidas: new Set([...r.mexidas, id]) }))
    },
    [editar],
  )
  const removerCargo = useCallback((id: string) => editar(atuais => atuais.filter(l => l.id !== id)), [editar])

  const avaliadas = useMemo(
    () =>
      linhas.map(linha => {
        const situacao = situacaoDoPiso(linha.cargo, pisosDoCargo(linha.cargo, convencoes))
        return { linha, filtros: filtrosDoCargo(linha.cargo, situacao) }
      }),
    [linhas, convencoes],
  )
  const visiveis = useMemo(() => {
    const { filtro, busca, mexidas } = recorte
    // Used for membership alone: the result keeps the table's order, not the search ranking. It
    // compares by identity, so the search must hand back the same objects it received.
    const achados = new Set(
      buscarEOrdenar(avaliadas, busca, ({ linha }) => linha.cargo.nome, {
        extraDe: ({ linha }) => linha.cargo.cbo,
        manterOrdemSemBusca: true,
      }),
    )
    return avaliadas
      .filter(a => mexidas.has(a.linha.id) || (a.filtros.includes(filtro) && achados.has(a)))
      .map(({ linha }) => linha)
  }, [avaliadas, recorte])

  return {
    linhas,
    visiveis,
    contagem: useMemo(() => contagemDosFiltros(avaliadas.map(({ filtros }) => filtros)), [avaliadas]),
    mudou: useMemo(() => editada !== null && cargosMudaram(edicao), [editada, edicao]),
    filtro: recorte.filtro,
    busca: recorte.busca,
    // A new filter or search forgets the touched rows, which would otherwise stay visible without
    // matching it.
    filtrar: (mudanca: Partial<Pick<Recorte, 'filtro' | 'busca'>>) =>
      setRecorte(r => ({ ...r, ...mudanca, mexidas: new Set() })),
    mudarCargo,
    removerCargo,
    acrescentar: (cargo: Cargo) => {
      // The new row goes on top with nothing saved behind it, and the filter and search are
      // cleared because they could hide it.
      editar(atuais => [{ id: novoId(), cargo, guardado: null }, ...atuais])
      setRecorte(SEM_RECORTE)
    },
    /** Volta ao que está guardado: depois de gravar, ou para desistir. */
    recomecar: () => {
      setEditada(null)
      setRecorte(r => ({ ...r, mexidas: new Set() }))
    },
  }
}
