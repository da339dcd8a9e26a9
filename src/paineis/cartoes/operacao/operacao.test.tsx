// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react'
import type { FunctionComponent } from 'react'
import { MemoryRouter } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DataTable } from '@/data/ui/listas/DataTable'
import { linkDoDiaNoPosto } from '@/escalas/agenda/celulas'
import { colunasDaPresenca } from '@/ponto/conferir/presenca/colunas'
import { presencaAoVivo } from '@/ponto/conferir/presenca/presencaAoVivo'
import { noPainel } from '../../quadro/paraTestes'
import { presencaDeTeste } from '../paraTestes'
import { CartaoChegadaDeHoje } from '../ponto/CartaoChegadaDeHoje'
import { CartaoAvisoDoMural } from './CartaoAvisoDoMural'
import { CartaoChamadosAbertos } from './CartaoChamadosAbertos'
import { CartaoImpedidosDeAssumir } from './CartaoImpedidosDeAssumir'
import { CartaoOperacaoCompleta } from './CartaoOperacaoCompleta'
import { CartaoPostosIncompletos } from './CartaoPostosIncompletos'
import { CartaoPresencaAgora } from './CartaoPresencaAgora'
import { CartaoPresencaPorCliente } from './CartaoPresencaPorCliente'
import { CartaoTurnosSemFonte } from './CartaoTurnosSemFonte'
import { CartaoTurnosSemSinal } from './CartaoTurnosSemSinal'
import { CartaoVagasDeAmanha } from './CartaoVagasDeAmanha'

/**
 * The mock factory below is lifted above the imports, so the object it reads must be hoisted too.
 * Tests swap the agora property and keep the outer object, which is how the mock sees each new
 * value.
 */
const lidas = vi.hoisted(() => ({ agora: {} as Record<string, object[] | Error> }))
// The rest of the module stays real; only the hook that reads a collection is replaced.
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  // Only the collection name is used, so conditions such as the date are not applied: a test gets
  // back exactly the rows it stored. An Error in place of the rows becomes a failed reading, and
  // an unset collection reads as empty.
  useColecaoConferida(colecao: string) {
    const lida = lidas.agora[colecao] ?? []
    return lida instanceof Error
      ? { data: [], carregando: false, erro: lida }
      : { data: lida, carregando: false, erro: null }
  },
}))

// Rows stored by one test must not reach the next.
beforeEach(() => {
  lidas.agora = {}
})
afterEach(cleanup)

type Contexto = Parameters<typeof noPainel>[0]
/**
 * Joins all the text of the card and squeezes whitespace. textContent puts nothing between
 * elements, which is why some expected strings have two lines glued together, such as "mais
 * 1Entrada". A card that returns null gives an empty string.
 */
const ver = (Cartao: FunctionComponent, contexto: Contexto = {}) =>
  render(noPainel(contexto, <Cartao />)).container.textContent!.replace(/\s+/g, ' ')

const escala = { id: 'e', funcionarioId: 'ana', postoId: 'p', status: 'Ativo' } as never
const ana = { id: 'ana', nome: 'Ana' }

// The third case has neither people nor schedule and fixes the order of the checks: the missing
// schedule must be named first. In the last case both exist, so only the closing reason is left.
test.each<[string, Contexto]>([
  ['A lista de pessoas ainda não chegou', { escalas: [escala] }],
  ['Não há escala ativa neste ambiente', { funcionarios: [ana] }],
  ['Não há escala ativa neste ambiente', {}],
  ['Ninguém escalado para hoje tem horário', { funcionarios: [ana], escalas: [escala] }],
])('sem ninguém esperado não há percentual: "%s"', (motivo, contexto) => {
  const texto = ver(CartaoPresencaAgora, { ...contexto, aoVivo: presencaDeTeste({}) } as Contexto)
  expect(texto).toContain(motivo)
  // This is the label of the gauge, so its absence proves that no percentage was drawn.
  expect(texto).not.toContain('de quem é esperado até agora')
})

test('um dia em que ninguém é cobrado diz por quê, e a operação está completa com 0/0', () => {
  const aoVivo = presencaDeTeste({ geral: { folgas: 3, justificados: 2 } })
  expect(ver(CartaoPresencaAgora, { aoVivo, funcionarios: [ana], escalas: [escala] })).toContain(
    'Hoje ninguém é cobrado: 3 de folga e 2 com falta justificada',
  )
  expect(ver(CartaoOperacaoCompleta, { aoVivo, escalas: [escala] })).toContain(
    'Todos os postos completos — 0/0 bateram ponto.',
  )
  // The same presence without an active schedule: 0/0 may only be called complete when there is a
  // schedule behind it.
  expect(ver(CartaoOperacaoCompleta, { aoVivo })).toBe('')
})

