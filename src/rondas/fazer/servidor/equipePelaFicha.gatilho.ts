/*
 * When someone's record changes in a field that decides whether they have left, rebuilds the team
 * of each post where they can start a round.
 */
import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { postosDaPessoa, refazerEquipe } from './refazerEquipe'

/**
 * Absent fields become null, so a missing field and an explicit null compare as equal.
 */
const saida = ({ status, desligamentoEm, contratacaoCancelada }: Funcionario) =>
  [status, desligamentoEm, contratacaoCancelada].map(campo => campo ?? null)

/** Quem sai da empresa já não começa rondas. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  // Creating or deleting a record is not enough: both sides must exist.
  quando: ({ antes, depois }) => !!antes && !!depois && !iguais(saida(antes), saida(depois)),
  executar: async ({ ambiente, id }, { banco }) =>
    refazerEquipe(banco, ambiente, await postosDaPessoa(banco, ambiente, id)),
})
