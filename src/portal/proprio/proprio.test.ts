/*
 * Checks what an employee sees and answers in the portal. The first test runs the 'meuEspelho'
 * function on a test server, with three accounts asking for the same two enrolled faces. The
 * others call plain functions with fixed dates: which shifts still ask for an answer, which month
 * the timesheet opens on, and how payslips are ordered and labelled.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarComo, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { TAMANHO_DO_DESCRITOR } from '@/data/rosto/descritor'
import type { Lotacao, Turno } from '@/escalas/tipos'
import { type DiaDaEscala, diasDaEscala } from '@/escalas/valendo/diasDaEscala'
import type { Contracheque } from '@/folha/contracheques/contracheque'
import { mesQueSeAbre } from '../ponto/TelaDoPonto'
import { emOrdem, fichaDoContracheque } from './MeusContracheques'
import { turnosParaResponder } from './MinhaEscalaPage'

/**
 * A descriptor with a single 1 at position n. Two different indexes give vectors that differ in
 * two places, a Euclidean distance of about 1.41, while the same index gives an identical vector,
 * so a match here is never borderline.
 */
const rosto = (n: number) => Array.from({ length: TAMANHO_DO_DESCRITOR }, (_, i) => (i === n ? 1 : 0))

const servidor = await abrirServidorDosTestes()

// Ana is enrolled with face 0 and Bia with face 1. Ana's account gets her own timesheet with face
// 0 and a refusal with face 1, although Bia is enrolled; the device account recognises Bia with
// that same face.
test('com a conta de uma pessoa, a câmera só mostra o ponto dela, ainda que outra esteja diante dela', async () => {
  const raiz = `orgs/${AMBIENTE_DE_TESTE}`
  for (const [i, id] of ['ana', 'bia'].entries()) {
    await servidor.banco.gravar(`${raiz}/funcionarios/${id}`, { nome: id, status: 'Ativo' })
    await servidor.banco.gravar(`${raiz}/biometria/${id}`, {
      funcionarioId: id,
      nome: id,
      ativo: true,
      descriptor: rosto(i),
    })
  }
  const ana = await entrarComo(servidor, 'Colaborador')
  // The link to the 'ana' record is what narrows her search to her own face; an employee account
  // without it would be refused before any face is compared.
  await servidor.banco.atualizar(`${raiz}/usuarios/${servidor.uids.Colaborador}`, { funcionarioId: 'ana' })
  const relogio = new PaginaDeTeste(servidor.endereco)
  const { autenticacao } = relogio.nuvem
  await autenticacao.entrarAnonimo()
  const { uid } = autenticacao.usuario!
  await servidor.contas.mudar(uid, { marcas: { orgId: AMBIENTE_DE_TESTE } })
  const aparelho = { uid, nome: 'Portaria', role: 'Dispositivo', dispositivoId: 'd1', ativo: true }
  await servidor.banco.gravar(`${raiz}/dispositivos/d1`, { ativo: true })
  await servidor.banco.gravar(`${raiz}/usuarios/${uid}`, aparelho)
  // The orgId mark and the device profile were written after the anonymous sign-in, so the token
  // is asked for again before this page calls the function.
  await autenticacao.token(true)
  const rh = await entrarComo(servidor, 'RH')
  afterAll(() => Promise.all([ana, relogio, rh].map(pagina => pagina.fechar())))
  const ver = ({ nuvem }: typeof ana, n: number) =>
    noServidor<typeof import('./servidor/meuEspelho.funcao')>('meuEspelho', { nuvem })({
      descriptor: rosto(n),
      mes: hoje().slice(0, 7),
    })
  await expect(ver(ana, 0)).resolves.toMatchObject({ nome: 'ana', ponto: { aberto: true } })
  await expect(ver(ana, 1)).rejects.toThrow('Não reconheci o seu rosto')
  await expect(ver(relogio, 1)).resolves.toMatchObject({ nome: 'bia' })
  await expect(ver(relogio, 9)).rejects.toThrow('Não reconheci')
  // Face 0 is enrolled, so this refusal comes from the role and not from the recognition: the
  // function admits devices and linked employees.
  await expect(ver(rh, 0)).rejects.toMatchObject({ code: 'permission-denied' })
})