// The first case sets completo to false by hand, because the helper would otherwise infer true
// from the absence of posts with gaps. The second expects 2 people today but 0 so far.
test.each<[string, Parameters<typeof presencaDeTeste>[0]]>([
  ['um lugar desta noite ainda está em aberto', { geral: { esperados: 2, esperadosAteAgora: 2 }, completo: false }],
  ['ainda não é hora de ninguém', { geral: { esperados: 2 } }],
])('a operação não se diz completa quando %s', (_, dita) =>
  expect(ver(CartaoOperacaoCompleta, { aoVivo: presencaDeTeste(dita), escalas: [escala] })).toBe(''),
)

test('o posto com lacuna diz quem falta e que lugares estão em aberto, e o de dia completo fica quieto', () => {
  // The overall numbers are given apart from the post below and are not its sum: the footer must
  // show 3 de 5 while the line of Doca shows 1/3.
  const geral = { bateram: 3, esperadosAteAgora: 5, pct: 60, justificados: 1 }
  const posto = {
    postoId: 'p',
    postoNome: 'Doca',
    clienteNome: 'Porto',
    esperadosAteAgora: 3,
    bateram: 1,
    pct: 33,
    emFalta: ['Caio', 'Davi', 'Edu', 'Fabi'].map(nome => ({ nome, status: 'falta' })),
  }
  // Nobody is expected or missing here, so the open place alone must make the post count as
  // incomplete.
  const soComVaga = { postoId: 'q', postoNome: 'Entrada', clienteNome: 'Loja', vagas: 1 }
  const texto = ver(CartaoPostosIncompletos, {
    aoVivo: presencaDeTeste({ geral, postosComLacuna: [posto, soComVaga] }),
  })
  // Four names are missing and only three are written out; the fourth becomes "e mais 1".
  expect(texto).toContain('2 postos incompletos agora')
  expect(texto).toContain(
    'Doca · Porto — 1/3 (33%) · 4 faltando: Caio, Davi, Edu e mais 1Entrada · Loja — 1 vaga aberta',
  )
  expect(texto).toContain('3 de 5 bateram ponto hoje (60%) · 1 com falta justificada, fora da conta')
  // The overall presence is still 60%, yet no post has a gap, so the card stays silent.
  expect(ver(CartaoPostosIncompletos, { aoVivo: presencaDeTeste({ geral }) })).toBe('')
})

// Uses the real presencaAoVivo in place of the ready-made fixture, so the rule about the hour is
// tested together with the cards.
test('às 10:58 ninguém que entra às 14:00 está faltando, e antes da primeira entrada não há percentual', () => {
  // The person's id also serves as the shift id, which is enough because each one has a single
  // shift.
  const turno = (funcionarioId: string, postoId: string, horaEntrada: string) =>
    ({ id: funcionarioId, funcionarioId, postoId, horaEntrada, status: 'Ativo', tipoJornada: '7x0' }) as never
  const escalas = [turno('ana', 'doca', '08:00'), turno('bia', 'doca', '07:00'), turno('caio', 'cinema', '14:00')]
  const funcionarios = ['ana', 'bia', 'caio'].map(id => ({ id, nome: id, status: 'Ativo', admissao: '2026-01-05' }))
  // Builds the panel as it would be at one given hour. The offset fixes the instant whatever the
  // time zone of the machine. Bia's entry, 10:00Z, is 07:00 at -03:00, so it only exists for hours
  // after 07:00; comparing the text works because the hours are zero-padded.
  const as = (hora: string) => ({
    funcionarios: funcionarios as never,
    escalas,
    aoVivo: presencaAoVivo({
      hoje: '2026-03-10',
      agora: new Date(`2026-03-10T${hora}-03:00`),
      clientes: [],
      postos: [{ id: 'doca', nome: 'Doca' } as never, { id: 'cinema', nome: 'Cinema' } as never],
      funcionarios: funcionarios as never,
      escalas,
      pontos: hora > '07:00' ? [{ funcionarioId: 'bia', tipo: 'Entrada', data: '2026-03-10T10:00:00Z' } as never] : [],
      ocorrencias: [],
      ajustes: [],
    }),
  })
  const incompletos = ver(CartaoPostosIncompletos, as('10:58'))
  // At 10:58 Ana (08:00) and Bia (07:00) are due and only Bia clocked in, hence 1/2 and 50%. Caio
  // enters at 14:00, so his post must not appear.
  expect(incompletos).toMatch(/^1 posto incompleto agora.*Doca · Sem cliente — 1\/2 \(50%\) · 1 faltando: ana/)
  expect(incompletos).not.toContain('Cinema')
  expect(ver(CartaoPresencaAgora, as('10:58'))).toContain('1 de 2 bateram a entrada')
  // Half an hour past Caio's entry, with no clock-in, Cinema turns up as incomplete.
  expect(ver(CartaoPostosIncompletos, as('14:30'))).toContain('Cinema · Sem cliente — 0/1 (0%)')
  // Before the first entry the card falls back to the sentence about the 3 people of the day.
  expect(ver(CartaoPresencaAgora, as('05:00'))).toContain('Hoje 3 pessoas são esperadas.')
})

