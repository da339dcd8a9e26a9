import type { Procura } from '@nuvem/comum/acesso'

/** Os papéis de uma ficha que se juntou a outra ficam na pasta com o id dela: um registro novo que o tomasse abria-os. */
export const ehDeFichaJuntada = (id: string, procurar?: Procura): boolean =>
  !!procurar?.('funcionarios', [['juntouFichas', 'array-contains', id]]).length
