/*
 * Decides what the digital signature step shows: a notice when the signature is in, nothing when
 * no offered method is digital, or else the choice and the panel of the current method. The method
 * and the finished signature belong to the parent. The panels also get a failure handler made
 * here, which asks the server whether the signature went in after all.
 */
import type { LinkDeQuemAssina } from '../assinar/arquivosDoLink'
import type { PedirNoLink } from '../assinar/pedirNoLink'
import type { ReacaoAoErro } from '../assinar/reacaoAoErro'
import type { VistaDeQuemAssina } from '../contratos'
import { ehDigital } from '../envelope/metodos'
import type { MetodoDeAssinatura } from '../tipos'
import { AssinaturaComCertificado } from './AssinaturaComCertificado'
import { AssinaturaPelaContaDoCidadao } from './AssinaturaPelaContaDoCidadao'
import { AvisoDeAssinaturaDigitalFeita } from './AvisoDeAssinaturaDigitalFeita'
import { EscolhaDoMetodo } from './EscolhaDoMetodo'
import type { DigitalFeita } from './metodos'

export interface PropsDaDigital {
  link: LinkDeQuemAssina
  vista: VistaDeQuemAssina
  cor: string
  pedir: PedirNoLink
  /** O link morreu, ou a confirmação venceu. */
  aoSair: (reacao: ReacaoAoErro) => void
  aoFalhar: () => void
  aoConcluir: (feita: DigitalFeita) => void
}

interface Props extends Omit<PropsDaDigital, 'aoFalhar'> {
  metodo: MetodoDeAssinatura
  feita: DigitalFeita | null | undefined
  aoEscolher: (metodo: MetodoDeAssinatura) => void
}

/** A quem só assina com o código, não se pergunta nada. */
export function PassoDigital({ metodo, feita, aoEscolher, ...resto }: Props) {
  const { pedir, aoConcluir } = resto
  const { metodos } = resto.vista.eu
  /** A assinatura pode ter entrado, e só a resposta se ter perdido: repetida, seria recusada sempre. */
  const verSeEntrou = () =>
    pedir({ acao: 'abrir' }).then(
      ({ assinaturaDigital }) => assinaturaDigital && aoConcluir(assinaturaDigital),
      () => {},
    )
  // If abrir brings a signature, aoConcluir ends the step as if the lost answer had arrived; if
  // abrir fails too, nothing changes.
  const props = { ...resto, aoFalhar: () => void verSeEntrou() }
  // Comes before the other checks, so a finished signature takes the place of the choice and its
  // panels.
  if (feita) return <AvisoDeAssinaturaDigitalFeita {...feita} />
  if (!metodos.some(ehDigital)) return null
  return (
    <>
      <EscolhaDoMetodo metodos={metodos} escolhido={metodo} cor={props.cor} aoEscolher={aoEscolher} />
      {metodo === 'certificado' && <AssinaturaComCertificado {...props} />}
      {metodo === 'govbr' && <AssinaturaPelaContaDoCidadao {...props} />}
    </>
  )
}
