// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { carimbarRegra } from '../../fazer/rondaRegra'
import type { ExecucaoRonda, PassagemRonda, PontoDeRonda, Ronda } from '../../tipos'
import type { ResumoDaJanela, TrechoDaJanela } from '../minutosDasJanelas'
import { agregadoDasJanelas, faixasDaJanela } from './janelasNoPapel'
import { abrirRelatorioDeRondas, type DadosDoRelatorioDeRondas, montarRelatorioDeRondas } from './relatorioDeRondas'

/**
 * Points p1 to p4 lie 0.001 degrees of latitude apart, roughly 111 metres. The third name carries
 * markup, so the tests can tell whether it reaches the paper as plain text.
 */
const checkpoints = ['Portaria', 'Doca', '<b>Pátio</b>', 'Terraço'].map(
  (nome, i): PontoDeRonda => ({ id: `p${i + 1}`, nome, lat: -22 - i / 1000, lng: -43, raioM: 30, ordem: i + 1 }),
)
const percurso: Ronda = {
  id: 'r',
  nome: 'Perímetro',
  clienteId: 'c',
  postoId: 'p',
  funcionarioId: null,
  funcionarioNome: null,
  horarios: ['08:00', '09:00'],
  checkpoints,
}
/**
 * The minute goes into the timestamp unpadded, so it needs two digits. 11h UTC is 08h on the
 * paper: minute 54 reads 08:54.
 */
const passagem = (ponto: number, minuto: number, resto: Partial<PassagemRonda> = {}) =>
  ({ checkpointId: `p${ponto}`, em: `2024-03-04T11:${minuto}:00Z`, ...resto }) as PassagemRonda

/**
 * Runs from 08:52 to 09:10 local time. The passages are deliberately out of time order and point 4
 * has none, which the tests on order and missing points rely on.
 */
const volta = {
  id: 'e',
  rondaId: 'r',
  rondaNome: 'Perímetro',
  funcionarioNome: 'Rui',
  data: '2024-03-04',
  iniciadaEm: '2024-03-04T11:52:00Z',
  finalizadaEm: '2024-03-04T12:10:00Z',
  status: 'incompleta',
  inicioAutomatico: true,
  autenticacao: 'facial',
  confiancaFacial: 0.9,
  passagens: [passagem(1, 54), passagem(3, 53, { via: 'qr', fotoId: 'f' }), passagem(2, 55)],
  totalCheckpoints: 4,
  trilha: [],
  regra: carimbarRegra(percurso, ''),
} as unknown as ExecucaoRonda

/**
 * A report on a single whole day with one round and one execution; each test overrides just what
 * it is about.
 */
const dados = (resto: Partial<DadosDoRelatorioDeRondas> = {}): DadosDoRelatorioDeRondas => ({
  clienteId: 'c',
  clienteNome: 'Praça Um',
  postoNome: null,
  inicio: '2024-03-04',
  fim: '2024-03-04',
  horaDe: '00:00',
  horaAte: '23:59',
  rondas: [percurso],
  execucoes: [volta],
  layout: { empresa: 'Atalaia' },
  fundos: new Map([['e', null]]),
  ...resto,
})
/**
 * Parses the produced HTML, so the tests query elements and decoded text instead of matching raw
 * markup.
 */
const papel = (resto?: Partial<DadosDoRelatorioDeRondas>) =>
  new DOMParser().parseFromString(montarRelatorioDeRondas(dados(resto)), 'text/html')
const textos = (documento: Document, seletor: string) =>
  [...documento.querySelectorAll(seletor)].map(({ textContent }) => textContent)

test('o papel da noite passada diz a que horas se contou, porque um telefone sem sinal ainda a pode mudar', () => {
  // 09:30 UTC is 06:30 on the paper, the morning after the reported day.
  vi.useFakeTimers({ now: new Date('2024-03-05T09:30:00Z') })
  // Registered before the assertions, so the real clock comes back even when one of them fails.
  onTestFinished(() => void vi.useRealTimers())
  const dito = 'Contado em 05/03 às 06:30. Um aparelho que tenha ficado sem sinal ainda pode entregar'
  expect(papel({ execucoes: [] }).body.textContent).toContain(dito)
  // A period that ended on 03/03, two days before the fake date, no longer carries the notice.
  expect(papel({ inicio: '2024-03-01', fim: '2024-03-03' }).body.textContent).not.toContain('Contado em')
})

