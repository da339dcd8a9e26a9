/*
 * Checks how a record finds the company it belongs to, and what each choice of company then shows.
 * The contracts and posts below are shared by many of the tests and chosen for their gaps: a
 * contract without a company, a client served by two, a post without a contract. The cases cover
 * the search through contract and client, past owners, the filters and counts built on them, and
 * the short form of a company name.
 */
import { expect, test } from 'vitest'
import type { Ator } from '@/sessao/permissoes/ator'
import {
  conhecedorDosPostos,
  empresaDaOperacao,
  empresaDoPostoPorId,
  nomeSemSufixoSocietario,
  passaNaEmpresa,
  recortarPorEmpresa,
  recorteDaOperacao,
  registrosSemEmpresa,
} from './escopo'
import { mapaPorId } from './mapaPorId'

/**
 * banco has one known company, since c4 names none, while clube has two and so cannot settle the
 * question by itself.
 */
const CONTRATOS = [
  { id: 'c1', clienteId: 'banco', empresaId: 'alfa' },
  { id: 'c2', clienteId: 'clube', empresaId: 'alfa' },
  { id: 'c3', clienteId: 'clube', empresaId: 'beta' },
  { id: 'c4', clienteId: 'banco' },
]
const POSTOS = mapaPorId([
  { id: 'portaria', contratoId: 'c1', clienteId: 'clube' },
  { id: 'avulso', clienteId: 'banco' },
  { id: 'semEmpresa', contratoId: 'c4', clienteId: 'clube' },
])

// portaria gets alfa from c1 although its client has two companies. semEmpresa finds none in c4
// and falls back on clube, which is ambiguous, so the answer is empty until the record itself
// names banco.
test.each([
  ['pelo contrato do posto', { postoId: 'portaria' }, 'alfa'],
  ['pelo único dono do cliente', { postoId: 'avulso' }, 'alfa'],
  ['por um cliente de duas empresas', { postoId: 'semEmpresa' }, ''],
  ['pelo cliente do registro, que vale mais que o do posto', { postoId: 'semEmpresa', clienteId: 'banco' }, 'alfa'],
  ['por nada', {}, ''],
])('a empresa da operação achada %s', (_, registro, empresa) =>
  expect(empresaDaOperacao(registro, POSTOS, CONTRATOS)).toBe(empresa),
)

test('um posto sem contrato não tem empresa e passa em qualquer escolha', () => {
  // This search goes by the contract alone: avulso gives null here, though the one above reaches
  // alfa through its client.
  const empresa = empresaDoPostoPorId('avulso', POSTOS, mapaPorId(CONTRATOS))
  expect(empresa).toBeNull()
  // An unknown company passes under any choice, and an empty choice lets every company pass.
  expect(passaNaEmpresa(empresa, 'beta')).toBe(true)
  expect(passaNaEmpresa('alfa', 'beta')).toBe(false)
  expect(passaNaEmpresa('alfa', '')).toBe(true)
})

test('o registro de um dia que passou é da empresa que então servia o cliente', () => {
  const anteriores = [
    { campo: 'clienteId', ate: '2026-11-30', valor: 'era' },
    { campo: 'empresaId', ate: '2026-11-30', valor: 'alfa' },
  ]
  const contratos = [{ id: 'c', clienteId: 'novo', empresaId: 'beta', anteriores }]
  const empresaDe = (clienteId: string, data?: string) => empresaDaOperacao({ clienteId, data }, new Map(), contratos)
  // The last day in ate still belongs to the former values. Without a date only the present ones
  // count, so the former client finds nothing.
  expect([empresaDe('era', '2026-11-30'), empresaDe('era'), empresaDe('novo')]).toEqual(['alfa', '', 'beta'])
})

test('o recorte da operação esconde o posto de outra empresa e conta os que não têm dono', () => {
  const recorte = recorteDaOperacao([...POSTOS.values()], CONTRATOS, 'beta')
  expect([recorte.recortando, recorte.passa('portaria'), recorte.passa('avulso')]).toEqual([true, false, true])
  const visitas = [{ posto: 'portaria' }, { posto: 'avulso' }, { posto: 'sumiu' }, { posto: '' }]
  expect(recorte.semDono(visitas, visita => visita.posto)).toBe(2)
})

