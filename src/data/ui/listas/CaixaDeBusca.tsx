/*
 * A search field whose text changes at once, while the work the parent does with it runs at lower
 * priority. Typing and clearing both go through mudar, which shows the new text and then reports
 * it. The parent still owns the value.
 */
import { Search, X } from 'lucide-react'
import { startTransition, useOptimistic, useRef } from 'react'
import { juntarClasses } from '../../texto/basico'
import { BotaoIcone } from '../pagina/Botao'

interface PropsDaBusca {
  valor: string
  aoMudar: (texto: string) => void
  placeholder?: string
  autoFocus?: boolean | undefined
  className?: string
}

/** A letra aparece no campo antes de a tela refazer a lista: quem digita depressa não espera por ela. */
export function CaixaDeBusca({ valor, aoMudar, placeholder = 'Buscar…', autoFocus, className }: PropsDaBusca) {
  const campo = useRef<HTMLInputElement>(null)
  // Shows what was typed while the transition is pending, then goes back to valor. A parent that
  // ignores the change therefore sees its old text return.
  const [escrito, escrever] = useOptimistic(valor)
  const mudar = (texto: string) =>
    startTransition(() => {
      // Has to be called inside the transition, as React requires for optimistic updates.
      escrever(texto)
      aoMudar(texto)
    })
  return (
    <div data-sem-aviso className={juntarClasses('relative min-w-32 flex-1 sm:min-w-48', className)}>
      <Search aria-hidden size={16} className="pointer-events-none absolute inset-y-0 left-3 my-auto text-slate-400" />
      <input
        ref={campo}
        type="text"
        enterKeyHint="search"
        autoComplete="off"
        spellCheck={false}
        // biome-ignore lint/a11y/noAutofocus: só a tela que é uma busca o pede.
        autoFocus={autoFocus}
        aria-label={placeholder}
        placeholder={placeholder}
        name="busca"
        value={escrito}
        onChange={evento => mudar(evento.target.value)}
        className="campo pr-11 pl-9"
      />
      {escrito && (
        <BotaoIcone
          title="Limpar a busca"
          onClick={() => {
            mudar('')
            // The clear button goes away with the text, so the focus moves to the field, without
            // scrolling the page.
            campo.current?.focus({ preventScroll: true })
          }}
          className="absolute inset-y-0 right-0"
        >
          <X aria-hidden size={16} />
        </BotaoIcone>
      )}
    </div>
  )
}
