import type { VistaDeQuemAssina } from '../contratos'
import { assinaPelaEmpresa } from '../envelope/situacao'
import type { ModoDoEnvelope, Signatario } from '../tipos'

/** Muda com qualquer palavra abaixo: o histórico diz qual delas a pessoa aceitou. */
const VERSAO = '2026-12'

const LEITURA: Readonly<Record<ModoDoEnvelope, string>> = {
  assinatura: 'Li o documento inteiro.',
  ciencia: 'Li o documento inteiro e estou ciente do que ele diz.',
  espelho: 'Conferi os meus horários neste espelho de ponto.',
}

export const LEITURA_DO_LOTE = 'Li os documentos marcados.'

export const TERMOS =
  'Concordo em assinar eletronicamente. O código que confirmei, a minha assinatura, a data, a hora e o endereço de internet ficam guardados como prova, e valem como se eu assinasse no papel.'

/** Quem assina pela empresa não bateu aquele ponto, nem é a ele que se dá ciência. */
export const textosDaAssinatura = (
  modo: ModoDoEnvelope,
  quem: Pick<Signatario, 'usuarioId'>,
): Omit<VistaDeQuemAssina['textos'], 'motivosDeRecusa'> => ({
  versao: VERSAO,
  leitura: LEITURA[assinaPelaEmpresa(quem) ? 'assinatura' : modo],
  termos: TERMOS,
})
