import { podeEscrever } from '@nuvem/comum/acesso'
import { expect, test } from 'vitest'
import { montarAtor } from '@/sessao/permissoes/ator'
import type { Permissoes } from '@/sessao/tipos'
import { acesso } from './acesso'

const operacional = (acoes?: Permissoes['acoes']) =>
  montarAtor({
    conta: { uid: 'u1', email: null, tipo: 'pessoa', daEquipe: false, funcionarioId: null },
    orgId: 'casa',
    perfil: { uid: 'u1', nome: 'Ana', role: 'Operacional', ativo: true, permissoes: { acoes } },
    grupos: [],
  })
const POSTO = { nome: 'Portaria' }

test.each([
  ['sem ações escolhidas, muda tudo', undefined, { antes: POSTO, depois: null }, true],
  ['só edita: muda um posto', { editar: true }, { antes: POSTO, depois: { nome: 'Recepção' } }, true],
  ['só edita: não apaga', { editar: true }, { antes: POSTO, depois: null }, false],
  ['só edita: não cria', { editar: true }, { antes: null, depois: POSTO }, false],
])('o servidor recusa o que a tela esconde — %s', (_, acoes, mudanca, pode) =>
  expect(podeEscrever(acesso.postos, operacional(acoes), { id: 'p1', ...mudanca })).toBe(pode),
)
