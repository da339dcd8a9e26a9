/*
 * Checks the post's equipment rules end to end with plain objects: coverage counts, shortages and
 * their promises, the printed sheets, the exit and custody papers, and the editing of the expected
 * list. Most cases start from one small set of assets around post p1 and override single fields.
 * Date and time are fixed constants handed to the functions, so results don't depend on the day
 * the tests run. Expected texts are compared literally in many places, so a change of wording
 * breaks them too.
 */
import { expect, test } from 'vitest'
import { cruzarFaltasComPromessas } from '../conferir/patrimonioFaltas'
import type { Ativo, PapelDeDesmobilizacao, PromessaDeFalta } from '../tipos'
import { estadoDaLinha, textoDoPrevisto } from './estadoDaLinha'
import { errosDaFalta, explicacaoDaFalta } from './explicacaoDaFalta'
import { comOTipoEscrito, errosDoPrevisto, linhasDoPrevisto } from './gravarPosto'
import { papelDeDesmobilizacao } from './papelDeDesmobilizacao'
import { papelDosEquipamentosDoPosto } from './papelDosEquipamentosDoPosto'
import { fonteDosNumeros, fraseDoResumoDoPosto, linhasDoPosto, resumoDoPosto } from './patrimonioPosto'
import {
  codigoDoPapel,
  gruposParaSair,
  itensDaDesmobilizacao,
  itensEmCustodia,
  proximaVersaoDoPapel,
  registroDoPapel,
} from './registroDoPapel'

const HOJE = '2026-03-10'
/**
 * Falls on the same calendar day as HOJE; the two must move together.
 */
const AGORA = Date.parse('2026-03-10T15:00:00Z')
const marca = { empresa: 'Vigia Ltda' }

/**
 * By default a working radio that belongs to post p1 and is held there, worth 100.00 in cents.
 * Each test overrides only what matters to it.
 */
