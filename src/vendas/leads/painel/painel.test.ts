/*
 * Covers the form's conversions and checks: the document messages, the contacts of old leads, what
 * gets stored and which duplicates stop a save. The duplicate cases go through the real
 * `IndiceDeDuplicatas` and `separarDuplicatas`, so they also test how these fit with
 * `errosDoLead`.
 */
import { expect, test } from 'vitest'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { IndiceDeDuplicatas } from '../duplicatas'
import { contatosDoLead, limparContatos } from './contatos'
import {
  conferirCnpjDoLead,
  errosDoLead,
  type FormularioDoLead,
  formularioDoLead,
  leadDoFormulario,
  separarDuplicatas,
} from './formularioDoLead'

const ANA = { nome: 'Ana', uid: 'u1' }
/**
 * A fixed day keeps the results independent of the clock.
 */
const HOJE = '2027-03-10'
const CNPJ = '11.222.333/0001-81'

// The counts come from 14 minus the length: '123' lacks 11 and thirteen digits lack 1. The two
// CPFs differ only in the last digit, which separates the invalid one from the accepted one.
test.each([
  ['', null],
  ['123', 'Faltam 11 números do CNPJ (são 14).'],
  ['1122233300018', 'Faltam 1 número do CNPJ (são 14).'],
  ['112223330001811', 'O CNPJ tem 14 números; aqui há 15.'],
  ['11222333000182', 'CNPJ inválido: os dois últimos números não conferem. Confira a digitação.'],
  ['52998224724', 'CPF inválido: confira a digitação.'],
  ['529.982.247-25', null],
  ['abc', 'Digite só os números do CNPJ.'],
  ['12.ABC.345/01DE-35', null],
  ['529.982.247-25 (João)', null],
  ['12.ABC.345/01DE', 'Faltam 2 números do CNPJ (são 14).'],
])('o documento "%s": %s', (texto, problema) => expect(conferirCnpjDoLead(texto)).toBe(problema))

// Opening and saving an old lead moves its single contact into the list and still fills `contato`
// and `telefone`. The fixed id makes the exact comparison possible.
test('um lead antigo, que só tem o nome e o telefone de um contato, os guarda também na lista', () => {
  const antigo: Oportunidade = { id: 'l1', nome: 'Ipê', etapa: 'Lead', contato: 'Rui', telefone: '2133334444' }
  const contatos = [{ id: 'contato-legado', nome: 'Rui', telefone: '2133334444', principal: true }]
  expect(contatosDoLead(antigo)).toEqual(contatos)
  expect(leadDoFormulario(formularioDoLead(antigo, ANA))).toMatchObject({
    contatos,
    contato: 'Rui',
    telefone: '2133334444',
  })
})

// A role alone doesn't keep a contact, but an e-mail does, so 'a' goes and 'c' stays. 'c' must
// lose its mark altogether: `toEqual` would refuse a `principal: false`.
test('só o primeiro principal fica, e quem só tem cargo sai', () => {
  const limpos = limparContatos([
    { id: 'a', nome: '', cargo: 'Síndico' },
    { id: 'b', nome: ' Rui ', principal: true },
    { id: 'c', nome: '', email: 'eva@ipe.com', principal: true },
  ])
  expect(limpos).toEqual([
    { id: 'b', nome: 'Rui', principal: true },
    { id: 'c', nome: '', email: 'eva@ipe.com' },
  ])
})

// The second case is typed without punctuation and stored with it.
test.each([
  ['529.982.247-25 (João)', '529.982.247-25'],
  ['11222333000181 matriz', CNPJ],
])('de "%s" guarda-se só o documento', (cnpj, guardado) =>
  expect(leadDoFormulario({ ...formularioDoLead(null, ANA), cnpj }).cnpj).toBe(guardado),
)

// The form starts with Ana's uid filled in, so the blank name is what removes it.
test('o que não é um número fica de fora, e quem não tem responsável não guarda a conta dele', () => {
  const form = { ...formularioDoLead(null, ANA), nome: 'Ipê', postos: '12a', probabilidade: '70', responsavel: ' ' }
  const lead = leadDoFormulario(form)
  expect(lead).toMatchObject({ nome: 'Ipê', probabilidadePct: 70 })
  expect([lead.postosEstimados, lead.responsavelUid]).toEqual([undefined, undefined])
})

// Each row gives the changed fields, whether the lead was already saved, the accepted name and the
// fields expected to fail. The second row shows that accepting a name doesn't excuse a repeated
// document.
test.each<[string, Partial<FormularioDoLead>, boolean, string, string[]]>([
  ['o documento de outro lead', { cnpj: CNPJ }, false, '', ['mesmoCnpj']],
  ['o mesmo, com o nome aceito', { cnpj: CNPJ, nome: 'Ipê' }, false, 'Ipê', ['mesmoCnpj']],
  ['o nome de um cliente', { nome: 'acácia' }, false, '', ['mesmoNome']],
  ['o nome de um cliente, aceito', { nome: 'acácia' }, false, 'Acácia', []],
  ['um lead guardado que já dividia o nome', { nome: 'Acácia' }, true, '', []],
])('não se grava com %s', (_, campos, jaGuardado, nomeAceito, esperado) => {
  // 'Nova' matches neither the other lead nor the client, so each row fails only through what it
  // changes.
  const form = { ...formularioDoLead(null, ANA), nome: 'Nova', ...campos }
  const outros: Oportunidade[] = [{ id: 'l2', nome: 'Outro', etapa: 'Lead', cnpj: CNPJ }]
  const duplicatas = separarDuplicatas(new IndiceDeDuplicatas(outros, [{ id: 'c1', nome: 'Acácia' }]).procurar(form))
  // A saved lead is compared with itself, so nothing counts as changed; the empty action adds no
  // errors of its own.
  const erros = errosDoLead({ form, salvo: jaGuardado ? form : null, acao: {}, hoje: HOJE, duplicatas, nomeAceito })
  expect(Object.entries(erros).flatMap(([campo, erro]) => (erro ? [campo] : []))).toEqual(esperado)
})