test('um turno se responde até acabar, também o que vira a noite', () => {
  const turno = (horario: string, resto: object = {}) =>
    ({ data: '2026-11-30', postoId: 'p', horario, estado: 'publicado', ...resto }) as Turno
  const turnos = [
    turno('07:00–19:00'),
    turno('19:00–07:00'),
    turno('20:00–22:00', { estado: 'nao-publicado' }),
    turno('21:00–23:00', { respondidoPelaCentral: true }),
  ]
  // Counts the shifts that still ask for an answer at a given time on 30 November, after the given
  // clock-ins. One entry at 06:55 settles the day shift and leaves one; a second at 18:50 settles
  // the night shift too and leaves none.
  const as = (hora: string, ...entradas: string[]) =>
    turnosParaResponder(
      turnos,
      Date.parse(`2026-11-30T${hora}:00-03:00`),
      entradas.map(entrada => ({ data: `2026-11-30T${entrada}:00-03:00`, tipo: 'Entrada' })),
      [{ dia: '2026-11-30', tipo: 'trabalha', postoId: 'p' } as DiaDaEscala],
    ).length
  // At 07:10 the day shift is still running and the night shift lies ahead, so two remain. At
  // 19:30 the first has ended, while the second runs until 07:00 the next day. The unpublished
  // shift and the one the control room answered are not counted at either time.
  expect([as('07:10'), as('19:30')]).toEqual([2, 1])
  // Quem já entrou não confirma que vem.
  expect([as('07:10', '06:55'), as('19:30', '06:55', '18:50')]).toEqual([1, 0])
})

test('o turno publicado antes das férias, ou num posto que fecha nesse dia, já não pede resposta', () => {
  // One day for each case: the 24th is an ordinary working day, the 25th is a holiday on which the
  // post closes, and the 28th is the first day of the leave.
  const dias = ['2026-12-24', '2026-12-25', '2026-12-28']
  const turnos = dias.map(
    data =>
      ({ id: data, data, postoId: 'p', funcionarioId: 'f', horario: '07:00–19:00', estado: 'publicado' }) as Turno,
  )
  const lotacao = { id: 'l', funcionarioId: 'f', postoId: 'p', status: 'Ativo', tipoJornada: '12x36', diaBase: dias[0] }
  const daEscala = diasDaEscala({
    ficha: { id: 'f', nome: 'Ana', status: 'Ativo' } as Funcionario,
    lotacoes: [lotacao as Lotacao],
    postos: [{ id: 'p', nome: 'Escritório', clienteId: 'c', regimeEscala: 'escala', fechaNoFeriado: true }],
    turnos,
    ocorrencias: [],
    ferias: [{ id: 'x', funcionarioId: 'f', inicio: '2026-12-28', fim: '2027-01-10' } as Ferias],
    config: null,
    dias,
  })
  // The clock stands at 20 December, before all three shifts, so none drops out for having ended:
  // the two that disappear do so because of the computed roster.
  const pedidos = turnosParaResponder(turnos, Date.parse('2026-12-20T12:00:00-03:00'), [], daEscala)
  expect(pedidos.map(({ data }) => data)).toEqual(['2026-12-24'])
})

// Each row holds today, the month the person started and the month expected. On 5 January the page
// still opens December, and on the 6th it opens January. Whoever started in January gets January
// even on the 5th, having no earlier month to see.
test.each([
  ['2027-01-05', '2025-03', '2026-12'],
  ['2027-01-05', '', '2026-12'],
  ['2027-01-05', '2027-01', '2027-01'],
  ['2027-01-06', '2025-03', '2027-01'],
])('em %s, o ponto de quem entrou em "%s" abre em %s', (hoje, desde, mes) =>
  expect(mesQueSeAbre(hoje, desde)).toBe(mes),
)

test('os contracheques vão do mais novo ao mais antigo, e cada um diz se já foi visto', () => {
  const um = (competencia: string, tipo: Contracheque['tipo'], resto: object = {}) =>
    ({ id: tipo, competencia, tipo, documento: { tipo, liquido: 123_456 }, ...resto }) as unknown as Contracheque
  // The advance is passed before the monthly payslip of the same month and must come out after it,
  // which shows that the order depends on the type too and not just on the month.
  const fila = emOrdem([
    um('2026-03', 'adiantamento', { abertoEm: 'já' }),
    um('2025-12', 'informe', { ciencia: {} }),
    um('2026-03', 'mensal'),
  ])
  // The amount is in cents, so 123456 reads R$ 1.234,56. Currency formatting may put a
  // non-breaking space after R$, so every whitespace character becomes a plain space before
  // comparing.
  expect(fila.map(fichaDoContracheque).map(({ titulo, apoio }) => [titulo, apoio.replace(/\s/g, ' ')])).toEqual([
    ['Março de 2026', 'R$ 1.234,56 · novo'],
    ['Março de 2026', 'Recibo de adiantamento salarial'],
    ['2025', expect.stringMatching(/ · ciente$/)],
  ])
})
