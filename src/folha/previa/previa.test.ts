/*
 * Checks the preview's rules as plain functions, with no screen and no database: what changed in a
 * posto since it was checked, punches without a contract behind them, the comparison with the
 * month before, the list's tags, filters and groups, the next step of the month, and the job
 * classification to save. Small builders make valid records and each case alters just what it is
 * about. Amounts are in centavos, and punch times are in UTC while the rules count days in São
 * Paulo.
 */
import { describe, expect, test } from 'vitest'
import { type Despesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import type { PedidoDaFolha } from '../contas/pedidoDaFolha'
import { perguntaDasFaltas } from '../fechamento/fechar/perguntas'
import type { CabecalhoDaFolha } from '../folhaFechada'
import { batidasSemDonoDoMes } from './batidasSemDono'
import { compararMeses, type LinhaComparada } from './compararMeses'
import { estadosDosPostos, liberacaoDoPosto, type PostoDoMes, resumoDaConferencia } from './conferenciaDosPostos'
import { enquadramentoAGravar, perguntasDoEnquadramento } from './enquadramento'
import { marcadoresDaPessoa } from './lista/marcadores'
import {
  AGRUPAMENTOS,
  agruparPessoas,
  filtrarLinhas,
  opcoesDosFiltros,
  resumoDosFiltros,
  SEM_FILTROS,
} from './lista/recorte'
import { fraseDoPasso, loteDoMes, passosDoMes, type SituacaoDoMes } from './passosDoMes'

describe('a conferência de um posto', () => {
  // Each person is a triple of id, net pay and cost, both in centavos.
  const posto = (...pessoas: [string, number, number][]): PostoDoMes => ({
    postoId: 'p1',
    postoNome: 'Portaria',
    empresaId: 'e1',
    pessoas: pessoas.map(([funcionarioId, liquidoCentavos, custoCentavos]) => ({
      funcionarioId,
      liquidoCentavos,
      custoCentavos,
    })),
  })
  // The reference for every case: ana and bia, each with net pay of 100 and cost of 200.
  const conferido = liberacaoDoPosto(posto(['ana', 100, 200], ['bia', 100, 200]), 'Rita', 'ontem')
  // Names come from the function given here, so the capital letters in the expected phrases show
  // where each name was looked up.
  const estado = (agora: PostoDoMes, liberacao = conferido) =>
    estadosDosPostos([agora], [liberacao], id => id.toUpperCase())[0]!

  // In the second case ana's cost goes from 200 to 1200, a rise of R$ 10,00, and her net pay also
  // moves, but the cost alone is told. In the last two the posto's cost stays at 400, so the
  // opening phrase speaks of someone's value instead of the total. Order does not count as a
  // change.
  test.each([
    ['outra ordem', posto(['bia', 100, 200], ['ana', 100, 200]), []],
    [
      'custo e líquido',
      posto(['ana', 150, 1200], ['bia', 100, 200]),
      ['o custo subiu R$ 10,00', 'ANA: custo subiu R$ 10,00'],
    ],
    [
      'só o líquido',
      posto(['ana', 50, 200], ['bia', 100, 200]),
      ['o valor de alguém mudou', 'ANA: líquido caiu R$ 0,50'],
    ],
    [
      'uma troca',
      posto(['ana', 100, 200], ['eva', 100, 200]),
      ['o valor de alguém mudou', 'EVA entrou', 'BIA saiu do posto'],
    ],
  ])('%s', (_, agora, mudancas) => {
    expect(estado(agora).estado).toBe(mudancas.length ? 'mudou-depois' : 'liberado')
    // Currency text has a non-breaking space after the sign; turning it into a plain one lets the
    // expected phrases be typed normally.
    expect(estado(agora).mudancas.map(texto => texto.replace(/\s/g, ' '))).toEqual(mudancas)
  })

  test('uma assinatura ilegível não vale, e a de outra empresa não é desta', () => {
    const agora = posto(['ana', 100, 200], ['bia', 100, 200])
    // With a signature that cannot be read there is nobody to compare with, so the general phrase
    // comes alone, with no names.
    expect(estado(agora, { ...conferido, assinatura: 'v1|ana:100' }).mudancas).toEqual(['o valor de alguém mudou'])
    // A check made for e2 is not accepted for the same posto in e1, which stays at zero percent.
    expect(resumoDaConferencia([estado(agora, { ...conferido, empresaId: 'e2' })])).toMatchObject({
      pctLiberado: 0,
      texto: '1 posto ainda não foi conferido',
    })
    // With no posto at all the percentage is null and not zero, so that "nothing to check" differs
    // from "nothing checked yet".
    expect(resumoDaConferencia([])).toMatchObject({ pctLiberado: null, texto: '' })
  })
})

describe('batidas sem dono', () => {
  // Every record has the same name, so the cases differ by id, company and leaving date.
  const ficha = (id: string, empresaId: string, desligamentoEm?: string) => ({
    id,
    nome: 'José Lima',
    empresaId,
    desligamentoEm,
  })
  // The punches bring the name in capitals, without the accent and with two spaces, and it still
  // has to match "José Lima".
  const ver = (quadro: ReturnType<typeof ficha>[], ...datas: string[]) =>
    batidasSemDonoDoMes({
      quadro,
      competencia: '2026-11',
      pertenceAEmpresa: empresaId => empresaId === 'e1',
      batidas: datas.map(data => ({ funcionarioId: 'x', funcionarioNome: 'JOSE  LIMA', data })),
    })

  // An empty list means the punches are not shown, since their one namesake belongs to another
  // company. A list holding undefined means they are shown with no record suggested, because two
  // namesakes leave the choice open.
  test.each([
    ['uma ficha com o nome', [ficha('a', 'e1')], ['a']],
    ['duas na empresa', [ficha('a', 'e1'), ficha('b', 'e1')], [undefined]],
    ['só em outra empresa', [ficha('a', 'e2')], []],
    ['em duas outras', [ficha('a', 'e2'), ficha('b', 'e3')], [undefined]],
  ])('%s', (_, quadro, fichas) =>
    expect(ver(quadro, '2026-11-10T12:00:00Z').semCadastro.map(({ fichaAtualId }) => fichaAtualId)).toEqual(fichas),
  )

  // 02:00 UTC on the 11th is 23:00 on the 10th in São Paulo, still the last day. 12:00 UTC is
  // 09:00 on the 11th and is the one punch counted.
  test('o último dia ainda é de trabalho até a meia-noite de São Paulo', () =>
    expect(
      ver([ficha('x', 'e1', '2026-11-10')], '2026-11-11T02:00:00Z', '2026-11-11T12:00:00Z').depoisDoDesligamento,
    ).toMatchObject([{ quantas: 1, primeiroDia: '2026-11-11' }]))

  // An exit at 07:00 on the morning after the last day closes the night shift begun on it, with or
  // without the meal break, so nothing is reported and the count is undefined. Once a new entry
  // follows, at 19:00, all three punches count, the first exit included.
  test.each<[string, [tipo: string, data: string][], quantas: number | undefined]>([
    ['a saída da última noite', [['Saída', '2026-11-11T10:00:00Z']], undefined],
    [
      'com o almoço dela',
      [
        ['Saída Almoço', '2026-11-11T04:00:00Z'],
        ['Retorno Almoço', '2026-11-11T05:00:00Z'],
        ['Saída', '2026-11-11T10:00:00Z'],
      ],
      undefined,
    ],
    [
      'e um turno de depois',
      [
        ['Saída', '2026-11-11T10:00:00Z'],
        ['Entrada', '2026-11-11T22:00:00Z'],
        ['Saída', '2026-11-12T10:00:00Z'],
      ],
      3,
    ],
  ])('depois do último dia, %s', (_, batidas, quantas) =>
    expect(
      batidasSemDonoDoMes({
        quadro: [ficha('x', 'e1', '2026-11-10')],
        competencia: '2026-11',
        batidas: batidas.map(([tipo, data]) => ({ funcionarioId: 'x', tipo, data })),
      }).depoisDoDesligamento[0]?.quantas,
    ).toBe(quantas),
  )

  // The punches are on 10 and 11 November. Admission on the 11th leaves one day uncovered, and
  // admission in December leaves two. A cancelled hiring covers nothing even with an earlier
  // admission date. An old contract ending on the 10th covers that day, so one remains. A
  // freelancer is not reported at all.
  test.each([
    ['a admissão foi para o dia 11', { admissao: '2026-11-11' }, 1],
    ['a admissão foi para o outro mês', { admissao: '2026-12-01' }, 2],
    ['a contratação foi cancelada', { admissao: '2026-11-01', contratacaoCancelada: true }, 2],
    [
      'era de um contrato anterior',
      {
        admissao: '2026-12-01',
        contratosAnteriores: [{ matricula: '1', admissao: '2026-01-01', desligamentoEm: '2026-11-10' }],
      },
      1,
    ],
    ['é freelancer', { admissao: '2026-12-01', vinculo: 'Freelancer' as const }, undefined],
  ])('quem trabalhou sem contrato: %s', (_, resto, quantas) =>
    expect(
      ver([{ ...ficha('x', 'e1'), ...resto }], '2026-11-10T12:00:00Z', '2026-11-11T12:00:00Z').semContrato[0]?.quantas,
    ).toBe(quantas),
  )
})

describe('a comparação com o mês anterior', () => {
  // Thirty avosPagos stand for the full month; a case that needs half a month passes 15.
  const linha = (id: string, liquido: number, resto: Partial<LinhaComparada> = {}): LinhaComparada => ({
    funcionarioId: id,
    funcionarioNome: id,
    postoNome: '',
    liquido,
    avosPagos: 30,
    verbas: () => [],
    ...resto,
  })
  const turma = (quantos: number, liquido: number) => Array.from({ length: quantos }, (_, i) => linha(`p${i}`, liquido))
  const comparar = (anterior: LinhaComparada[], atual: LinhaComparada[]) => {
    const comparacao = compararMeses({
      anterior,
      atual,
      competenciaAnterior: '2026-10',
      // An absence counts as explained when this returns a text; here that happens for "saiu"
      // alone.
      saidaExplicada: id => (id === 'saiu' ? 'desligado' : null),
    })
    // Besides failing with a clear message, this narrows the type, so the cases can read the
    // fields that exist only in a valid comparison.
    if (!comparacao.comparavel) throw new Error('sem comparação')
    return comparacao
  }

  // Nine of ten people rise 25%, so the one who falls from 200,000 to 180,000 is the exception.
  // Two people are too few to set the measure, and the same 25% flags both. Half a month at
  // 100,000 is worth 200,000 in full, which equals the next month. From zero there is no
  // percentage to take.
  test.each([
    [
      'o reajuste de todos passa, e quem ficou sem ele aparece',
      turma(10, 200_000),
      [...turma(9, 250_000), linha('p9', 180_000)],
      ['p9'],
    ],
    ['com pouca gente a régua é fixa', turma(2, 200_000), turma(2, 250_000), ['p0', 'p1']],
    ['meio mês se compara como inteiro', [linha('a', 100_000, { avosPagos: 15 })], [linha('a', 200_000)], []],
    ['de um líquido zero não há variação', [linha('a', 0)], [linha('a', 200_000)], []],
  ])('%s', (_, anterior, atual, fora) =>
    expect(comparar(anterior, atual).foraDaRegua.map(({ funcionarioId }) => funcionarioId)).toEqual(fora),
  )

  test('quem sumiu, e as verbas que vieram', () => {
    const verbas = (...valores: [string, number][]) => ({
      verbas: () => valores.map(([rotulo, centavos]) => ({ rotulo, centavos })),
    })
    const comparacao = comparar(
      [linha('a', 1, verbas(['Extra', 5])), linha('saiu', 1), linha('sumiu', 1)],
      [linha('a', 1, verbas(['Extra', 0], ['Faltas', -7]))],
    )
    // Both people left the list, but "saiu" has an explanation and is not reported.
    expect(comparacao.sumiramSemExplicacao).toMatchObject([{ funcionarioId: 'sumiu' }])
    // "Faltas" appears with 7 although it came as -7: the sign is dropped. "Extra" going from 5 to
    // 0 is reported neither as new nor as gone.
    expect(comparacao.verbasQueMudaram()).toMatchObject({
      novas: [{ rotulo: 'Faltas', centavos: 7 }],
      queSumiram: [],
    })
  })
})

test('marcadores, filtros e grupos da lista', () => {
  // Someone with nothing to look into. The 9 centavos of night pay give a tag that is not an
  // alert, so the tests can tell the two kinds apart.
  const emDia = {
    faltaEmAberto: false,
    divergiu: false,
    conferirManual: false,
    temSalario: true,
    apuravel: true,
    temPosto: true,
    diasAcimaDe2h: 0,
    avisosDoCalculo: 0,
    diasSemHorario: 0,
    faltas: 0,
    avosPagos: 30,
    horaExtraCentavos: 0,
    noturnoCentavos: 9,
  }
  // Four people: one without a posto and with a calculation warning, two at p1, and one at a posto
  // whose id no longer has a name.
  const linhas = [null, 'p1', 'p1', 'apagado'].map((postoId, i) => ({
    func: { id: `${i}`, nome: `Pessoa ${i}` },
    postoId,
    postoNome: '',
    clienteId: null,
    empresaId: 'e1',
    r: { liquido: 10, custoTotal: 20 },
    marcadores: marcadoresDaPessoa({ ...emDia, temPosto: !!postoId, avisosDoCalculo: postoId ? 0 : 1 }),
  }))
  // It is the calculation warning that brings "com-alerta"; lacking a posto adds its own tag and,
  // as the next check shows, raises no alert.
  expect([linhas[0]!.marcadores, linhas[1]!.marcadores]).toEqual([
    ['sem-posto', 'aviso-do-calculo', 'noturno', 'com-alerta'],
    ['noturno', 'sem-alerta'],
  ])
  // Quem é do escritório nunca tem posto.
  expect(marcadoresDaPessoa({ ...emDia, temPosto: false })).toEqual(['sem-posto', 'noturno', 'sem-alerta'])

  const nomes = { posto: (id: string) => ({ p1: 'Torre' })[id], cliente: () => undefined, empresa: () => undefined }
  // The order matters here: the group without a posto closes the list. Torre adds two people, 10 +
  // 10 of net pay and 20 + 20 of cost. A posto id without a name still forms a group instead of
  // losing its people.
  expect(agruparPessoas(linhas, AGRUPAMENTOS.posto, nomes)).toMatchObject([
    { nome: 'posto removido' },
    { nome: 'Torre', pessoas: 2, liquido: 20, custo: 40 },
    { nome: 'Sem alocação', comAlerta: 1 },
  ])
  const opcoes = opcoesDosFiltros(linhas, nomes)
  // The last posto option is the one for people without a posto, so its id is read from the
  // options and not written by hand. The search has spaces around it and a small letter, and must
  // still find "Pessoa 0".
  const filtros = { ...SEM_FILTROS, postoId: opcoes.postos.at(-1)!.id, situacao: 'noturno', busca: ' pessoa ' }
  expect(filtrarLinhas(linhas, filtros)).toEqual([linhas[0]])
  expect(resumoDosFiltros(filtros, opcoes)).toBe('Sem alocação · Com adicional noturno · busca “pessoa”')
  expect(resumoDosFiltros(SEM_FILTROS, opcoes)).toBeNull()
})

// Each case states only what differs from the open month built below, which has three people, two
// open absences and the period over. With that alone the step is already to close. The last case
// keeps closing as the step although the lot was posted: a posted lot does not make up for an open
// month.
test.each<[Partial<SituacaoDoMes>, string]>([
  [{ pessoas: 0 }, 'Não há ninguém na folha deste mês.'],
  [{ pessoas: 0, saidas: 65 }, 'Não há ninguém na folha deste mês: 65 pessoas recebem pelo termo de rescisão.'],
  [{ impedimento: 'sem salário' }, 'Agora: resolver o que impede fechar — com o DP.'],
  [{ periodoEncerrado: false, faltasEmAberto: 0 }, 'Sem nada pendente nesta competência.'],
  [
    { periodoEncerrado: false, postosPorConferir: '42 postos ainda não foram conferidos' },
    'Por conferir: justificar as faltas e conferir os postos.',
  ],
  [{}, 'Agora: fechar a competência — com o DP.'],
  [{ fechada: true, lote: 'preparado' }, 'Agora: lançar no contas a pagar — com o Financeiro.'],
  [{ fechada: true, lote: 'lancado' }, 'Mês fechado e lançado no financeiro.'],
  [{ lote: 'lancado' }, 'Agora: fechar a competência — com o DP.'],
])('o passo do mês com %o', (mes, frase) => {
  const aberto = {
    pessoas: 3,
    saidas: 0,
    impedimento: '',
    faltasEmAberto: 2,
    ninguemBateuOPonto: false,
    postosPorConferir: '',
    periodoEncerrado: true,
    fechada: false,
  }
  // The case is spread last so that it can also replace the lot.
  expect(fraseDoPasso(passosDoMes({ ...aberto, lote: 'nenhum', ...mes }))).toBe(frase)
})

// The sheet was closed on 8 June. Posted on the 9th, the lot holds; posted on the 3rd, it belongs
// to an earlier closing and counts as none. With no lot to read, the expense in the books is
// enough to say it was posted. A lot prepared again wins over that old expense.
test.each<[string, Partial<PedidoDaFolha> | null, SituacaoDoMes['lote']]>([
  ['lançada, e mais nada', { estado: 'lancado', lancadoEm: '2026-06-09' }, 'lancado'],
  ['lançada sem lote, para quem lê as contas', null, 'lancado'],
  ['fechada outra vez depois de lançada', { estado: 'lancado', lancadoEm: '2026-06-03' }, 'nenhum'],
  ['preparada de novo, com a conta de antes nos livros', { estado: 'preparado' }, 'preparado'],
])('o lote de uma folha %s', (_, lote, espera) => {
  const folha = { id: 'f', competencia: '2026-05', empresaId: 'e1', fechadaEm: '2026-06-08' } as CabecalhoDaFolha
  const conta = { origem: ORIGEM_DA_PONTE, competenciaFolha: '2026-05', empresaId: 'e1' } as Despesa
  // A null case gives an empty list of lots, as for someone who reads the expenses and not the
  // lots.
  const lotes = lote ? [{ id: 'f', ...lote } as PedidoDaFolha & { id: string }] : []
  expect(loteDoMes([folha], lotes, [conta])).toBe(espera)
})

// The same flag has to change two places: the second step gains a link to the page for giving days
// in bulk, and the question about absences gains the sentence about it. With the flag off, neither
// appears.
test('a empresa que usa outro relógio ouve, antes de descontar os dias de todos, onde os dar', () => {
  const mes = { pessoas: 4, saidas: 0, impedimento: '', faltasEmAberto: 20, postosPorConferir: '' }
  const passoCom = (ninguemBateuOPonto: boolean) =>
    passosDoMes({ ...mes, ninguemBateuOPonto, periodoEncerrado: true, fechada: false, lote: 'nenhum' }).passos[1]
  expect([passoCom(true)?.onde?.para, passoCom(false)?.onde]).toEqual(['/app/presenca-em-lote', undefined])
  const falta = {
    funcionarioId: 'ana',
    funcionarioNome: 'Ana',
    data: '2026-11-03',
    diasEmAberto: 20,
    urgencia: 'atencao' as const,
  }
  const frase = 'Ninguém bateu o ponto neste mês. Se a empresa não usa este relógio, dê os dias em "Presença em lote".'
  const ditas = [true, false].map(ninguem => perguntaDasFaltas([falta], ninguem)?.mensagem?.includes(frase))
  expect(ditas).toEqual([true, false])
})

test('o enquadramento grava só o que o sistema não entende sozinho, e não apaga o de cargos de outra empresa', () => {
  const gravado = { zelador: 'asg', copeiro: 'asg' }
  const perguntas = perguntasDoEnquadramento(['Vigilante', 'Vigia', 'Zelador'], gravado)
  // "Vigilante" is left out because the answer equals what the system concludes alone, while
  // "vigia" is saved because it differs. The blank answer for "zelador" becomes null, which marks
  // the saved value for removal. "Copeiro" was not asked about and keeps its value.
  expect(enquadramentoAGravar(perguntas, { vigilante: 'vigilante', vigia: 'porteiro', zelador: '' }, gravado)).toEqual({
    enquadramento: { vigia: 'porteiro', zelador: null, copeiro: 'asg' },
    ficam: 1,
  })
})