test('a volta mostra os pontos na ordem em que se passou, e depois os que faltam', () => {
  const documento = papel()
  // Sorted by time of passage, 3 at 08:53 comes before 1 at 08:54 and 2 at 08:55; point 4, never
  // passed, closes the list with a dash.
  expect(textos(documento, '.chip')).toEqual(['3 08:53 QR', '1 08:54', '2 08:55', '4 —'])
  // getAttribute returns the decoded value, so the tag in the name must come back as literal text.
  expect(documento.querySelector('.chip')?.getAttribute('title')).toBe('3. <b>Pátio</b> — pelo QR · com foto')
  expect(textos(documento, '.faltam')).toEqual(['○ Não verificados: 4. Terraço'])
  expect(textos(documento, '.execucao .pastilha')).toEqual([
    '▶ iniciada automaticamente',
    '3/4 pontos · 75%',
    'Incompleta',
  ])
  // Como no quadro da operação: a das 08:52 é a das 09:00, e perdeu-se a das 08:00.
  expect(documento.querySelector('.dados tbody')?.textContent).toContain('1: 04/03 08:00')
  // The range crosses midnight, from 20:00 to 06:00, and leaves out the 08:52 execution as well as
  // the 08:00 and 09:00 times, so neither section appears.
  expect(textos(papel({ horaDe: '20:00', horaAte: '06:00' }), '.execucao, .dados')).toEqual([])
})

test('a volta que vai a meio não conta como prevista e por fazer', () => {
  const emCurso: ExecucaoRonda = { ...volta, id: 'em-curso', status: 'em_andamento', finalizadaEm: null }
  const acabada: ExecucaoRonda = { ...volta, status: 'concluida', iniciadaEm: '2024-03-04T11:00:00Z' }
  const documento = papel({ execucoes: [acabada, emCurso] })
  // The finished 08:00 round is the one expected and done. The open one adds neither an expected
  // round nor its own three passages to the points.
  expect(textos(documento, '.indicador small')).toEqual(['1 de 1 previstas', '3 de 4'])
})

// Columns: who should count, points from the post's phone, points from the round made by hand, and
// the expected text. The fuller one counts; adding both would give 5 in either row.
test.each([
  ['quem a fez', 1, 4, '4 de 4'],
  ['o telefone do posto, que passou por mais pontos', 3, 2, '3 de 4'],
])('da volta com pontos de dois telefones, só contam os de %s', (_, doPosto, aMao, verificados) => {
  // Minutes run from 56 to at most 59, since there are four points.
  const pontos = (quantos: number) => checkpoints.slice(0, quantos).map((_, i) => passagem(i + 1, 56 + i))
  const sozinha = { ...volta, hora: '09:00', passagens: pontos(doPosto) }
  // Without inicioAutomatico this is the one started by hand; it begins three minutes after the
  // other, for the same 09:00 round.
  const feita = { ...volta, id: 'a-mao', inicioAutomatico: undefined, iniciadaEm: '2024-03-04T11:55:00Z' }
  const documento = papel({ execucoes: [sozinha, { ...feita, passagens: pontos(aMao) }] })
  expect(documento.querySelector('.aneis')?.textContent).toContain(`Pontos verificados${verificados}`)
  // O que cada telefone trouxe continua no papel.
  expect(textos(documento, '.execucao')).toHaveLength(2)
})

test('da ronda que passou a outro cliente, cada um só lê os dias em que era dele', () => {
  // The date in ate is the last day that still belongs to the former client.
  const anteriores = [{ campo: 'clienteId', ate: '2024-03-03', valor: 'antigo' }]
  // No executions are passed, so each time of the two days is lost: two on 03/03 and two on 04/03,
  // to be split between the clients.
  const perdidas = (clienteId: string, antes = anteriores as object[]) =>
    papel({
      clienteId,
      rondas: [{ ...percurso, ...{ anteriores: antes } }],
      inicio: '2024-03-03',
      execucoes: [],
    }).querySelector('.dados tbody tr td:last-child')?.textContent
  expect([perdidas('c'), perdidas('antigo')]).toEqual(['2: 04/03 08:00, 04/03 09:00', '2: 03/03 08:00, 03/03 09:00'])
  // O cliente não recebe de quem a ronda era.
  expect(perdidas('c', [{ campo: 'clienteId', ate: '2024-03-03' }])).toBe(perdidas('c'))
})

