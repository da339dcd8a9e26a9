/*
 * Builds the screen, record and field where a pendency can be corrected, with null for an id or
 * field that was not given.
 */
import type { LocalDaCorrecao } from '@/cadastro/esocial/pendencia'

type Id = string | null | undefined

export const localDaCorrecao = {
  central: (aba: string | null = null): LocalDaCorrecao => ({ tela: 'esocial', id: null, campo: aba }),
  empresa: (id: Id, campo: string | null = null): LocalDaCorrecao => ({ tela: 'empresas', id: id ?? null, campo }),
  ficha: (id: Id, campo: string | null = null): LocalDaCorrecao => ({ tela: 'funcionarios', id: id ?? null, campo }),
}
