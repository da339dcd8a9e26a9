/*
 * Stacks the environment choice above the certificate, both fed by the same central object.
 */
import type { PropsDaAba } from '../central/useCentral'
import { Certificado } from './Certificado'
import { EscolhaDoAmbiente } from './EscolhaDoAmbiente'

export const AbaDoAmbiente = ({ central }: PropsDaAba) => (
  <>
    <EscolhaDoAmbiente central={central} />
    <Certificado central={central} />
  </>
)
