/*
 * Edits a list of records as cards that can be added, removed and moved up or down, while the
 * caller draws the fields inside each card. Nothing is stored here: each action copies `itens`,
 * changes the copy and passes it to `mudar`, so the parent has to give the new list back.
 */
import { ArrowDown, ArrowUp } from 'lucide-react'
import type { ReactNode } from 'react'
import { BotaoIcone } from '../pagina/Botao'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha, NotaDoFormulario } from './linhas'
import { GradeDoFormulario } from './secoes'

interface Props<T> {
  itens: readonly T[]
  mudar: (itens: T[]) => void
  /**
   * Must return an item with an id not yet in the list: the id is the card's key, and removing
   * takes out each item that has it.
   */
  novo: () => T
  rotuloDeAdicionar: string
  vazio: string
  /**
   * The fields send only what changed; the rest of the item is kept by the merge below.
   */
  campos: (item: T, mudar: (mudanca: Partial<T>) => void) => ReactNode
  /** A menor largura de uma coluna. */
  minimo?: string
  /** A posição conta de 1. */
  titulo: (item: T, posicao: number) => string
}

export function ListaRepetivel<T extends { id: string }>(props: Props<T>) {
  const { itens, mudar, novo, rotuloDeAdicionar, vazio, campos, minimo, titulo } = props
  // Both reads come from the original `itens`, so neither item is lost: with [x, y, z], `trocar(1,
  // 0)` gives [y, x, z]. Both positions must exist, which the disabled buttons at the two ends
  // ensure.
  const trocar = (a: number, b: number) => mudar(itens.with(a, itens[b]!).with(b, itens[a]!))
  return (
    <div className="flex flex-col gap-3">
      {itens.length === 0 && <NotaDoFormulario>{vazio}</NotaDoFormulario>}
      {itens.map((item, i) => {
        const nome = titulo(item, i + 1)
        const acoes = (
          <>
            {itens.length > 1 && (
              <>
                <BotaoIcone
                  title="Subir"
                  aria-label={`Subir: ${nome}`}
                  disabled={i === 0}
                  onClick={() => trocar(i, i - 1)}
                >
                  <ArrowUp aria-hidden size={16} />
                </BotaoIcone>
                <BotaoIcone
                  title="Descer"
                  aria-label={`Descer: ${nome}`}
                  disabled={i === itens.length - 1}
                  onClick={() => trocar(i, i + 1)}
                >
                  <ArrowDown aria-hidden size={16} />
                </BotaoIcone>
              </>
            )}
            <BotaoRemover onClick={() => mudar(itens.filter(({ id }) => id !== item.id))} />
          </>
        )
        return (
          <CartaoDeLinha key={item.id} titulo={nome} acoes={acoes}>
            <GradeDoFormulario minimo={minimo}>
              {campos(item, mudanca => mudar(itens.with(i, { ...item, ...mudanca })))}
            </GradeDoFormulario>
          </CartaoDeLinha>
        )
      })}
      <BotaoAdicionar onClick={() => mudar([...itens, novo()])}>{rotuloDeAdicionar}</BotaoAdicionar>
    </div>
  )
}