test('da ronda que mudou de posto, o papel de cada um só conta os dias em que era dele', () => {
  const anteriores = [{ campo: 'postoId', ate: '2024-03-03', valor: 'antigo' }]
  const rondas = [{ ...percurso, ...{ anteriores } }]
  // Leaving postoId out asks for the client's paper without a post filter, which brings back the
  // four losses of both days.
  const perdidas = (postoId?: string) =>
    papel({ postoId, rondas, inicio: '2024-03-03', execucoes: [] }).querySelector('.dados td:last-child')?.textContent
  expect(perdidas('p')).toBe('2: 04/03 08:00, 04/03 09:00')
  expect(perdidas('antigo')).toBe('2: 03/03 08:00, 03/03 09:00')
  expect(perdidas()).toMatch(/^4: /)
})

test('o que o sistema escreveu ao encerrar a volta não se diz do vigilante', () => {
  const escrito = (justificativa: string) => textos(papel({ execucoes: [{ ...volta, justificativa }] }), '.execucao p')
  expect(escrito('Choveu')).toContain('💬 Justificativa do vigilante: Choveu')
  const automatica = 'Encerrada automaticamente: a duração prevista da ronda terminou.'
  // toContain on an array compares whole paragraphs, so this passes only if the sentence stands
  // without the label that blames the guard.
  expect(escrito(automatica)).toContain(`💬 ${automatica}`)
})

test('a noite em curso não se julga, e a execução sem janela no dia di-lo', () => {
  const base: Ronda = {
    ...percurso,
    tipo: 'permanencia',
    horarios: [],
    janelasBase: [{ id: 'j', inicio: '08:00', fim: '12:00', pontoIds: ['p1'], metaPct: 80 }],
  }
  // The execution carries its own stamped rule, so it has to be stamped from base and not keep the
  // one inherited from volta.
  const execucao: ExecucaoRonda = {
    ...volta,
    status: 'em_andamento',
    finalizadaEm: null,
    passagens: [],
    totalCheckpoints: 0,
    regra: carimbarRegra(base, ''),
  }
  // 13:00 UTC is 10:00 local, two hours into the 08:00 to 12:00 window, so the target cannot be
  // judged yet. With no trail, the share at the point is 0%.
  vi.useFakeTimers({ now: new Date('2024-03-04T13:00:00Z') })
  const aberta = textos(papel({ rondas: [base], execucoes: [execucao] }), '.noite .pastilha')
  vi.useRealTimers()
  expect(aberta).toEqual(['0% no ponto até agora', '⏳ em andamento — a meta de 80% é julgada quando a janela fechar'])
  // The window names a point that is not among the checkpoints.
  const semPontos = { ...base, janelasBase: [{ ...base.janelasBase![0]!, pontoIds: ['x'] }] }
  // Runs from 17:00 to 18:00 local, well outside the window, and is stamped again so that its rule
  // has the unknown point too.
  const solta = {
    ...execucao,
    regra: carimbarRegra(semPontos, ''),
    data: '2024-03-04',
    iniciadaEm: '2024-03-04T20:00Z',
  }
  const documento = papel({ rondas: [semPontos], execucoes: [{ ...solta, finalizadaEm: '2024-03-04T21:00:00Z' }] })
  expect(textos(documento, '.execucao .pastilha')).toContain('sem horário de ponto base neste dia')
  expect(documento.querySelector('.execucao .barra')).toBeNull()
})

test('os trechos que se continuam juntam-se, e os curtos só se contam', () => {
  // The fixed offset makes the times read on the paper the same as those written here.
  const as = (hora: string) => Date.parse(`2024-03-04T${hora}:00-03:00`)
  const trecho = (de: string, ate: string, situacao: TrechoDaJanela['situacao'], tolerado?: true): TrechoDaJanela => ({
    deMs: as(de),
    ateMs: as(ate),
    situacao,
    ...(situacao === 'no-ponto' && { pontoNome: 'Largo' }),
    ...(tolerado && { tolerado }),
  })
  // The last three stretches touch and share situation and point, so they join despite the
  // tolerated one: 29 + 3 + 27 = 59 minutes. The first lasts 1 minute, under the minimum of 2, and
  // is only counted.
  const trechos = [
    trecho('22:00', '22:01', 'fora'),
    trecho('22:01', '22:30', 'no-ponto'),
    trecho('22:30', '22:33', 'no-ponto', true),
    trecho('22:33', '23:00', 'no-ponto'),
  ]
  expect(faixasDaJanela({ trechos }, 2)).toMatchObject({
    faixas: [{ texto: 'das 22:01 às 23:00 no Largo', minutos: 59 }],
    escondidas: 1,
    minutosEscondidos: 1,
  })
  const janela = (emAndamento: boolean, noPonto: number, minutos: number) =>
    ({ emAndamento, noPonto, minutos, minutosJanela: 600 }) as ResumoDaJanela
  // The NaN adds nothing to the time at the point, but its window still counts: 300 of 1200 is
  // 25%. The open window is measured against its 100 minutes run, not its 600.
  expect(agregadoDasJanelas([janela(false, 300, 600), janela(true, 50, 100), janela(false, Number.NaN, 600)])).toEqual({
    fechadas: 2,
    abertas: 1,
    noPontoFechadas: 300,
    janelaFechadas: 1200,
    pctFechadas: 25,
    noPontoAbertas: 50,
    corridoAbertas: 100,
    pctAbertas: 50,
  })
})

