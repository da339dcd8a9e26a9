/*
 * Tests the reminder from its stored form to the letter that leaves. The first tables cover
 * normalising, validation and the choice of recipients as plain functions; the last test runs the
 * real routine against a test server and a test mailbox, moving the date forward between runs. Its
 * expectations build on one another, since records and letters already sent remain on the server.
 */
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { pessoaDoAmbiente, type Usuario } from '../aprovar/pessoaDoAmbiente'
import { destinatariosDoAlerta, errosDoAlerta, normalizarAlertaDeConciliacao } from './alertaDeConciliacao'

const PADRAO = normalizarAlertaDeConciliacao(null)

// toMatchObject lets a row name just the fields it is about; the rows with PADRAO demand the full
// set of defaults.
test.each<[unknown, object]>([
  ['estragado', PADRAO],
  [{ ativo: 'não', horario: '25:00', canais: 3, destinatarios: { modo: 'todos', uids: 'ana' } }, PADRAO],
  [{ dias: [5, 1, 1, 7, '2'] }, { dias: [1, 5] }],
  [{ escalarParaDonoApos: 45 }, { escalarParaDonoApos: 30 }],
  [{ escalarParaDonoApos: -1 }, PADRAO],
  [{ escalarParaDonoApos: 0 }, { escalarParaDonoApos: 0 }],
])('o lembrete guardado como %j', (valor, lido) => expect(normalizarAlertaDeConciliacao(valor)).toMatchObject(lido))

test.each<[object, string | null]>([
  [{ dias: [] }, 'Escolha ao menos um dia da semana.'],
  [{ destinatarios: { modo: 'grupos', incluirAdmins: true } }, 'Escolha ao menos um grupo.'],
  [{ destinatarios: { modo: 'usuarios' } }, 'Escolha ao menos uma pessoa.'],
  [{ destinatarios: { modo: 'usuarios', incluirAdmins: true } }, null],
])('salvar %j', (valor, recusa) =>
  expect(primeiroErro(errosDoAlerta(normalizarAlertaDeConciliacao(valor)))).toBe(recusa),
)

const usuario = (id: string, campos: Partial<Usuario> = {}): Usuario => ({
  id,
  uid: id,
  nome: id,
  email: `${id}@alfa.example`,
  role: 'Financeiro',
  ativo: true,
  ...campos,
})
/**
 * The list is out of alphabetical order on purpose of the sorting check, and most entries differ
 * from "ana" in one respect: role, company limit, modules or being inactive.
 */
const USUARIOS = [
  usuario('sul', { permissoes: { empresasPermitidas: ['sul'] }, gruposIds: ['tesouraria'] }),
  usuario('dona', { role: 'Admin' }),
  usuario('ana'),
  usuario('saiu', { ativo: false }),
  usuario('so-faturas', { permissoes: { modulos: ['faturas'] } }),
  usuario('rh', { role: 'RH' }),
]

// Marking someone does not grant access: "rh", "saiu" and "so-faturas" are picked by id and still
// left out.
test.each<[object, string[]]>([
  [{}, ['ana', 'sul']],
  [{ tambem: ['dona', 'rh'] }, ['ana', 'dona', 'sul']],
  [{ modo: 'grupos', grupoIds: ['tesouraria'], incluirAdmins: true }, ['dona', 'sul']],
  [{ modo: 'usuarios', uids: ['ana', 'saiu', 'so-faturas'] }, ['ana']],
])('quem recebe em %j', (destinatarios, nomes) => {
  const pessoas = USUARIOS.map(um => pessoaDoAmbiente(um, [], 'alfa'))
  const alerta = normalizarAlertaDeConciliacao({ destinatarios })
  expect(destinatariosDoAlerta(pessoas, alerta).map(({ nome }) => nome)).toEqual(nomes)
})

const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())

test('uma carta por dia a cada um, só com as contas que ele alcança; o dono entra quando o atraso cresce', async () => {
  const servidor = await abrirServidorDeTeste({ variaveis: smtp.variaveis })
  onTestFinished(async () => {
    vi.useRealTimers()
    await servidor.fechar()
  })
  const guardar = (caminho: string, dados: object) =>
    servidor.banco.semGatilhos().mesclar(`orgs/alfa/${caminho}`, dados)
  async function cartasDe(momento: string) {
    // Fakes Date alone; the real timers keep running for the server and the mail exchange.
    vi.useFakeTimers({ now: Date.parse(`2026-03-${momento}:00-03:00`), toFake: ['Date'] })
    await servidor.rotinas.rodar('lembrarDaConciliacao', 'alfa')
    // splice(0) empties the mailbox, so a run reports just the letters sent since the previous
    // one.
    return smtp.cartas
      .splice(0)
      .map(({ para, texto }) => `${String(para).split('@')[0]}: ${texto.match(/Conta (Norte|Sul)/g)}`)
      .sort()
  }
  // Switches off the accounts the test server comes with, leaving USUARIOS as the sole possible
  // recipients.
  for (const uid of [servidor.uids.Admin, servidor.uids.Financeiro]) await guardar(`usuarios/${uid}`, { ativo: false })
  for (const um of USUARIOS) await guardar(`usuarios/${um.id}`, um)
  await guardar('contas_financeiras/n', { apelido: 'Conta Norte', empresaId: 'norte', conciliadoAte: '2026-03-06' })
  await guardar('contas_financeiras/s', { apelido: 'Conta Sul', empresaId: 'sul', conciliadoAte: '2026-03-06' })
  // This statement reaches the 10th, past the account's own stamp of the 6th, so Conta Sul is not
  // late on the first day and "sul" gets no letter.
  await guardar('extratos_importados/e', { contaId: 's', ate: '2026-03-10' })

  expect(await cartasDe('10T08:45')).toEqual([])
  expect(await cartasDe('10T09:00')).toEqual(['ana: Conta Norte'])
  // Still past 09:00 on the same day, but the letter's key was already used at 09:00.
  expect(await cartasDe('10T09:15')).toEqual([])
  // By the 12th the delay has reached the default wait of 3 working days, which brings in "dona",
  // an admin outside the chosen mode.
  expect(await cartasDe('12T09:00')).toEqual([
    'ana: Conta Norte,Conta Sul',
    'dona: Conta Norte,Conta Sul',
    'sul: Conta Sul',
  ])
  // The 14th is a Saturday, outside the default days 1 to 5.
  expect(await cartasDe('14T09:00')).toEqual([])
  await guardar('config/alertasFinanceiro', { conciliacao: { escalarParaDonoApos: 0 } })
  // With the wait at 0 the escalation is off, and "dona" drops out although the accounts are still
  // late.
  expect(await cartasDe('16T09:00')).toEqual(['ana: Conta Norte,Conta Sul', 'sul: Conta Sul'])
})
