/*
 * Checks that a stored permission to create conversation groups counts only while the role allows
 * it: with the same mark, Operacional gets true, while Colaborador and Cliente get false.
 */
import { expect, test } from 'vitest'
import { atorDoPerfil } from '@/sessao/permissoes/alcance'
import type { PapelBase } from '@/sessao/tipos'
import { podeCriarGrupo } from './direitos'

test.each<[PapelBase, boolean]>([
  ['Operacional', true],
  ['Colaborador', false],
  ['Cliente', false],
])('quem já podia criar grupos de conversa e passa a %s: pode? %s', (role, pode) => {
  const permissoes = { criaGruposWhatsapp: true }
  expect(podeCriarGrupo(atorDoPerfil('alfa', { uid: 'u', nome: 'Ana', ativo: true, role, permissoes }, []))).toBe(pode)
})
