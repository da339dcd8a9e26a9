/*
 * Exercises the morning routine that blocks the account of someone who has left, and the paths by
 * which such an account works again, against one test server whose outgoing mail lands in a
 * captured mailbox. A scenario writes a staff record and a linked account, runs the routine for
 * today or for a chosen morning, and reads the account's `ativo` flag back. Changes to staff
 * records also fire triggers, so the tests wait for those before looking. The bank is shared from
 * test to test, which is why the scenarios use different ids.
 */
import { documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, onTestFinished, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { PerfilDeUsuario } from '@/sessao/tipos'

/**
 * The mailbox opens before the server, which takes its mail settings from `smtp.variaveis`.
 */
const smtp = await abrirSmtpDeTeste()
afterAll(smtp.fechar)
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis })
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Yesterday is the latest exit date that costs access: with today's date, as in the 'caio' row,
 * the person still has the last day to work.
 */
const ontem = somarDias(hoje(), -1)
const saiu = { status: 'Desligado', desligamentoEm: ontem }

const ativo = async (uid: string) => (await banco.ler<PerfilDeUsuario>(`${RAIZ}/usuarios/${uid}`))?.ativo
const passarAManha = () => servidor.rotinas.rodar('acessoDeQuemSaiu', AMBIENTE_DE_TESTE)
/**
 * Access comes back through a trigger on the record, so without the wait a test could read the
 * account too early.
 */
const voltar = async (id: string) => {
  await banco.atualizar(`${RAIZ}/funcionarios/${id}`, { status: 'Ativo', desligamentoEm: '' })
  await servidor.gatilhos.esperar()
}

/**
 * `ficha` and `conta` are spread last, so a scenario can override any default, including `status`
 * and `ativo`.
 */
const admitir = async (id: string, ficha: object, conta: object = {}) => {
  await banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome: id, status: 'Ativo', ...ficha })
  const perfil = { nome: id, role: 'Colaborador', ativo: true, permissoesModelo: 'soma', funcionarioId: id }
  await banco.gravar(`${RAIZ}/usuarios/${id}`, { ...perfil, ...conta })
}

// In the 'bia' row the status is still 'Ativo', so the date alone must be enough to block. The
// last two rows keep their access because of the account's role or group, not because of the
// record.
test.each<[string, string, object, object, boolean]>([
  ['saiu ontem', 'ana', saiu, {}, false],
  ['tinha a saída marcada, e ninguém a concluiu', 'bia', { desligamentoEm: ontem }, {}, false],
  ['trabalha hoje pela última vez', 'caio', { ...saiu, desligamentoEm: hoje() }, {}, true],
  ['continua com outra ficha', 'davi', { ...saiu, cpf: '111.444.777-35' }, {}, true],
  ['é do escritório', 'eva', saiu, { role: 'RH' }, true],
  ['cuida do almoxarifado pelo grupo', 'fabi', saiu, { gruposIds: ['almox'] }, true],
])('na manhã seguinte, quem %s', async (_, id, ficha, conta, entra) => {
  await banco.gravar(`${RAIZ}/grupos/almox`, { nome: 'Almox', permissoes: { papeisExtras: ['Suprimentos'] } })
  // Same CPF as in the 'davi' row, here without punctuation: the match has to be made on the
  // digits.
  await banco.gravar(`${RAIZ}/funcionarios/outra-de-davi`, { nome: 'Davi', status: 'Ativo', cpf: '11144477735' })
  await admitir(id, ficha, conta)
  await passarAManha()
  expect(await ativo(id)).toBe(entra)
})

test('da conta do escritório que ficou ligada, os outros administradores sabem uma vez por saída', async () => {
  await admitir('lia', { nome: 'Lia Prado', ...saiu }, { role: 'Admin', email: 'lia@alfa.example' })
  // Empties the mailbox and runs two mornings, so a single letter in the result also proves that
  // the second morning did not repeat it.
  const cartas = async () => {
    smtp.cartas = []
    for (let vez = 0; vez < 2; vez++) await passarAManha()
    return smtp.cartas
      .filter(({ texto }) => texto.includes('Lia'))
      .map(({ para, texto }) => [para, texto.split('\n')[0]])
  }
  // Lia is an Admin too, yet the list holds one address: she is not told about herself.
  const uma = [[[servidor.emailDe('Admin')], 'Lia ainda entra no sistema como Admin: desative em Usuários.']]
  expect(await cartas()).toEqual(uma)
  expect(await ativo('lia')).toBe(true)
  await voltar('lia')
  expect(await cartas()).toEqual([])
  // A different exit date makes this a new exit, so one letter is due again.
  await banco.atualizar(`${RAIZ}/funcionarios/lia`, { ...saiu, desligamentoEm: somarDias(ontem, -1) })
  expect(await cartas()).toEqual(uma)
})

