/*
 * Tests the swap of days between two colleagues and the move of one person to another post, from
 * the validation of a request to what is stored, undone and printed. Requests are built in memory,
 * mostly with dates relative to today; the tests that write go through a test server and read the
 * records back. Lotações have to be saved there before a launch, which is judged against what is
 * stored, while the validation sees only the data handed to it.
 */
import { onde } from '@nuvem/cliente/banco'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { describe, expect, test } from 'vitest'
import { diaDaSemana, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { idDoTurno } from '../agenda/turno'
import { diaEmQueFoiEncerrada } from '../jornada/lotacao'
import type { Lotacao, Posto, Remanejo, TrocaDeEscala } from '../tipos'
import { expedientesDosPostos } from '../valendo/expedientes'
import type { DadosDaPessoa } from './dadosDaPessoa'
import { encerrarRemanejo, gravarRemanejo, REMANEJOS } from './gravarRemanejo'
import { desfazerTroca, gravarTroca, TROCAS } from './gravarTroca'
import { leiDoRemanejo } from './leiDoRemanejo'
import { papelDasTrocas } from './papeis'
import { type PedidoDeRemanejo, validarRemanejo } from './remanejo'
import { motivoParaNaoDesfazerTroca, type PedidoDeTroca } from './troca'
import { validarTroca } from './validarTroca'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const hojeISO = hoje()
/** O dia 0 é uma segunda-feira que ainda vem. */
const dia = (n: number) => somarDias(hojeISO, 15 - diaDaSemana(hojeISO) + n)

/**
 * The id doubles as the name, so the refusal texts can be matched by name. On 12x36 the work falls
 * on alternate days from diaBase: base 0 works on 0, 2, 4 and base 1 on 1, 3, 5.
 */
const plantonista = (id: string, diaBase: number): Lotacao => ({
  id,
  funcionarioId: id,
  funcionarioNome: id,
  postoId: 'A',
  status: 'Ativo',
  tipoJornada: '12x36',
  diaBase: dia(diaBase),
  horaEntrada: '07:00',
  horaSaida: '19:00',
})
const expedientes = (deA: Partial<Posto> = {}, deB: Partial<Posto> = {}, ...feriadosExtras: string[]) =>
  expedientesDosPostos({
    postos: Object.entries({ A: deA, B: deB }).map(([id, resto]) => ({ id, nome: id, clienteId: 'c', ...resto })),
    config: { feriadosExtras },
  })
const SEM_NADA = { turnos: [], ferias: [], ocorrencias: [], expedientes: expedientes() }
const guardar = (...lotacoes: Lotacao[]) =>
  Promise.all(lotacoes.map(({ id, ...dados }) => servidor.banco.gravar(`${RAIZ}/escalas/${id}`, dados as never)))
const ler = async <T extends { id: string }>(colecao: string, id: string) =>
  (await lerUmaVez<T>(colecao)).find(registro => registro.id === id)!
const ajustesDe = async (id: string) => (await ler<Lotacao>('escalas', id)).diasAjustados

describe('troca', () => {
  const ana = plantonista('Ana', 0)
  const bia = plantonista('Bia', 1)
  const PERMUTA: PedidoDeTroca = { tipo: 'permuta', a: ana, b: bia, aDia: dia(0), bDia: dia(1), motivo: 'Consulta' }
  const dados = (lotacao: Lotacao) => ({ ...SEM_NADA, escalas: [lotacao] })
  // The overrides go only to the colleague's side, so a case can trouble Bia and leave Ana's data
  // plain.
  const validar = (pedido: PedidoDeTroca, doColega: Partial<DadosDaPessoa> = {}) =>
    validarTroca(pedido, { hojeISO, a: dados(pedido.a), b: { ...dados(pedido.b), ...doColega } })
  const LIBERACAO = { motivo: 'Ninguém mais pode cobrir', regras: ['semana-acima-do-limite'] }
  const lancar = (pedido: PedidoDeTroca) => gravarTroca(pedido, validar(pedido), LIBERACAO)
  const atestado = { id: 'o', funcionarioId: 'Bia', data: dia(0), status: 'Atestado' }

  // Each row spoils one thing in a swap that would pass. The list in impede is matched by length
  // too, so a second refusal would fail the case. In the vacation row, the leave starts on day 1
  // and leaves day 0 free, so just the day Bia gives away is refused.
  test.each<[string, Partial<PedidoDeTroca>, Partial<DadosDaPessoa>, RegExp]>([
    ['o colega trabalha nos mesmos dias', { b: plantonista('Bia', 0) }, {}, /^Bia trabalha nos mesmos dias que Ana/],
    ['o dia é de folga', { aDia: dia(3) }, {}, /não é um dia de trabalho de Ana/],
    ['o dia já passou', { aDia: dia(-20) }, {}, /já passou/],
    ['o colega está de atestado', {}, { ocorrencias: [atestado] }, /^Bia não pode trabalhar em .*: atestado/],
    [
      'o colega tem a escala zerada',
      { b: { ...bia, escalaZerada: [{ id: 'z', inicio: dia(0), fim: dia(0) }] } },
      {},
      /com folga de Bia/,
    ],
    [
      'o posto fecha no feriado',
      {},
      { expedientes: expedientes({ fechaNoFeriado: true }, {}, dia(0)) },
      /com folga de Bia/,
    ],
    [
      'o dia que o colega daria em troca é das férias dele',
      {},
      { ferias: [{ funcionarioId: 'Bia', inicio: dia(1), fim: dia(30), status: 'Programada' }] },
      /^Bia não trabalha em .*: não há plantão para passar\.$/,
    ],
    ['o colega está remanejado', {}, { turnos: [{ data: dia(1), postoId: 'B', remanejoId: 'r' }] }, /em remanejo/],
  ])('não se lança quando %s', (_, pedido, doColega, texto) =>
    expect(validar({ ...PERMUTA, ...pedido }, doColega)).toMatchObject({
      podeGravar: false,
      impede: [{ texto: expect.stringMatching(texto) }],
    }),
  )

  test('a permuta na mesma semana passa; o repasse que a estoura pede liberação', async () => {
    // This is the very shift Bia gives away. It must leave the sum of her week, or she would seem
    // to work both Monday and Tuesday.
    const publicado = { data: dia(1), postoId: 'A', horario: '07:00–19:00' }
    expect(validar(PERMUTA, { turnos: [publicado] })).toMatchObject({ podeGravar: true, avisos: [] })
    // With no day given back, Bia gains one 12-hour shift and loses none; the swap above only
    // moved a shift within the same week and left its hours as they were.
    const repasse = { ...PERMUTA, tipo: 'repasse' as const }
    expect(validar(repasse).diasDeB).toEqual([{ data: dia(0), trabalha: true }])
    await expect(gravarTroca(repasse, validar(repasse), null)).rejects.toThrow(/^Bia passa de \d+ h na semana/)
  })

  test('a carteira de vigilante tem de valer no dia em que se vai, e não só hoje', () => {
    const comACarteiraAte = (n: number) => ({ ficha: { cargo: 'Vigilante', cnvValidade: dia(n) } })
    const naTroca = (n: number) => validar(PERMUTA, comACarteiraAte(n)).avisos.map(({ regra }) => regra)
    // Bia goes on day 0: a card valid until day -1 raises the rule although it is still valid
    // today, and one valid until day 0 itself passes.
    expect([-1, 0].map(naTroca)).toEqual([['documento-vencido'], []])
    const pedido = { escala: bia, paraPostoId: 'B', horario: '07:00–19:00', hojeISO, ausentes: new Set<string>() }
    const noRemanejo = (n: number) =>
      leiDoRemanejo(pedido, [dia(1), dia(3)], { ...dados(bia), ...comACarteiraAte(n) }, () => null).bloqueiosDetalhados
    // The move covers days 1 and 3, so the card has to last to the final one: valid until day 2 is
    // not enough, until day 3 is.
    expect([2, 3].map(n => noRemanejo(n).map(({ id }) => id))).toEqual([['documento-vencido'], []])
  })

  test('duas trocas ao mesmo tempo não se apagam, e desfazer uma deixa a outra', async () => {
    await guardar(ana, bia)
    // Both requests start from the same lotações in memory, with no adjusted days. The stored list
    // must still end up with all four: Ana loses 0 and 2 and gains 1 and 3.
    const [primeira] = await Promise.all([lancar(PERMUTA), lancar({ ...PERMUTA, aDia: dia(2), bDia: dia(3) })])
    expect((await ajustesDe('Ana'))?.map(({ trabalha }) => trabalha)).toEqual([false, true, false, true])
    // The copy in memory still says Ana works on day 0; the refusal comes from the stored lotação,
    // where that day is already gone.
    await expect(lancar(PERMUTA)).rejects.toThrow(/escolha outro/)

    const troca = await ler<TrocaDeEscala>(TROCAS, primeira)
    await desfazerTroca(troca, 'Remarcou')
    expect(await ajustesDe('Bia')).toEqual([
      { data: dia(2), trabalha: true },
      { data: dia(3), trabalha: false },
    ])
    await expect(desfazerTroca(troca, 'De novo')).rejects.toThrow('Só se desfaz troca que está valendo.')
  })

  test('não se desfaz a troca de quem foi cobrir outro posto no dia que passou', async () => {
    await guardar(ana, bia)
    const troca = await ler<TrocaDeEscala>(TROCAS, await lancar(PERMUTA))
    const cobertura = `${RAIZ}/turnos/${idDoTurno('B', dia(0), 'Ana')}`
    const noutroPosto = { funcionarioId: 'Ana', postoId: 'B', data: dia(0), origem: 'avulso', estado: 'publicado' }
    // Undoing gives Ana back 07:00–19:00 at post A, which clashes with 08:00–17:00 at B. Once
    // moved to 19:00–22:00, the cover starts just as her shift ends and the undo goes through.
    await servidor.banco.gravar(cobertura, { ...noutroPosto, horario: '08:00–17:00' })
    await expect(desfazerTroca(troca, 'Remarcou')).rejects.toThrow(/^Ana já está escalada em outro posto/)
    await servidor.banco.atualizar(cobertura, { horario: '19:00–22:00' })
    await desfazerTroca(troca, 'Remarcou')
  })

  test('desfeita a troca com quem entretanto saiu do posto, a lotação dele continua a acabar no mesmo dia', async () => {
    await guardar(ana, bia)
    const troca = await ler<TrocaDeEscala>(TROCAS, await lancar(PERMUTA))
    // The day the lotação ended is expected to come from this stamp. Undoing the swap also changes
    // Bia's lotação, and that must not move the day to today.
    const alteracaoDaEscala = { porUid: 'u', porNome: 'RH', em: `${somarDias(hojeISO, -9)}T15:00:00.000Z` }
    await servidor.banco.atualizar(`${RAIZ}/escalas/Bia`, { status: 'Inativo', alteracaoDaEscala })
    await desfazerTroca(troca, 'Bia saiu')
    expect(diaEmQueFoiEncerrada(await ler<Lotacao>('escalas', 'Bia'))).toBe(somarDias(hojeISO, -9))
  })

  test('um dia passado adiante duas vezes se desfaz da troca mais nova para a mais velha', async () => {
    const caio = plantonista('Caio', 1)
    await guardar(ana, bia, caio)
    const repasse = { ...PERMUTA, tipo: 'repasse' as const, motivo: '<b>Prova</b>' }
    const velha = await ler<TrocaDeEscala>(TROCAS, await lancar(repasse))
    // Bia has to be read again: in the copy in memory day 0 is still her day off, and she could
    // not pass it on to Caio.
    const nova = await ler<TrocaDeEscala>(TROCAS, await lancar({ ...repasse, a: await ler('escalas', 'Bia'), b: caio }))
    await expect(desfazerTroca(velha, 'Engano')).rejects.toThrow(`${diaEMes(dia(0))} de Bia mudou depois desta troca`)
    await desfazerTroca(nova, 'Engano')
    const lotacoes = await Promise.all(['Ana', 'Bia'].map(id => ler<Lotacao>('escalas', id)))
    // The last argument stands for today: on the swapped day itself the undo is still allowed, one
    // day later it is not.
    expect(motivoParaNaoDesfazerTroca(velha, lotacoes[0], lotacoes[1], dia(0))).toBeNull()
    expect(motivoParaNaoDesfazerTroca(velha, lotacoes[0], lotacoes[1], dia(1))).toMatch(/já passou/)

    const { corpo } = papelDasTrocas([velha], {
      periodo: { de: dia(0), ate: dia(0) },
      filtros: '',
      marca: { empresa: '' },
    })
    expect(corpo).toContain('&lt;b&gt;Prova&lt;/b&gt;<div class="sub">Liberada por Marta: Ninguém mais pode cobrir')
  })
})

describe('remanejo', () => {
  const PEDIDO: PedidoDeRemanejo = {
    escala: plantonista('Davi', 0),
    paraPostoId: 'B',
    paraPostoNome: 'Doca',
    destinoAtivo: true,
    deISO: dia(0),
    ateISO: dia(5),
    horario: '07:00–19:00',
    funcao: 'Vigilante',
    motivo: 'ferias',
    motivoTexto: '',
    hojeISO,
    ehFreelancer: false,
    foraDoQuadro: false,
    outros: [],
    turnosDaPessoa: [],
    ausentes: new Set(),
    expedientes: expedientes(),
  }
  const outro = { estado: 'valendo' as const, deISO: dia(5), ateISO: dia(9), paraPostoNome: 'Sede' }

  // Both ends count: day 0 to day 30 is 31 days and passes, day 31 makes 32. The second row
  // gathers four refusals at once, and toEqual also fixes their order. The other move starts on
  // day 5, the last day of this one, and that single shared day is enough.
  test.each<[Partial<PedidoDeRemanejo>, RegExp[]]>([
    [{ ateISO: dia(30) }, []],
    [{ ateISO: dia(31) }, [/^São 32 dias — o teto/]],
    [
      { paraPostoId: 'A', motivo: 'outro', horario: '07:00–', deISO: '' },
      [/mesmo posto/, /Outro motivo/, /horário/, /datas/],
    ],
    [{ deISO: somarDias(hojeISO, -1) }, [/começa hoje ou depois/]],
    [{ outros: [outro] }, [/^Já há um remanejo .* para Sede/]],
    [{ deISO: dia(1), ateISO: dia(1) }, [/nada a remanejar/]],
  ])('recusas de %j', (pedido, textos) =>
    expect(validarRemanejo({ ...PEDIDO, ...pedido }).impede).toEqual(textos.map(texto => expect.stringMatching(texto))),
  )

  test('só vão os dias de trabalho que estão livres', () => {
    // Davi's work days here are 0, 2, 4, 6, 8 and 10. Day 0 goes, since the evening shift at C
    // does not clash; day 6 goes, since a refused shift does not hold him. Day 10 stays although
    // its shift was refused too, because it carries a recorded absence.
    const { dias, fora, origemPublicadas } = validarRemanejo({
      ...PEDIDO,
      ateISO: dia(10),
      escala: { ...PEDIDO.escala, diasAjustados: [{ data: dia(8), trabalha: false }] },
      ausentes: new Set([dia(2)]),
      turnosDaPessoa: [
        { data: dia(0), postoId: 'A' },
        // O outro posto dela, a outra hora.
        { data: dia(0), postoId: 'C', horario: '20:00–23:00' },
        { data: dia(4), postoId: 'C' },
        { data: dia(6), postoId: 'C', estado: 'recusado' },
        { data: dia(10), postoId: 'A', estado: 'recusado', faltaId: 'f' },
      ],
    })
    expect([dias, origemPublicadas]).toEqual([[dia(0), dia(6)], [dia(0)]])
    expect(fora.map(({ porque }) => porque)).toEqual([
      'férias, atestado ou suspensão',
      'já escalado em outro posto nesse dia',
      'folga trocada com colega',
      'falta lançada nesse dia',
    ])
  })

  const FECHA = { fechaNoFeriado: true }
  const CONFRATERNIZACAO = '2028-01-01'
  // The base day is the holiday, so the work days in the range are 1 and 3 January. When the
  // origin closes, the 1st is no work day at all and needs no reason; when only the destination
  // closes, it is left out with one.
  test.each([
    // Dois plantões na semana do feriado: o dele é um deles.
    [{}, {}, [CONFRATERNIZACAO, '2028-01-03'], []],
    [FECHA, FECHA, ['2028-01-03'], []],
    [{}, FECHA, ['2028-01-03'], ['o posto de destino fecha nesse dia']],
  ])('sobre o ano-novo, com a origem %j e o destino %j, vão %j', (origem, destino, vao, ficam) => {
    const { dias, fora } = validarRemanejo({
      ...PEDIDO,
      escala: { ...PEDIDO.escala, diaBase: CONFRATERNIZACAO },
      hojeISO: '2027-12-20',
      deISO: '2027-12-31',
      ateISO: '2028-01-04',
      expedientes: expedientes(origem, destino),
    })
    expect([dias, fora.map(({ porque }) => porque)]).toEqual([vao, ficam])
  })

  test('na semana do Natal, quem folga nele ainda pode fazer um sábado', () => {
    const escala = { ...plantonista('Eva', 0), tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
    const pedido = { escala, paraPostoId: 'B', horario: '08:00–17:00', hojeISO: '2026-12-21', ausentes: new Set('') }
    const noSabado = (sabado: string) =>
      leiDoRemanejo(pedido, [sabado], { ...SEM_NADA, escalas: [escala] }, () => null).bloqueiosDetalhados
    // Christmas 2026 falls on a Friday, so the Saturday takes the place of the day off. 9 January
    // ends a week without a holiday, where it would be a sixth day; 2 January would not show this,
    // as it follows New Year's Day, also a Friday.
    expect(noSabado('2026-12-26')).toEqual([])
    expect(noSabado('2027-01-09')).toMatchObject([{ id: 'semana-acima-do-limite' }])
  })

  test.each([
    ['no meio', 2, 'encerrado', 1, [0]],
    ['no primeiro dia', 0, 'desfeito', 5, []],
  ])('leva os plantões para o destino e os tira na volta %s', async (_, volta, estado, ate, ficam) => {
    // Each row has a person of its own, so the shifts of one do not show up in the other's list.
    const funcionarioId = `pessoa-${volta}`
    const publicado = { funcionarioId, postoId: 'A', data: dia(2), estado: 'publicado' as const }
    await servidor.banco.gravar(`${RAIZ}/turnos/${idDoTurno('A', dia(2), funcionarioId)}`, publicado)
    const turnos = () => lerUmaVez('turnos', onde('funcionarioId', '==', funcionarioId))
    const lugares = async () => (await turnos()).map(({ postoId, data }) => `${postoId} ${data}`).sort()
    const pedido = { ...PEDIDO, escala: plantonista(funcionarioId, 0), turnosDaPessoa: [publicado] }
    await guardar(pedido.escala)

    const remanejo = await ler<Remanejo>(REMANEJOS, await gravarRemanejo(pedido, validarRemanejo(pedido), 'Sede'))
    expect(await lugares()).toEqual([0, 2, 4].map(n => `B ${dia(n)}`))
    // Returning on day 2 closes the move at day 1 and keeps the shift of day 0. Returning on the
    // first day leaves nothing done at the destination, so the move counts as undone and its range
    // keeps its end.
    expect(await encerrarRemanejo(remanejo, dia(volta), 'Voltou o titular', hojeISO, await turnos())).toBe(estado)
    expect(await lugares()).toEqual(ficam.map(n => `B ${dia(n)}`))
    expect(await ler(REMANEJOS, remanejo.id)).toMatchObject({ estado, ateISO: dia(ate) })
    await expect(encerrarRemanejo(remanejo, dia(4), 'Tela velha', hojeISO, [])).rejects.toThrow(
      'Este remanejo já foi desfeito ou encerrado.',
    )
  })
})
