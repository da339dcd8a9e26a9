import { LogIn, LogOut, Undo2, Utensils } from 'lucide-react'
import type { ComponentProps } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import type { TipoDeBatida } from '../tipos'
import type { AparenciaDoRelogio } from './aparencia'
import { FORMA_DO_BOTAO } from './TelaDoRelogio'

const TECLAS = {
  Entrada: { Icone: LogIn, cor: 'bg-emerald-700' },
  'Saída Almoço': { Icone: Utensils, cor: 'bg-amber-700' },
  'Retorno Almoço': { Icone: Undo2, cor: 'bg-blue-700' },
  Saída: { Icone: LogOut, cor: 'bg-red-700' },
}

interface Props extends ComponentProps<'button'> {
  tipo: TipoDeBatida
  botao: AparenciaDoRelogio['botao']
}

/** O botão de uma batida, com a cor e o ícone do tipo e a forma do modelo. O tamanho é de quem o usa. */
export function TeclaDaBatida({ tipo, botao, className, children, ...resto }: Props) {
  const { Icone, cor } = TECLAS[tipo]
  return (
    <button
      type="button"
      className={juntarClasses(
        'flex items-center justify-center gap-[0.5em] font-semibold text-white disabled:opacity-40',
        cor,
        FORMA_DO_BOTAO[botao.forma],
        className,
      )}
      {...resto}
    >
      {botao.icone && <Icone aria-hidden className="size-[1.2em] shrink-0" />}
      {children}
    </button>
  )
}
