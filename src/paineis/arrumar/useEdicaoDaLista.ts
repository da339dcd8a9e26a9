/*
 * Narrows the whole-panel editor to the one list being arranged, general or of a role, and gives
 * its users operations on that list alone. Reads come from the current draft; changes are wrapped
 * back into a full arrangement before they reach the editor, so its history stores whole
 * arrangements. Labels and the reasons a card stays hidden are derived from the draft's card
 * choices.
 */
import { useMemo } from 'react'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { blocosDoPainel, porQueNaoAparece } from '../quadro/arranjo/blocos'
import { idDoCartao } from '../quadro/arranjo/idDaPeca'
import type { BlocoDoPainel, PecaDoPainel } from '../quadro/tipos'
import { comALista, type ListaDoArranjo, pecasDaLista } from './pecas'
import type { EditorDoPainel } from './useEditorDoPainel'
import type { OpcoesDaMudanca } from './useHistorico'

type Pecas = readonly PecaDoPainel[]

/** A lista que se arruma agora: a de todos, ou a de um papel. */
export function useEdicaoDaLista(editor: EditorDoPainel, qual: ListaDoArranjo, anunciar: (texto: string) => void) {
  const { arranjo, blocos: escolhas } = editor.rascunho
  const pecas = pecasDaLista(arranjo, qual)
  const blocos = useMemo(
    () => new Map<string, BlocoDoPainel>(blocosDoPainel({ blocos: [...escolhas] }).map(bloco => [bloco.id, bloco])),
    [escolhas],
  )
  /** Por que um cartão não aparece a todos os que veem esta lista. */
  const motivos = useMemo(() => {
    // The general list is read by the roles that have no list of their own, so giving a role one
    // changes this set.
    const leitores = qual ? [qual] : papeisDaEquipe.filter(papel => !arranjo.papeis[papel])
    return new Map(
      pecas.flatMap(({ id }) => {
        const bloco = blocos.get(idDoCartao(id))
        const razoes = bloco ? leitores.flatMap(papel => porQueNaoAparece(bloco, papel) ?? []) : []
        // A reason of type leitura takes precedence over others; failing that, the first one found
        // is shown.
        const razao = razoes.find(({ tipo }) => tipo === 'leitura') ?? razoes[0]
        return razao ? [[id, razao.texto]] : []
      }),
    )
  }, [pecas, blocos, qual, arranjo.papeis])

  // The piece's own title wins, then the card's, and the raw id is the last resort.
  const tituloDe = ({ id, titulo }: PecaDoPainel) => titulo ?? blocos.get(idDoCartao(id))?.titulo ?? id

  function mudar(novas: Pecas, { de, ...opcoes }: OpcoesDaMudanca<Pecas> = {}) {
    // Read from the history at the time of the call, not from the render, so the other lists are
    // taken at their latest state. The starting point de is a bare list too and needs the same
    // wrapping.
    const agora = editor.hist.ler().arranjo
    editor.mudarArranjo(comALista(agora, qual, novas), { ...opcoes, ...(de && { de: comALista(agora, qual, de) }) })
  }

  function tirar(id: string) {
    const peca = pecas.find(uma => uma.id === id)
    if (!peca) return
    mudar(pecas.filter(uma => uma !== peca))
    anunciar(`${tituloDe(peca)} tirado do painel. Ctrl+Z desfaz.`)
  }

  return { pecas, blocos, motivos, tituloDe, mudar, tirar, anunciar }
}

export type EdicaoDaLista = ReturnType<typeof useEdicaoDaLista>
