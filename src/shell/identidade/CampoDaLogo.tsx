/*
 * Lets the person choose, replace or remove the logo, which travels as a data URL string. A
 * visible button opens the hidden file input, `receber` converts the file through `carregarLogo`,
 * and `aoMudar` delivers the result to the parent, which owns the value. An empty string means no
 * logo.
 */
import { ImagePlus } from 'lucide-react'
import { useRef, useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { carregarLogo } from './logo'

interface Props {
  valor: string
  aoMudar: (dataUrl: string) => void
}

export function CampoDaLogo({ valor, aoMudar }: Props) {
  const notify = useToast()
  const escolher = useRef<HTMLInputElement>(null)
  const [lendo, setLendo] = useState(false)

  async function receber(arquivo: File | undefined) {
    // An empty selection leaves the current logo alone.
    if (!arquivo) return
    setLendo(true)
    try {
      // If the conversion fails, `aoMudar` is never reached: the earlier logo stays and the error
      // goes to a toast.
      aoMudar(await carregarLogo(arquivo))
    } catch (erro) {
      notify(erro, 'error')
    } finally {
      // Runs after a failure too, otherwise the button would stay disabled.
      setLendo(false)
    }
  }

  return (
    <div className="flex flex-wrap items-center gap-3">
      <div className="flex size-16 shrink-0 items-center justify-center rounded-md border border-slate-200 bg-slate-50 p-1.5">
        {valor ? (
          <img src={valor} alt="Logo atual" className="max-h-full max-w-full object-contain" />
        ) : (
          <ImagePlus aria-hidden size={22} className="text-slate-400" />
        )}
      </div>
      <input
        ref={escolher}
        type="file"
        accept="image/png,image/jpeg,image/webp"
        aria-label="Arquivo da logo"
        tabIndex={-1}
        className="sr-only"
        onChange={evento => {
          // The file is taken out before the input is cleared, since clearing empties its list.
          void receber(evento.target.files?.[0])
          // Escolher de novo o mesmo arquivo também conta.
          evento.target.value = ''
        }}
      />
      <Botao variante="secundario" disabled={lendo} onClick={() => escolher.current?.click()}>
        {valor ? 'Trocar logo' : 'Escolher logo'}
      </Botao>
      {valor && (
        <Botao variante="fantasma" onClick={() => aoMudar('')}>
          Remover
        </Botao>
      )}
    </div>
  )
}