const bem = (id: string, campos: Partial<Ativo> = {}): Ativo => ({
  id,
  patrimonio: `PAT-${id}`,
  categoria: 'Rádio HT',
  valorAquisicaoCentavos: 100_00,
  estado: 'em-uso',
  posseTipo: 'posto',
  posseId: 'p1',
  posseNome: 'Portaria',
  postoBaseId: 'p1',
  ...campos,
})
const comAna = { posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana' } as const

/**
 * The category lacks the accent that the assets carry, and still meets them because types are
 * compared in normalised form.
 */
const promessa = (campos: Partial<PromessaDeFalta>): PromessaDeFalta => ({
  id: 'f',
  postoId: 'p1',
  categoria: 'Radio HT',
  quantidade: 1,
  motivo: 'compra-aprovada',
  detalhe: null,
  prazo: '2026-03-20',
  situacao: 'aberta',
  porNome: 'Marta',
  ...campos,
})

/**
 * For p1, asset 1 is at the post, 2 is with Ana, 3 is in repair, 4 is written off and 5 is a
 * fridge with Ana. Asset 6 belongs to p2 and must not be counted.
 */
const ATIVOS = [
  bem('1'),
  bem('2', comAna),
  bem('3', { estado: 'manutencao', posseTipo: 'terceiro', posseId: null }),
  bem('4', { estado: 'baixado', posseTipo: null }),
  bem('5', { categoria: 'Geladeira', ...comAna }),
  bem('6', { postoBaseId: 'p2', posseId: 'p2' }),
]
const POSTO = {
  id: 'p1',
  previstoBens: [
    { categoria: 'rádio ht', quantidade: 4 },
    { categoria: 'Pilha AA', quantidade: 20, periodo: 'mes' },
  ] as const,
}
/**
 * Spreading turns the readonly tuple into an ordinary array while 'mes' keeps its literal type.
 */
const posto = { ...POSTO, previstoBens: [...POSTO.previstoBens] }

// Radios 1 and 2 count as present, because being with the team still covers the post; radio 3 is
// only unavailable. That leaves 2 of 4.
test('cobre o posto o que é dele e funciona, também com a equipe', () => {
  const linhas = linhasDoPosto(ATIVOS, posto)
  // The label "rádio ht" comes from the contract line, which wins over the asset's spelling. The
  // batteries have a period, so they yield no row.
  expect(linhas).toEqual([
    { categoria: 'Geladeira', previsto: 0, real: 1, indisponivel: 0, comAEquipe: 1, foraDoLugar: 1 },
    {
      categoria: 'rádio ht',
      previsto: 4,
      real: 2,
      indisponivel: 1,
      motivoIndisponivel: 'na assistência',
      comAEquipe: 1,
      foraDoLugar: 0,
    },
  ])
  // Shortage is added row by row: the unexpected fridge raises the present count to 3 but doesn't
  // make up for a radio, so 2 are missing and not 1.
  expect(resumoDoPosto(linhas)).toEqual({ reais: 3, faltando: 2, indisponiveis: 1, foraDoLugar: 1 })
  expect(fraseDoResumoDoPosto(resumoDoPosto(linhas))).toBe('faltam 2 · 1 fora de uso · 1 fora do lugar')
  expect(fraseDoResumoDoPosto(resumoDoPosto([]))).toBe('')
})

// A closed post expects nothing, yet its three working assets are still listed.
test('o posto que fechou já não espera nada: o que lá ficou só está por recolher', () => {
  const linhas = linhasDoPosto(ATIVOS, { ...posto, status: 'Inativo' })
  expect(resumoDoPosto(linhas)).toMatchObject({ reais: 3, faltando: 0 })
})

// The count stays 2/4 in all three cases: a promise changes the explanation, never the number
// present. With one overdue promise for two missing units, the other unit remains unexplained and
// the overdue state prevails.
test.each([
  [[], 'sem-justificativa', 'rádio ht 2/4 · 2 sem justificativa · 1 com a equipe · 1 na assistência'],
  [
    [promessa({ prazo: '2026-03-09' })],
    'vencido',
    'rádio ht 2/4 · 1 com prazo VENCIDO · 1 sem justificativa · 1 com a equipe · 1 na assistência',
  ],
  [
    [promessa({ quantidade: 2 })],
    'justificado',
    'rádio ht 2/4 · 2 justificados até 20/03 (não é "tem") · 1 com a equipe · 1 na assistência',
  ],
])('uma falta explicada não é um bem no posto (%#)', (promessas, estado, texto) => {
  const linha = cruzarFaltasComPromessas(linhasDoPosto(ATIVOS, posto), promessas, HOJE).find(
    ({ categoria }) => categoria === 'rádio ht',
  )!
  expect([estadoDaLinha(linha), textoDoPrevisto(linha, HOJE)]).toEqual([estado, texto])
})

test('a via do cliente não diz o motivo das faltas nem quem as registrou', () => {
  // One promised unit against two missing, with a detail that only the internal version may show.
  const linhas = cruzarFaltasComPromessas(linhasDoPosto(ATIVOS, posto), [promessa({ detalhe: 'nota 5' })], HOJE)
  // Passes only the batteries as consumables, since slice(1) skips the radio line.
  const papel = (versao: 'interna' | 'cliente', incluirPrazos = false) =>
    papelDosEquipamentosDoPosto({
      versao,
      incluirPrazos,
      linhas,
      consumo: posto.previstoBens.slice(1),
      posto: { nome: 'Portaria' },
      marca,
      resumo: { ...resumoDoPosto(linhas), ...fonteDosNumeros(ATIVOS, AGORA) },
      clienteNome: 'Cliente',
      hojeISO: HOJE,
      agoraMs: AGORA,
    })
  expect(papel('interna')).toContain('1× Compra aprovada — até 20/03, por Marta (nota 5)')
  const doCliente = papel('cliente')
  // The date is reserved too, as long as incluirPrazos is false. Repair is worded "em manutenção"
  // for the customer, so even "assistência" must be absent.
  for (const reservado of ['Marta', 'Compra aprovada', 'assistência', '20/03'])
    expect(doCliente).not.toContain(reservado)
  expect(doCliente).toContain('1 em manutenção')
  expect(papel('cliente', true)).toContain('reposição prevista para 20/03')
})

/**
 * Goes through registroDoPapel, so the printed papers are tested with the same record shape that
 * gets stored.
 */
const emitir = (tipo: PapelDeDesmobilizacao['tipo'], itens: PapelDeDesmobilizacao['itens']) =>
  registroDoPapel({
    id: 'xy-9b',
    tipo,
    postoId: 'p1',
    postoNome: 'Portaria',
    clienteId: 'c',
    clienteNome: 'Cliente',
    itens,
    versao: 1,
    agoraMs: AGORA,
    porUid: 'u',
    porNome: 'Marta',
  })

test('a lista de saída separa o que se recolhe, o que se devolve e o que é preciso cobrar de alguém', () => {
  // Adds a customer's radio, a rented one and a customer's lost one to the common set.
  const ativos = [
    ...ATIVOS,
    bem('7', { propriedade: 'cliente' }),
    bem('8', { propriedade: 'locado' }),
    bem('9', { propriedade: 'cliente', estado: 'extraviado' }),
  ]
  const itens = itensDaDesmobilizacao(gruposParaSair(ativos, 'p1'))
  // Order follows the groups and not the input, which is why 7 and 8 come before 2. Asset 9 is
  // lost, 4 is written off and 6 is from another post, so none of them appears.
  expect(itens.map(({ ativoId, destino }) => [ativoId, destino])).toEqual([
    ['1', 'recolher'],
    ['7', 'devolver-cliente'],
    ['8', 'devolver-locador'],
    ['2', 'com-pessoas'],
    ['5', 'com-pessoas'],
    ['3', 'em-terceiros'],
  ])
  const papel = papelDeDesmobilizacao({ doc: emitir('desmobilizacao', itens), marca, agoraMs: AGORA })
  expect(papel).toContain('4. Está com a equipe — cobrar ANTES do último dia (2)')
  expect(papel).toContain('Itens desta lista que estão com pessoas da equipe: <b>2</b>')
})

test('a custódia leva o que é do cliente, com quem quer que esteja', () => {
  const doCliente = { propriedade: 'cliente' } as const
  // Asset 1 has no owner set, so it isn't the customer's, and 3 is written off. Only 2 remains,
  // located by its holder's name.
  const ativos = [bem('1'), bem('2', { ...doCliente, ...comAna }), bem('3', { ...doCliente, estado: 'baixado' })]
  expect(itensEmCustodia(ativos, 'p1')).toMatchObject([{ ativoId: '2', destino: 'custodia', onde: 'Ana' }])
})

test('o código e a versão de um papel', () => {
  // The hyphen is dropped, "xy9b" is put in capitals and zeros fill it up to six characters.
  expect(codigoDoPapel('xy-9b', 'custodia')).toBe('CUS-00XY9B')
  const papel = (versao: number, situacao: 'emitido' | 'cancelado') =>
    ({ postoId: 'p1', tipo: 'custodia', versao, situacao }) as const
  // The cancelled version 2 frees its number, so the next is 2 again. Each paper type has its own
  // sequence, hence 1 for the other type.
  expect(proximaVersaoDoPapel([papel(1, 'emitido'), papel(2, 'cancelado')], 'p1', 'custodia')).toBe(2)
  expect(proximaVersaoDoPapel([papel(1, 'emitido')], 'p1', 'desmobilizacao')).toBe(1)
})

test('sem assinatura, o papel diz o que houve e cobra o envio da lista', () => {
  const doc = emitir('custodia', itensEmCustodia([bem('1', { propriedade: 'cliente' })], 'p1'))
  // The reason is not in the known list, and the paper must still print.
  const recusado = { ...doc, situacao: 'recusado', recusaMotivo: 'inventado', recusaPresentes: 'Ana & Bia' } as const
  const imprimir = (papel: PapelDeDesmobilizacao) =>
    papelDeDesmobilizacao({ doc: papel, marca, agoraMs: AGORA, reimpressao: true })
  expect(imprimir(doc)).not.toMatch(/canal com rastro|cancelado/)
  expect(imprimir({ ...doc, situacao: 'cancelado' })).toContain('Este documento foi cancelado.')
  // The s flag lets the dots cross line breaks in the markup. The ampersand must arrive escaped.
  expect(imprimir(recusado)).toMatch(/Sem assinatura do contratante\..*Ana &amp; Bia.*canal com rastro/s)
  expect(imprimir({ ...recusado, recusaComunicadoPor: 'e-mail ao síndico' })).toContain('por e-mail ao síndico.')
})

test('uma falta se explica com um prazo possível, e por não mais do que falta', () => {
  const form = { quantidade: 2.7, motivo: 'outro', detalhe: 'ok', prazo: '2026-03-09' }
  // The last argument is the latest date accepted; the next check goes one day beyond it.
  const erros = errosDaFalta(form, HOJE, '2026-05-09')
  expect(erros.detalhe).toMatch(/^Em "Outro"/)
  expect(erros.prazo).toBe('O prazo não pode ser no passado.')
  expect(errosDaFalta({ ...form, prazo: '2026-05-10' }, HOJE, '2026-05-09').prazo).toMatch(/aceita é 09\/05\.$/)
  // With 5 missing, 2.7 is cut to 2, 9 is capped at 5 and 0 is raised to 1.
  const quantos = [2.7, 9, 0].map(quantidade => explicacaoDaFalta({ ...form, quantidade }, 5, null).quantidade)
  expect(quantos).toEqual([2, 5, 1])
  // Explaining again links to the earlier promise and raises its postponements from 1 to 2.
  expect(explicacaoDaFalta(form, 5, { id: 'f', adiamentos: 1 })).toMatchObject({ renovadaDe: 'f', adiamentos: 2 })
})

test('o previsto guarda o nome da casa, e só o material que se gasta tem período', () => {
  const linha = (categoria: string, quantidade: number) => ({ id: categoria, categoria, quantidade })
  // The double space and missing accent still resolve to the known name. The blank category and
  // the zero quantity are dropped, and the batteries gain a monthly period nobody typed.
  const linhas = [linha('radio  ht', 4), linha('Pilha AA', 20), linha('', 3), linha('Câmera', 0)]
  expect(linhasDoPrevisto(linhas, { nomes: ['Rádio HT'], consumo: null })).toEqual([
    { categoria: 'Rádio HT', quantidade: 4 },
    { categoria: 'Pilha AA', quantidade: 20, periodo: 'mes' },
  ])
})

test('o material que a proposta previa não passa a faltar quando alguém grava a lista do posto', () => {
  const daProposta = { id: '0', categoria: 'Kit café', quantidade: 1.5, tipoItem: 'consumo', periodo: 'mes' } as const
  const semPeriodo = { id: '1', categoria: 'Chá', quantidade: 1, tipoItem: 'consumo' } as const
  // Consumable only because the company's own list names it; the row itself carries no mark.
  const daEmpresa = { id: '2', categoria: 'Cone', quantidade: 2 }
  const linhas = [daProposta, semPeriodo, daEmpresa]
  const tipos = { nomes: [], consumo: ['Cone'] }
  expect(linhasDoPrevisto(linhas, tipos).map(({ periodo }) => periodo)).toEqual(['mes', 'mes', 'mes'])
  expect(Object.values(errosDoPrevisto(linhas, tipos))).toEqual([false, false, false])
  // With no assets and three expected rows the result is still empty, because consumables are
  // never counted as missing.
  expect(linhasDoPosto([], { id: 'p1', previstoBens: linhas }, { tiposConsumoExtras: tipos.consumo })).toEqual([])

  const escrever = (linha: typeof daProposta, categoria: string) => ({
    ...linha,
    ...comOTipoEscrito(linha, categoria, { linhas }, tipos.consumo),
  })
  // Retyping the row as a radio sheds the consumable marks, and typing the former name again
  // brings them back from the original rows.
  const radio = escrever(daProposta, 'Rádio HT')
  expect(linhasDoPrevisto([radio], tipos)).toEqual([{ categoria: 'Rádio HT', quantidade: 1.5 }])
  expect(escrever(radio as typeof daProposta, 'Kit café')).toEqual(daProposta)
})
