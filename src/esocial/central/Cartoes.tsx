/*
 * Shows the state of the eSocial queue as four cards: refused events, events to send, the
 * environment and the certificate. The counts come from the open events, and each click leads to
 * the tab where the matter is handled.
 */
import { useMemo } from 'react'
import { nomeDoAmbiente } from '@/cadastro/esocial/ambiente'
import { agoraEmISO } from '@/data/calendario/fuso'
import { CartaoDaCentral } from '../confirmacao/paineis'
import { leituraDoCertificado } from './certificado'
import { contagensDaFila } from './mensagens'
import type { Central, PropsDaAba } from './useCentral'

interface PropsDoCertificado extends Pick<Central, 'situacao'> {
  agoraISO: string
  aoAbrir: () => void
}

/**
 * Clickable only when there is certificate data or an error to look at; with neither, the card
 * merely informs.
 */
const CartaoDoCertificado = ({ situacao, agoraISO, aoAbrir }: PropsDoCertificado) => (
  <CartaoDaCentral
    rotulo="Certificado"
    {...leituraDoCertificado(situacao, agoraISO)}
    aoClicar={situacao.dados || situacao.erro ? aoAbrir : undefined}
  />
)

/**
 * Needs a text for each environment, since the card looks it up directly by `ambiente`.
 */
const APOIO_DO_AMBIENTE = {
  falso: 'nada sai deste sistema',
  restrita: 'não vale para a fiscalização',
  producao: 'vale para a fiscalização',
  desligado: 'nada é gerado nem enviado',
}

export function Cartoes({ central: { abertos, ambiente, situacao, abrirAba } }: PropsDaAba) {
  // Recounted only when the list of open events changes, not on every render.
  const { recusados, paraEnviar, noGoverno } = useMemo(() => contagensDaFila(abertos), [abertos])
  return (
    <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
      <CartaoDaCentral
        rotulo="Recusados"
        valor={recusados.length}
        tom={recusados.length ? 'ruim' : 'neutro'}
        apoio="pedem correção"
        aoClicar={() => abrirAba('acao')}
      />
      <CartaoDaCentral
        rotulo="Para enviar"
        valor={paraEnviar.length}
        tom={paraEnviar.length ? 'atencao' : 'neutro'}
        apoio={`e ${noGoverno.length} no governo, sem resposta`}
        aoClicar={() => abrirAba('acao')}
      />
      <CartaoDaCentral
        rotulo="Ambiente"
        valor={nomeDoAmbiente(ambiente)}
        apoio={APOIO_DO_AMBIENTE[ambiente]}
        aoClicar={() => abrirAba('ambiente')}
      />
      <CartaoDoCertificado situacao={situacao} agoraISO={agoraEmISO()} aoAbrir={() => abrirAba('ambiente')} />
    </div>
  )
}
