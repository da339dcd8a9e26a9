/*
 * Turns an actor's permissions into the flags the ficha obeys: foto, banco and esocial all require
 * editar, which in turn requires reading the whole collection.
 */
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import type { DireitosNaFicha } from './tipos'

export function direitosNaFicha(ator: Ator | null, nova: boolean): DireitosNaFicha {
  const lerTudo = ator !== null && leColecaoInteira('funcionarios', ator)
  const editar = lerTudo && atorPode(ator, nova ? 'inserir' : 'editar')
  const daOperacao = ator !== null && leColecaoInteira('biometria', ator)
  // lotacao depends on biometria alone, so it can be granted without editar.
  return {
    lerTudo,
    editar,
    lotacao: daOperacao,
    foto: editar && daOperacao,
    banco: editar && (nova || atorPode(ator, 'fichaBanco')),
    esocial: editar && podeAbrir(ator.role, 'esocial', ator.permissoes, ator.isSuperAdmin),
  }
}
