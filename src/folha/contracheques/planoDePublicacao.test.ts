/*
 * Covers the way from a calculated payslip to a published one: checking the sums, hashing, ids and
 * CPF masking, the plan of what to publish, and recognising a slip the employee has already
 * acknowledged. Amounts are in whole cents throughout. Most cases start from one closed sample
 * document and change just the part under test.
 */
import { Instante } from '@nuvem/comum/valores'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { resultadoDeTeste } from '../calculo/paraTestes'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import type { FolhaFechada } from '../folhaFechada'
import { hashDoContracheque, jsonCanonico } from './assinaturas'
import { oConferidoOuODeAgora } from './comACiencia'
import { conferirContracheque } from './conferirContracheque'
import { idDoContracheque } from './contracheque'
import { contrachequeDeExemplo } from './contrachequeDeExemplo'
import { type DocumentoDePagamento, mascararCpf } from './documento'
import { contrachequesDaPrevia } from './holeritesDaPrevia'
import { planoDePublicacaoDosContracheques } from './planoDePublicacao'

/**
 * Marked as frozen because the plan counts a live one under semFechar instead of publishing it.
 */
const PAGO: DocumentoDePagamento = { ...contrachequeDeExemplo('mensal', { nome: 'Alfa' }), origem: 'congelado' }

/**
 * Builds the smallest document that can be checked, with a single line. totalProventos is unknown
 * so that a case can pass text in its place.
 */
const comUmaLinha = (linha: object, totalProventos: unknown, totalDescontos: number, liquido: number) => ({
  totalProventos,
  totalDescontos,
  liquido,
  verbas: [{ descricao: 'Salário', ...linha }],
})

// Each case gives the document, the messages expected and the difference in cents. A line of 1000
// against a total of 1200 lacks 200, that is R$ 2,00. In the half-cent case the line is reported,
// and the net is still checked: 1000 - 0 against 900 leaves 100. With an unreadable total no
// difference is calculated.
test.each([
  ['nada', null, ['O contracheque está vazio.'], 0],
  ['um líquido negativo que bate', comUmaLinha({ provento: null, desconto: 300 }, 0, 300, -300), [], 0],
  [
    'uma verba paga que não aparece',
    comUmaLinha({ provento: 1000 }, 1200, 0, 1200),
    [
      'As linhas de provento somam R$ 10,00 e o total de proventos é R$ 12,00 — falta R$ 2,00 em linha (uma verba paga que o papel não mostra).',
    ],
    200,
  ],
  [
    'um desconto a mais nas linhas',
    comUmaLinha({ desconto: 1200 }, 0, 1000, -1000),
    ['As linhas de desconto somam R$ 12,00 e o total de descontos é R$ 10,00 — sobra R$ 2,00 em linha.'],
    200,
  ],
  [
    'meio centavo, sem deixar de conferir o líquido',
    comUmaLinha({ provento: 10.5 }, 1000, 0, 900),
    [
      'A linha de provento "Salário" tem um valor que não é centavo inteiro.',
      'Proventos − descontos dá R$ 10,00 e o líquido é R$ 9,00 — diferença de R$ 1,00.',
    ],
    100,
  ],
  ['um total em texto', comUmaLinha({ provento: 1000 }, '1000', 0, 1), ['O total de proventos está ilegível.'], 0],
])('a conferência de %s', (_, documento, motivos, diferencaCentavos) =>
  expect(conferirContracheque(documento)).toEqual({ fecha: !motivos.length, motivos, diferencaCentavos }),
)

test('o hash não depende da ordem das chaves nem do logo', async () => {
  // Keys come out in character-code order, capitals first; an undefined field disappears, while
  // undefined or NaN inside an array becomes null so that positions are kept.
  expect(jsonCanonico({ b: [undefined, Number.NaN], a: null, Z: 'é', c: undefined })).toBe(
    '{"Z":"é","a":null,"b":[null,null]}',
  )
  const comLogo = { ...PAGO, empresa: { logo: 'https://alfa.example/logo.png', ...PAGO.empresa } }
  // Adding or changing the logo must not make a published slip look different.
  expect(await hashDoContracheque(comLogo)).toBe(await hashDoContracheque(PAGO))
})

test('nem o id leva a outra pasta, nem o CPF sai inteiro', () => {
  // The slash and the dot are removed, while underscores and hyphens stay.
  expect(idDoContracheque('a/b', '2026-10', 'ficha_anual', 'p.1-x')).toBe('ab_2026-10_ficha_anual_p1-x')
  // The middle six digits remain visible; a number with ten digits instead of eleven gives null,
  // not a partial mask.
  expect(['123.456.789-09', '1234567890'].map(mascararCpf)).toEqual(['***.456.789-**', null])
})

