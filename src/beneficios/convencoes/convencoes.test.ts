/*
 * Unit tests for the life of a benefit policy: editing one in use, validating it, creating drafts
 * from the table or from a PDF, and grouping job titles and agreements by category. Most cases
 * start from one valid policy, CCT, and change a single thing. The operations return either the
 * new list of policies or the reasons for refusal; motivos and lista unwrap the two outcomes, and
 * a returned list is often fed to the next operation.
 */
import { describe, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import type { Instrumento } from '@/convencoes/instrumentos'
import { citadaNoDia } from '../politica/escolha'
import type { PoliticaBeneficio, RegraBeneficio } from '../tipos'
import { cargosPorCategoria } from './cargosPorCategoria'
import { frasesDosVariosAcordos, instrumentosDaCategoriaPorEmpresa } from './instrumentosDaCategoria'
import type { Resultado } from './lista'
import { TEXTO_DE_CONVENCAO } from './paraTestes'
import { lerConvencaoDoPdf } from './pdf/convencaoImportada'
import { centavosDe, dataPorExtenso, funcaoTipadaDaTabela } from './pdf/leitores'
import {
  ativarRascunho,
  criarAcordoDeEmpresa,
  descartarRascunho,
  type Edicao,
  salvarEdicaoDaPolitica,
} from './politicaBeneficioEdicao'
import { procedenciaDoCampo } from './procedencia'
import { criarDaTabela, rascunhoDoPdf } from './rascunhos'
import { avisoDosMesesFechados } from './retroativo'
import { nomeSugerido } from './textos'
import { validarPolitica } from './validarPolitica'

const quem = { por: 'u1', porNome: 'Ana Lima', em: '2026-05-10T12:00:00.000Z' }
const desconto = { modo: 'ate', percentual: 20, arredondamento: 'comercial', clausula: 'cl. 9' } as const
/**
 * Returns the whole alimentacao list with one rule, "vr". Spread over a policy it replaces the
 * list, so a test names just the fields of the rule that differ.
 */
const comVale = (regra: Partial<RegraBeneficio>) => ({
  alimentacao: [
    {
      id: 'vr',
      tipo: 'VR',
      nome: 'Tíquete',
      valorCentavos: 2500,
      unidade: 'dia',
      clausula: 'cl. 8',
      desconto,
      ...regra,
    },
  ] as RegraBeneficio[],
})
const CCT: PoliticaBeneficio = {
  id: 'cct',
  nome: 'Asseio',
  categoria: 'asseio',
  uf: 'RJ',
  municipios: ['Niterói', 'Magé'],
  situacao: 'ativa',
  vigenteDe: '2026-01-01',
  vigenteAte: '2026-12-31',
  ...comVale({}),
}
const AUMENTO = comVale({ valorCentavos: 3000 })

/**
 * The edited policy is always built from CCT, even when another id is given. A test that edits a
 * later version therefore has to state every difference from CCT, not from that version.
 */
const editar = (campos: Partial<PoliticaBeneficio>, mais?: Partial<Edicao>, politicas = [CCT], id = 'cct') =>
  salvarEdicaoDaPolitica({ politicas, id, quem, editada: { ...CCT, ...campos }, ...mais })
/**
 * Currency formatting may use no-break spaces; turning any white space into a plain one lets the
 * expected phrases be typed normally.
 */
const motivos = (resultado: Resultado) => (resultado.ok ? '' : resultado.motivos.join(' ').replace(/\s/g, ' '))
/**
 * Comparing the reasons with an empty text first makes an unexpected refusal fail with its own
 * message, rather than with an empty list further on.
 */
function lista(resultado: Resultado) {
  expect(motivos(resultado)).toBe('')
  return resultado.ok ? resultado.politicas : []
}
const ler = (linhas: string[]) => lerConvencaoDoPdf(linhas.map(texto => ({ texto })))

describe('editar uma política em uso', () => {
  const compra = { estado: 'creditado', competencia: '2026-06', beneficio: 'VR' } as const
  // One purchase with company and total, one with neither, and one of another benefit, which must
  // not be mentioned when the VR changes.
  const compras = [
    { ...compra, empresaNome: 'Maré', totalCentavos: 1_000_000 },
    compra,
    { ...compra, beneficio: 'VA' as const },
  ]
  const contexto = { fechadoAte: '2026-03', compras, hoje: '2026-05-28' }

  // Each row gives the expected phrase, the change and the optional start day. Moving the start of
  // validity alone counts as no change. The March day falls in the closed month, while the first
  // of April is past the closing but earlier than "hoje", so the two meet different refusals.
  test.each<[string, Partial<PoliticaBeneficio>, string?]>([
    ['Nada mudou.', {}],
    ['Nada mudou.', { vigenteDe: '2026-02-01' }],
    ['outra convenção (UF, municípios mudou)', { uf: 'SP', municipios: ['Niterói'] }],
    ['Encurtar o fim (31/12/2026 → 30/11/2026)', { vigenteAte: '2026-11-30' }],
    ['Diga a partir de que dia', AUMENTO],
    ['antes da própria convenção (01/01/2026)', AUMENTO, '2025-12-31'],
    ['termina em 31/12/2026', AUMENTO, '2027-01-01'],
    ['A competência 03/2026 está FECHADA', AUMENTO, '2026-03-31'],
    ['A data já passou (01/04/2026)', comVale({ unidade: 'plantao' }), '2026-04-01'],
    ['escreva a cláusula do valor', comVale({ clausula: ' ' }), '2026-08-01'],
  ])('recusa: %s', (frase, campos, aPartirDe) =>
    expect(motivos(editar(campos, { aPartirDe, contexto }))).toContain(frase),
  )

  test('só a compra daquele vale pede ciência, e o valor dela só se diz a quem o pode ver', () => {
    const edicao = { aPartirDe: '2026-06-01', contexto }
    // From 25,00 to 30,00 is a rise of 20%, so on the 1,000,000 centavos bought the difference is
    // at most 200,000, or R$ 2.000,00. The second purchase has no total and is described by unit
    // price alone. The list must have exactly three entries, which leaves no room for the VA.
    expect(editar(AUMENTO, edicao)).toMatchObject({
      motivos: [
        expect.stringMatching(/VR de 06\/2026 \(Maré\), creditado, de R\$\s10\.000,00, foi.*de até R\$\s2\.000,00/),
        expect.stringMatching(/VR de 06\/2026, creditado, foi comprado a R\$\s25,00 .* 01\/06\/2026, o que já foi/),
        expect.any(String),
      ],
    })
    // The same edit passes once acknowledged. The new version's id joins the original id and the
    // start day.
    expect(editar(AUMENTO, { ...edicao, cienteDoRetroativo: true })).toMatchObject({
      idNovo: 'cct@2026-06-01',
      mudancas: [expect.stringMatching(/^Tíquete — valor: R\$\s25,00 → R\$\s30,00$/)],
    })
  })

  // A version starting after the closed period brings no warning, one starting in its last month
  // names that month alone, and one starting in mid-November counts November whole and names the
  // range.
  test.each([
    ['2027-02-01', []],
    ['2027-01-01', ['01/2027 está fechada no financeiro e não muda: a diferença entra no pedido seguinte.']],
    ['2026-11-15', [expect.stringContaining('De 11/2026 a 01/2027 o financeiro está fechado')]],
  ])('com o financeiro fechado até 01/2027, a versão de %s diz que meses não mudam', (aPartirDe, avisos) =>
    expect(avisoDosMesesFechados(aPartirDe, '2027-01')).toEqual(avisos),
  )

  // Expecting a list of one element also proves that no new version was created.
  test('o nome se corrige no lugar', () =>
    expect(lista(editar({ nome: 'Limpeza' }))).toMatchObject([
      { nome: 'Limpeza', historico: [{ detalhe: 'texto corrigido por Ana Lima (nenhum número mudou): nome' }] },
    ]))

  test('duas versões do mesmo dia: vale a última, e a véspera fica como estava', () => {
    const dia = { aPartirDe: '2026-06-01' }
    const uma = lista(editar(AUMENTO, dia))
    // The original was already replaced from that day, so a second edit has to be made on the
    // version that replaced it, as the next line does.
    expect(motivos(editar(AUMENTO, dia, uma))).toContain('já foi substituída a partir de 01/06/2026')
    const duas = lista(editar(comVale({ valorCentavos: 3100 }), dia, uma, 'cct@2026-06-01'))
    const noDia = (data: string) => citadaNoDia(duas, 'cct', data)!
    // The day before keeps the original 2500. On the day itself the first edit, of 3000, is never
    // seen: the second one, of 3100, covers it from the start.
    expect(['2026-05-31', '2026-06-01'].map(data => noDia(data).alimentacao[0]!.valorCentavos)).toEqual([2500, 3100])
    const nova = noDia('2026-06-01')
    // The plain id with that day is already taken by the first edit, hence the suffix.
    expect(nova.id).toBe('cct@2026-06-01-2')
    expect(Object.keys(nova.procedencia!)).toEqual(['*', 'alimentacao[vr].valorCentavos', 'vigenteDe'])
    // The clause was not touched and has no entry of its own in procedencia, yet its origin can
    // still be told.
    expect(procedenciaDoCampo(nova, 'alimentacao[vr].clausula').origem).toBe('semente')
  })

  test('não se descarta; o acordo copiado dela nasce rascunho', () => {
    expect(motivos(descartarRascunho({ politicas: [CCT], id: 'cct' }))).toContain('Política em uso não se apaga')
    // Empty and repeated companies are dropped, leaving a and b, which also form the new id. The
    // source policy stays in the list as it was.
    const copia = criarAcordoDeEmpresa({ politicas: [CCT], id: 'cct', quem, empresaIds: ['a', '', 'b', 'a'] })
    expect(lista(copia)).toMatchObject([CCT, { id: 'act-cct-a-b', situacao: 'rascunho', empresaIds: ['a', 'b'] }])
  })
})

// Each row spoils one thing in a valid policy and expects exactly one complaint, so a validation
// that reports the same problem twice fails here too. The limits are crossed by little: 21% where
// the rule allows up to 20, and 7% for the VT.
test.each<[string, Partial<PoliticaBeneficio>]>([
  ['Asseio: sem UF na abrangência.', { uf: '' }],
  ['"Tíquete" de Asseio: o valor ("0") não é um número de centavos.', comVale({ valorCentavos: 0 })],
  ['"Tíquete": jornada mínima ("1.5") não é um número de minutos.', comVale({ jornadaMinimaMin: 1.5 })],
  ['o desconto escolhido (21%)', comVale({ desconto: { ...desconto, aplicadoPct: 21 } })],
  ['mesmo identificador "vr"', { alimentacao: [...CCT.alimentacao, ...CCT.alimentacao] }],
  ['VT: o desconto (7%)', { vt: { descontoPct: 7, clausula: 'cl. 2' } }],
  ['VT: escreva a cláusula do desconto (está "A CONFERIR").', { vt: { descontoPct: 6, clausula: 'A CONFERIR' } }],
  ['Acordo coletivo sem empresa', { instrumento: 'ACT' }],
  ['Ausência "ferias": escreva o porquê', { tratamento: { ferias: { vt: false, vr: true, porque: '' } } }],
])('não pode valer: %s', (frase, campos) =>
  expect(validarPolitica({ ...CCT, ...campos })).toEqual([expect.stringContaining(frase)]),
)

describe('rascunhos', () => {
  const daTabela = (politicas: PoliticaBeneficio[], id: string, registroMediador?: string) =>
    criarDaTabela({ politicas, quem, registro: { id, nome: id, vigenteDe: '2026-01-01', registroMediador } })

  test('duas convenções sem registro podem começar no mesmo dia; a mesma não entra duas vezes', () => {
    // Without a registration number the id comes from the start day, so "a" and "b" collide and
    // the second gets "-2". The third uses its registration, with the slash turned into a hyphen.
    const todos = lista(daTabela(lista(daTabela(lista(daTabela([], 'a')), 'b')), 'c', 'RJ1/2026'))
    expect(todos.map(({ id }) => id)).toEqual(['rascunho-2026-01-01', 'rascunho-2026-01-01-2', 'rascunho-RJ1-2026'])
    // Repetition is recognised in two ways: by the same table record, or by the same registration
    // under another record.
    for (const repetido of [daTabela(todos, 'b'), daTabela(todos, 'd', 'RJ1/2026')])
      expect(motivos(repetido)).toBe('Já existe um rascunho desta convenção.')
  })

  test('do PDF vem o vale do dia, e não a cesta do mês; cada cláusula a conferir segura a ativação', () => {
    const lido = ler(TEXTO_DE_CONVENCAO)
    const rascunho = rascunhoDoPdf({ lido, arquivo: 'a.pdf', politicas: [], quem })
    expect(nomeSugerido(lido)).toBe('Vigilância patrimonial — RJ 2026/2027')
    // The times are in minutes: the minimum shift of 360 is six hours and the extra voucher starts
    // above 720, twelve hours. A single rule is expected, which is how the monthly basket is shown
    // to have been left out.
    expect(rascunho).toMatchObject({
      id: 'rascunho-RJ000123-2026',
      vigenteDe: '2026-03-01',
      vigenteAte: '2027-02-28',
      municipios: ['Macaé', 'Búzios', 'Rio das Ostras'],
      sindicatoLaboral: 'SINDICATO DOS VIGILANTES DE EXEMPLO',
      alimentacao: [
        {
          valorCentavos: 3785,
          unidade: 'plantao',
          clausula: 'cláusula quarta',
          jornadaMinimaMin: 360,
          valeExtraAcimaDeMin: 720,
          refeitorioDoTomador: 'naoDispensa',
          desconto: { modo: 'ate', percentual: 12.5 },
        },
      ],
    })
    expect(rascunho.observacoes).toContain('O leitor não achou no PDF: o desconto do vale-transporte.')
    // Counting the phrase checks that activation lists all the pending clauses at once, not just
    // the first.
    expect(motivos(ativarRascunho({ politicas: [rascunho], id: rascunho.id, quem })).match(/escreva a/g)).toHaveLength(
      3,
    )
  })

  test('sem texto não há leitura; com pouco, lê-se o que há', () => {
    expect(() => ler([])).toThrow('digitalizada')
    // The wage in the first line must not be taken for a meal value, so alimentacao stays empty.
    // The 8% in the text does not reach the draft either, which carries 6.
    const lido = ler(['Porteiro R$ 1.800,00', 'CLÁUSULA 5ª - VALE-TRANSPORTE', 'O desconto será de 8% do salário.'])
    expect(rascunhoDoPdf({ lido, arquivo: 'a.pdf', politicas: [], quem })).toMatchObject({
      id: 'rascunho-convencao',
      categoria: 'asseio',
      alimentacao: [],
      vt: { descontoPct: 6 },
    })
  })

  // The names are abbreviated and both sides may mention companies, so the workers' union has to
  // be recognised by its wording and not by its place. With just a state in the scope, uf is
  // filled and the list of municípios stays empty.
  test.each([
    ['SINDICATO EMPREG EMPRESAS SEG VIGILANCIA DE CURITIBA', 'SINDICATO DAS EMPRESAS DE SEGURANCA DO EST PR'],
    ['SIND DOS EMP EM EMPR DE SEG E VIG DO PR', 'SINDICATO DOS EMPREGADORES DO PR'],
    ['SIND DOS TRAB TEMPORARIOS DO PR', 'SINDICATO DAS EMPRESAS DE TRABALHO TEMPORARIO DO PR'],
  ])(
    '%s é o dos trabalhadores, também quando vem primeiro, e a convenção vale num estado inteiro',
    (laboral, patronal) =>
      expect(
        ler([
          `${laboral}, CNPJ n. 1, por seu Presidente;`,
          `${patronal}, CNPJ n. 2, por seu Presidente;`,
          'CLÁUSULA SEGUNDA - ABRANGÊNCIA',
          'Abrangerá os vigilantes, com abrangência territorial em PR.',
        ]),
      ).toMatchObject({ sindicatoLaboral: laboral, sindicatoPatronal: patronal, uf: 'PR', abrangencia: [] }),
  )

  // Readers return null instead of guessing: "45,9" lacks the second decimal, "brumário" is not a
  // month of the calendar in use, and a night guard is not one of the typed functions.
  test.each<[(texto: string) => unknown, string, unknown]>([
    [centavosDe, 'piso de 1.234,56', 123456],
    [centavosDe, '45,9', null],
    [dataPorExtenso, '1º de março de 2025', '2025-03-01'],
    [dataPorExtenso, '3 de brumário de 2025', null],
    [funcaoTipadaDaTabela, 'Vigilante Armado II', 'vigilanteArmado'],
    [funcaoTipadaDaTabela, 'Vigilante noturno', null],
  ])('leitor %#: %s', (leitor, texto, lido) => expect(leitor(texto)).toBe(lido))
})

test('os cargos vêm do que falta responder para o respondido, uma linha para cada um', () => {
  // The title doubles as the person's name, since here only the number of examples matters.
  const pessoa = (cargo: string, mais = {}) => ({ nome: cargo, cargo, status: 'Ativo', ...mais }) as Funcionario
  const linhas = cargosPorCategoria({
    hoje: '2026-05-10',
    config: {
      cargos: [{ nome: 'Vigilante' }, { nome: 'Porteiro' }, { nome: 'Extinto', ativo: false }] as never,
      categoriaDosCargos: { porteiro: 'vigilancia', vigilante: 'inventada' },
    },
    funcionarios: [
      ...Array.from({ length: 4 }, () => pessoa('vigilante ')),
      pessoa('Copeira'),
      pessoa('Garçom', { vinculo: 'Freelancer' }),
    ],
  })
  // Four people write "vigilante " with a trailing space and still join the registered row, which
  // keeps three examples. Its saved answer is not a known category, so it counts as a guess. The
  // freelancer and the inactive title produce no row, and Porteiro appears with nobody in it.
  expect(linhas.map(l => [l.cargo, l.situacao, l.pessoas, l.exemplos.length, l.palpite])).toEqual([
    ['Copeira', 'pendente', 1, 1, null],
    ['Vigilante', 'palpite', 4, 3, 'vigilancia'],
    ['Porteiro', 'respondido', 0, 0, 'asseio'],
  ])
})

test('dois acordos na mesma empresa: vale o primeiro, ou a soma com os conflitos', () => {
  const versao = { id: 'v', situacao: 'ativa', vigenteDe: '2026-01-01', vigenteAte: '2026-12-31' } as const
  const acordo = (nome: string, funcoes: string[], vigencia = {}): Instrumento => ({
    id: nome,
    nome,
    tipo: 'ACT',
    categoria: 'Asseio',
    sindicatoLaboralId: 's',
    empresaIds: ['e1'],
    versoes: [
      { ...versao, ...vigencia, clausulas: { reajuste: { percentual: 5 } }, abrangencia: { funcoes, postoIds: [] } },
    ],
  })
  // The category is written in another case than in the agreements and must still match. Agreement
  // C has expired by the chosen day, and company e2 has none, so one row is left.
  const linhas = instrumentosDaCategoriaPorEmpresa({
    categoria: 'ASSEIO',
    cargo: 'porteiro',
    data: '2026-05-10',
    instrumentos: [acordo('A', ['Porteiro']), acordo('B', ['Vigia']), acordo('C', [], { vigenteAte: '2026-02-01' })],
    empresas: ['e1', 'e2'].map(id => ({ id, nome: id })),
  })
  // B covers another function than the one asked for, so it is listed apart, though it is still in
  // force in the company.
  expect(linhas).toMatchObject([{ empresaId: 'e1', foraDaFuncao: ['B'] }])
  expect(frasesDosVariosAcordos(linhas, false)).toEqual(['Mais de um acordo vigente: e1 (vale só o A).'])
  // With the second argument true the agreements are added up by theme. Both deal with the wage
  // adjustment, so the overlap is reported as a conflict instead of one being picked.
  expect(frasesDosVariosAcordos(linhas, true)).toEqual([
    'Acordos somados por tema em e1: A (reajuste salarial) + B (reajuste salarial).',
    'Reajuste salarial: A e B tratam do mesmo tema — a régua não escolhe.',
  ])
})
