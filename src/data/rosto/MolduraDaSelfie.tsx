/*
 * Draws the selfie camera from the state and video ref returned by useCapturaSelfie, and keeps no
 * state of its own.
 */
import { juntarClasses } from '../texto/basico'
import { Dito } from '../ui/avisos/Dito'
import { Cartao } from '../ui/pagina/Cartao'
import type { useCapturaSelfie } from './useCapturaSelfie'
import { VisorDoRosto } from './VisorDoRosto'

interface Props {
  estado: ReturnType<typeof useCapturaSelfie>
  /** Da barra de progresso. */
  cor: string
}

/**
 * progresso goes straight into a CSS percentage, so it is expected between 0 and 100. An error
 * wins over the guidance message, and an empty string in either falls through to the next text.
 */
export const MolduraDaSelfie = ({ estado: { videoRef, situacao, progresso, mensagem, erro }, cor }: Props) => (
  <Cartao className="mx-auto w-full max-w-sm">
    <VisorDoRosto videoRef={videoRef} situacao={situacao} emPe>
      <div
        aria-hidden
        className="absolute bottom-0 left-0 h-1.5 transition-[width]"
        style={{ width: `${progresso}%`, backgroundColor: cor }}
      />
    </VisorDoRosto>
    <Dito className={juntarClasses('mt-3 min-h-12 text-center font-medium', erro && 'text-red-700')}>
      {erro || mensagem || 'Enquadre o rosto no oval'}
    </Dito>
  </Cartao>
)
