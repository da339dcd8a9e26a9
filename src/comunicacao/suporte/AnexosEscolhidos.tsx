/*
 * Lets a person add files to a message and take them out again before it goes. The list belongs to
 * the parent: each change is handed over whole through `aoMudar`, and the component itself keeps
 * only a ref to the file picker, which the button clicks.
 */
import { Paperclip, X } from 'lucide-react'
import { useRef } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { MAXIMO_DE_ANEXOS } from './situacoes'

interface Props {
  arquivos: readonly File[]
  aoMudar: (arquivos: File[]) => void
  /**
   * Blocks both adding and removing while the message is on its way.
   */
  enviando?: boolean
}

/** Os arquivos que vão com a mensagem, e o botão que os escolhe. */
export function AnexosEscolhidos({ arquivos, aoMudar, enviando }: Props) {
  const seletor = useRef<HTMLInputElement>(null)
  const notificar = useToast()
  function juntar(novos: readonly File[]) {
    // New files go to the end, so the cut below drops the latest and keeps those already chosen.
    const todos = [...arquivos, ...novos]
    // Going over the limit warns but does not refuse the whole choice: with one place left and
    // three files picked, the first enters and two stay out.
    if (todos.length > MAXIMO_DE_ANEXOS)
      notificar(`Cada mensagem leva até ${MAXIMO_DE_ANEXOS} anexos. Mande os outros numa segunda.`, 'error')
    aoMudar(todos.slice(0, MAXIMO_DE_ANEXOS))
  }
  return (
    <div className="flex min-w-0 flex-wrap items-center gap-2">
      <SeletorDeArquivo ref={seletor} multiple aria-label="Arquivos a anexar" aoEscolher={juntar} />
      <Botao
        variante="secundario"
        icone={<Paperclip aria-hidden size={16} />}
        disabled={enviando}
        onClick={() => seletor.current?.click()}
      >
        Anexar
      </Botao>
      {arquivos.map((arquivo, i) => (
        <span
          key={`${arquivo.name}-${arquivo.lastModified}-${arquivo.size}`}
          className="inline-flex max-w-56 items-center gap-1 rounded-md bg-slate-100 pl-2.5 text-sm text-slate-700"
        >
          <span className="truncate">{arquivo.name}</span>
          <BotaoIcone
            title={`Tirar ${arquivo.name}`}
            disabled={enviando}
            onClick={() => aoMudar(arquivos.filter((_, outro) => outro !== i))}
          >
            <X aria-hidden size={14} />
          </BotaoIcone>
        </span>
      ))}
    </div>
  )
}
