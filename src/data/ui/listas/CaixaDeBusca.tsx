import { Search, X } from 'lucide-react'
import { useRef } from 'react'
import { juntarClasses } from '../../texto/basico'
import { BotaoIcone } from '../pagina/Botao'

interface PropsDaBusca {
  valor: string
  onChange: (texto: string) => void
  placeholder?: string
  className?: string
}

export function CaixaDeBusca({ valor, onChange, placeholder = 'Buscar…', className }: PropsDaBusca) {
  const campo = useRef<HTMLInputElement>(null)
  return (
    <div data-sem-aviso className={juntarClasses('relative min-w-48 flex-1', className)}>
      <Search aria-hidden size={16} className="pointer-events-none absolute inset-y-0 left-3 my-auto text-slate-400" />
      <input
        ref={campo}
        type="text"
        enterKeyHint="search"
        autoComplete="off"
        aria-label={placeholder}
        placeholder={placeholder}
        value={valor}
        onChange={evento => onChange(evento.target.value)}
        className="campo pr-11 pl-9"
      />
      {valor && (
        <BotaoIcone
          title="Limpar a busca"
          onClick={() => {
            onChange('')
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
