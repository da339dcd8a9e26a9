/*
 * Checks how data from a CNPJ lookup enters a company form, together with the address helpers it
 * relies on. The cases start from a full lookup result and a blank form, and each changes only the
 * fields it is about. The main rule under test is that lookup data may replace blanks and earlier
 * lookup data, but not what a person typed.
 */
import { expect, test } from 'vitest'
import type { FichaDaReceita } from '../tipos'
import { ENDERECO_VAZIO, enderecoEmLinha, enderecoPreenchido } from './endereco'
import {
  aplicarFicha,
  aplicarNovaFicha,
  avisoDaSituacao,
  diferencasDaFicha,
  type FormularioComFicha,
  resumoDaFicha,
} from './fichaNoFormulario'

/**
 * Stored the way the lookup gives it, with phone and CEP as bare digits; the expected values below
 * show the masks being added.
 */
const ficha = (mudancas: Partial<FichaDaReceita> = {}): FichaDaReceita => ({
  cnpj: '11222333000181',
  razaoSocial: 'ATALAIA LTDA',
  nomeFantasia: '',
  situacao: 'ativa',
  situacaoDesde: '',
  matriz: true,
  endereco: {
    ...ENDERECO_VAZIO,
    cep: '50000000',
    logradouro: 'Rua A',
    numero: '10',
    bairro: 'Centro',
    municipio: 'Recife',
    uf: 'PE',
  },
  telefone: '8133334444',
  email: 'contato@example.com',
  cnae: { codigo: '8011101', descricao: 'Vigilância' },
  natureza: { codigo: '2062', descricao: 'Sociedade limitada' },
  abertura: '2012-05-03',
  simples: false,
  mei: null,
  fonte: 'Minha Receita',
  baseDe: '',
  ...mudancas,
})

const emBranco: FormularioComFicha = {
  nome: '',
  nomeFantasia: '',
  telefone: '',
  emailContato: '',
  pixCidade: '',
  endereco: '',
  end: ENDERECO_VAZIO,
}

test('o endereço em uma linha só leva o que há', () => {
  expect(enderecoEmLinha(ficha().endereco)).toBe('Rua A, 10 — Centro, Recife/PE, 50000-000')
  // The four-digit CEP is incomplete and drops out, leaving the city without any separator.
  expect(enderecoEmLinha({ ...ENDERECO_VAZIO, municipio: 'Recife', cep: '5000' })).toBe('Recife')
  expect(enderecoPreenchido({ ...ENDERECO_VAZIO, ibge: '2611606' })).toBe(false)
})

test('a diferença só vem marcada onde o formulário está em branco', () => {
  // The name differs from the lookup only in case and a full stop, so it must not be listed as a
  // difference. The trade name is missing from the list too, because the lookup has none.
  const form = { ...emBranco, nome: 'Atalaia Ltda.', telefone: '(81) 99999-0000', endereco: 'Rua B, 20' }
  const marcadas = diferencasDaFicha(form, ficha()).map(({ campo, marcado }) => [campo, marcado])
  expect(marcadas).toEqual([
    ['endereco', false],
    ['telefone', false],
    ['emailContato', true],
    ['pixCidade', true],
  ])
  // A form without the field at all, unlike one where it is blank, must not be offered a value for
  // it.
  const { pixCidade: _, ...semPix } = emBranco
  expect(diferencasDaFicha(semPix, ficha()).some(({ campo }) => campo === 'pixCidade')).toBe(false)
})

test('a segunda consulta troca o que veio da primeira e respeita o que foi digitado', () => {
  const primeira = ficha()
  // With no earlier lookup there is nothing to forget, so the blanks are simply filled.
  const daPrimeira = aplicarNovaFicha(emBranco, primeira, null)
  expect(daPrimeira).toMatchObject({ telefone: '(81) 3333-4444', end: { cep: '50000-000', logradouro: 'Rua A' } })
  const segunda = ficha({
    telefone: '2122223333',
    email: 'novo@example.com',
    endereco: { ...primeira.endereco, logradouro: 'Rua Z' },
  })
  // Only the e-mail no longer matches the first lookup, so it alone survives the second; phone and
  // street are replaced.
  const digitado = { ...daPrimeira, emailContato: 'digitado@example.com' }
  expect(aplicarNovaFicha(digitado, segunda, primeira)).toMatchObject({
    telefone: '(21) 2222-3333',
    emailContato: 'digitado@example.com',
    end: { logradouro: 'Rua Z' },
  })
})

test('o endereço guardado que veio da consulta anterior também dá lugar ao novo', () => {
  const primeira = ficha()
  // Both copies of the address come from the first lookup, and both have to be cleared: a leftover
  // line would make the address look filled in and keep the new street out.
  const guardado = { ...emBranco, endereco: enderecoEmLinha(primeira.endereco), end: primeira.endereco }
  const segunda = ficha({ endereco: { ...primeira.endereco, logradouro: 'Rua Z' } })
  expect(aplicarNovaFicha(guardado, segunda, primeira).end.logradouro).toBe('Rua Z')
})

test('só entram os campos escolhidos, e o que a consulta não tem não apaga nada', () => {
  const form = { ...emBranco, nome: 'Antigo', nomeFantasia: 'Apelido' }
  // The lookup's trade name is empty, so "Apelido" stays even though that field was chosen.
  expect(aplicarFicha(form, ficha(), ['nome', 'nomeFantasia'])).toEqual({ ...form, nome: 'ATALAIA LTDA' })
})

test('o resumo e o aviso da situação', () => {
  expect(resumoDaFicha(ficha())).toEqual([
    'Matriz',
    'Aberta em 03/05/2012',
    'Sociedade limitada',
    'CNAE principal 8011-1/01, Vigilância',
    'Não optante do Simples',
  ])
  expect(avisoDaSituacao(ficha())).toBeNull()
  expect(avisoDaSituacao(ficha({ situacao: 'baixada', situacaoDesde: '2020-01-31' }))).toEqual({
    grave: true,
    texto: 'A Receita mostra este CNPJ como baixada desde 31/01/2020. Confira se é o CNPJ certo.',
  })
  // With no date the "desde" part disappears, and the word changes from "suspensa" to "suspenso"
  // to agree with CNPJ.
  expect(avisoDaSituacao(ficha({ situacao: 'suspensa' }))?.texto).toBe(
    'A Receita mostra este CNPJ como suspenso. Regularize antes de emitir nota ou mandar o eSocial.',
  )
})
