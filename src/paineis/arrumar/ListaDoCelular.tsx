/*
 * The narrow-screen counterpart of the grid: the same list, by subject, with buttons in place of
 * dragging. It shares `edicao` with the grid, so a change made in one is there in the other.
 * Moving a card replaces the list, announces the new position and then gives the focus back to a
 * button of that card.
 */
import { ArrowDown, ArrowUp, Pencil, X } from 'lucide-react'
import { useRef } from 'react'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { secoesDoArranjo } from '../quadro/arranjo/arranjo'
import { rotuloDaLargura } from '../quadro/arranjo/larguras'
import type { PecaDoPainel } from '../quadro/tipos'
import { andarNaLista, type Passo } from './pecas'
import type { EdicaoDaLista } from './useEdicaoDaLista'

interface Props {
  edicao: EdicaoDaLista
  aoEditar: (id: string) => void
}

export function ListaDoCelular({ edicao, aoEditar }: Props) {
  const { pecas, motivos, tituloDe, mudar, tirar, anunciar } = edicao
  const lista = useRef<HTMLDivElement>(null)

  // The position is announced counting from 1: a piece that lands at index 0 of a list of four is
  // read as "posição 1 de 4".
  function mover(peca: PecaDoPainel, passo: Passo) {
    const novas = andarNaLista(pecas, peca.id, passo)
    const lugar = novas.findIndex(({ id }) => id === peca.id)
    mudar(novas)
    anunciar(`${tituloDe(peca)}: posição ${lugar + 1} de ${novas.length}.`)
    // Waits for the next frame so that the buttons are looked up in the redrawn list, with their
    // new disabled state.
    requestAnimationFrame(() => {
      const botoes = lista.current?.querySelectorAll<HTMLButtonElement>(`[data-mover="${CSS.escape(peca.id)}"]`)
      // Both buttons carry the same data-mover and come in page order, up and then down. The pair
      // is arranged so that the first is the one just pressed, whichever the direction.
      const [subir, descer] = passo < 0 ? [botoes?.[0], botoes?.[1]] : [botoes?.[1], botoes?.[0]]
      // A disabled button can't take focus. If the second card goes up to first place, its up
      // button is disabled and the focus goes to the down button; without this, keyboard users
      // would lose their place.
      const mesmo = subir?.disabled ? descer : subir
      mesmo?.focus()
    })
  }

  // Up and down are disabled only at the ends of the whole list, so the first card of a later
  // section can still go up. The section's key is its first piece, which requires secoesDoArranjo
  // to give no empty section.
  return (
    <div ref={lista} className="flex flex-col gap-4">
      {secoesDoArranjo(pecas).map(({ secao, pecas: dela }) => (
        <section key={dela[0]!.id} className="cartao p-0">
          <h3 className="border-b border-slate-200 px-3 py-2 text-sm font-semibold text-slate-900">
            {secao ?? 'Sem assunto'}
          </h3>
          <ul className="divide-y divide-slate-200 text-sm">
            {dela.map(peca => {
              const titulo = tituloDe(peca)
              const motivo = motivos.get(peca.id)
              return (
                <li key={peca.id} className="flex items-center py-1 pr-1 pl-3">
                  <span className="min-w-0 flex-1">
                    <span className="block font-medium text-slate-900">{titulo}</span>
                    <span className="text-xs text-slate-600">
                      Largura: {rotuloDaLargura(peca.largura).toLowerCase()}
                      {motivo && ` · ${motivo}`}
                    </span>
                  </span>
                  <BotaoIcone
                    title={`Subir ${titulo}`}
                    data-mover={peca.id}
                    disabled={peca === pecas[0]}
                    onClick={() => mover(peca, -1)}
                  >
                    <ArrowUp aria-hidden size={18} />
                  </BotaoIcone>
                  <BotaoIcone
                    title={`Descer ${titulo}`}
                    data-mover={peca.id}
                    disabled={peca === pecas.at(-1)}
                    onClick={() => mover(peca, 1)}
                  >
                    <ArrowDown aria-hidden size={18} />
                  </BotaoIcone>
                  <BotaoIcone title={`Editar ${titulo}`} onClick={() => aoEditar(peca.id)}>
                    <Pencil aria-hidden size={18} />
                  </BotaoIcone>
                  <BotaoIcone title={`Tirar ${titulo}`} onClick={() => tirar(peca.id)}>
                    <X aria-hidden size={18} />
                  </BotaoIcone>
                </li>
              )
            })}
          </ul>
        </section>
      ))}
    </div>
  )
}
