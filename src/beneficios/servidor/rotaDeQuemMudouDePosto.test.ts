/*
 * Runs job-post changes against a test server and checks whether the employee's stored commuting
 * route gets flagged as outdated. Each case starts with one assignment at Portaria and a route
 * that leads there, applies its steps in order and waits for the triggers after each one. It then
 * compares the whole valeTransporte object, so a change to any other field also fails.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const servidor = await abrirServidorDeTeste()
const { banco, gatilhos } = servidor
afterAll(() => servidor.fechar())
beforeAll(async () => {
  for (const nome of ['Portaria', 'Doca']) await banco.gravar(`${RAIZ}/postos/${nome}`, { nome })
})

type Passo = [lotacao: string, campos: object]

test.each<[string, object, Passo[], boolean]>([
  ['foi transferido', {}, [['a', { postoId: 'Doca' }]], true],
  ['passou a ter um segundo posto', {}, [['b', { postoId: 'Doca' }]], false],
  [
    'foi lotado no novo antes de sair do outro',
    {},
    [
      ['b', { postoId: 'Doca' }],
      ['a', { status: 'Inativo' }],
    ],
    true,
  ],
  ['ficou sem posto', {}, [['a', { status: 'Inativo' }]], false],
  ['só mudou de horário', { rotaDestino: 'Ponto de ônibus' }, [['a', { horaEntrada: '08:00' }]], false],
  ['não tem rota traçada', { rotaResumo: null }, [['a', { postoId: 'Doca' }]], false],
])('a rota do vale é a de outro posto? Quem %s', async (titulo, mais, passos, desatualizada) => {
  // The title becomes the id, so each case has its own employee and assignments and none sees
  // another's data.
  const quem = titulo.replace(/\W/g, '-')
  const lotacao = { funcionarioId: quem, postoId: 'Portaria', status: 'Ativo' }
  await banco.gravar(`${RAIZ}/escalas/${quem}-a`, lotacao)
  // The first assignment also fires triggers. They finish before the employee record exists, so
  // only the steps below can set the flag.
  await gatilhos.esperar()
  const valeTransporte = { rotaResumo: 'Ônibus 483', rotaDestino: 'Portaria', rotaDesatualizada: false, ...mais }
  await banco.gravar(`${RAIZ}/funcionarios/${quem}`, { nome: quem, valeTransporte })
  for (const [qual, campos] of passos) {
    const caminho = `${RAIZ}/escalas/${quem}-${qual}`
    if (await banco.ler(caminho)) await banco.atualizar(caminho, campos)
    else await banco.gravar(caminho, { ...lotacao, ...campos })
    await gatilhos.esperar()
  }
  const ficha = await banco.ler<Funcionario>(`${RAIZ}/funcionarios/${quem}`)
  expect(ficha?.valeTransporte).toEqual({ ...valeTransporte, rotaDesatualizada: desatualizada })
})