/**
 * Changes who the person is on paper but no amount.
 */
const OUTRO_CARGO = { pessoa: { ...PAGO.pessoa, cargo: 'Porteiro' } }
/**
 * Line, total and net all rise by 100, so the document still adds up and the case tests a change
 * of value rather than naoFecham.
 */
const OUTRO_VALOR = {
  verbas: [...PAGO.verbas, { descricao: 'Prêmio', provento: 100 }],
  totalProventos: PAGO.totalProventos + 100,
  liquido: PAGO.liquido + 100,
}
const ABERTO = { abertoEm: Instante.deMillis(1) }
const CIENTE = { ciencia: { uid: 'u', em: Instante.deMillis(1), hash: 'h' } }

// The third column is what was already published: null for nothing, an empty object for a slip
// nobody has opened. A new job title replaces an unopened slip but leaves an opened one alone,
// whereas a new amount is always published again and, after an acknowledgement, also counts it as
// lost.
test.each([
  ['novo', {}, null, { publicar: 1 }],
  ['igual', {}, CIENTE, { iguais: 1 }],
  ['com outro cargo, que ninguém abriu', OUTRO_CARGO, {}, { publicar: 1, atualizados: 1 }],
  ['com outro cargo, já aberto', OUTRO_CARGO, ABERTO, { iguais: 1, soIdentificacao: 1 }],
  ['com outro valor, já aberto', OUTRO_VALOR, ABERTO, { publicar: 1, mudaram: 1 }],
  ['com outro valor, já com ciência', OUTRO_VALOR, CIENTE, { publicar: 1, mudaram: 1, comCienciaPerdida: 1 }],
  ['de mês aberto', { origem: 'ao_vivo' as const }, null, { semFechar: 1 }],
  ['que não fecha', { liquido: 1 }, null, { naoFecham: 1 }],
])('o plano para um contracheque %s', async (_, mudanca, antes, esperado) => {
  const documento = { ...PAGO, ...mudanca }
  const entrada = { id: 'x', funcionarioId: 'p', empresaId: 'e', documento, origem: documento.origem }
  // The published side is always the unchanged sample; antes only adds the opening or the
  // acknowledgement.
  const publicado = { documento: PAGO, hash: await hashDoContracheque(PAGO), ciencia: null, abertoEm: null, ...antes }
  const plano = planoDePublicacaoDosContracheques(
    [{ ...entrada, hash: await hashDoContracheque(documento) }],
    new Map(antes ? [['x', publicado]] : []),
  )
  // Lists become their lengths so that they can be compared with the plain counters.
  const contagem = { ...plano, publicar: plano.publicar.length, naoFecham: plano.naoFecham.length }
  // Counters at zero are removed, so any unexpected non-zero one makes the case fail.
  expect(Object.fromEntries(Object.entries(contagem).filter(([, quantos]) => quantos))).toEqual(esperado)
})

test('na Pré-folha, quem fez noites e horas extras continua a ter o contracheque que conferiu', () => {
  const r = resultadoDeTeste({
    adicionalNoturno: 2000,
    horasNoturnasDePagamento: 7.5,
    horaExtra: 9000,
    minutosHoraExtra: 90,
    proventos: 336312,
    liquido: 308415,
  })
  const func = { id: 'ana', nome: 'Ana', empresaId: 'e' } as Funcionario
  // Repeats the 7.5 night hours and 90 extra minutes of the closed result, so both sources
  // describe the same work.
  const agora = { r, noturno: { horasDePagamento: 7.5 }, extra: { minutosComuns: 90 } } as PessoaDaPrevia
  const linhas = [{ funcionarioId: 'ana', funcionarioNome: 'Ana', postoNome: 'Torre', r }]
  const fechadasDoMes = [
    { id: '2026-11__e', competencia: '2026-11', empresaId: 'e', linhas } as unknown as FolhaFechada,
  ]
  const daPrevia = contrachequesDaPrevia({ competencia: '2026-11', empresas: [], fechadasDoMes }, [])
  const daAna = { func, r, agora, congelada: true, empresaId: 'e', postoNome: 'Torre' }
  // This is the document as it would be published, built by a different method from the one that
  // draws it for the person.
  const { documento } = daPrevia.itensAPublicar([daAna])[0]!
  const ciencia = { uid: 'u', em: Instante.deMillis(1), hash: 'h' }
  // The acknowledgement carries over only if both methods yield the same document. If one left out
  // the night or overtime details, the current slip would come back without recebido.
  const papel = oConferidoOuODeAgora(daPrevia.contrachequeDaPessoa(daAna), { documento, hash: 'h', ciencia })
  expect(papel.recebido?.codigo).toBe('h')
})
