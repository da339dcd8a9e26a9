/*
 * Shows a labelled number with minus and plus buttons and a field for typing. While someone types,
 * the raw text lives in digitado and the parent hears nothing; leaving the field, Enter or the
 * save shortcut turns it into a number, and the buttons send theirs at once. Both routes pass
 * through mudar, which applies the limits.
 */
import { Minus, Plus } from 'lucide-react'
import { useId, useState } from 'react'
import { noIntervalo } from '@/data/texto/numeros'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoIcone } from '@/data/ui/pagina/Botao'

interface Props {
  rotulo: string
  valor: number
  min: number
  max: number
  aoMudar: (valor: number) => void
}

export function CampoNumerico({ rotulo, valor, min, max, aoMudar }: Props) {
  const id = useId()
  // null means nobody is typing, and the field then shows valor.
  const [digitado, setDigitado] = useState<string | null>(null)
  const mudar = (novo: number) => aoMudar(noIntervalo(novo, min, max))
  function aceitar() {
    // 12.6 becomes 13 before the limits apply. Blank text, which Number would read as 0, and text
    // that is no finite number change nothing. After Enter digitado is null, so the blur that
    // follows sends nothing more.
    const lido = Math.round(Number(digitado))
    if (digitado?.trim() && Number.isFinite(lido)) mudar(lido)
    setDigitado(null)
  }
  return (
    <div className="flex items-center gap-1">
      <label htmlFor={id} className="min-w-0 flex-1 text-sm text-slate-700">
        {rotulo}
      </label>
      <BotaoIcone title={`Menos: ${rotulo}`} disabled={valor <= min} onClick={() => mudar(valor - 1)}>
        <Minus aria-hidden size={16} />
      </BotaoIcone>
      <CampoTexto
        id={id}
        type="number"
        min={min}
        max={max}
        value={digitado ?? valor}
        aoMudar={setDigitado}
        onBlur={aceitar}
        onKeyDown={({ key, ctrlKey, metaKey }) => {
          // Ctrl+S salva sem sair do campo.
          if (key === 'Enter' || ((ctrlKey || metaKey) && key.toLowerCase() === 's')) aceitar()
        }}
        className="w-16 text-center"
      />
      <BotaoIcone title={`Mais: ${rotulo}`} disabled={valor >= max} onClick={() => mudar(valor + 1)}>
        <Plus aria-hidden size={16} />
      </BotaoIcone>
    </div>
  )
}
