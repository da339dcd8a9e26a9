/*
 * Copies a text and shows the outcome: on success the button switches icon and label for two
 * seconds, and on refusal a toast asks the person to copy by hand. The state copiado drives both
 * the look and the timer that undoes it.
 */
import { Check, Copy } from 'lucide-react'
import { useEffect, useState } from 'react'
import { copiarTexto } from '../../aparelho/copiar'
import { useToast } from '../avisos/toasts'
import { Botao } from './Botao'

const COPIADO_MS = 2_000

/** Nulo quando copiou; senão, o que dizer. */
const copiarNaAreaDeTransferencia = async (texto: string): Promise<string | null> =>
  (await copiarTexto(texto)) ? null : 'Não consegui copiar (o navegador recusou). Selecione o texto e copie à mão.'

export function BotaoCopiar({ texto, rotulo = 'Copiar' }: { texto: string; rotulo?: string }) {
  const notificar = useToast()
  const [copiado, setCopiado] = useState(false)
  useEffect(() => {
    if (!copiado) return
    const relogio = setTimeout(() => setCopiado(false), COPIADO_MS)
    // Clears the timer if the button leaves the screen before the two seconds are up.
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
