/*
 * Wraps the provider and certificate requests as typed calls to nfseAcao, each fixing its own
 * action name so that callers pass only the data; results and failures come back through the
 * returned value.
 */
import { nfseAcao } from '../notas/nfse'

export const lerSituacaoDoProvedor = () => nfseAcao({ acao: 'situacaoDoProvedor' })

export const enviarCertificadoFiscal = (envio: { empresaId: string; pfxBase64: string; senha: string }) =>
  nfseAcao({ acao: 'enviarCertificado', ...envio })

export const apagarCertificadoFiscal = (empresaId: string) => nfseAcao({ acao: 'apagarCertificado', empresaId })

export const guardarTokenDoProvedor = (token: { tipo: 'master'; token: string }) =>
  nfseAcao({ acao: 'guardarToken', ...token })

export const regerarSegredoDoAviso = () => nfseAcao({ acao: 'regerarSegredo' })
