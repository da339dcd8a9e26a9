/*
 * A copy button that says for a moment that it worked, and a sample block that uses it. A refusal
 * by the browser goes to a toast, and the button keeps its usual label.
 */
import { Check, Copy } from 'lucide-react'
import { useEffect, useState } from 'react'
import { copiarTexto } from '@/data/aparelho/copiar'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'

const COPIADO_MS = 2_000

/** Nulo quando copiou; senão, o que dizer. */
const copiarNaAreaDeTransferencia = async (texto: string): Promise<string | null> =>
  (await copiarTexto(texto)) ? null : 'Não consegui copiar (o navegador recusou). Selecione o texto e copie à mão.'

export function BotaoCopiar({ texto, rotulo = 'Copiar' }: { texto: string; rotulo?: string }) {
  const notificar = useToast()
  const [copiado, setCopiado] = useState(false)
  // Runs only when copiado changes, so a second click within the two seconds doesn't extend them.
  // The cleanup cancels the timer if the button leaves the page first.
  useEffect(() => {
    if (!copiado) return
    const relogio = setTimeout(() => setCopiado(false), COPIADO_MS)
    return () => clearTimeout(relogio)
  }, [copiado])

  async function copiar() {
    const problema = await copiarNaAreaDeTransferencia(texto)
    if (problema) notificar(problema, 'error')
    else setCopiado(true)
  }

  const Icone = copiado ? Check : Copy
  return (
    <Botao variante="secundario" icone={<Icone aria-hidden size={16} />} onClick={copiar}>
      {copiado ? 'Copiado' : rotulo}
    </Botao>
  )
}

/**
 * Here the pre itself scrolls and takes the focus, with no section around it.
 */
export const BlocoDeExemplo = ({ titulo, texto }: { titulo: string; texto: string }) => (
  <div className="min-w-0">
    <div className="flex flex-wrap items-center justify-between gap-2">
      <h4 className="text-sm font-medium text-slate-900">{titulo}</h4>
      <BotaoCopiar texto={texto} />
    </div>
    {/* biome-ignore lint/a11y/noNoninteractiveTabindex: quem usa o teclado também tem de a rolar */}
    <pre tabIndex={0} className="mt-2 overflow-x-auto rounded-md bg-slate-100 p-3 text-xs leading-5">
      {texto}
    </pre>
  </div>
)
