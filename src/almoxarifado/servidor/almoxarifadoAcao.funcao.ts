/*
 * Admits a superadmin or anyone with a role, then routes the request to one of the `*.acao.ts`
 * modules beside it.
 */
import { type Acao, despachante, pedidoDeAcao } from '@nuvem/servidor/funcoes/acao'
import { funcao } from '@nuvem/servidor/funcoes/funcao'

/** Toda mudança de saldo, requisição e contagem. */
export default funcao({
  entrada: pedidoDeAcao,
  quem: ({ role, isSuperAdmin }) => isSuperAdmin || role !== null,
  executar: despachante({
    arquivos: import.meta.glob<{ default: Acao }>('./*.acao.ts'),
    desconhecida: acao => `O almoxarifado não conhece a ação "${acao}".`,
  }),
})
