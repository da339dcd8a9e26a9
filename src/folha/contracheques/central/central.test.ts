/*
 * Unit tests for how the centre assembles its list: 13th salary and supplementary payslips,
 * imported documents, delivery state, the choice of model, and the texts for file and reminder.
 * Inputs are partial objects cast to the full types, holding just the fields each case needs.
 * `doDecimo` builds the 13th salary cases, and one of its results, `PROPRIO`, is shared by the
 * tests on imports and acknowledgement.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import type { DecimoFechado, ParcelaDoDecimo } from '../../decimo/decimoFechado'
import type { FolhaComplementar } from '../../diferencas/tipos'
import type { Contracheque } from '../contracheque'
import type { ContrachequeImportado } from '../importacao/tipos'
import { modeloQueVale } from '../papel/configDeContracheques'
import { contrachequesDasComplementares } from './contrachequesDasComplementares'
import { contrachequesDoDecimo } from './contrachequesDoDecimo'
import { linhaDaCentral, mensagemAoColaborador, nomeDoCsv } from './entrega'
import { idDoItem } from './itemDaCentral'
import { itensImportados, juntarComImportados } from './listaDoMes'

const SEM_CADASTROS = { fichas: [], empresas: [], rubricas: [], postos: [] }

/**
 * One closing of company `e` with a single line for person `p`; `valores` is spread last, so it
 * can override the defaults. Amounts are in cents.
 */
function doDecimo(parcela: ParcelaDoDecimo, valores: object, situacao = 'fechada', fichas: Funcionario[] = []) {
  const linhas = [{ funcionarioId: 'p', nome: 'Ana', avos: 12, brutoCentavos: 3000, ...valores }]
  const fechamentos = [{ ano: 2026, parcela, empresaId: 'e', situacao, pagamentoEm: '2026-11-30', linhas }]
  return contrachequesDoDecimo({
    ...SEM_CADASTROS,
    fichas,
    ano: 2026,
    parcela,
    fechamentos: fechamentos as DecimoFechado[],
  })
}

// Columns: case, first instalment, advance paid with holidays, other values, expected items, and
// first instalment net of the holiday part. First case: 1500 splits into 1000 and 500, and 3000 -
// 1000 - 500 - 200 = 1300, the second instalment. In the second, the 1800 advance counts only up
// to 1500, leaving 0 for the instalment. In the third, 3000 - 3100 - 200 is -300, and the 300 to
// deduct later brings the total to 0.
test.each([
  ['com parte nas férias', 1500, 500, { segundaParcelaCentavos: 1300 }, [3000, -1000, -500, -200], 1000],
  ['todo adiantado nas férias', 1500, 1800, { segundaParcelaCentavos: 1300 }, [3000, -1500, -200], 0],
  ['adiantado a mais', 3100, 0, { aDescontarDepoisCentavos: 300 }, [3000, -3100, -200, 300], 3100],
])(
  'o 13º completo, %s, fecha',
  (_, primeiraParcelaCentavos, adiantamentoFeriasCentavos, resto, valores, primeiraParcela) => {
    const [item] = doDecimo('anual', {
      primeiraParcelaCentavos,
      adiantamentoFeriasCentavos,
      inssCentavos: 200,
      ...resto,
    }).itens
    // Turns earnings into positive numbers and deductions into negative ones, so one list checks
    // both the amounts and their order.
    expect(item?.contracheque.verbas.map(({ provento, desconto }) => provento ?? -desconto!)).toEqual(valores)
    // The full 13th belongs to December even though the payment date in the fixture is 30
    // November.
    expect(item).toMatchObject({
      naoFecha: false,
      contracheque: { competencia: '2026-12', extras: { decimo: { primeiraParcela } } },
    })
  },
)

test('a 1ª parcela é do mês em que foi paga; a reaberta não dá contracheque', () => {
  // The payment on 2026-11-30 puts the first instalment in November. The holiday advance does not
  // change the net of 900; it only appears in a message, where 123450 cents reads R$ 1234,50.
  const [item] = doDecimo('primeira', { primeiraParcelaCentavos: 900, adiantamentoFeriasCentavos: 123450 }).itens
  expect(item?.contracheque).toMatchObject({
    tipo: 'decimo1',
    competencia: '2026-11',
    liquido: 900,
    pessoa: { nome: 'Ana' },
  })
  expect(item?.contracheque.mensagens[1]).toContain('R$ 1234,50')
  // A reopened closing yields no payslip but is still reported in `reabertos`, so the caller can
  // tell it from a company with nothing.
  expect(doDecimo('primeira', {}, 'reaberta')).toMatchObject({ itens: [], reabertos: [{ empresaId: 'e' }] })
})

test('o 13º diz o cargo daquele dezembro, e não o de hoje', () => {
  // The promotion takes effect on 2027-01-01, after December 2026. The payslip must therefore use
  // the role in `antes`, although the record already says Supervisora.
  const promocao = { antes: { cargo: 'Vigilante' }, muda: { cargo: 'Supervisora' } }
  const vigenciasContratuais = [{ aPartirDe: '2027-01-01', motivo: 'promocao', em: 'x', ...promocao }]
  const ana = { id: 'p', nome: 'Ana', cargo: 'Supervisora', admissao: '2024-03-04', vigenciasContratuais }
  const fichas = [ana] as unknown as Funcionario[]
  expect(doDecimo('anual', {}, 'fechada', fichas).itens[0]?.contracheque.pessoa.cargo).toBe('Vigilante')
})

