/*
 * Pins down the daily routine, the written summaries, the period totals and the correction
 * indicators. Executions to be summarised and corrections go through lerExecucao and lerAcao,
 * often from sparse objects, so the handling of missing fields is exercised too. The days and the
 * current instant are passed in as fixed values, which keeps the results the same whenever the
 * tests run. Instants are written in UTC, while limits and expected texts use local time, three
 * hours earlier.
 */
import { expect, test } from 'vitest'
import { indicadoresDasAcoes, lerAcao, situacaoDaAcao, textoDaAcao } from './acoes'
import { lerExecucao } from './checklistMotor'
import { resumoDaExecucao, resumoDoPeriodo, textoDaPresenca } from './resumos'
import { rotinaDosChecklists } from './rotinaDosChecklists'

const AGORA = '2026-09-16T12:10:00Z' // quarta-feira, 09:10

/**
 * Both ends are included, so this closes a single day, a Tuesday.
 */
const FERIADO = [{ de: '2026-09-15', ate: '2026-09-15' }]

/**
 * A case gives either em, the instant it was done, or data, the day alone. Without an instant,
 * being on time cannot be judged, and the state is plain 'feito'.
 */
interface Feita {
  em?: string
  data?: string
  visitaPostoId?: string
}

/**
 * Each execution points at the single model 'm', whose fields modelo can add to or replace.
 */
const rotina = (modelo: object, execucoes: Feita[], dias: string[]) =>
  rotinaDosChecklists(
    [{ id: 'm', nome: 'Abertura', ...modelo }],
    execucoes.map(feita => ({ checklistId: 'm', ...feita })),
    dias,
    AGORA,
  )

// The last column is the state on the day beside it; undefined means nothing is listed for that
// day. In the first case 10:55Z is 07:55 local, inside the 08:00 limit, so the 08:40 execution
// listed before it does not matter. 02:00Z on the 16th is still 23:00 on the 15th. A value in
// anteriores holds up to and including its ate: on Tuesday the 15th the old days [1, 3] still
// applied, so nothing was due.
test.each<[string, object, Feita[], string, string | undefined]>([
  [
    'a primeira do dia decide',
    { horaLimite: '08:00' },
    [{ em: '2026-09-15T11:40:00Z' }, { em: '2026-09-15T10:55:00Z' }],
    '2026-09-15',
    'no-prazo',
  ],
  ['depois da hora', { horaLimite: '08:00' }, [{ em: '2026-09-15T11:40:00Z' }], '2026-09-15', 'com-atraso'],
  ['sem hora limite', {}, [{ em: '2026-09-16T02:00:00Z' }], '2026-09-15', 'feito'],
  ['sem a hora em que foi feito', { horaLimite: '08:00' }, [{ data: '2026-09-15' }], '2026-09-15', 'feito'],
  ['um dia que passou', {}, [], '2026-09-15', 'perdido'],
  [
    'feito pelo supervisor, mas noutro posto da rota',
    { postoId: 'a' },
    [{ data: '2026-09-15', visitaPostoId: 'b' }],
    '2026-09-15',
    'perdido',
  ],
  [
    'feito pelo supervisor neste posto',
    { postoId: 'a' },
    [{ data: '2026-09-15', visitaPostoId: 'a' }],
    '2026-09-15',
    'feito',
  ],
  ['hoje, já passou da hora', { horaLimite: '09:00' }, [], '2026-09-16', 'vencido'],
  ['hoje, ainda dá', { horaLimite: '10:00' }, [], '2026-09-16', 'pendente'],
  ['fora do dia da semana', { diasSemana: [1, 3, 5] }, [], '2026-09-15', undefined],
  ['antes de existir', { criadoEm: '2026-09-16T12:00:00Z' }, [], '2026-09-15', undefined],
  [
    'num dia que ele só ganhou depois',
    { diasSemana: [2, 3], anteriores: [{ campo: 'diasSemana', ate: '2026-09-15', valor: [1, 3] }] },
    [],
    '2026-09-15',
    undefined,
  ],
  [
    'pausado hoje, ontem ainda se pedia',
    { status: 'Inativo', anteriores: [{ campo: 'status', ate: '2026-09-15', valor: 'Ativo' }] },
    [],
    '2026-09-15',
    'perdido',
  ],
  ['pausado', { status: 'Inativo' }, [], '2026-09-15', undefined],
  ['no feriado em que o posto fecha', { semServico: FERIADO }, [], '2026-09-15', undefined],
  ['feito ainda assim', { semServico: FERIADO }, [{ data: '2026-09-15' }], '2026-09-15', 'feito'],
  ['amanhã', {}, [], '2026-09-17', undefined],
])('rotina: %s', (_, modelo, execucoes, dia, situacao) => {
  expect(rotina(modelo, execucoes, [dia]).dias[0]?.itens[0]?.situacao).toBe(situacao)
})

