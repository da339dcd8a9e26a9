import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { naoApaga } from '@nuvem/comum/mudanca'
import type { Ator } from '@/sessao/permissoes/ator'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { lancaDespesas } from '../direitos'
import type { AlertaDeCaixa } from './ajustesDoCaixa'

/** O aviso leva por e-mail os números do grupo inteiro: quem só vê uma parte dele não escolhe quem o recebe. */
export const ajustaOCaixa = (quem: Ator): boolean => lancaDespesas(quem) && !limitesDaPessoa('faturas', quem).length

const alertaServe = ({ emails, saldoMinimoCentavos, carenciaDeDias }: AlertaDeCaixa) =>
  Array.isArray(emails) &&
  emails.every(email => typeof email === 'string') &&
  [saldoMinimoCentavos, carenciaDeDias].every(numero => Number.isSafeInteger(numero) && numero >= 0)

export function gravaOsAjustesDoCaixa(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const alerta = mudanca.depois?.alertaCaixa as AlertaDeCaixa | undefined
  return ajustaOCaixa(quem) && naoApaga(mudanca) && (!alerta || alertaServe(alerta))
}