// An empty list of permitted companies means all of them. With a limited list, a post is known
// when its contract is among those given: semEmpresa enters through c4, although c4 has no
// company, while avulso and alheio stay out.
test.each([
  ['todas as empresas', [], ['portaria', 'avulso', 'semEmpresa', 'alheio']],
  ['só algumas', ['alfa'], ['portaria', 'semEmpresa']],
])('de quem vê %s, conhecem-se os postos', (_, empresasPermitidas, conhecidos) => {
  const postos = [...POSTOS.values(), { id: 'alheio', contratoId: 'que-nao-chegou' }]
  const conhece = conhecedorDosPostos({ permissoes: { empresasPermitidas } } as unknown as Ator, CONTRATOS)
  expect(postos.filter(conhece).map(({ id }) => id)).toEqual(conhecidos)
})

test('escolhida uma empresa, fica o que é dela e o que não se sabe de quem é', () => {
  // The company written on the invoice outweighs the contract's: f2 stays with beta although c1 is
  // alfa's. f3 stays because c4 names nobody.
  const faturas = [
    { id: 'f1', contratoId: 'c1' },
    { id: 'f2', contratoId: 'c1', empresaId: 'beta' },
    { id: 'f3', contratoId: 'c4' },
  ]
  // O contrato passou de uma empresa a outra: a fatura antiga, que não diz a sua, é da que o tinha no mês.
  const anteriores = [{ campo: 'empresaId', ate: '2026-11-30', valor: 'alfa' }]
  const contratos = [...CONTRATOS, { id: 'c5', empresaId: 'beta', anteriores }]
  const dosDoisMeses = ['2026-11', '2026-12'].map(competencia => ({ id: competencia, contratoId: 'c5', competencia }))
  const despesas = [{ id: 'd1', empresaId: 'alfa' }, { id: 'd2', empresaId: 'beta' }, { id: 'd3' }]
  const recorte = recortarPorEmpresa({
    empresaId: 'beta',
    faturas: [...faturas, ...dosDoisMeses],
    despesas,
    contratos,
  })
  // The contract c5 was alfa's until the end of November, so under beta only its December invoice
  // remains.
  expect(recorte.faturas.map(f => f.id)).toEqual(['f2', 'f3', '2026-12'])
  expect(recorte.despesas.map(d => d.id)).toEqual(['d2', 'd3'])
})

test('o que ficou sem empresa é contado, menos o cancelado', () => {
  // The NaN amount adds nothing to the sum but its invoice is still counted: two invoices and one
  // expense make the total of 3.
  const resumo = registrosSemEmpresa({
    faturas: [
      { contratoId: 'c4', valorCentavos: 100 },
      { valorCentavos: Number.NaN },
      { status: 'Cancelada', valorCentavos: 900 },
      { contratoId: 'c1', valorCentavos: 900 },
    ],
    despesas: [{ valorCentavos: 7 }, { status: 'Cancelada', valorCentavos: 900 }],
    contratos: CONTRATOS,
  })
  expect(resumo).toMatchObject({ faturasCentavos: 100, despesasCentavos: 7, total: 3 })
  expect(resumo.faturasDeContrato).toHaveLength(1)
  expect(resumo.faturasAvulsas).toHaveLength(1)
})

// The suffix goes only when a name is left before it, so "LTDA" alone stays whole. Sublime keeps
// its ending, since that "me" is not a separate word.
test.each([
  ['  Alfa   Vigilância LTDA - ME ', 'Alfa Vigilância'],
  ['Alfa Vigilância Ltda. ME', 'Alfa Vigilância'],
  ['Alfa, Ltda.', 'Alfa'],
  ['Alfa S.A.', 'Alfa'],
  ['Alfa S/A', 'Alfa'],
  ['Alfa Sociedade Simples', 'Alfa'],
  ['LTDA', 'LTDA'],
  ['- LTDA', '- LTDA'],
  ['Condomínio Sublime', 'Condomínio Sublime'],
])('"%s" em curto', (razaoSocial, curto) => expect(nomeSemSufixoSocietario(razaoSocial)).toBe(curto))
