/*
 * Follows a contract through the form: opened from its stored shape, checked, turned back into
 * stored fields, and written to a test database. The earlier tests call the functions directly,
 * often through `campos`, which chains opening and saving as the form does. Only the last test
 * writes contracts, and it narrows the signed-in user to company b without restoring it, so a
 * database test placed after it would start with that access.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { contatoDoPlano } from '@/campo/plano/planoOperacional'
import type { Posto } from '@/escalas/tipos'
import { lerAtorAtual, ligarAtor } from '@/sessao/atual'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { normalizarRegraDeRetencao } from '../../retencoes/regra'
import type { Contrato } from '../../tipos'
import { temHorarioAntigo } from '../horarioDaFuncao'
import { doClienteAnterior, semOClienteAnterior } from './doClienteAnterior'
import {
  abrirContrato,
  camposDoContrato,
  errosDoContrato,
  type FormularioDoContrato,
  funcoesParaGravar,
} from './formularioDoContrato'
import { conciliarLocais } from './locais'
import { previaDasDeducoes } from './previaDasDeducoes'
import { atualizarContrato, criarContrato } from './salvarContrato'

/**
 * Runs before any test is registered: the last test needs the server handle and a signed-in
 * Financeiro user.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * The least that passes validation. What is missing comes from `abrirContrato`: due day 10 and an
 * empty `vigenciaFim`, which means no end date.
 */
const BOM = { clienteId: 'c', descricao: 'Portaria', valorMensalCentavos: 100, vigenciaInicio: '2026-03-10' }
/**
 * The same `guardado` is both opened and handed over as the stored contract, so with no `mudanca`
 * the result shows what saving an untouched form gives.
 */
const campos = (guardado: Partial<Contrato>, mudanca: Partial<FormularioDoContrato> = {}) =>
  camposDoContrato({ ...abrirContrato(guardado), ...mudanca }, guardado, 'Ana', '2026-03-01T12:00:00Z')

// `toEqual` on the keys also checks their order, which is the schema's and not that of the change:
// the last case sets the e-mail first, yet the value is reported first. Semicolon and slash both
// separate addresses, and an end one day before the start is refused.
test.each<[Partial<FormularioDoContrato>, string[]]>([
  [{ faturamentoEmail: 'a@example.com; b@example.com' }, []],
  [{ faturamentoEmail: 'ana@example.com/bia@example.com' }, []],
  [{ descricao: ' ', diaVencimento: 32 }, ['descricao', 'diaVencimento']],
  [{ vigenciaFim: '2026-03-09' }, ['vigenciaFim']],
  [{ faturamentoEmail: 'contas', valorMensalCentavos: 0 }, ['valorMensalCentavos', 'faturamentoEmail']],
])('%j é recusado em %j', (mudanca, errados) =>
  expect(Object.keys(errosDoContrato({ ...abrirContrato(BOM), ...mudanca }))).toEqual(errados),
)

// A blank name trims to nothing and a quantity of 0 fails the filter, so two of four rows remain.
// The Zelador has shift and hours, so its text is rebuilt as "6x1, 06:00 às 14:20" and "de manhã"
// is lost; the Porteiro has none and keeps it.
test('a função sem nome ou sem gente some, e o horário à mão só fica enquanto não há escala', () =>
  expect(
    funcoesParaGravar([
      { funcao: ' ', quantidade: 2 },
      { funcao: 'Vigia', quantidade: 0 },
      { funcao: ' Porteiro ', quantidade: 1, horario: 'de manhã', contaTambem: ['Vigia'], periculosidade: true },
      { funcao: 'Zelador', quantidade: 1, horario: 'de manhã', escala: '6x1', horaInicio: '06:00', horaFim: '14:20' },
    ]),
  ).toMatchObject([
    { funcao: 'Porteiro', horario: 'de manhã', contaTambem: ['Vigia'], periculosidade: true },
    { funcao: 'Zelador', horario: '6x1, 06:00 às 14:20' },
  ]))

// The first text says the same as the fields and differs only in its separator, so it does not
// count as old.
test.each([
  ['12x36 · 07:00 às 19:00', false],
  ['a noite toda', true],
])('o horário "%s" guardado é texto antigo: %s', (horario, antigo) =>
  expect(temHorarioAntigo({ escala: '12x36', horaInicio: '07:00', horaFim: '19:00', horario })).toBe(antigo),
)

