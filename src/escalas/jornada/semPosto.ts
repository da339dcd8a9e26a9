import { recebeTudo } from '@/data/leituras/recebeTudo'
import { comInicialMaiuscula } from '@/data/texto/basico'
import type { LotacaoPrincipal } from './lotacao'

/**
 * Se quem não tem lotação entre as lidas não tem mesmo posto. O limite por empresa esconde as pessoas com as lotações delas; o de
 * clientes ou de postos deixa ver a pessoa, e esconde onde ela trabalha.
 */
export const veOndeTodosTrabalham = (): boolean => recebeTudo('postos')

/** O que se diz de quem não tem lotação entre as lidas: `seNaoTemPosto('Reserva técnica')`. */
export function seNaoTemPosto(semPosto: string): string {
  if (veOndeTodosTrabalham()) return semPosto
  const entreOsVistos = 'sem posto entre os que você vê'
  return /^\p{Lu}/u.test(semPosto) ? comInicialMaiuscula(entreOsVistos) : entreOsVistos
}

export const semLotacao = (): LotacaoPrincipal => ({
  postoId: '',
  postoNome: seNaoTemPosto('sem lotação ativa'),
  clienteId: '',
  clienteNome: '—',
  outras: 0,
})
