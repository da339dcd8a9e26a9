import { useState } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'

/** Depois de uma campanha chegam centenas de casos: os primeiros à vista, e os outros atrás de um botão. */
export function usePrimeiros<T>(itens: readonly T[], quantos = 3) {
  const [todos, setTodos] = useState(false)
  const resto = itens.length - quantos
  return {
    aVista: todos ? itens : itens.slice(0, quantos),
    botaoDoResto: resto > 0 && (
      <Botao variante="escritorio" className="mt-2" aria-expanded={todos} onClick={() => setTodos(!todos)}>
        {todos ? 'Mostrar menos' : `Mostrar mais ${resto}`}
      </Botao>
    ),
  }
}