test('só emite direto o que é automático, e a administração pública só se grava se foi marcada um dia', () => {
  // The tick for direct issue is on, but automatic billing is off, and the saved value is the
  // conjunction of both.
  const novo = campos(BOM, { faturamentoAutomatico: false, faturamentoEmitirDireto: true })
  expect(novo.faturamento.emitirDireto).toBe(false)
  // Neither the form nor the stored contract has the mark, so the key is left out altogether
  // instead of being saved as false.
  expect(novo).not.toHaveProperty('administracaoPublica')
  // Once stored as true, the key must be written as false; leaving it out would not record that it
  // was unticked.
  expect(campos({ administracaoPublica: true }, { administracaoPublica: false }).administracaoPublica).toBe(false)
})

test('a alíquota do ISS só fica no contrato se alguém a disse: sem ela, vale a do município', () => {
  const doContador = { issRetido: true }
  // Stored contract, change made to the rule, and the rate expected in what is saved; with no
  // third element the rate must be absent. Ticking ISS on a contract without rules confirms 5,
  // while a contract that already withheld without a rate stays without one. A 2 or a 3 differs
  // from the standard and is kept even when ISS is not withheld.
  const casos: [Partial<Contrato>, Partial<Contrato['retencoes']>, number?][] = [
    [{ retencoes: { inssRetido: true } }, {}],
    [{ retencoes: doContador }, { inssRetido: true }],
    [{}, { issRetido: true }, 5],
    [{ retencoes: doContador }, { issPct: 2 }, 2],
    [{ retencoes: { issRetido: false, issPct: 3 } }, {}, 3],
    [{ retencoes: { issRetido: true, issPct: 5 } }, { inssRetido: true }, 5],
    [{ retencoes: { issRetido: true, issPct: 5 } }, { issRetido: false }],
  ]
  // Retentions are switched on by hand because the third case stores none, and the whole rule
  // would otherwise be saved as null.
  const gravadas = casos.map(([guardado, mudanca]) => {
    const retencoes = { ...abrirContrato(guardado).retencoes, ...mudanca }
    return campos(guardado, { retencoesLigadas: true, retencoes }).retencoes?.issPct
  })
  expect(gravadas).toEqual(casos.map(([, , pct]) => pct))
})

test('a lista digitada vira os itens do plano, que só ganha revisão quando muda', () => {
  // There is no `planoOperacional` here, so the plan's items are read from the old text, whose
  // dashes, bullets and semicolons disappear.
  const guardado = { material: { utiliza: true, tetoCentavos: 5, lista: '- Sabão\n• Pano; Rodo' } }
  const { plano } = abrirContrato(guardado)
  expect(campos(guardado)).toMatchObject({ material: { lista: 'Sabão\nPano\nRodo' }, planoOperacional: { revisao: 0 } })
  // Unticking material clears the ceiling of 5 and the list together, and the plan goes from
  // revision 0 to 1, signed by the name `campos` passes.
  expect(campos(guardado, { plano: { ...plano, materialAplica: false } })).toMatchObject({
    material: { utiliza: false, tetoCentavos: 0, lista: '' },
    planoOperacional: { revisao: 1, revisoes: [{ por: 'Ana' }] },
  })
})

test('ao passar a outro cliente, saem do contrato as pessoas do de antes que ninguém voltou a escrever', () => {
  const pessoa = (nome: string, papel: 'gestor' | 'emergencia' = 'gestor') => contatoDoPlano({ nome, papel })
  const aoAbrir = abrirContrato({
    faturamento: { contatoNome: 'Lia', email: 'contas@era.example', observacoes: 'Empenho 41' },
    cobranca: { agrupar: 'juntar', pagadorClienteId: 'matriz' },
    planoOperacional: { contatos: [pessoa('Rui'), pessoa('Ana'), pessoa('Bombeiros', 'emergencia')] },
  })
  // The contacts must come from the opened form: they are matched by object identity, so an equal
  // contact built anew would count as newly written.
  const [rui, ana, bombeiros] = aoAbrir.plano.contatos
  // Rui is the same object and leaves. Ana is a copy renamed Eva, so she stays; Bombeiros is
  // untouched but has the emergency role, and Noé was not there at opening.
  const contatos = [rui!, { ...ana!, nome: 'Eva' }, bombeiros!, pessoa('Noé')]
  const form = { ...aoAbrir, faturamentoContato: 'Ivo', plano: { ...aoAbrir.plano, contatos } }
  const ficou = semOClienteAnterior(form, doClienteAnterior(form, aoAbrir))
  expect(ficou).toMatchObject({ faturamentoContato: 'Ivo', faturamentoEmail: '', faturamentoObs: '' })
  // Only the payer is cleared; the grouping choice is not tied to the former client.
  expect(ficou.cobranca).toEqual({ agrupar: 'juntar', pagadorClienteId: null })
  expect(ficou.plano.contatos.map(({ nome }) => nome)).toEqual(['Eva', 'Bombeiros', 'Noé'])
})

