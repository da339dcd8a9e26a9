import type { VistaDeQuemAssina } from '../contratos'
import type { ModoDoEnvelope } from '../tipos'

/** Muda com qualquer palavra abaixo: a prova guarda qual delas a pessoa aceitou. */
const VERSAO = '2026-12'

const LEITURA: Readonly<Record<ModoDoEnvelope, string>> = {
  assinatura: 'Li o documento inteiro.',
  ciencia: 'Li o documento inteiro e estou ciente do que ele diz.',
  espelho: 'Conferi os meus horários neste espelho de ponto.',
}

const TERMOS =
  'Concordo em assinar eletronicamente. O código que confirmei, a minha assinatura, a data, a hora e o endereço de internet ficam guardados como prova, e valem como se eu assinasse no papel.'

export const textosDaAssinatura = (modo: ModoDoEnvelope, motivosDeRecusa: string[]): VistaDeQuemAssina['textos'] => ({
  versao: VERSAO,
  leitura: LEITURA[modo],
  termos: TERMOS,
  motivosDeRecusa,
})
