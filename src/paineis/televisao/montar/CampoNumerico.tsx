import { Minus, Plus } from 'lucide-react'
import { useId } from 'react'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { noIntervalo } from '@/data/ui/graficos/medidas'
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
  const mudar = (novo: number) => aoMudar(noIntervalo(novo, min, max))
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
        value={valor}
        aoMudar={texto => {
          const lido = Math.round(Number(texto))
          if (texto.trim() && Number.isFinite(lido)) mudar(lido)
        }}
        className="w-16 text-center"
      />
      <BotaoIcone title={`Mais: ${rotulo}`} disabled={valor >= max} onClick={() => mudar(valor + 1)}>
        <Plus aria-hidden size={16} />
      </BotaoIcone>
    </div>
  )
}