// Dos 99, dois trabalham onde não há tablet, e não se ouviu nada deles.
test('de quem não há como saber se veio, a tela inicial diz que falta saber, e a presença manda cobertura', () => {
  // The clock stands 31 minutes after the 07:00 entry, and one minute after the stamp 10:30Z,
  // which is 07:30 at -03:00.
  const [hoje, agora] = ['2026-03-10', new Date('2026-03-10T07:31-03:00')]
  const ids = Array.from({ length: 99 }, (_, i) => `p${i + 1}`)
  // p1 and p2 go to patio and get no clock-in; the other 97 go to doca and clock in at 09:58Z,
  // 06:58 local time.
  const semTablet = ids.slice(0, 2)
  const funcionarios = ids.map(id => ({ id, nome: id, status: 'Ativo', admissao: '2026-01-05' })) as never[]
  const escalas = ids.map(id => ({
    id,
    funcionarioId: id,
    postoId: semTablet.includes(id) ? 'patio' : 'doca',
    status: 'Ativo',
    tipoJornada: '7x0',
    horaEntrada: '07:00',
    horaSaida: '19:00',
  })) as never[]
  // What sets p1 and p2 apart from plain absentees is semFonteDePresenca in their shifts, the mark
  // that there was no way to hear from them.
  const aoVivo = presencaAoVivo({
    hoje,
    agora,
    clientes: [],
    postos: [{ id: 'doca' }, { id: 'patio' }] as never[],
    funcionarios,
    escalas,
    pontos: ids.slice(2).map(id => ({ funcionarioId: id, tipo: 'Entrada', data: '2026-03-10T09:58Z' })) as never[],
    ocorrencias: [],
    ajustes: [],
    turnos: semTablet.map(id => ({
      id,
      funcionarioId: id,
      postoId: 'patio',
      data: hoje,
      horario: '07:00–19:00',
      estado: 'publicado',
      semFonteDePresenca: { em: '2026-03-10T10:30:00Z' },
    })) as never[],
  })
  const contexto = { aoVivo, funcionarios, escalas }
  const naTelaInicial = ver(CartaoPresencaAgora, contexto)
  expect(naTelaInicial).toContain('97/99')
  expect(naTelaInicial).toContain('97 de 99 bateram a entrada · 2 sem como confirmar')
  expect(ver(CartaoChegadaDeHoje, contexto)).toMatch(/^Chegada de hoje: 97 de 99 .*a presença de 2 pessoas\./)
  // Two unknowns close both doors: the operation cannot be called complete, and no post may be
  // accused of being incomplete.
  expect([ver(CartaoOperacaoCompleta, contexto), ver(CartaoPostosIncompletos, contexto)]).toEqual(['', ''])

  // The same presence now goes through the table of the presence screen, to check that the two
  // people left as unknown on the cards can still be acted upon there.
  const colunas = colunasDaPresenca(true, +agora, true, new Map())
  const lista = <DataTable columns={colunas} data={aoVivo.pessoas} getRowId={({ funcionarioId }) => funcionarioId} />
  const { getAllByRole, getByRole } = render(lista, { wrapper: MemoryRouter })
  const cobrir = getAllByRole('link', { name: /^Mandar cobertura/ }).map(link => link.getAttribute('aria-label'))
  // Comparing the whole list also proves that none of the 97 who arrived is offered cover.
  expect(cobrir).toEqual(semTablet.map(id => `Mandar cobertura para ${id}`))
  // Também de quem chegou se abre o dia do posto.
  const [deQuemChegou, deQuemFalta] = ['p3', 'p1'].map(name => getByRole('link', { name }).getAttribute('href'))
  // p3 is the first id after the two without a tablet, so it belongs to doca, and p1 to patio.
  expect([deQuemChegou, deQuemFalta]).toEqual([linkDoDiaNoPosto('doca', hoje), linkDoDiaNoPosto('patio', hoje)])
})