test('duas complementares da mesma pessoa saem num documento só, sem a cancelada', () => {
  const valores = { brutoCentavos: 100, inssCentavos: 8, irrfCentavos: 0, liquidoCentavos: 92 }
  const linhas = [
    { funcionarioId: 'p', verbas: [{ natureza: 'gratificacao', rotulo: 'Diferença', valorCentavos: 100 }], ...valores },
  ]
  // Three identical payrolls, the middle one cancelled: 92 + 92 = 184 in a single document.
  // Counting the cancelled one would give 276.
  const folhas = [null, '2026-11-02', null].map((canceladaEm, numero) => ({
    numero,
    canceladaEm,
    linhas,
    empresaId: 'e',
  }))
  expect(contrachequesDasComplementares(folhas as FolhaComplementar[], [], [])).toMatchObject([
    { naoFecha: false, contracheque: { liquido: 184 } },
  ])
})

test('a complementar do mês de todas as empresas é da que pagava a pessoa nesse mês', () => {
  // The person belonged to `alfa` up to and including October 2026 and is in `beta` now. With a
  // null company on the payroll, the month decides: October gives `alfa`, November gives `beta`.
  const empresasAnteriores = [{ transferenciaId: 't', empresaId: 'alfa', ate: '2026-10', ultimoDia: '2026-10-31' }]
  const ana = { id: 'p', nome: 'Ana', empresaId: 'beta', empresasAnteriores } as unknown as Funcionario
  const linhas = [{ funcionarioId: 'p', verbas: [] }]
  const itensDe = (competencia: string) =>
    contrachequesDasComplementares(
      [{ competencia, empresaId: null, numero: 1, linhas } as unknown as FolhaComplementar],
      [ana],
      [],
    )
  expect(['2026-10', '2026-11'].flatMap(itensDe).map(({ empresaId }) => empresaId)).toEqual(['alfa', 'beta'])
})

/**
 * Shared by the next tests, so they must copy it rather than change it.
 */
const PROPRIO = doDecimo('primeira', { primeiraParcelaCentavos: 900 }).itens[0]!

test('o fechamento do sistema vence o importado, e o retirado sai da lista', () => {
  // `p` collides with the system's own item and is dropped, `q` exists only as an import and
  // stays, and `r` was withdrawn. The count of 1 covers `p` alone: a withdrawn import is not an
  // overlap.
  const importados = [{ funcionarioId: 'p' }, { funcionarioId: 'q' }, { funcionarioId: 'r', retirado: true }].map(
    um => ({ ...um, empresaId: 'e', tipo: 'decimo1', documento: PROPRIO.contracheque }) as ContrachequeImportado,
  )
  const { itens, sobrepostos } = juntarComImportados(
    [PROPRIO],
    itensImportados({ ...SEM_CADASTROS, importados, tipo: 'decimo1' }),
  )
  expect([itens.map(({ chave }) => chave), sobrepostos]).toEqual([['p|e', 'imp|q|e'], 1])
})

test('a ciência dada a outros valores não conta como ciência', () => {
  const entrega = (liquido: number) => {
    // The published copy is acknowledged in both runs and only its net varies. With 900 it equals
    // the current document and counts as `ciente`; with 901 the acknowledgement was for other
    // values, so the row is `desatualizado`.
    const publicado = { ciencia: {}, documento: { ...PROPRIO.contracheque, liquido } } as Contracheque
    return linhaDaCentral(PROPRIO, new Map([[idDoItem(PROPRIO), publicado]])).entrega
  }
  expect([900, 901].map(entrega)).toEqual(['ciente', 'desatualizado'])
})

// Order of choice: the company's own entry, then `*`, then the old default. Null for the company
// passes on to `*`, but null in `*` is a choice of the factory model and does not fall to the old
// default. An id that no longer exists goes straight to `classico`, even with `cartao` set in `*`.
test.each([
  ['o da empresa', { e: { mensal: 'moderno' }, '*': { mensal: 'cartao' } }, 'moderno'],
  ['o geral', { e: { mensal: null }, '*': { mensal: 'cartao' } }, 'cartao'],
  ['o antigo', {}, 'explicado'],
  ['o de fábrica, escolhido', { '*': { mensal: null } }, 'classico'],
  ['o de fábrica, no lugar de um apagado', { e: { mensal: 'sumiu' }, '*': { mensal: 'cartao' } }, 'classico'],
])('o modelo que vale: %s', (_, padroes, id) =>
  expect(modeloQueVale({ cfg: { padroes }, padraoAntigo: 'explicado' }, 'e', 'mensal').id).toBe(id),
)

// Monthly files carry no type in the name, and the 13th uses the year instead of the month. An
// empty name must leave a plain "Olá!", and someone who has already opened the document is asked
// only to confirm it.
test('o nome da planilha e o lembrete', () => {
  expect(
    (['mensal', 'ferias', 'decimo2'] as const).map(tipo => nomeDoCsv({ tipo, mes: '2026-10', ano: 2026 })),
  ).toEqual(['contracheques-2026-10', 'contracheques-ferias-2026-10', 'contracheques-decimo2-2026'])
  expect(mensagemAoColaborador({ nome: '', oQue: 'recibo', quando: '2026', link: 'L', jaAbriu: true })).toMatch(
    /^Olá! O seu recibo de 2026 já está .*: L\n\nFalta só você confirmar que conferiu/,
  )
})
