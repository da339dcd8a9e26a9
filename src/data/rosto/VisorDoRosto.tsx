import type { ReactNode, Ref } from 'react'
import { juntarClasses } from '../texto/basico'
import { corDoEnquadramento, type SituacaoDoRosto } from './enquadramentoFacial'

interface PropsDoVisor {
  videoRef: Ref<HTMLVideoElement>
  situacao?: SituacaoDoRosto
  /** Em pé, para o celular; deitado, para a câmera do computador. */
  emPe?: boolean
  children?: ReactNode
}

/** A câmera da frente como um espelho, com o oval em que o rosto deve caber. */
export const VisorDoRosto = ({ videoRef, situacao = 'sem-rosto', emPe, children }: PropsDoVisor) => (
  <div
    className={juntarClasses('relative overflow-hidden rounded-lg bg-slate-900', emPe ? 'aspect-3/4' : 'aspect-4/3')}
  >
    <video
      ref={videoRef}
      muted
      playsInline
      aria-label="Câmera"
      className="absolute size-full -scale-x-100 object-cover"
    />
    <div
      aria-hidden
      className={juntarClasses(
        'absolute inset-0 m-auto h-[74%] rounded-[50%] border-[3px] shadow-[0_0_0_100vmax_rgb(15_23_42/0.35)] transition-colors',
        emPe ? 'w-[62%]' : 'w-[44%]',
      )}
      style={{ borderColor: corDoEnquadramento(situacao) }}
    />
    {children}
  </div>
)
