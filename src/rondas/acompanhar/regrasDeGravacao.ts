import type { MudancaDeDocumento, RegraDaColecao } from '@nuvem/comum/acesso'
import { mudou, naoApaga, soMudou } from '@nuvem/comum/mudanca'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'

export const seExclui = (mudanca: MudancaDeDocumento): boolean => !naoApaga(mudanca) || mudou(mudanca, 'excluida')

/** O registro de uma ronda feita só sai, ou deixa de se ver, deixando na trilha quem o tirou e por quê. */
export const excluiExecucao: RegraDaColecao<Ator>['escreve'] = (quem, mudanca, _outro, procurar = () => []) =>
  (!naoApaga(mudanca) || soMudou(mudanca, ['excluida'])) &&
  atorPode(quem, 'rondaExcluirRegistro') &&
  procurar('logs', [
    ['docId', '==', mudanca.id],
    ['acao', '==', 'exclusao'],
    ['quemUid', '==', quem.uid],
  ]).length > 0
