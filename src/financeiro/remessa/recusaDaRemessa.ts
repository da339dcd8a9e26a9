/*
 * Holds the rules for generating a bank file and for taking an account out of it, answered as a
 * sentence for the user, or null when there is nothing to refuse.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { DESPESAS_POR_CHAMADA } from '@/data/lancamentos/despesa'

export const SEM_CONTA_QUE_PAGA = 'Escolha a conta que paga.'

export function erroDaDataDaRemessa(dataPagamento: Dia, hoje: Dia): string | null {
  if (!ehDiaIso(dataPagamento)) return 'Informe a data do pagamento.'
  // ISO days sort as text, so this comparison relies on the format check above; today itself
  // passes.
  return dataPagamento < hoje ? 'A data do pagamento já passou: o banco só paga de hoje em diante.' : null
}

export function recusaDaRemessa(dataPagamento: Dia, hoje: Dia, quantasEntram: number): string | null {
  const erroDaData = erroDaDataDaRemessa(dataPagamento, hoje)
  if (erroDaData) return erroDaData
  if (quantasEntram > DESPESAS_POR_CHAMADA) return `Um arquivo leva até ${DESPESAS_POR_CHAMADA} contas: marque menos.`
  return quantasEntram
    ? null
    : 'Nenhuma das despesas marcadas pode entrar no arquivo — a lista “ficam de fora” diz o motivo de cada uma.'
}

/**
 * Spaces around the text do not count: " erro " has four letters and is refused.
 */
export const recusaDaRetirada = (motivo: string): string | null =>
  motivo.trim().length < 5 ? 'Escreva o motivo (fica na trilha).' : null