test('os locais acompanham os postos do cliente', () => {
  const posto = (id: string, clienteId = 'c', contratoId?: string) =>
    ({ id, nome: id.toUpperCase(), clienteId, contratoId }) as Posto
  const enderecos = [
    { postoId: 'a', postoNome: 'Velho' },
    { postoId: 'x' },
    { postoId: 'y', logradouro: 'Rua 1' },
    { postoId: 'vai' },
    { postoId: 'livre' },
    { postoId: 'sumiu' },
  ]
  // Together with `enderecos`, one posto for each outcome: "x" and "y" belong to another client,
  // "vai" is held by contract k, "livre" has only its client to go by, "alheio" is held by k2, and
  // "sumiu" is deliberately not in this list.
  const postos = [
    posto('a'),
    posto('x', 'outro'),
    posto('y', 'outro'),
    posto('vai', 'outro', 'k'),
    posto('livre', 'era'),
    posto('novo'),
    posto('tirado'),
    posto('alheio', 'c', 'k2'),
  ]
  // "x" has no street and vanishes uncounted, while "y" keeps its street, loses its link and makes
  // `desligados` 1. Only "novo" is added, as "tirado" was unlinked by hand.
  expect(conciliarLocais({ clienteId: 'c', enderecos, postosDesvinculados: ['tirado'] }, postos, 'k', 'era')).toEqual({
    enderecos: [
      { postoId: 'a', postoNome: 'A' },
      { logradouro: 'Rua 1' },
      { postoId: 'vai', postoNome: 'VAI' },
      { postoId: 'livre', postoNome: 'LIVRE' },
      { postoId: 'sumiu' },
      { postoId: 'novo', postoNome: 'NOVO', logradouro: '' },
    ],
    adicionados: ['NOVO'],
    desligados: 1,
  })
})

test('a prévia compara o INSS com e sem as deduções, e avisa quando elas passam do valor', () => {
  const regra = normalizarRegraDeRetencao({ inssRetido: true, valeTransportePct: 10 })
  // Spaces are levelled first so that the currency format's own space character does not matter.
  // The 10% deduction takes 1.000,00 off the base, and INSS falls from 1.100,00 to 990,00.
  expect(previaDasDeducoes(10_000_00, regra, '2026-11-30')?.texto.replace(/\s/g, ' ')).toBe(
    'Na nota do valor mensal (R$ 10.000,00): sem dedução, INSS R$ 1.100,00; com as deduções de R$ 1.000,00, base do INSS R$ 9.000,00 e INSS retido R$ 990,00.',
  )
  // 10% of 500,00 plus 450,00 is exactly 500,00: reaching the value already sets the warning.
  expect(previaDasDeducoes(500_00, { ...regra, alimentacaoCentavos: 450_00 }, '2026-11-30')?.passamDoValor).toBe(true)
  expect(previaDasDeducoes(0, regra, '2026-11-30')).toBeNull()
})

test('o número não se repete para quem só vê uma empresa, e desligar as retenções as apaga', async () => {
  const ler = (id: string) => servidor.banco.ler<Contrato>(`${RAIZ}/contratos/${id}`)
  const primeiro = await criarContrato(campos({ ...BOM, empresaId: 'a', retencoes: { inssRetido: true } }), [])
  const aberto = { ...(await ler(primeiro))!, id: primeiro }
  // Switched off, the retentions are saved as null, which `atualizarContrato` turns into
  // undefined, and the field leaves the document. The number is not among the form's fields, so it
  // survives.
  await atualizarContrato(aberto, campos(aberto, { retencoesLigadas: false }))
  expect(await ler(primeiro)).toMatchObject({ numero: 'CT-0001' })
  expect(await ler(primeiro)).not.toHaveProperty('retencoes')

  const permissoes = { empresasPermitidas: ['b'] }
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes })
  // The permissions change in the stored user and in the local actor, so that both sides agree on
  // what this user sees.
  ligarAtor({ ...lerAtorAtual()!, permissoes })
  // Both start from an empty list and so try CT-0001, which company a holds. The duplicate-key
  // error moves them on, and the one that loses CT-0002 takes CT-0003.
  const juntos = await Promise.all([1, 2].map(() => criarContrato(campos({ ...BOM, empresaId: 'b' }), [])))
  const numeros = await Promise.all(juntos.map(async id => (await ler(id))?.numero))
  // Which of the two gets the lower number depends on timing, hence the sort.
  expect(numeros.sort()).toEqual(['CT-0002', 'CT-0003'])
})
