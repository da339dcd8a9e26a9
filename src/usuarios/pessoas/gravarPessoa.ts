import { gravarEdicao } from '@/data/gravacao/edicao'
import { idsDosGrupos } from '@/sessao/permissoes/perfil'
import type { Membro } from '../grupos/membros'
import { type ComoGravar, pessoaParaGravar, type RascunhoDePessoa } from './rascunho'

/** `salvo` é o rascunho como foi aberto. */
export const gravarPessoa = (
  perfil: Membro,
  salvo: RascunhoDePessoa,
  final: RascunhoDePessoa,
  como: ComoGravar,
): Promise<void> =>
  gravarEdicao(
    'usuarios',
    perfil.id,
    pessoaParaGravar(perfil, salvo, { modeloSoma: false, contribuicao: null }),
    pessoaParaGravar(perfil, final, como),
    // Um perfil antigo só diz o grupo principal.
    { ler: (guardado: Membro) => ({ ...guardado, gruposIds: idsDosGrupos(guardado) }) },
  )
