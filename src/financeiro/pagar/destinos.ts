import type { ParteDoRateio } from '@/data/lancamentos/despesa'
import { seNaoVeio } from '@/data/leituras/recebeTudo'

type Destino = Partial<Pick<ParteDoRateio, 'postoId' | 'centroCustoId'>>

export const ESTRUTURA_GERAL = '__estrutura'

/** Postos e setores dividem a mesma lista: "p:" e "s:" dizem qual é qual. Vazio é a estrutura. */
export const valorDoDestino = ({ postoId, centroCustoId }: Destino): string =>
  postoId ? `p:${postoId}` : centroCustoId ? `s:${centroCustoId}` : ''

export const destinoDoValor = (valor: string) => ({
  postoId: valor.startsWith('p:') ? valor.slice(2) : '',
  centroCustoId: valor.startsWith('s:') ? valor.slice(2) : '',
})

/** `nome` é o do cadastro; o posto que não chegou a quem pergunta não passa por estrutura. */
export const destinoPorExtenso = ({ postoId }: Destino, nome: string | undefined): string =>
  nome ?? (postoId ? seNaoVeio('postos', 'Posto removido') : 'Estrutura')