test('o que ainda vence hoje não pesa no que se fez no prazo', () => {
  // Now is 09:10, before the 10:00 limit, so the 16th is pending. The 14th was missed and the 15th
  // was done at 07:00 local. The percentage is therefore 1 of the 2 settled days, not 1 of 3.
  const { resumo } = rotina(
    { horaLimite: '10:00' },
    [{ em: '2026-09-15T10:00:00Z' }],
    ['2026-09-14', '2026-09-15', '2026-09-16'],
  )
  expect(resumo).toMatchObject({ previstos: 3, noPrazo: 1, perdidos: 1, pendentes: 1, pctNoPrazo: 50 })
})

const item = (nome: string, ok: boolean, resto = {}) => ({ nome, ok, ...resto })
const execucao = (respostas: object[], resto = {}) =>
  lerExecucao({ checklistNome: 'Abertura', funcionarioNome: 'Ana', respostas, ...resto })

test('o resumo conta a execução inteira em palavras', () => {
  // Five failures exceed the three names a sentence quotes, and only one is critical, so the text
  // must both cut the list and use the singular.
  const falhas = ['A', 'B', 'C', 'D', 'E'].map(nome =>
    item(nome, false, { critico: nome === 'A', secao: 'Pátio', fotos: ['x'] }),
  )
  const frases = resumoDaExecucao(
    execucao([...falhas, item('F', true)], {
      em: '2026-09-14T11:40:00Z',
      inicioEm: '2026-09-14T11:28:00Z',
      postoNome: 'Portaria',
      meta: 80,
      geo: { lat: -23, lng: -46 },
    }),
  )
  // 1 of 6 is 16.7%, rounded to 17. F has no secao and counts as a second area beside Pátio. The
  // 12 minutes run from 11:28Z to 11:40Z, and each failure brings one photo.
  expect(frases).toEqual([
    'Na manhã de segunda-feira, 14 de setembro, às 08:40, Ana concluiu o checklist "Abertura" no posto Portaria, em 12 min.',
    'Foram conferidos 6 itens em 2 áreas: 1 em ordem e 5 pediram atenção — "A", "B", "C" e mais 2.',
    'A conformidade ficou em 17%, abaixo da meta de 80% do contrato.',
    'Atenção: o item crítico "A" não estava em ordem, e a central de operações foi avisada na hora.',
    'O registro traz 5 fotos de evidência e a localização do registro.',
  ])
})

test.each([
  [[item('A', true)], 'O item conferido estava em ordem — conformidade de 100%.'],
  [[item('A', true), item('B', true)], 'Todos os 2 itens conferidos estavam em ordem — conformidade de 100%.'],
  [[item('A', true), item('B', false)], 'Foram conferidos 2 itens: 1 em ordem e 1 pediu atenção — "B".'],
  [[item('A', true, { resultado: 'informado' })], 'Foram registradas 1 informação, detalhadas abaixo.'],
  [[], 'Nenhum item se aplicava a este local hoje.'],
])('o resultado de %j', (respostas, frase) => {
  // With no instant and no place, the opening is the same in each case, and only the result
  // sentence varies.
  const [abertura, resultado] = resumoDaExecucao(execucao(respostas))
  expect(abertura).toBe('No dia registrado, Ana concluiu o checklist "Abertura".')
  expect(resultado).toBe(frase)
})