test('a manhã perdida que se faz de madrugada não tira a conta a quem está no último plantão', async () => {
  await admitir('kaue', saiu)
  // The missed morning is yesterday's, the same day as the exit. Judged by that date the person
  // has not left yet, although by today's date they have.
  const perdida = new Date(`${ontem}T08:30:00-03:00`)
  await servidor.rotinas.rodar('acessoDeQuemSaiu', AMBIENTE_DE_TESTE, perdida)
  expect(await ativo('kaue')).toBe(true)
})

test('quem volta entra de novo; a conta que alguém bloqueou, não', async () => {
  await admitir('gil', saiu)
  await admitir('hugo', saiu, { ativo: false })
  await passarAManha()
  // The second run must leave no second entry: the match below requires exactly one log for 'gil'.
  await passarAManha()
  const trilha = await banco.buscar(`${RAIZ}/logs`, { filtros: [['docId', '==', 'gil']] })
  expect(trilha).toMatchObject([{ quemNome: 'Sistema', colecao: 'usuarios', funcionarioId: 'gil', origem: 'servidor' }])
  await voltar('gil')
  await voltar('hugo')
  expect([await ativo('gil'), await ativo('hugo')]).toEqual([true, false])
})

test('quem volta com outra ficha entra com a conta que tinha', async () => {
  await admitir('ivo', { ...saiu, cpf: '529.982.247-25' })
  await passarAManha()
  expect(await ativo('ivo')).toBe(false)
  await banco.gravar(`${RAIZ}/funcionarios/ivo-de-novo`, { nome: 'Ivo', status: 'Ativo', cpf: '52998224725' })
  await servidor.gatilhos.esperar()
  // The old record is still 'Desligado', so another morning shows that the routine does not block
  // the account again.
  await passarAManha()
  expect(await ativo('ivo')).toBe(true)
})

test('a conta que estava na ficha repetida, e se bloqueou com ela, volta a entrar quando se juntam as fichas', async () => {
  const admin = await entrarNoTeste(servidor, 'Admin')
  const juntar = noServidor<typeof import('@/cadastro/servidor/fichaDeColaborador.funcao')>('fichaDeColaborador', admin)
  await banco.gravar(`${RAIZ}/funcionarios/nara`, { nome: 'Nara', status: 'Ativo', cpf: '390.533.447-05' })
  // This duplicate carries no CPF, so nothing but the merge ties its accounts to Nara.
  await banco.gravar(`${RAIZ}/funcionarios/repetida`, { nome: 'Nara', ...saiu })
  const conta = { role: 'Colaborador', funcionarioId: 'repetida' }
  await banco.gravar(`${RAIZ}/usuarios/conta-da-nara`, { ...conta, ativo: true })
  await banco.gravar(`${RAIZ}/usuarios/bloqueada-antes`, { ...conta, ativo: false })
  await passarAManha()
  expect(await ativo('conta-da-nara')).toBe(false)
  const pedido = { orgId: AMBIENTE_DE_TESTE, acao: 'juntar', manterId: 'nara', sairId: 'repetida' } as const
  expect(await juntar(pedido)).toMatchObject({ ok: true })
  expect(await banco.ler(`${RAIZ}/usuarios/conta-da-nara`)).toMatchObject({ funcionarioId: 'nara', ativo: true })
  expect(await ativo('bloqueada-antes')).toBe(false)
})

test('o celular de quem saiu ainda entrega as batidas que ela fez sem sinal, e nenhuma outra', async () => {
  const uid = servidor.uids.Colaborador
  const conta = `${RAIZ}/usuarios/${uid}`
  // The Colaborador account belongs to the shared server, so it is put back even when the test
  // fails.
  onTestFinished(async () => {
    await banco.atualizar(conta, { ativo: true, funcionarioId: null, bloqueadoNaSaida: false })
  })
  await banco.gravar(`${RAIZ}/funcionarios/jana`, { nome: 'Jana', ...saiu })
  await banco.atualizar(conta, { funcionarioId: 'jana' })
  const celular = await entrarNoTeste(servidor, 'Colaborador')
  const batida = { funcionarioId: 'jana', tipo: 'Saída', metodo: 'facial', nsr: 7, hash: 'A'.repeat(24) }
  // Taken before the routine blocks the account, so a punch with this time counts as made while
  // the person still had access.
  const antes = new Date().toISOString()
  await passarAManha()
  const entregar = (id: string, mudanca: object) => {
    const dados = { ...batida, dispositivoId: `cel-${uid}`, data: antes, ...mudanca }
    return gravarDocumento(documentoPorCaminho(celular.banco, `${RAIZ}/pontos/${id}`), dados)
  }
  await entregar('guardada', {})
  // One punch is dated after the block, the other belongs to a colleague; either difference is
  // enough for a refusal.
  for (const mudanca of [{ data: new Date().toISOString() }, { funcionarioId: 'colega' }])
    await expect(entregar('outra', mudanca)).rejects.toMatchObject({ code: 'permission-denied' })
})