test('sem rondas, a janela aberta no clique fecha-se e diz-se por quê', () => {
  // The function is only expected to close the window here, so a stand-alone close is enough.
  const janela = { close: vi.fn() }
  expect(abrirRelatorioDeRondas(dados({ rondas: [] }), janela as never)).toMatch(
    /^Nenhuma ronda está vinculada a Praça Um/,
  )
  expect(janela.close).toHaveBeenCalled()
})

test('o cliente não lê como falta o que veio antes de a ronda existir, nem depois de ela parar', () => {
  const base: Ronda = {
    ...percurso,
    id: 'b',
    tipo: 'permanencia',
    janelasBase: [{ id: 'j', inicio: '22:00', fim: '04:00', pontoIds: ['p1'], metaPct: 80 }],
  }
  // Applies the same change to a round with fixed times and to one with a night window, over ten
  // days without executions.
  const doMes = (resto: Partial<Ronda>) =>
    papel({
      inicio: '2024-03-01',
      fim: '2024-03-10',
      execucoes: [],
      rondas: [percurso, base].map(r => ({ ...r, ...resto })),
    })
  // Created at 09:00 local on 09/03: that day's 08:00 is not owed, but its 09:00 is, and so are
  // both times of 10/03. The two nights are those of 09/03 and 10/03.
  const nova = doMes({ criadoEm: '2024-03-09T12:00:00Z' })
  expect(nova.querySelectorAll('.noite')).toHaveLength(2)
  expect(nova.querySelector('.dados tbody')?.textContent).toContain('3: 09/03 09:00, 10/03 08:00, 10/03 09:00')
  // Inactive with no recorded pauses and no executions, there is nothing to tell.
  expect(textos(doMes({ status: 'Inativo' }), '.noite, .dados')).toEqual([])
  // Parar não apaga o que ela já tinha perdido.
  const parou = doMes({ status: 'Inativo', pausas: [{ de: '2024-03-02T12:00:00Z', ate: null }] })
  expect(parou.querySelector('.dados tbody')?.textContent).toContain('3: 01/03 08:00, 01/03 09:00, 02/03 08:00')
  expect(parou.querySelectorAll('.noite')).toHaveLength(1)
})

test('quem dividiu a noite com outro responde só pelas suas horas', () => {
  const base: Ronda = {
    ...percurso,
    tipo: 'permanencia',
    janelasBase: [{ id: 'j', inicio: '19:00', fim: '07:00', pontoIds: ['p1'], metaPct: 95 }],
  }
  const [{ lat, lng }] = checkpoints as [PontoDeRonda]
  // A single reading at the first point lasts the whole shift, so each guard is at the point from
  // start to end.
  const turno = (id: string, de: string, ate: string): ExecucaoRonda => ({
    ...volta,
    id,
    iniciadaEm: de,
    finalizadaEm: ate,
    status: 'concluida',
    passagens: [],
    trilha: [{ lat, lng, em: de, ate }],
    regra: carimbarRegra(base, ''),
  })
  // In local time, a covers 19:00 to 04:00 and b covers 04:00 to 07:00. b is recorded under 05/03,
  // though the window it finishes opened on 04/03.
  const execucoes = [
    turno('a', '2024-03-04T22:00:00Z', '2024-03-05T07:00:00Z'),
    { ...turno('b', '2024-03-05T07:00:00Z', '2024-03-05T10:00:00Z'), data: '2024-03-05' },
  ]
  const feitas = textos(papel({ fim: '2024-03-05', rondas: [base], execucoes }), '.execucao .linha')
  expect(feitas[0]).toContain('04/03/2024 · 19:00–05/03 04:00')
  // Measured against the 9 hours of this shift, not the 12 of the window; otherwise it would miss
  // the 95% target for time that b covered.
  expect(feitas[0]).toContain('9h00 de 9h00')
  expect(feitas[1]).toContain('05/03/2024 · 04:00–07:00')
  expect(feitas[1]).toContain('3h00 de 3h00')
})
