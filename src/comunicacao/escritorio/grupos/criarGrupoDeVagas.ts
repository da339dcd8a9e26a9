import type { AcoesDoConector } from '../../contratos'
import { chamarAcaoDoConector } from '../conexao/chamarAcaoDoConector'

interface GrupoDeVagas {
  /** Feita ao abrir a janela, com `idAleatorio`: o mesmo pedido, repetido, dá o mesmo grupo. */
  chave: string
  nome: string
  descricao: string
  prestadorIds: readonly string[]
}

/**
 * Um grupo de diárias com estes prestadores, em que só a empresa escreve. O computador do escritório o cria, e o link vai
 * a cada um na sua vez; `grupoId` é o do registro em `wa_qr_grupos`, onde se segue o que houve.
 */
export const criarGrupoDeVagas = ({
  prestadorIds,
  ...grupo
}: GrupoDeVagas): Promise<AcoesDoConector['criarGrupo']['responde']> =>
  chamarAcaoDoConector('criarGrupo', {
    ...grupo,
    tipo: 'vagas',
    pessoas: prestadorIds.map(id => ({ tipo: 'prestador', id })),
    modo: 'manual',
    confirmado: false,
  })
