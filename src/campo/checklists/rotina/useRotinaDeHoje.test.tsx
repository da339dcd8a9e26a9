// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useRotinaDeHoje } from './useRotinaDeHoje'

const { servidor } = await entrarNoAmbienteDeTeste('Colaborador')
const Dentro = ({ children }: { children: ReactNode }) => <AuthProvider>{children}</AuthProvider>

test('quem cobre hoje outro posto encontra os checklists dele, e o do posto fechado fica à mão sem se cobrar', async () => {
  const { banco } = servidor
  const dela = { funcionarioId: 'pessoa-1', funcionarioNome: 'Ana' }
  const dia = hoje()
  // Ana's own post is the closed one, and a one-off published shift puts her at "coberto" today.
  // The hook has to join both sources to find the two checklists.
  const registros = {
    'funcionarios/pessoa-1': { nome: 'Ana', status: 'Ativo' },
    'escalas/e1': { ...dela, postoId: 'fechado', status: 'Ativo', tipoJornada: '5x2', diasSemana: [] },
    'turnos/t1': {
      ...dela,
      postoId: 'coberto',
      data: dia,
      horario: '00:00–23:59',
      origem: 'avulso',
      status: 'Publicado',
    },
  }
  for (const [caminho, dados] of Object.entries(registros)) await banco.gravar(`orgs/alfa/${caminho}`, dados)
  // "outro" has a checklist but no link to Ana, so its absence from the result proves the filter
  // by post.
  for (const posto of ['fechado', 'coberto', 'outro']) {
    await banco.gravar(`orgs/alfa/postos/${posto}`, { nome: posto, status: posto === 'fechado' ? 'Inativo' : 'Ativo' })
    // A limit of 00:00 makes "coberto" overdue from 00:01 on. "fechado" has the same limit, so its
    // "pendente" shows that the hook drops the limit where nobody is expected.
    await banco.gravar(`orgs/alfa/checklists/${posto}`, { nome: posto, postoId: posto, horaLimite: '00:00', itens: [] })
  }
  const { result, unmount } = renderHook(useRotinaDeHoje, { wrapper: Dentro })
  // The collections and the schedule arrive separately, so the list is checked again until it
  // settles.
  await vi.waitFor(() => {
    const itens = result.current.itens.map(({ nome, situacao, semServico }) => [nome, situacao, semServico])
    expect(itens).toEqual([
      ['coberto', 'vencido', false],
      ['fechado', 'pendente', true],
    ])
  })
  unmount()
})
