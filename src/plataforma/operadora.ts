import type { Ajustes } from '@nuvem/servidor/ajustes'

/** A empresa que opera este servidor, como sai nos papéis que ela mesma emite. */
export interface Operadora {
  nome: string
  cnpj: string
}

export const operadoraDoServidor = ({ variaveis }: Pick<Ajustes, 'variaveis'>): Operadora => ({
  nome: variaveis.OPERADORA_NOME?.trim() || 'Tarvo Control',
  cnpj: variaveis.OPERADORA_CNPJ?.trim() || '',
})
