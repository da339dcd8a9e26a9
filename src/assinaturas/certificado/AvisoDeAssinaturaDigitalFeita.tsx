/*
 * Confirms that the digital signature went into the document, naming the signer and, when present,
 * ac. A como other than cidadao gets the certificate wording, and the text sends the person on to
 * finish.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CONTA_DO_GOVERNO } from '../envelope/governo'
import type { DigitalFeita } from './metodos'

export const AvisoDeAssinaturaDigitalFeita = ({ titular, ac, como }: DigitalFeita) => (
  <Aviso gravidade="certo" papel="status" className="text-base!">
    <p className="font-semibold">A sua assinatura digital entrou no documento</p>
    <p>
      {como === 'cidadao' ? `Pela conta ${CONTA_DO_GOVERNO}` : 'Com o certificado digital'} de{' '}
      <strong>{titular}</strong>
      {ac && ` (${ac})`}. Agora marque as duas caixas abaixo e toque no botão para concluir.
    </p>
  </Aviso>
)