test('o período soma pontos, e não percentagens', () => {
  // Weights make the two ways of averaging differ: the points give 5 of 7, or 71%, while the mean
  // of 80% and 50% would be 65%.
  const pesos = (bons: number, ruins: number, resto: object) =>
    execucao([item('Bom', true, { peso: bons }), item('Ruim', false, { peso: ruins })], resto)
  const { pctMedio, porLocal, itensQueMaisFalham } = resumoDoPeriodo([
    pesos(4, 1, { postoNome: 'Alto', data: '2026-09-14' }),
    pesos(1, 1, { data: '2026-09-15' }),
    execucao([], { postoNome: 'Vazio' }),
  ])
  expect(pctMedio).toBe(71)
  // The worst grade comes first, and a place with nothing graded goes last instead of counting as
  // zero.
  expect(porLocal.map(({ local, pct }) => [local, pct])).toEqual([
    ['Sem local', 50],
    ['Alto', 80],
    ['Vazio', null],
  ])
  expect(itensQueMaisFalham).toEqual([{ nome: 'Ruim', falhas: 2, vezes: 2 }])
})

// The reference day is the 16th: a deadline on that same day is still open, and one on the day
// before is late. A correction stored without a status reads as open.
test.each([
  [{ status: 'atribuida', prazo: '2026-09-16' }, 'aberta', 'Em tratamento pela equipe — prazo até 16/09/2026.'],
  [{ prazo: '2026-09-15' }, 'atrasada', 'Em tratamento pela equipe (prazo era 15/09/2026).'],
  [{}, 'aberta', 'Em tratamento pela equipe.'],
  [{ status: 'resolvida', resolucao: { texto: 'Trocado' } }, 'resolvida', 'Resolvido: Trocado'],
  [{ status: 'resolvida', resolucao: { em: AGORA } }, 'resolvida', 'Resolvido em 16/09/2026 às 09:10.'],
  [{ status: 'cancelada' }, 'cancelada', 'Encerrado pela supervisão sem correção.'],
])('a correção %o está %s', (guardada, situacao, texto) => {
  const acao = lerAcao(guardada)
  expect(situacaoDaAcao(acao, '2026-09-16')).toBe(situacao)
  expect(textoDaAcao(acao, '2026-09-16')).toBe(texto)
})

test('os indicadores deixam de fora a cancelada e o que não se sabe medir', () => {
  const resolvida = (prazo: string, resolvidaEm: string) =>
    lerAcao({ status: 'resolvida', prazo, abertaEm: '2026-09-14T12:00:00Z', resolvidaEm })
  // The first two took 1 h and 24.5 h, which average 12.75 and show as 12.8. The third was closed
  // before it was opened, so its negative time is left out, and without a deadline it stays out of
  // pctNoPrazo too: one of the other two was on time, hence 50. It still counts among the three
  // resolved.
  expect(
    indicadoresDasAcoes(
      [
        resolvida('2026-09-14', '2026-09-14T13:00:00Z'),
        resolvida('2026-09-14', '2026-09-15T12:30:00Z'),
        resolvida('', '2026-09-10T12:00:00Z'),
        lerAcao({ prazo: '2026-09-01' }),
        lerAcao({ status: 'cancelada' }),
      ],
      '2026-09-16',
    ),
  ).toEqual({ abertas: 1, atrasadas: 1, resolvidas: 3, pctNoPrazo: 50, horasParaResolver: 12.8 })
  expect(textoDaPresenca({ situacao: 'sem-leitura', motivo: 'O QR não está no local', em: null })).toBe(
    'O QR da placa não foi lido: o QR não está no local.',
  )
})
