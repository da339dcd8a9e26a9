import type { RegraDaColecao } from '@nuvem/comum/acesso'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'

/** O registro de uma ronda feita só sai deixando na trilha quem o tirou e por quê. */
export const excluiExecucao: RegraDaColecao<Ator>['escreve'] = (quem, { id, depois }, _outro, procurar = () => []) =>
  depois === null &&
  atorPode(quem, 'rondaExcluirRegistro') &&
  procurar('logs', [
    ['docId', '==', id],
    ['acao', '==', 'exclusao'],
    ['quemUid', '==', quem.uid],
  ]).length > 0