test('entre clientes com a mesma presença vem antes o maior', () => {
  const cliente = (clienteNome: string, esperadosAteAgora: number, pct: number) => ({
    clienteNome,
    esperadosAteAgora,
    pct,
  })
  // Given out of order on purpose: Menor precedes Maior at the same 50%, and Fora expects nobody,
  // so 3 of the 4 clients remain.
  const clientes = [cliente('Bem', 9, 100), cliente('Menor', 2, 50), cliente('Maior', 8, 50), cliente('Fora', 0, 100)]
  const texto = ver(CartaoPresencaPorCliente, { aoVivo: presencaDeTeste({ clientes }) })
  expect(texto).toMatch(/Maior.*Menor.*Bem/)
  expect(texto).toContain('3 contratantes com gente esperada até agora')
})

test('as vagas de amanhã são as do servidor ou, com uma empresa escolhida, as dos postos dela', () => {
  const porPosto = [
    { postoId: 'a', nome: 'Doca', vagos: 2 },
    { postoId: 'b', nome: 'Jardim', vagos: 1 },
  ]
  // totalVagos is 5 while the posts add up to 3. The difference is deliberate, as it shows whether
  // a card used the server's total or its own sum.
  lidas.agora.escalas_resumos = [{ data: '2026-03-11', porPosto, totalVagos: 5, em: '2026-03-10T11:00:00Z' }]
  const postos = porPosto.map(({ postoId: id, nome }) => ({ id, nome })) as never[]
  expect(ver(CartaoVagasDeAmanha, { postos })).toContain('Amanhã abre com 5 vagas')
  // With Jardim out of view the server's total no longer applies, and only the 2 of Doca are left.
  expect(ver(CartaoVagasDeAmanha, { postos: postos.slice(0, 1) })).toMatch(/^Amanhã abre com 2 vagas.*Doca — 2 vagas/)
  // Keeps both posts in view and narrows by company alone, so the other half of the cut is tested
  // by itself.
  const daEmpresa = (postosDela: string[]) => ({
    postos,
    empresaDoRecorte: 'alfa',
    postoNaEmpresa: ({ postoId }: { postoId?: string | null }) => postosDela.includes(postoId!),
  })
  expect(ver(CartaoVagasDeAmanha, daEmpresa(['b']))).toContain('Amanhã abre com 1 vaga')
  // A company with none of these posts has no vacancy to announce, and the card vanishes.
  expect(ver(CartaoVagasDeAmanha, daEmpresa([]))).toBe('')
})

test('primeiro quem não apareceu; só com atrasados, o cartão não acusa falta', () => {
  // chegouEm is what separates the two situations: with a value the person came late, without it
  // the person did not show up.
  const turno = (funcionarioNome: string, chegouEm?: string) => ({
    id: funcionarioNome,
    funcionarioId: 'ana',
    funcionarioNome,
    semComparecimento: { em: 'x', chegouEm },
  })
  // Bia is stored before Caio, so the expected order can only come from the card. Alheia belongs
  // to someone who is not among the panel's people and must be dropped.
  lidas.agora.turnos = [turno('Bia', '08:20'), turno('Caio'), { ...turno('Alheia'), funcionarioId: 'de-outra' }]
  const texto = ver(CartaoTurnosSemSinal, { funcionarios: [ana] })
  expect(texto).toContain('1 sem dar sinal no posto')
  expect(texto).toMatch(/Caio — Não apareceu.*Bia — Chegou atrasado/)
  expect(texto).not.toContain('Alheia')
  // With no one absent left, the title must switch to the late arrivals.
  lidas.agora.turnos = [turno('Bia', '08:20')]
  expect(ver(CartaoTurnosSemSinal, { funcionarios: [ana] })).toContain('1 chegaram atrasados')
})

