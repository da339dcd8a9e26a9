/*
 * Builds account labels: a sender named Caixa reads "Caixa (address)", an unnamed one shows the
 * bare address.
 */
import type { ContaDeEmailPrincipal, Remetente } from '../tipos'

export const CONTA_PRINCIPAL = 'Conta principal'

export const rotuloDaPrincipal = (email: ContaDeEmailPrincipal | null): string =>
  email?.email ? `${CONTA_PRINCIPAL} (${email.email})` : CONTA_PRINCIPAL

export const rotuloDoRemetente = ({ nome, email }: Remetente): string => (nome ? `${nome} (${email})` : email)
