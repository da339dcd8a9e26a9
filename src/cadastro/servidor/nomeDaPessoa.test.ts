/*
 * Renames one person and checks, record by record, which copies of the name follow and which stay.
 * A single table holds each record's path, its content before the change and the fields expected
 * after it. The records are all in place before the rename, and are read only when the triggers
 * have finished.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'

const servidor = await abrirServidorDeTeste()
const { banco, gatilhos } = servidor
afterAll(() => servidor.fechar())

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const dela = { funcionarioId: 'p' }
const doColega = { funcionarioId: 'q', funcionarioNome: 'Rui', origem: 'avulso' }

test('quem muda de nome é chamado pelo de hoje: no relógio, no que está por vir, na conta e nas mensagens; o que passou fica como foi', async () => {
  // The days on either side of the cut: today's shift already counts as one still to come.
  const [ontem, amanha] = [somarDias(hoje(), -1), somarDias(hoje(), 1)]
  const vinculo = { tipo: 'funcionario', id: 'p', nome: 'Pedro Sá' }
  // The colleague comes first, so a change that hit the wrong member or altered the order would
  // show.
  const equipe = [
    { funcionarioId: 'q', nome: 'Rui' },
    { funcionarioId: 'p', nome: 'Pedro Sá' },
  ]
  // Most changes have a neighbour that must not change: another person's face, a chosen nickname,
  // yesterday's shift, a mission already on the road. In 'turnos/cobre' the shift is the
  // colleague's, so only the name inside `cobre` moves and the reason beside it stays.
  const registros: [caminho: string, dados: object, nomeDepois: object][] = [
    ['biometria/r', { ...dela, nome: 'Pedro Sá', ativo: true }, { nome: 'Laura Sá' }],
    ['biometria/de-outro', { funcionarioId: 'q', nome: 'Rui', ativo: true }, { nome: 'Rui' }],
    ['escalas/l', { ...dela, funcionarioNome: 'Pedro Sá', status: 'Ativo' }, { funcionarioNome: 'Laura Sá' }],
    ['turnos/ontem', { ...dela, funcionarioNome: 'Pedro Sá', data: ontem }, { funcionarioNome: 'Pedro Sá' }],
    ['turnos/hoje', { ...dela, funcionarioNome: 'Pedro Sá', data: hoje() }, { funcionarioNome: 'Laura Sá' }],
    [
      'turnos/cobre',
      { ...doColega, data: amanha, cobre: { funcionarioId: 'p', nome: 'Pedro Sá', motivo: 'folga' } },
      { funcionarioNome: 'Rui', cobre: { nome: 'Laura Sá', motivo: 'folga' } },
    ],
    ['usuarios/conta', { ...dela, nome: 'Pedro Sá' }, { nome: 'Laura Sá' }],
    ['usuarios/com-apelido', { ...dela, nome: 'Sá da portaria' }, { nome: 'Sá da portaria' }],
    ['wa_conversas/c', { ...dela, nome: 'Pedro Sá', vinculo }, { nome: 'Laura Sá', vinculo: { nome: 'Laura Sá' } }],
    ['wa_qr_conversas/c', { ...dela, nome: 'Sá', vinculo }, { nome: 'Sá', vinculo: { nome: 'Laura Sá' } }],
    ['escoltas/por-sair', { status: 'planejada', equipe }, { equipe: [{ nome: 'Rui' }, { nome: 'Laura Sá' }] }],
    ['escoltas/na-rua', { status: 'em_rota', equipe }, { equipe }],
  ]
  await banco.gravar(`${RAIZ}/funcionarios/p`, { nome: 'Pedro Sá' })
  // Written without triggers, so preparing the records sets nothing else in motion.
  for (const [caminho, dados] of registros) await banco.semGatilhos().gravar(`${RAIZ}/${caminho}`, dados)
  await banco.atualizar(`${RAIZ}/funcionarios/p`, { nome: 'Laura Sá' })
  await gatilhos.esperar()
  // `toMatchObject` ignores fields not listed, but an array must match in length and order, so the
  // whole team is checked. The path is the message that tells which row failed.
  for (const [caminho, , depois] of registros)
    expect(await banco.ler(`${RAIZ}/${caminho}`), caminho).toMatchObject(depois)
})