test('de quem cobre por diária, que não bate no relógio do posto, não se diz que o posto não o tem', () => {
  const turno = (id: string, resto: object = {}) => ({ id, funcionarioId: 'ana', semFonteDePresenca: {}, ...resto })
  // Both lack a source of presence. Only the second has the origin and the bond that make it a
  // daily-rate cover.
  const [daEquipe, porDiaria] = [turno('a'), turno('b', { origem: 'avulso', vinculo: 'freelancer' })]
  const [doPosto, deQuemCobre] = ['O posto não tem ronda', 'marque a presença na Agenda']
  // The three flags follow the order of the phrases checked below: post without a source, mark it
  // in the Agenda, link to the posts. The mixed list must show all three.
  for (const [turnos, ditas] of [
    [[daEquipe], [true, false, true]],
    [[porDiaria], [false, true, false]],
    [
      [daEquipe, porDiaria],
      [true, true, true],
    ],
  ] as const) {
    lidas.agora.turnos = [...turnos]
    const texto = ver(CartaoTurnosSemFonte, { funcionarios: [ana] })
    expect([doPosto, deQuemCobre, 'ver os postos'].map(frase => texto.includes(frase))).toEqual(ditas)
  }
})

test('só o vigilante escalado é impedido, pelo primeiro documento que venceu', () => {
  // CNV has the latest of the three dates, and it is still the one the card must name, so the
  // choice does not go by the oldest date.
  const vencida = { cnvValidade: '2026-03-09', reciclagemValidade: '2026-03-01', asoValidade: '2026-03-01' }
  const funcionarios = [
    { ...ana, cargo: 'Vigilante', ...vencida },
    { id: 'bia', nome: 'Bia', cargo: 'Vigilante', ...vencida },
    { id: 'caio', nome: 'Caio', cargo: 'Porteiro', ...vencida },
    { id: 'davi', nome: 'Davi', cargo: 'Vigilante', ...vencida, desligamentoEm: '2026-03-01' },
  ]
  // Bia has no schedule here. Caio is not a Vigilante and Davi has already left, so Ana is the
  // only one who meets every condition.
  const escalas = ['ana', 'caio', 'davi'].map(funcionarioId => ({ ...(escala as object), funcionarioId }) as never)
  const texto = ver(CartaoImpedidosDeAssumir, { funcionarios, escalas })
  expect(texto).toContain('1 impedido de assumir hoje')
  expect(texto).toContain('Ana — CNV vencida')
})

test('do mural mostra-se o aviso mais novo, ainda que só tenha título', () => {
  // The undated notice comes first in the list, so taking the first row or treating a missing date
  // as the newest would fail.
  lidas.agora.avisos = [
    { titulo: 'Sem data' },
    { titulo: 'Novo', criadoEm: '2026-03-02' },
    { titulo: 'Velho', criadoEm: '2026-03-01' },
  ]
  expect(ver(CartaoAvisoDoMural)).toBe('NovoAviso sem texto — só o título foi preenchido no Mural.')
})

test('os chamados vêm do mais antigo, sem os de outra empresa nem os de um posto que já não existe', () => {
  const chamado = (titulo: string, postoId: string, criadoEm?: string) => ({ id: titulo, titulo, postoId, criadoEm })
  // Novo is stored before Sem data, but the undated call must come out first. The posts q and z
  // are both refused by postoNaEmpresa, and z is not even among the posts.
  lidas.agora.chamados = [
    chamado('Novo', 'p', '2026-03-02'),
    chamado('Sem data', 'p'),
    chamado('Alheio', 'q'),
    chamado('Órfão', 'z'),
  ]
  const postos = [
    { id: 'p', nome: 'Doca' },
    { id: 'q', nome: 'Jardim' },
  ] as never
  const contexto: Contexto = { postos, postoNaEmpresa: ({ postoId }) => postoId === 'p' }
  expect(ver(CartaoChamadosAbertos, contexto)).toMatch(/^2 chamado\(s\) aberto\(s\).*Sem data · DocaNovo · Doca/)
  // A failed reading must say so; an empty list would look like a day without calls.
  lidas.agora.chamados = new Error('caiu')
  expect(ver(CartaoChamadosAbertos, contexto)).toBe('Chamados abertosnão consegui ler os chamados agora')
})
