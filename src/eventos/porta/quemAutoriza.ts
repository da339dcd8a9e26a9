/*
 * Gathers the faces that may authorise someone's entry, from the registered staff and from the
 * central. Both sources go through the same filter and differ only in who has the power and which
 * role is reported.
 */
import { faceDistance } from '@/data/rosto/descritor'
import { LIMIAR_IDENTIDADE } from '@/data/rosto/faceLimiar'
import type { BiometriaFacial } from '@/ponto/tipos'
import { autorizaTrocas } from '../autorizadores'
import type { Porta } from './usePorta'

export interface QuemAutoriza {
  funcionarioId: string
  nome: string
  descriptor: number[]
  papel: string | null
}

/** Os rostos de quem pode deixar esta pessoa entrar. Ninguém autoriza a própria entrada, nem pela outra ficha que tenha. */
export function quemAutoriza(
  { prestadores, rostos, daCentral }: Pick<Porta, 'prestadores' | 'rostos' | 'daCentral'>,
  pessoaId: string,
): QuemAutoriza[] {
  const papeis = new Map(daCentral.pessoas.map(({ funcionarioId, role }) => [funcionarioId, role]))
  // Without an active face of their own, the person is excluded by id alone.
  const dela = rostos.find(({ funcionarioId, ativo }) => funcionarioId === pessoaId && ativo)?.descriptor
  const ehDela = (descriptor: number[]) => !!dela && faceDistance(dela, descriptor) <= LIMIAR_IDENTIDADE
  const comRosto = (
    base: readonly BiometriaFacial[],
    pode: (id: string) => boolean,
    papel: (id: string) => string | null,
  ) =>
    base.flatMap(({ funcionarioId, nome = '', descriptor, ativo }): QuemAutoriza[] =>
      ativo && descriptor && funcionarioId !== pessoaId && pode(funcionarioId) && !ehDela(descriptor)
        ? [{ funcionarioId, nome, descriptor, papel: papel(funcionarioId) }]
        : [],
    )
  // Someone who qualifies in both sources appears twice, first with a null papel and then with the
  // central's role.
  return [
    ...comRosto(
      rostos,
      id => autorizaTrocas(id, prestadores.get(id), null),
      () => null,
    ),
    ...comRosto(
      daCentral.rostos,
      id => papeis.has(id),
      id => papeis.get(id) ?? null,
    ),
  ]
}
