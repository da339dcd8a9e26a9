/*
 * Chooses a decorative mark for a severity: an icon for the two ends of the scale, a small dot for
 * what lies between.
 */
import { CircleAlert, CircleCheck } from 'lucide-react'
import { juntarClasses } from '../../texto/basico'

export type Gravidade = 'impede' | 'atencao' | 'info' | 'certo'

interface PropsDoIcone {
  gravidade?: Gravidade
  className?: string
}

/** Só para os olhos: quem diz a gravidade é o texto ao lado. */
export function IconeDeGravidade({ gravidade, className }: PropsDoIcone) {
  if (gravidade === 'impede')
    return <CircleAlert aria-hidden size={15} className={juntarClasses('shrink-0 text-red-600', className)} />
  if (gravidade === 'certo')
    return <CircleCheck aria-hidden size={15} className={juntarClasses('shrink-0 text-emerald-600', className)} />
  // 'info' and an absent severity also land here and get a hollow ring. The outer box measures the
  // same 15 pixels as the icons, so text beside it starts at the same place with either kind of
  // mark.
  return (
    <span
      aria-hidden
      className={juntarClasses('inline-flex size-[15px] shrink-0 items-center justify-center', className)}
    >
      <span
        className={juntarClasses(
          'size-2 rounded-full',
          gravidade === 'atencao' ? 'bg-amber-500' : 'border-[1.5px] border-slate-400',
        )}
      />
    </span>
  )
}

export const MarcaDeGravidade = ({ gravidade }: { gravidade?: Gravidade }) => <IconeDeGravidade gravidade={gravidade} />
