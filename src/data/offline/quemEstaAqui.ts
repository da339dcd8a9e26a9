import { autenticacao } from '@nuvem/cliente/contas'
import { lerOrgIdAtual } from '@/sessao/ambiente'

/** De quem é o que espera neste aparelho: um telefone passa de mão em mão. */
export interface DonoNoAparelho {
  ambiente: string
  uid: string
}

export const quemEstaAqui = (): DonoNoAparelho => ({
  ambiente: lerOrgIdAtual(),
  uid: autenticacao().usuario?.uid ?? '',
})
